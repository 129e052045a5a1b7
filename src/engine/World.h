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

// A group of objects that come and go together.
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

// Takes part in every fixed step of its world around the objects: a network side, a recorder.
class IWorldService {
public:
  virtual ~IWorldService() = default;
  virtual void BeforeStep() {}  // messages come in
  virtual void AfterStep() {}   // and go out
  virtual void BeforeFrame() {}
};

struct WorldSetup {
  LayerTable Layers;
  uint64_t Seed = 1;
  // Whether client-only parts of templates and scenes are made.
  bool IsClient = true;
  // Null takes the system's time.
  ITimeSource* Time = nullptr;
};

// All that one participant has: objects, scenes, clocks, random sources and services. The app's world lives
// as long as the app, a server's as long as its process; one process may hold several and step them by hand.
class World {
  SystemTimeSource _systemTime;  // first, since Time refers to it

public:
  explicit World(WorldSetup setup = {});
  ~World();
  World(const World&) = delete;
  // While its objects are told of its end
  bool IsEnding() const { return _isEnding; }

  // Time. Advance runs one frame and the fixed steps that `seconds` have made due, late ones one after
  // another.
  void Advance(double seconds);
  void FixedStep();
  void Frame(double seconds);
  Clock Time;

  // Objects. New ones go into the active scene, children into their parent's.
  SceneObject& Create(std::string name, SceneObject* parent = nullptr);
  // An inactive object, to be filled before its components wake.
  SceneObject& CreateInactive(std::string name, SceneObject* parent = nullptr);
  // Disabled, told and unlinked at once, with all below it; freed at the end of the step or frame.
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
  // Destroys its objects. The kept scene becomes the active one if this was it.
  void Unload(Scene& scene);
  const std::vector<std::unique_ptr<Scene>>& Scenes() const { return _scenes; }

  // Lookups: what is alive and active now, in the order of making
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
  // Calls `action` after so many seconds of game time, unless the owner has gone.
  RoutineHandle After(double seconds, std::function<void()> action, Object* owner = nullptr);

  // Services: one of each type, made by whoever sets the world up, found by everyone in it.
  template <class T, class... Args>
  T& AddService(Args&&... args) {
    return AddServiceAs<T, T>(std::forward<Args>(args)...);
  }
  // A T that is found as its base.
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

  // Carries work from other threads into this world's frames.
  MainThreadDispatcher Dispatcher;

  // Two random sources: effects must never touch the simulation's, or two machines drift apart.
  Random Simulation;
  Random Effects;

  const LayerTable Layers;
  const bool IsClient;

  // Objects whose place has changed since the last call, with what lies below them to be taken as moved too.
  void TakeMoved(std::vector<SceneObject*>& moved);

  // Frees what has been destroyed. Runs by itself at the end of each step and frame.
  void Reap();

private:
  friend class SceneObject;
  friend class Component;
  friend class EachScope;

  // The components that are a T, kept up to date from the first question on.
  struct TypeIndex {
    void* (*Cast)(Component*);
    std::vector<std::pair<Component*, void*>> Found;
  };
  // Observers of one pass. One that leaves during the pass is not called any more, one that joins is called
  // from the next.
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

  // Destroyed objects and components wait here until nothing that runs can still touch them.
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
