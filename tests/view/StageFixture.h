#pragma once

#include <deque>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Template.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/RecordingView.h"
#include "engine/view/Register.h"
#include "engine/view/Ribbon.h"
#include "engine/view/Stage.h"

namespace Skelder {

// A world without a window, with a little content of its own.
struct StageTest : testing::Test {
  struct Files final : IContent {
    std::map<std::string, std::string> Texts{
        {"shaders/Common.glsl", ""},
        {"shaders/Plain.glsl", ""},
        {"shaders/Plain.json", R"({"Values": {"_Radius": 3, "_Width": 5}})"},
        {"shaders/Glass.glsl", ""},
        {"shaders/Glass.json", R"({"Queue": 3000})"},
        {"materials/Plain.json", R"({"Shader": "Plain", "Values": {"_Width": 6}})"},
        {"materials/Glass.json", R"({"Shader": "Glass"})"}};
    std::optional<std::string> Read(const std::string& path) override {
      auto found = Texts.find(path);
      return found == Texts.end() ? std::nullopt : std::optional(found->second);
    }
    std::vector<std::string> List(const std::string& folder) override {
      std::vector<std::string> names;
      for (const auto& [path, text] : Texts)
        if (path.starts_with(folder + "/")) names.push_back(path.substr(folder.size() + 1));
      return names;
    }
  };

  StageTest() { AddViewComponents(Registry); }

  SceneObject& Show(const std::string& json) {
    Documents.push_back(JsonDocument::Parse(json, "test"));
    return Templates.CreateFrom(Documents.back().Root());
  }
  // At the origin, looking along z.
  Camera& AddCamera(const std::string& name = "Eye") { return Game.Create(name).Add<Camera>(); }
  void Run(double seconds) {
    for (int i = 0; i < std::lround(seconds * 60); i++) Game.Frame(1.0 / 60);
  }
  std::vector<std::string> Seen(const std::string& camera) {
    Shown.Render();
    std::vector<std::string> names;
    for (const RecordingView::Seen& seen : View.Shots[camera]) names.push_back(seen.Name);
    return names;
  }

  Files Content;
  RecordingView View;
  World Game;
  Stage& Shown = Game.AddService<Stage>(Game, View, Content);
  ComponentRegistry Registry;
  TemplateLibrary Templates{Game, Content, Registry};
  std::deque<JsonDocument> Documents;
};

}  // namespace Skelder
