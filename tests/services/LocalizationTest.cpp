#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "../support/NewFolder.h"
#include "core/AssetBundleLibrary.h"
#include "engine/WholeFile.h"
#include "services/LocalizationManager.h"

namespace Skelder {
namespace {

using testing::HasSubstr;

struct Tables : IContent {
  std::map<std::string, std::string> Files = {
      {"Localization/localization_metadata.json",
       R"({"build_time_languages": ["en-US", "pt-BR", "xx-YY"], "using_keep_file": false})"},
      {"Localization/en-US.json", R"({"vorn_i18n_version": "1.2", "hello": "Hello {0}", "only": "English",
        "braces": "{{{0}}}", "broken": "{0"})"},
      {"Localization/pt-BR.json", R"({"hello": "Olá {0}", "broken": "{0", "braces": "{1}"})"}};
  std::optional<std::string> Read(const std::string& path) override {
    auto found = Files.find(path);
    return found == Files.end() ? std::nullopt : std::optional(found->second);
  }
  std::vector<std::string> List(const std::string&) override { return {}; }
};

struct LocalizationTest : testing::Test {
  const std::string Folder = NewFolder("texts");
  Tables Content;
  Preferences Store;
  World Game;
  std::unique_ptr<LocalizationManager> Texts =
      std::make_unique<LocalizationManager>(Game, Content, Store, Folder);

  void Select(const std::string& language) {
    bool done = false;
    Texts->StartSetPreferredLanguage(language, [&] { done = true; });
    for (int i = 0; i < 2000 && !done; i++) {
      Game.Frame(0.01);
      std::this_thread::sleep_for(std::chrono::milliseconds(done ? 0 : 1));
    }
    EXPECT_TRUE(done);
  }
};

TEST_F(LocalizationTest, FallsBackFromTheLanguageToEnglishToTheKey) {
  EXPECT_EQ(Texts->GetLocalizedString("hello", "Ana"), "hello");
  Texts->Initialize("en-US");
  Texts->StartLoadLanguageStrings({});
  EXPECT_EQ(Texts->GetLocalizedString("hello", "Ana"), "Hello Ana");
  Select("pt-BR");
  EXPECT_EQ(Texts->GetLocalizedString("hello", 7), "Olá 7");
  EXPECT_EQ(Texts->GetLocalizedString("only"), "English");
  EXPECT_EQ(Texts->GetLocalizedString("nowhere"), "nowhere");
  std::string logged;
  LogCapture capture([&](LogLevel, std::string_view text) { logged += text; });
  EXPECT_EQ(Texts->GetLocalizedString("braces", "x"), "{x}")
      << "a text that fails gives way to the English one";
  EXPECT_EQ(Texts->GetLocalizedString("broken", "x"), "broken");
  EXPECT_THAT(logged, HasSubstr("Format exception: "));
  Select("en-US");
  EXPECT_EQ(Texts->GetLocalizedString("hello", "Ana"), "Hello Ana");
  EXPECT_EQ(Store.GetString("Localization.SelectedLanguage"), "en-US");
}

TEST_F(LocalizationTest, ListsThePackagedLanguagesByTheirOwnNames) {
  Texts->Initialize("en-US");
  ASSERT_EQ(Texts->BuildTimeLanguages().size(), 3u);
  EXPECT_EQ(Texts->BuildTimeLanguages()[1].DisplayName, "Português");
  EXPECT_EQ(Texts->BuildTimeLanguages()[2].DisplayName, "xx-YY");
}

TEST_F(LocalizationTest, DownloadedTextsLieOverThePackagedOnes) {
  WriteWholeFile(Folder + "/pt-BR.json", R"({"hello": "Oi {0}", "new": "novo", "vorn_i18n_version": "2.0"})");
  Texts->Initialize("en-US");
  Select("pt-BR");
  EXPECT_EQ(Texts->GetLocalizedString("hello", "Ana"), "Oi Ana");
  EXPECT_EQ(Texts->GetLocalizedString("new"), "novo");
  EXPECT_EQ(Texts->GetLocalLocalizationVersion("pt-BR"), "2.0");
  WriteWholeFile(Folder + "/pt-BR.json", "{ half a fi");
  Select("en-US");
  Select("pt-BR");
  EXPECT_EQ(Texts->GetLocalizedString("hello", "Ana"), "Olá Ana") << "a damaged download changes nothing";
}

// All languages must have the same keys and placeholders.
TEST(PackagedTexts, SayTheSameInEveryLanguage) {
  auto content = AssetBundleLibrary::OpenLocalBundle();
  Preferences store;
  World world;
  LocalizationManager texts(world, *content, store);
  texts.Initialize("en-US");
  auto english = *texts.LoadMergedLocalAndRemoteStrings("en-US");
  EXPECT_GT(english.size(), 100u);
  auto count = [](const std::string& text) { return std::count(text.begin(), text.end(), '{'); };
  for (const auto& language : texts.BuildTimeLanguages()) {
    auto table = *texts.LoadMergedLocalAndRemoteStrings(language.Id);
    EXPECT_EQ(table.size(), english.size()) << language.Id;
    for (const auto& [key, text] : english)
      EXPECT_EQ(count(table[key]), count(text)) << language.Id << ": " << key;
  }
}

}  // namespace
}  // namespace Skelder
