/*
 * Finds the packed bundle on disk, opens it and hands it out through one library in each world.
 * Both static functions go through Open: GetAssetBundleFromName passes on its null, while
 * OpenLocalBundle throws instead. The three Bundle getters return null until LoadEssentials has
 * run.
 */
#include "core/AssetBundleLibrary.h"

#include <cstdlib>
#include <filesystem>

#include "engine/Bundle.h"

namespace Skelder {

namespace {
constexpr const char* LocalBundle = "local-bundle";
constexpr double CompletionDelaySeconds = 0.016;

// Looks for the bundle beside the program and then in the folders above it. So an installed game finds its
// own bundle, and a program in a build folder finds that build's.
std::string BundlePath(const std::string& name) {
  std::error_code error;
  // This is the Linux link to the running program. If it can't be read, the path is empty, the
  // loop doesn't run and the result is "".
  std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
  // For /opt/game/bin/play this tries /opt/game/bin, /opt/game, /opt and /, then stops, as / has
  // no relative path.
  for (std::filesystem::path folder = program; folder.has_relative_path();) {
    folder = folder.parent_path();
    std::filesystem::path file = folder / "AssetBundles" / name;
    if (std::filesystem::exists(file, error)) return file;
  }
  return "";
}

std::shared_ptr<IContent> Open(const std::string& name) {
  std::string packed = BundlePath(name);
  if (packed.empty()) return nullptr;
  std::vector<std::string> sources = {packed};
  // The packed file must exist even if this variable is set, because of the return above. An empty
  // value counts as unset.
  const char* edited = std::getenv("SKELDER_CONTENT");
  if (edited && *edited && name == LocalBundle) sources.push_back(edited);
  return std::make_shared<Bundle>(sources);
}
}  // namespace

std::optional<JsonDocument> AssetBundleWrapper::LoadAsset(const std::string& name) {
  std::string path = "config/" + name + ".json";
  auto text = _assetBundle->Read(path);
  if (!text) return std::nullopt;
  return JsonDocument::Parse(*text, path, _assetBundle.get());
}

AssetBundleLibrary& AssetBundleLibrary::GetInstance(World& world) {
  auto* library = world.FindService<AssetBundleLibrary>();
  return library ? *library : world.AddService<AssetBundleLibrary>(world);
}

std::shared_ptr<ILoadProgress> AssetBundleLibrary::LoadEssentials(std::function<void()> completion) {
  // The bundle is in place before the completion is scheduled, so the callback can use it. If
  // opening throws, the completion is never called.
  _bundle = std::make_shared<AssetBundleWrapper>(OpenLocalBundle());
  if (completion) _world.After(CompletionDelaySeconds, std::move(completion));
  return std::make_shared<CompletedLoadProgress>("essentials");
}

std::shared_ptr<IContent> AssetBundleLibrary::GetAssetBundleFromName(const std::string& name) {
  return Open(name);
}

std::shared_ptr<IContent> AssetBundleLibrary::OpenLocalBundle() {
  if (auto bundle = Open(LocalBundle)) return bundle;
  throw ContentError(
      "AssetBundles/local-bundle: expected beside the program or in a folder above it; the build makes it");
}

}  // namespace Skelder
