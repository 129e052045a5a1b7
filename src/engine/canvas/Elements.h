#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/SceneObject.h"

namespace Skelder {

// Finds the parts of a screen by the names that its template gives them:
//
//   void ShopView::Bind(Elements& elements) {
//     elements.Find("Title", _title);          // Ref<Text>: an object "Title" with a Text, anywhere below
//     elements.FindAll("Background", _images); // std::vector<Ref<Image>>: every object of that name
//     elements.FindIfAny("Badge", _badge);
//   }
//
// Of several objects of one name the nearest to the top counts. What is missing is told all at once, when the
// template is loaded.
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
  // At least one
  template <class T>
  void FindAll(std::string_view name, std::vector<Ref<T>>& elements) {
    elements.clear();
    for (SceneObject* object : Named(name))
      if (T* element = As<T>(*object)) elements.push_back(element);
    if (elements.empty()) Miss(name, TypeName<T>());
  }

  // Throws ContentError when something was missing.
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
  // Nearest to the root first, then in the order of the template.
  std::vector<SceneObject*> Named(std::string_view name) const;

  SceneObject& _root;
  std::string _missing;
};

// A component that is made of the elements below it. They are found when its template is loaded, before it
// wakes; one that code puts together calls BindElements itself.
class BoundComponent : public Component {
public:
  void BindElements();

protected:
  virtual void Bind(Elements& elements) = 0;
  // After its elements are found; for what has to be right before anyone uses it.
  virtual void Bound() {}
  void ValuesSet() override { BindElements(); }
};

}  // namespace Skelder
