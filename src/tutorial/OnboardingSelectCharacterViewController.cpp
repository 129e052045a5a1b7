/*
 * Lets a new player choose a character, then opens the lesson. The constructor fills the cards
 * from InitialCharacters and connects their signals with the card's index. A click on a card just
 * moves the selection, while its button sends the choice through the player client. Success
 * updates the local caches and opens the next screen; failure shows a popup and enables the
 * buttons again.
 */
#include "tutorial/OnboardingSelectCharacterViewController.h"

#include "metagame/TutorialConstants.h"
#include "presentation/sound/SoundsManager.h"
#include "screens/Menus.h"
#include "ui/LocalizedText.h"

namespace Skelder {

using TutorialConstants::InitialCharacters;

OnboardingSelectCharacterViewController::OnboardingSelectCharacterViewController(
    const ViewControllerFactory& screens)
    : ViewControllerOf(screens.View<"ui/OnboardingSelectCharacterView">()), _screens(screens) {
  const auto& choices = _view->Choices();
  // The shorter list sets the limit. A card without an initial character is neither filled nor
  // connected.
  for (size_t i = 0; i < choices.size() && i < InitialCharacters.size(); i++) {
    const CharacterObject& character =
        *screens.Shared.GameConfig->CharactersConfig.GetCharacterByKey(InitialCharacters[i]);
    choices[i]->Setup(character, Localized(_view->GetWorld(), character.Name),
                      Localized(_view->GetWorld(), character.CharacterType));
    // The index is captured by value, since i is gone when the signal is raised.
    choices[i]->OnCharacterClicked.ConnectForever([this, i] { OnCharacterClicked(i); });
    choices[i]->OnSelectButtonClicked.ConnectForever([this, i] { OnSelectElement(i); });
  }
}

void OnboardingSelectCharacterViewController::Present() {
  _screens.Shared.Wireframe.DismissLoading("starting");
  SoundsManager::PlayMusic(_view->GetWorld(), SoundType::MusicMetagameStart, SoundType::MusicMetagameStop);
}

void OnboardingSelectCharacterViewController::OnCharacterClicked(size_t index) {
  const auto& choices = _view->Choices();
  // The sound plays only if the click changes the selection. This must be asked before the loop,
  // which marks the card as selected.
  if (choices[index]->IsUnselectedState()) SoundsManager::Play(SoundType::ButtonCommon, _view->GetObject());
  for (size_t i = 0; i < choices.size(); i++) choices[i]->SetSelected(i == index);
}

void OnboardingSelectCharacterViewController::EnableSelectButtons(bool enable) {
  for (const auto& choice : _view->Choices()) choice->EnableSelectButton(enable);
}

void OnboardingSelectCharacterViewController::OnSelectElement(size_t index) {
  // All buttons stay disabled while the request runs, so that a second choice can't be sent
  // meanwhile. Only a failure enables them again, because success leaves this screen.
  EnableSelectButtons(false);
  const std::string character = InitialCharacters.at(index);
  // Both callbacks are bound to _lifetime because they use this controller, and the answer may
  // come after it is gone.
  _screens.Shared.Clients.GetPlayerClient().ChangePlayerChar(
      character, _lifetime.Bind([this, character] { OnChangeCharacterWithSuccess(character); }),
      _lifetime.Bind([this](const std::string& code) { OnChangeCharacterWithoutSuccess(code); }));
}

void OnboardingSelectCharacterViewController::OnChangeCharacterWithSuccess(const std::string& character) {
  const MetagameClientFactory& clients = _screens.Shared.Clients;
  clients.Caches.InventoryCache->SetupInitialCharacter(character);
  auto& loadouts = clients.Caches.LoadoutCache->Loadouts;
  if (!loadouts.empty()) {
    // Keeps the first loadout and gives it to the chosen character: of 3 loadouts, the last 2 are
    // dropped. An empty list is left empty.
    loadouts.resize(1);
    loadouts.front().CharId = character;
  }
  // No callbacks are passed, so the next screen opens without waiting for the result.
  clients.GetPlayerClient().CompleteTutorialStep();
  _screens.Open(Onboarding);
}

void OnboardingSelectCharacterViewController::OnChangeCharacterWithoutSuccess(const std::string& code) {
  LogError("The new player's character could not be changed: " + code);
  PresentViewController(
      _screens.CreateAutoDestroyablePopupViewController("Error", "Something went wrong. Try again"));
  EnableSelectButtons(true);
}

}  // namespace Skelder
