#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/Json.h"
#include "engine/World.h"

// Object templates: what an artist or designer writes as JSON, and how it becomes objects.
//
//   {
//     "Name": "Trap", "Tag": "Trap", "Layer": "Droppable",
//     "Position": [0, 0, 0], "Rotation": [0, 90, 0], "Scale": [1, 1, 1], "Active": true,
//     "Components": [
//       { "Type": "TrapController", "Radius": 2.5, "Target": "Body" },
//       { "Type": "TrapRendererController", "ClientOnly": true }
//     ],
//     "Children": [ { "Name": "Body" }, { "Template": "Lid", "ClientOnly": true } ]
//   }
//
// A component's own name as a key is the short form: "TrapController": { "Radius": 2.5 }. It changes the one
// that the template below already gave the object, or adds it.
//
// A component's values are its Fields. A field may be a Ref (a path inside the template; the component of
// that type there) or a BoundAction. An entry with "Template" starts from that template and adds to it; paths
// go from the root of the file that they stand in.
namespace Skelder {

// Where named content comes from: the packed bundle, or a folder laid over it.
class IContent {
public:
  virtual ~IContent() = default;
  // The text of a file ("objects/Trap.json"), or none.
  virtual std::optional<std::string> Read(const std::string& path) = 0;
  // The same, where it has to be there: throws ContentError otherwise.
  std::string Need(const std::string& path);
  // A record from such a file.
  template <class T>
  T Load(const std::string& path) {
    return ReadJson<T>(JsonDocument::Parse(Need(path), path, this).Root());
  }
  // The names of the files in a folder, sorted.
  virtual std::vector<std::string> List(const std::string& folder) = 0;

  // The records that Asset has read from it, by type and path; null while one is being read.
  std::map<std::pair<TypeKey, std::string>, std::shared_ptr<const void>> Assets;
};

// Knows all that templates can name: components with their values, and the actions of buttons and events.
class ComponentRegistry {
public:
  struct Type {
    std::function<Component&(SceneObject&)> Add;
    std::function<Component*(SceneObject&)> Get;  // null when the object has none
    // False when the component has no field of that name.
    std::function<bool(Component&, const std::string& field, const JsonValue&)> Set;
    std::string KnownFields;
  };
  using Action = std::function<void(SceneObject& target, const JsonValue& value)>;

  // Under the name of its class, or another.
  template <class T>
  void Add(std::string name = std::string(TypeName<T>())) {
    Type type;
    type.Add = [](SceneObject& object) -> Component& { return object.Add<T>(); };
    type.Get = [](SceneObject& object) -> Component* { return object.Get<T>(); };
    type.Set = [](Component& component, const std::string& field, const JsonValue& value) {
      if constexpr (HasFields<T>) {
        return JsonDetail::ReadField(static_cast<T&>(component), field, value);
      } else {
        return (void)component, (void)field, (void)value, false;
      }
    };
    if constexpr (HasFields<T>) type.KnownFields = JsonDetail::KnownKeys<T>();
    _types[std::move(name)] = std::move(type);
  }
  void AddAction(std::string name, Action action) { _actions[std::move(name)] = std::move(action); }

  const Type* Find(const std::string& name) const {
    auto found = _types.find(name);
    return found == _types.end() ? nullptr : &found->second;
  }
  const Action* FindAction(const std::string& name) const {
    auto found = _actions.find(name);
    return found == _actions.end() ? nullptr : &found->second;
  }

private:
  std::map<std::string, Type> _types;
  std::map<std::string, Action> _actions;
};

// A call that content binds to a button or an event: {"Call": "SetActive", "On": "Panel/Close", "With":
// false}. "SetActive" and "Destroy" are always known; ComponentRegistry::AddAction adds others.
class BoundAction {
public:
  void operator()() const {
    if (_call) _call();
  }
  void Set(std::function<void()> call) { _call = std::move(call); }
  void ReadFrom(const JsonValue& json);

private:
  std::function<void()> _call;
};

// Makes objects from templates by name. A service of the world.
class TemplateLibrary {
public:
  TemplateLibrary(World& world, IContent& content, const ComponentRegistry& registry);
  ~TemplateLibrary();

  bool Has(const std::string& name);
  // "objects/<name>.json" as a new object, active once all its values are set. Throws ContentError when there
  // is no such template or something in it is wrong; nothing is left behind then. `prepare` runs before its
  // components wake.
  SceneObject& Create(const std::string& name, SceneObject* parent = nullptr,
                      const std::function<void(SceneObject&)>& prepare = {});
  SceneObject& Create(const std::string& name, Vec3 position, Quat rotation);
  // The same from text at hand, for tests and generated scenes.
  SceneObject& CreateFrom(const JsonValue& node, SceneObject* parent = nullptr);

  // Throws what Create or LoadScene would throw for that file: all in it is made, never woken, and destroyed.
  void Check(const std::string& path);

  // A scene is a list of such objects: "scenes/<name>.json", {"Objects": [...]}. They are made some a frame,
  // so that a loading screen goes on moving.
  struct SceneLoading {
    Scene* Loaded = nullptr;  // once done
    float Progress = 0;
    bool Done = false;
    std::string Error;  // "" when all is well; the scene has been unloaded otherwise
  };
  std::shared_ptr<const SceneLoading> LoadScene(const std::string& name);
  // All of it inside this call.
  Scene& LoadSceneNow(const std::string& name);

  const ComponentRegistry& Registry() const { return _registry; }
  World& GetWorld() const { return _world; }

private:
  class References;
  struct Pending;
  const JsonDocument& Document(const std::string& path);
  SceneObject& Build(const JsonValue& node, SceneObject* parent, bool wake,
                     const std::function<void(SceneObject&)>& prepare);
  void Shape(const JsonValue& node, SceneObject& object, Pending& pending, int depth);
  void AddComponents(const JsonValue& list, SceneObject& object, Pending& pending);
  Routine LoadInSlices(std::string name, std::shared_ptr<SceneLoading> loading);

  World& _world;
  IContent& _content;
  const ComponentRegistry& _registry;
  std::map<std::string, JsonDocument> _documents;
};

// Inside a template a reference is a path: "" is its root, "Body/Head" an object below.
template <class T>
requires(!std::is_const_v<T>) void ReadReference(const JsonValue& json, Ref<T>& ref) {
  const std::string& path = json.AsString();
  SceneObject* object = json.References() ? json.References()->FindObject(path) : nullptr;
  if (!object) json.Fail("the path of an object in this template");
  if constexpr (std::is_same_v<T, SceneObject>) {
    ref = object;
  } else {
    T* component = object->Get<T>();
    if (!component) json.Fail("an object with a " + std::string(TypeName<T>()));
    ref = component;
  }
}

}  // namespace Skelder
