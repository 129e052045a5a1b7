#pragma once

#include <stdexcept>
#include <string>

#include "engine/Template.h"
#include "engine/World.h"

// Components that exist once in a world and can be reached from everywhere in it.
namespace Skelder {

// The instance is found in the scenes or created on first use. It stays when the scene changes. Once
// destroyed, it is never created again.
//   class SoundsManager : public Singleton<SoundsManager> {...};
//   SoundsManager::Instance(world)
template <class T>
class Singleton : public Component {
public:
  // Returns null if the instance was destroyed.
  static T* Instance(World& world) {
    State& state = StateOf(world);
    if (T* instance = state.Instance.Get()) return instance;
    std::string name(TypeName<T>());
    if (state.IsQuitting) {
      LogWarning("[Singleton] Instance '" + name +
                 "' already destroyed on application quit. Won't create again - returning null.");
      return nullptr;
    }
    auto found = world.FindAll<T>();
    if (found.size() > 1) {
      LogError(
          "[Singleton] Something went really wrong  - there should never be more than 1 singleton! Reopening "
          "the scene might fix it.");
    }
    if (!found.empty()) {
      LogInfo("[Singleton] Using instance already created: " + found[0]->GetObject().Name);
      state.Instance = found[0];
    } else {
      SceneObject& object = world.Create("(singleton) " + name);
      world.Keep(object);
      state.Instance = &object.Add<T>();
      LogInfo("[Singleton] An instance of " + name + " is needed, so '" + object.Name +
              "' was created and kept across scene loads.");
    }
    return state.Instance.Get();
  }

protected:
  void OnDestroy() override { StateOf(GetWorld()).IsQuitting = true; }

private:
  struct State {
    Ref<T> Instance;
    bool IsQuitting = false;
  };
  static State& StateOf(World& world) {
    State* state = world.FindService<State>();
    return state ? *state : world.AddService<State>();
  }
};

// For the service modules: the registered instance can be replaced.
namespace Vorn {

template <class T>
class Singleton : public Component {
public:
  // Returns the registered instance. If there is none, registers the first one in the scenes. Never creates
  // one.
  static T* Instance(World& world) {
    Ref<T>& instance = Registered(world);
    if (!instance) instance = world.FindFirst<T>();
    return instance.Get();
  }
  static void SetInstance(World& world, T* instance) { Registered(world) = instance; }
  static bool IsValid(World& world) { return static_cast<bool>(Registered(world)); }
  static void Clear(World& world) { Registered(world) = nullptr; }
  static void Reset(World& world) {
    if (T* instance = Registered(world).Get()) world.Destroy(&instance->GetObject());
  }

protected:
  static bool MayCreate(World& world) { return !world.IsEnding() && !IsValid(world); }

private:
  static Ref<T>& Registered(World& world) {
    Ref<T>* registered = world.FindService<Ref<T>>();
    return registered ? *registered : world.AddService<Ref<T>>();
  }
};

// Creates its instance on first use, unless the world is ending.
template <class T>
class AutoCreateSingleton : public Singleton<T> {
public:
  static T* Instance(World& world) {
    if (T* instance = Singleton<T>::Instance(world)) return instance;
    Create(world);
    return Singleton<T>::Instance(world);
  }
  static void Create(World& world) {
    if (!Singleton<T>::MayCreate(world)) return;
    Singleton<T>::SetInstance(world, &world.Create(std::string(TypeName<T>())).template Add<T>());
  }
};

// Creates its instance on first use from the template with its name. Returns null if there is no such
// template.
template <class T>
class AutoLoadSingleton : public Singleton<T> {
public:
  static T* Instance(World& world) {
    if (T* instance = Singleton<T>::Instance(world)) return instance;
    Create(world);
    return Singleton<T>::Instance(world);
  }
  static void Create(World& world) {
    std::string name(TypeName<T>());
    auto& templates = world.Service<TemplateLibrary>();
    if (!Singleton<T>::MayCreate(world) || !templates.Has(name)) return;
    SceneObject& object = templates.Create(name);
    if (T* instance = object.Get<T>()) {
      object.Name = name;
      Singleton<T>::SetInstance(world, instance);
    } else {
      world.Destroy(&object);
    }
  }
};

// Destroys a second instance, and keeps the object when the scene changes. A derived class with its own Awake
// must call this one first.
template <class T, template <class> class Base = Singleton>
class ManagerOf : public Base<T> {
protected:
  void Awake() override {
    if (Singleton<T>::IsValid(this->GetWorld())) throw std::logic_error("Duplicated manager");
    this->GetWorld().Keep(this->GetObject());
  }
};
template <class T>
using Manager = ManagerOf<T, Singleton>;
template <class T>
using AutoCreateManager = ManagerOf<T, AutoCreateSingleton>;
template <class T>
using AutoLoadManager = ManagerOf<T, AutoLoadSingleton>;

}  // namespace Vorn
}  // namespace Skelder
