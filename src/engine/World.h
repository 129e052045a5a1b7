#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Clock.h"
#include "engine/Layers.h"
#include "engine/MainThreadDispatcher.h"
#include "engine/Random.h"
#include "engine/Routine.h"
#include "engine/SceneObject.h"

namespace Skelder {

// A group of objects that are loaded and unloaded together.
class Scene final : public Object {
public:
  const std::string Name;
  const std::vector<SceneObject*>& Roots() const { return _roots; }

private:
  friend class World;
  friend class SceneObject;
  explicit Scene(std::string name) : Name(std::move(name)) {}
  std::vector<SceneObject*> _roots;
};

// Takes part in each fixed step and frame of the world, before and after the objects. An example is the
// network.
class IWorldService {
public:
  virtual ~IWorldService() = default;
  virtual void BeforeStep() {}  // receives messages
  virtual void AfterStep() {}   // sends messages
  virtual void BeforeFrame() {}
  virtual void AfterFrame() {}
};

struct WorldSetup {
  LayerTable Layers;
  uint64_t Seed = 1;
  // Creates the parts of templates and scenes that are only for clients.
  bool IsClient = true;
  // Null uses the system's time.
  ITimeSource* Time = nullptr;
};

// Everything that belongs to one participant: objects, scenes, clocks, random sources and services. The app
// has one world for its whole run, and so has a server. A process can have several worlds and advance them by
// hand.
class World {
  SystemTimeSource _systemTime;  // must come first, because Time uses it

public:
  explicit World(WorldSetup setup = {});
  ~World();
  World(const World&) = delete;
  // True while the world destroys its objects.
  bool IsEnding() const { return _isEnding; }

  // Time. Advance runs one frame and all fixed steps that are due.
  void Advance(double seconds);
  void FixedStep();
  void Frame(double seconds);
  Clock Time;

  // Objects. A new object is added to the active scene, and a child to the scene of its parent.
  SceneObject& Create(std::string name, SceneObject* parent = nullptr);
  // Creates an inactive object, so that components can be added before they wake.
  SceneObject& CreateInactive(std::string name, SceneObject* parent = nullptr);
  // Disables the object and everything below it at once, and calls OnDestroy. The memory is freed at the end
  // of the step or frame.
  void Destroy(SceneObject* object);
  void Destroy(Component* component);
  // Moves a root object to the scene that is never unloaded.
  void Keep(SceneObject& object);
  size_t ObjectCount() const { return _objectCount; }

  // Scenes
  Scene& ActiveScene() { return *_activeScene; }
  void SetActiveScene(Scene& scene) { _activeScene = &scene; }
  Scene& CreateScene(std::string name);
  Scene* FindScene(std::string_view name);
  // Destroys the scene's objects. If it was the active scene, the one that is never unloaded becomes active.
  void Unload(Scene& scene);
  const std::vector<std::unique_ptr<Scene>>& Scenes() const { return _scenes; }

  // These return only active objects, in the order in which they were created.
  std::vector<SceneObject*> FindByTag(const std::string& tag) const;
  SceneObject* FindByName(std::string_view name) const;
  template <class T>
  std::vector<T*> FindAll() {
    std::vector<T*> all;
    for (const auto& [component, target] : IndexFor<T>())
      if (component->GetObject().IsActiveInHierarchy()) all.push_back(static_cast<T*>(target));
    return all;
  }
  template <class T>
  T* FindFirst() {
    for (const auto& [component, target] : IndexFor<T>())
      if (component->GetObject().IsActiveInHierarchy()) return static_cast<T*>(target);
    return nullptr;
  }

  // Routines without an object
  RoutineHandle StartRoutine(Routine routine, Object* owner = nullptr) {
    return _routines.Start(std::move(routine), owner);
  }
  // Calls `action` after some seconds of game time, unless the owner was destroyed by then.
  RoutineHandle After(double seconds, std::function<void()> action, Object* owner = nullptr);

  // Services. There is one of each type. The code that sets up the world adds them, and everything in it can
  // use them.
  template <class T, class... Args>
  T& AddService(Args&&... args) {
    return AddServiceAs<T, T>(std::forward<Args>(args)...);
  }
  // Adds a T that is found by its base class.
  template <class Base, class T, class... Args>
  T& AddServiceAs(Args&&... args) {
    auto service = std::make_shared<T>(std::forward<Args>(args)...);
    T& added = *service;
    IWorldService* hooks = nullptr;
    if constexpr (std::is_base_of_v<IWorldService, T>) hooks = &added;
    RegisterService(&TypeKeyOf<Base>, std::shared_ptr<Base>(std::move(service)), hooks);
    return added;
  }
  template <class T>
  T* FindService() const {
    for (const ServiceEntry& entry : _services)
      if (entry.Type == &TypeKeyOf<T>) return static_cast<T*>(entry.Service.get());
    return nullptr;
  }
  template <class T>
  T& Service() const {
    if (T* found = FindService<T>()) return *found;
    throw MissingObject("this world has no " + std::string(TypeName<T>()));
  }
  template <class T>
  void RemoveService() {
    UnregisterService(&TypeKeyOf<T>);
  }

  // Runs functions from other threads in this world's frames.
  MainThreadDispatcher Dispatcher;

  // The two random sources. Effects must never use the one of the simulation, because server and clients
  // would then get different results.
  Random Simulation;
  Random Effects;

  const LayerTable Layers;
  const bool IsClient;

  // Returns the objects that have moved since the last call. Everything below them has moved too.
  void TakeMoved(std::vector<SceneObject*>& moved);

  // Frees the memory of destroyed objects. Called at the end of each step and frame.
  void Reap();

private:
  friend class SceneObject;
  friend class Component;
  friend class EachScope;

  // All components that are a T. The list is kept up to date after it was first used.
  struct TypeIndex {
    void* (*Cast)(Component*);
    std::vector<std::pair<Component*, void*>> Found;
  };
  // The observers of frames or steps. One that leaves is not called any more, and a new one is called the
  // next time.
  template <class I>
  struct PassList {
    std::vector<I*> Observers;
    void Run(void (I::*call)());
    void Change(Component& component, bool join);
  };

  template <class T>
  const std::vector<std::pair<Component*, void*>>& IndexFor() {
    return IndexFor(&TypeKeyOf<T>, [](Component* component) -> void* { return CastTo<T>(component); });
  }
  const std::vector<std::pair<Component*, void*>>& IndexFor(TypeKey type, void* (*cast)(Component*));
  void RegisterService(TypeKey type, std::shared_ptr<void> service, IWorldService* hooks);
  void UnregisterService(TypeKey type);
  void CallServices(void (IWorldService::*hook)());
  SceneObject& Make(std::string name, SceneObject* parent, bool active);
  void Added(Component& component);
  void StartNew();
  void ChangePasses(Component& component, bool join);
  void DestroyNow(SceneObject& object);
  void DestroyNow(Component& component);
  void DestroyDoomed();

  std::vector<std::unique_ptr<Scene>> _scenes;
  Scene* _keptScene = nullptr;
  Scene* _activeScene = nullptr;
  size_t _objectCount = 0;
  bool _isEnding = false;
  std::unordered_map<std::string, std::vector<SceneObject*>> _byTag;
  std::unordered_map<TypeKey, TypeIndex> _byType;
  std::vector<SceneObject*> _moved;

  std::vector<Ref<Component>> _toStart;
  PassList<IFixedStepObserver> _fixedStep;
  PassList<IFrameObserver> _frame;
  PassList<ILateFrameObserver> _lateFrame;
  RoutineScheduler _routines{Time};
  double _stepDebt = 0;

  // Destroyed objects and components wait here until no running code can use them any more.
  int _eachDepth = 0;
  int _busy = 0;
  std::vector<Ref<Object>> _doomed;
  std::set<Scene*> _doomedScenes;
  std::vector<SceneObject*> _deadObjects;
  std::vector<Component*> _deadComponents;
  std::vector<std::unique_ptr<Scene>> _deadScenes;

  struct ServiceEntry {
    TypeKey Type;
    std::shared_ptr<void> Service;
    IWorldService* Hooks;
  };
  std::vector<ServiceEntry> _services;
};

}  // namespace Skelder
