#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/LoadProgress.h"
#include "engine/Template.h"
#include "engine/World.h"

// The packaged content: one file, "local-bundle", which the build makes from the folder content/. Set the
// environment variable SKELDER_CONTENT to that folder to try out changes without packing them.
namespace Skelder {

// One part of the content, by its purpose.
class IAssetBundleWrapper {
public:
  virtual ~IAssetBundleWrapper() = default;
  // Loads a configuration by name: "CharactersConfigData" is the file config/CharactersConfigData.json.
  virtual std::optional<JsonDocument> LoadAsset(const std::string& name) = 0;
  // All files: templates, pictures, texts.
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
  // Loads everything that the game needs at its start. `completion` is called in a later frame.
  virtual std::shared_ptr<ILoadProgress> LoadEssentials(std::function<void()> completion) = 0;
};

// There is one in each world. All parts of the content come from the one bundle.
class AssetBundleLibrary final : public IAssetBundleLibrary {
public:
  static AssetBundleLibrary& GetInstance(World& world);
  explicit AssetBundleLibrary(World& world) : _world(world) {}

  Bundle BundleViews() const override { return _bundle; }
  Bundle BundleGameplay() const override { return _bundle; }
  Bundle BundleConfig() const override { return _bundle; }
  // Throws ContentError if the bundle is missing.
  std::shared_ptr<ILoadProgress> LoadEssentials(std::function<void()> completion) override;

  // Returns null if there is no such bundle.
  static std::shared_ptr<IContent> GetAssetBundleFromName(const std::string& name);
  // Opens the game's bundle without a world, for tools and tests. Throws ContentError if it is missing.
  static std::shared_ptr<IContent> OpenLocalBundle();

private:
  World& _world;
  Bundle _bundle;
};

}  // namespace Skelder
