#include "presentation/sound/SoundBankListLoader.h"

#include "engine/sound/SoundEngine.h"

namespace Skelder {

void SoundBank::LoadAsync(World& world, std::function<void(const SoundBank&, bool loaded)> completion) const {
  auto* engine = world.FindService<SoundEngine>();
  if (!engine || !IsValid()) return completion(*this, false);
  engine->LoadBank(Name, [bank = *this, completion](bool loaded) { completion(bank, loaded); });
}

void SoundBankListLoader::PerformSoundLoadBanks() {
  struct Counts {
    size_t ToLoad;
    int32_t Loaded = 0, WithError = 0;
  };
  auto counts = std::make_shared<Counts>(soundBanks.size());
  auto finishIfAllAnswered = [self = Ref<SoundBankListLoader>(this), counts] {
    if (!self || static_cast<size_t>(counts->Loaded + counts->WithError) != counts->ToLoad) return;
    self->loadFinish(counts->Loaded, counts->WithError);
    if (self) self->onLoadFinish();
  };
  if (soundBanks.empty()) return finishIfAllAnswered();
  for (const SoundBank& bank : std::vector(soundBanks))
    bank.LoadAsync(GetWorld(), [=](const SoundBank&, bool loaded) {
      (loaded ? counts->Loaded : counts->WithError)++;
      finishIfAllAnswered();
    });
}

}  // namespace Skelder
