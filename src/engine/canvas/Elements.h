#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/SceneObject.h"

namespace Skelder {

// Finds the elements of a screen by the names in its template:
//
//   void ShopView::Bind(Elements& elements) {
//     elements.Find("Title", _title);          // Ref<Text>: an object "Title" with a Text, anywhere below
//     elements.FindAll("Background", _images); // std::vector<Ref<Image>>: every object of that name
//     elements.FindIfAny("Badge", _badge);
//   }
//
// If several objects have the same name, the one nearest to the root is used. When the template is loaded, a
// single error lists everything that is missing.
class Elements {
public:
  explicit Elements(SceneObject& root) : _root(root) {}

  template <class T>
  void Find(std::string_view name, Ref<T>& element) {
    FindIfAny(name, element);
    if (!element) Miss(name, TypeName<T>());
  }
  template <class T>
  void FindIfAny(std::string_view name, Ref<T>& element) {
    element = nullptr;
    for (SceneObject* object : Named(name)) {
      element = As<T>(*object);
      if (element) return;
    }
  }
  // There must be at least one.
  template <class T>
  void FindAll(std::string_view name, std::vector<Ref<T>>& elements) {
    elements.clear();
    for (SceneObject* object : Named(name))
      if (T* element = As<T>(*object)) elements.push_back(element);
    if (elements.empty()) Miss(name, TypeName<T>());
  }

  // Throws ContentError if something was missing.
  void Finish(std::string_view component) const;

private:
  template <class T>
  static T* As(SceneObject& object) {
    if constexpr (std::is_same_v<T, SceneObject>) {
      return &object;
    } else {
      return object.Get<T>();
    }
  }
  void Miss(std::string_view name, std::string_view type);
  // Returns the objects nearest to the root first, and otherwise in the order of the template.
  std::vector<SceneObject*> Named(std::string_view name) const;

  SceneObject& _root;
  std::string _missing;
};

// A component that uses elements below it. They are found when its template is loaded, before it wakes. Code
// that creates such a component itself must call BindElements.
class BoundComponent : public Component {
public:
  void BindElements();

protected:
  virtual void Bind(Elements& elements) = 0;
  // Called when its elements were found, to prepare what others need at once.
  virtual void Bound() {}
  void ValuesSet() override { BindElements(); }
};

}  // namespace Skelder
