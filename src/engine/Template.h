#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/Json.h"
#include "engine/World.h"

// Templates of objects, which designers write as JSON:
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
// The short form of a component uses its name as the key: "TrapController": { "Radius": 2.5 }. It changes the
// component if the object has one from another template, and otherwise adds it.
//
// The values of a component are its Fields. A field can be a Ref, written as the path of an object in the
// template, or a BoundAction. An entry with "Template" starts with that template and adds to it. Paths begin
// at the root of the file that contains them.
namespace Skelder {

struct NamedThing;

// The game's content: a packed bundle, or a folder that replaces parts of it.
class IContent {
public:
  virtual ~IContent() = default;
  // Returns the text of a file, such as "objects/Trap.json", or nothing.
  virtual std::optional<std::string> Read(const std::string& path) = 0;
  // The same, but throws ContentError if the file is missing.
  std::string Need(const std::string& path);
  // Reads a record from a file.
  template <class T>
  T Load(const std::string& path) {
    return ReadJson<T>(JsonDocument::Parse(Need(path), path, this).Root());
  }
  // Returns the names of the files in a folder, sorted.
  virtual std::vector<std::string> List(const std::string& folder) = 0;
  // Called for each name that is read (engine/Names.h). The build checks it, and the game does nothing.
  virtual void OnName(const NamedThing&) {}

  // The records that Asset has already read, by type and path. Null while a record is being read.
  std::map<std::pair<TypeKey, std::string>, std::shared_ptr<const void>> Assets;
};

// Knows everything that templates can name: components with their values, and actions for buttons and events.
class ComponentRegistry {
public:
  struct Type {
    std::function<Component&(SceneObject&)> Add;
    std::function<Component*(SceneObject&)> Get;  // returns null if the object has none
    // Returns false if the component has no such field.
    std::function<bool(Component&, const std::string& field, const JsonValue&)> Set;
    std::string KnownFields;
  };
  // Reads the value and returns the call. Errors in the content are therefore found when the template is
  // loaded, and not when a player presses the button.
  using Action = std::function<std::function<void()>(SceneObject& target, const JsonValue& value)>;

  // The name is that of the class, unless another one is given.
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

// What a button or an event calls: {"Call": "SetActive", "On": "Panel/Close", "With": false}, or a list of
// such calls. "SetActive" and "Destroy" always exist. ComponentRegistry::AddAction adds others.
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

// Creates objects from templates. A service of the world.
class TemplateLibrary {
public:
  TemplateLibrary(World& world, IContent& content, const ComponentRegistry& registry);
  ~TemplateLibrary();

  bool Has(const std::string& name);
  // Creates an object from "objects/<name>.json". It becomes active when all values are set. Throws
  // ContentError if the template is missing or has an error, and then leaves nothing behind. `prepare` is
  // called before the components wake.
  SceneObject& Create(const std::string& name, SceneObject* parent = nullptr,
                      const std::function<void(SceneObject&)>& prepare = {});
  SceneObject& Create(const std::string& name, Vec3 position, Quat rotation);
  // The same from a given JSON value, for tests and generated scenes.
  SceneObject& CreateFrom(const JsonValue& node, SceneObject* parent = nullptr);

  // Throws the same errors as Create or LoadScene for this file. Creates everything in it, without waking it,
  // and destroys it again.
  void Check(const std::string& path);

  // A scene is a list of such objects in "scenes/<name>.json": {"Objects": [...]}. Only some are created in
  // each frame, so that a loading screen can still move.
  struct SceneLoading {
    Scene* Loaded = nullptr;  // set when it is done
    float Progress = 0;
    bool Done = false;
    std::string Error;  // "" without an error; otherwise the scene was unloaded again
  };
  std::shared_ptr<const SceneLoading> LoadScene(const std::string& name);
  // Loads the whole scene within this call.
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

// In a template, a reference is a path: "" is the template's root, and "Body/Head" is an object below it.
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
