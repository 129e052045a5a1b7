#include "engine/sound/Score.h"

#include <stdexcept>

namespace Skelder {

namespace {

constexpr int SixteenthsABar = 16;
constexpr int SixteenthsABeat = 4;

constexpr float StrumSeconds = 0.013f;  // the time between two strings

bool IsDrum(char letter) {
  return letter == 'x' || letter == 'X';
}

// Returns the notes for a letter, one after another, as steps above the chord or the key.
std::vector<int> StepsOf(char letter) {
  if (letter >= '1' && letter <= '9') return {letter - '1'};
  if (letter == '0') return {9};
  if (letter >= 'a' && letter <= 'g') return {letter - 'a' - 7};
  if (letter == 'v') return {0, 2, 4, 7};
  if (letter == '^') return {7, 4, 2};
  if (IsDrum(letter)) return {0};
  return {};
}

int SemitonesOf(const Score& score, const ScorePart& part, int step, int chord) {
  // Chords from 5 on are played an octave lower, so that they are near the first one.
  if (!part.Melody) step += chord <= 4 ? chord - 1 : chord - 8;
  int count = static_cast<int>(score.Scale.size());
  int octave = step >= 0 ? step / count : -((count - 1 - step) / count);
  return score.Scale[static_cast<size_t>(step - octave * count)] + 12 * (octave + part.Octave) + score.Key;
}

std::string WithoutSpaces(std::string line) {
  std::erase_if(line, [](char letter) { return letter == ' ' || letter == '|'; });
  return line;
}

Score Tidy(Score score) {
  score.Check();
  for (ScorePart& part : score.Parts)
    for (std::string& line : part.Lines) line = WithoutSpaces(line);
  return score;
}

}  // namespace

void Score::Check() const {
  auto need = [](bool holds, const std::string& expected) {
    if (!holds) throw std::invalid_argument("expected " + expected);
  };
  need(Tempo >= 30 && Tempo <= 300, "a Tempo from 30 to 300");
  need(!Scale.empty(), "a Scale with steps");
  need(!Form.empty(), "a Form, such as \"AABA\"");
  for (char round : Form) {
    auto found = Rounds.find(std::string(1, round));
    need(found != Rounds.end() && !found->second.empty(),
         std::string("chords in Rounds for the ") + round + " of the Form");
  }
  for (const ScorePart& part : Parts) {
    need(Instruments.contains(part.Instrument), "an instrument called \"" + part.Instrument + "\"");
    need(!part.Lines.empty(), "Lines for " + part.Instrument);
    for (const std::string& line : part.Lines) {
      need(!WithoutSpaces(line).empty(), "a note or a rest in each line of " + part.Instrument);
      for (char letter : WithoutSpaces(line))
        need(letter == '.' || !StepsOf(letter).empty(),
             std::string("notes 0 to 9, a to g, v, ^, x, X, or . for a rest in a line of ") +
                 part.Instrument + ", not '" + letter + "'");
    }
  }
}

Orchestra::Orchestra(Score score) : Sheet(Tidy(std::move(score))) {
  for (const ScorePart& part : Sheet.Parts)
    for (const auto& [letter, chords] : Sheet.Rounds)
      for (int chord : chords)
        for (const std::string& line : part.Lines)
          for (char letter : line)
            for (int step : StepsOf(letter))
              _notes[{part.Instrument, IsDrum(letter) ? 0 : SemitonesOf(Sheet, part, step, chord)}];
  std::map<std::string, float> levels;
  for (auto& [key, samples] : _notes) {
    const auto& [instrument, semitones] = key;
    const SoundRecipe& recipe = Sheet.Instruments.at(instrument);
    constexpr float oneOfMany = 0.85f;
    if (!levels.contains(instrument)) levels[instrument] = LevelingOf(RenderNote(recipe, 0)) * oneOfMany;
    samples = RenderNote(recipe, static_cast<float>(semitones));
    for (float& sample : samples) sample *= levels[instrument];
  }
}

const Samples& Orchestra::NoteOf(const ScorePart& part, char letter, int step, int chord) const {
  return _notes.at({part.Instrument, IsDrum(letter) ? 0 : SemitonesOf(Sheet, part, step, chord)});
}

Musicians::Musicians(std::shared_ptr<const Orchestra> orchestra, Random& random)
    : _orchestra(std::move(orchestra)), _random(random) {
  for (const ScorePart& part : _orchestra->Sheet.Parts) _players.push_back({&part});
}

void Musicians::BeginRound() {
  const Score& score = _orchestra->Sheet;
  char letter = score.Form[_round++ % score.Form.size()];
  _chords = &score.Rounds.at(std::string(1, letter));
  for (Player& player : _players) {
    const ScorePart& part = *player.Part;
    const std::string* before = player.Line;
    player.Line = nullptr;
    if (!part.Rounds.empty() && part.Rounds.find(letter) == std::string::npos) continue;
    if (_random.Value() < part.Rests) continue;
    auto count = static_cast<int32_t>(part.Lines.size());
    int32_t choice = _random.Range(0, count);
    if (&part.Lines[static_cast<size_t>(choice)] == before) choice = (choice + 1) % count;
    player.Line = &part.Lines[static_cast<size_t>(choice)];
  }
}

void Musicians::Strike(const Player& player, size_t start) {
  if (!player.Line || player.Volume < 0.01f) return;
  char letter = (*player.Line)[static_cast<size_t>(_sixteenth) % player.Line->size()];
  const ScorePart& part = *player.Part;
  int chord = (*_chords)[static_cast<size_t>(_sixteenth / SixteenthsABar)];
  // The notes aren't equally loud, as if people played them, and those on the beat are a little louder.
  float touch = _random.Range(0.85f, 1.f) * (_sixteenth % SixteenthsABeat == 0 ? 1.f : 0.88f);
  float volume = player.Volume * part.Volume * touch * (letter == 'x' ? 0.6f : 1);
  float angle = (part.Pan + 1) * Pi / 4;
  for (int step : StepsOf(letter)) {
    const Samples& note = _orchestra->NoteOf(part, letter, step, chord);
    _sounding.push_back({&note, start, 0, volume * std::cos(angle), volume * std::sin(angle)});
    start += static_cast<size_t>(StrumSeconds * SamplesPerSecond);
  }
}

Samples Musicians::PlaySixteenth(const std::string& state) {
  const Score& score = _orchestra->Sheet;
  if (!_chords || _sixteenth >= static_cast<int>(_chords->size()) * SixteenthsABar) {
    BeginRound();
    _sixteenth = 0;
  }
  auto length = static_cast<size_t>(60.f / score.Tempo / SixteenthsABeat * SamplesPerSecond);
  auto late = static_cast<size_t>(_sixteenth % 2 ? static_cast<float>(length) * score.Swing : 0);
  for (Player& player : _players) {
    const auto& in = player.Part->In;
    auto found = in.find(state);
    float volume = in.empty() ? 1 : found == in.end() ? 0 : found->second;
    player.Volume = player.Volume < 0 ? volume : Lerp(player.Volume, volume, 0.15f);
    Strike(player, late);
  }
  _sixteenth++;

  Samples out(length * 2);
  for (Sounding& now : _sounding) {
    size_t start = std::min(now.Start, length);
    size_t count = std::min(length - start, now.Note->size() - now.At);
    const float* note = now.Note->data() + now.At;
    float* to = out.data() + start * 2;
    for (size_t i = 0; i < count; i++) {
      to[i * 2] += note[i] * now.Left;
      to[i * 2 + 1] += note[i] * now.Right;
    }
    now.At += count;
    now.Start -= start;
  }
  std::erase_if(_sounding, [](const Sounding& now) { return now.At == now.Note->size(); });
  for (size_t i = 0; i < out.size(); i += 2) {
    float left = _left.Push(out[i]) * score.Room, right = _right.Push(out[i + 1]) * score.Room;
    // If many notes are loud at the same time, compress them instead of cutting them off.
    out[i] = std::tanh(out[i] + left);
    out[i + 1] = std::tanh(out[i + 1] + right);
  }
  return out;
}

}  // namespace Skelder
