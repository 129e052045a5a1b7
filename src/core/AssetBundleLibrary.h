#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/LoadProgress.h"
#include "engine/Template.h"
#include "engine/World.h"

// The packaged content: one file, "local-bundle", made by the build from the folder content/. Set the
// environment variable SKELDER_CONTENT to that folder to play what is being edited without packing it.
namespace Skelder {

// A part of the content, asked for by what it is needed for.
class IAssetBundleWrapper {
public:
  virtual ~IAssetBundleWrapper() = default;
  // A stored configuration by name: "CharactersConfigData" is the file config/CharactersConfigData.json.
  virtual std::optional<JsonDocument> LoadAsset(const std::string& name) = 0;
  // Every file: templates, pictures, texts.
  virtual IContent& Content() = 0;
};

class AssetBundleWrapper final : public IAssetBundleWrapper {
public:
  explicit AssetBundleWrapper(std::shared_ptr<IContent> assetBundle) : _assetBundle(std::move(assetBundle)) {}
  std::optional<JsonDocument> LoadAsset(const std::string& name) override;
  IContent& Content() override { return *_assetBundle; }

private:
  std::shared_ptr<IContent> _assetBundle;
};

class IAssetBundleLibrary {
public:
  using Bundle = std::shared_ptr<IAssetBundleWrapper>;
  virtual ~IAssetBundleLibrary() = default;
  virtual Bundle BundleViews() const = 0;     // screens
  virtual Bundle BundleGameplay() const = 0;  // gameplay objects and configuration
  virtual Bundle BundleConfig() const = 0;    // metagame and sound configuration
  // Opens what the game can't start without. `completion` runs on a later frame.
  virtual std::shared_ptr<ILoadProgress> LoadEssentials(std::function<void()> completion) = 0;
};

// One in each world. All its roles are served from the one bundle.
class AssetBundleLibrary final : public IAssetBundleLibrary {
public:
  static AssetBundleLibrary& GetInstance(World& world);
  explicit AssetBundleLibrary(World& world) : _world(world) {}

  Bundle BundleViews() const override { return _bundle; }
  Bundle BundleGameplay() const override { return _bundle; }
  Bundle BundleConfig() const override { return _bundle; }
  // Throws ContentError when the bundle is missing.
  std::shared_ptr<ILoadProgress> LoadEssentials(std::function<void()> completion) override;

  // Null when there is no such bundle.
  static std::shared_ptr<IContent> GetAssetBundleFromName(const std::string& name);
  // The game's bundle for whoever needs no world: tools and tests. Throws ContentError when it is missing.
  static std::shared_ptr<IContent> OpenLocalBundle();

private:
  World& _world;
  Bundle _bundle;
};

}  // namespace Skelder
