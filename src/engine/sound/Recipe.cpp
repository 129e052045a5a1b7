/*
 * Computes the samples of a sound from its recipe. Mix adds all notes of all layers into one
 * buffer, then applies Drive, then the echo, and Render also levels the result. A Note keeps the
 * state of one note: Turn updates its slow values, and Next makes each raw sample. A loop has a
 * fixed length, so whatever goes past its end continues at its beginning.
 */
#include "engine/sound/Recipe.h"

#include "engine/Numbers.h"
#include "engine/sound/Filter.h"

namespace Skelder {

namespace {

constexpr float Step = 1.f / SamplesPerSecond;
constexpr size_t StepsPerTurn = 32;  // the number of samples after which curves and filters are updated
constexpr float UsualFade = 0.2f;

size_t Count(float seconds) {
  return static_cast<size_t>(std::max(0, RoundHalfEven(seconds * SamplesPerSecond)));
}

float Semitones(float count) {
  return std::exp2(count / 12);
}

// Returns the same noise for the same index, so that a loop can repeat it.
float NoiseAt(uint32_t seed, uint32_t index) {
  // The unsigned products may wrap. The last step reads the bits as a signed number and divides it
  // by 2^31, which gives -1 to 1.
  uint32_t z = (index + seed * 0x9E3779B9u) * 0x85EBCA6Bu;
  z = (z ^ (z >> 15)) * 0xC2B2AE35u;
  z = (z ^ (z >> 13)) * 0x27D4EB2Fu;
  return static_cast<float>(static_cast<int32_t>(z ^ (z >> 16))) * (1.f / 2147483648.f);
}

// Rounds the jump of a wave at phase 0, which would otherwise produce wrong tones.
float Corner(float phase, float perSample) {
  // At phase 0 this returns -1, so a saw has 2 * 0 - 1 + 1 = 0 there, the middle of its jump from
  // 1 to -1. `perSample` must be below 0.5, or the two ranges would overlap; Turn limits it to
  // 0.45.
  if (phase < perSample) {
    float t = phase / perSample;
    return t + t - t * t - 1;
  }
  if (phase > 1 - perSample) {
    float t = (phase - 1) / perSample;
    return t * t + t + t + 1;
  }
  return 0;
}

float Wave(Waveform wave, float phase, float perSample) {
  switch (wave) {
    case Waveform::Triangle:
      return 4 * std::abs(phase - 0.5f) - 1;
    case Waveform::Saw:
      return 2 * phase - 1 - Corner(phase, perSample);
    case Waveform::Square: {
      float half = phase < 0.5f ? phase + 0.5f : phase - 0.5f;
      return (phase < 0.5f ? 1.f : -1.f) + Corner(phase, perSample) - Corner(half, perSample);
    }
    default:
      return std::sin(2 * Pi * phase);
  }
}

// Plays a note of a layer into `out`.
class Note {
public:
  Note(const SoundLayer& layer, float semitones, uint32_t seed, size_t loop)
      : _layer(layer),
        _factor(Semitones(semitones)),
        _fade(std::max(layer.Fade.value_or(UsualFade), 0.001f)),
        _ratio(layer.Ring.x),
        _seed(seed),
        _loop(loop),
        _steady(loop && !layer.Fade) {
    if (_steady) CloseLoop();
  }

  // Adds to what is already in `out`. In a loop of 1000 samples, a note of 300 that starts at 900
  // fills 900 to 999 and then 0 to 199.
  void Play(Samples& out, size_t start) {
    size_t length = _steady ? _loop : Count(_layer.Rise + _layer.Hold + _fade);
    if (!_loop) out.resize(std::max(out.size(), start + length));
    // A steady layer needs one round until it is stable. The loop contains the second round.
    for (int round = _steady ? 0 : 1; round < 2; round++)
      for (size_t i = 0; i < length; i++) {
        if (i % StepsPerTurn == 0) Turn(static_cast<float>(i) * Step);
        float sample = Next(i) * _volume;
        if (_filtersLow) _low.Push(sample), sample = _low.Low;
        if (_filtersHigh) _high.Push(sample), sample = _high.High;
        // Comes after the filters, because they must settle during the round that isn't heard.
        if (round == 0) continue;
        float time = static_cast<float>(i) * Step;
        size_t at = start + i;
        out[_loop ? at % _loop : at] += sample * (_steady ? 1 : Envelope(time));
      }
  }

private:
  // Use a whole number of waves, so that the end of the loop fits its beginning.
  void CloseLoop() {
    float waves = 0;
    // Counts the waves in the same steps as Play, which keeps the pitch for a whole turn. If the
    // loop holds 440.4 waves, the factor is multiplied by 440 / 440.4.
    for (size_t i = 0; i < _loop; i += StepsPerTurn)
      waves += PitchAt(static_cast<float>(i) * Step) * Step *
               static_cast<float>(std::min(StepsPerTurn, _loop - i));
    // This would round to no waves at all, and the ratio would then be divided by 0.
    if (waves < 0.5f) return;
    _factor *= std::round(waves) / waves;
    _ratio = std::round(std::round(waves) * _ratio) / std::round(waves);
  }
  // In a loop, everything that swings must do so a whole number of times.
  float Swing(float timesASecond, float time) const {
    if (_steady) {
      float length = static_cast<float>(_loop) * Step;
      // In a loop of 2 seconds, 3.3 times a second would be 6.6 swings. They become 7, which is
      // 3.5 a second.
      timesASecond = std::max(1.f, std::round(timesASecond * length)) / length;
    }
    return std::sin(2 * Pi * timesASecond * time);
  }
  float PitchAt(float time) const {
    float pitch = _layer.Pitch.At(time) * _factor;
    if (_layer.Vibrato.y != 0) pitch *= Semitones(Swing(_layer.Vibrato.x, time) * _layer.Vibrato.y);
    return pitch;
  }
  float Envelope(float time) const {
    if (time < _layer.Rise) return time / _layer.Rise;
    float fading = (time - _layer.Rise - _layer.Hold) / _fade;
    // The factor (1 - fading) brings the curve down to exactly 0. The exponential alone would stop
    // at about 0.007.
    return fading <= 0 ? 1 : fading >= 1 ? 0 : std::exp(-5 * fading) * (1 - fading);
  }

  void Turn(float time) {
    _perSample = std::min(PitchAt(time) * Step, 0.45f);
    _volume = _layer.Volume;
    if (_layer.Tremble.y != 0)
      _volume *= 1 - _layer.Tremble.y * (0.5f + 0.5f * Swing(_layer.Tremble.x, time));
    _ring = _layer.Ring.y * (_steady ? 1 : Envelope(time));
    if ((_filtersLow = !_layer.Below.IsEmpty())) _low.Set(_layer.Below.At(time), _layer.Resonance);
    if ((_filtersHigh = !_layer.Above.IsEmpty())) _high.Set(_layer.Above.At(time));
  }

  static float Advance(float phase, float step) {
    phase += step;
    return phase - std::floor(phase);
  }
  float Next(size_t index) {
    if (_layer.Wave == Waveform::Noise) return NoiseAt(_seed, static_cast<uint32_t>(index));
    if (_layer.Wave == Waveform::String) return Pluck();
    float phase = _phase;
    if (_ring != 0) {
      phase += _ring * std::sin(2 * Pi * _ringPhase) / (2 * Pi);
      phase -= std::floor(phase);
      _ringPhase = Advance(_ringPhase, _perSample * _ratio);
    }
    _phase = Advance(_phase, _perSample);
    return Wave(_layer.Wave, phase, _perSample);
  }

  // A plucked string: short noise that is repeated and gets duller each time.
  float Pluck() {
    float length = 1 / std::max(_perSample, 0.001f);
    if (_string.empty()) {
      // The pitch at the first call decides the size. If the pitch falls later, the reads below
      // are limited to this size.
      _string.resize(static_cast<size_t>(length) + 2);
      float dull = 0;
      for (size_t i = 0; i < _string.size(); i++)
        _string[i] = dull += (NoiseAt(_seed, static_cast<uint32_t>(i)) - dull) * 0.5f;
    }
    // Averaging two neighbours below delays the sound by half a sample, so this reads half a
    // sample less far back: a wave of 100 samples is read between 99 and 100 steps ago.
    size_t whole = std::min(static_cast<size_t>(length - 0.5f), _string.size() - 1);
    float part = length - 0.5f - static_cast<float>(whole);
    auto past = [&](size_t steps) { return _string[(_at + _string.size() - steps) % _string.size()]; };
    float sample = Lerp(past(whole), past(std::min(whole + 1, _string.size() - 1)), std::min(part, 1.f));
    // Twice 0.4985 is 0.997, so even low tones lose a little in each round, and the string falls
    // silent.
    float rounded = (sample + _before) * 0.4985f;
    _before = sample;
    _string[_at] = rounded;
    _at = (_at + 1) % _string.size();
    return sample * 1.5f;
  }

  const SoundLayer& _layer;
  float _factor, _fade, _ratio;
  uint32_t _seed;
  size_t _loop;
  bool _steady;
  float _phase = 0, _ringPhase = 0, _perSample = 0, _volume = 1, _ring = 0;
  bool _filtersLow = false, _filtersHigh = false;
  Filter _low, _high;
  std::vector<float> _string;
  size_t _at = 0;
  float _before = 0;
};

Samples Mix(const SoundRecipe& recipe, float semitones, uint32_t take) {
  size_t loop = Count(recipe.Loop);
  Samples out(loop);
  // Each note gets its own seed. Takes are 7919 apart, so neighbouring ones share no noise unless
  // a recipe has more notes than that.
  uint32_t seed = take * 7919;
  for (const SoundLayer& layer : recipe.Layers)
    for (size_t i = 0; i < layer.Notes.size(); i++) {
      Note note(layer, layer.Notes[i] + semitones, ++seed, loop);
      note.Play(out, Count(layer.At + static_cast<float>(i) * layer.Every));
    }
  if (recipe.Drive > 0) {
    float drive = 1 + recipe.Drive * 8;
    // With a Drive of 0.5, `drive` is 5: quiet samples grow about 2.2 times, and none exceeds
    // 0.45.
    for (float& sample : out) sample = std::tanh(sample * drive) / std::sqrt(drive);
  }
  if (recipe.Room > 0) {
    if (!loop) out.resize(out.size() + Count(Room::TailSeconds));
    Room room;
    // In a loop, the first round only fills the room, so that the beginning contains the echo of
    // the end.
    for (int round = loop ? 0 : 1; round < 2; round++)
      for (float& sample : out) {
        float echo = room.Push(sample) * recipe.Room;
        if (round == 1) sample += echo;
      }
  }
  if (!loop)  // fades out, so that there is no click at the end
    for (size_t i = 0, last = std::min<size_t>(out.size(), 200); i < last; i++)
      out[out.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(last);
  return out;
}

}  // namespace

Samples Render(const SoundRecipe& recipe, uint32_t take) {
  Samples samples = Mix(recipe, 0, take);
  Level(samples);
  return samples;
}

Samples RenderNote(const SoundRecipe& recipe, float semitones) {
  return Mix(recipe, semitones, 0);
}

float LevelingOf(const Samples& samples) {
  // People hear low tones less and those around three kilohertz best. They judge a sound by its loudest
  // moment that is long enough to be noticed.
  constexpr size_t moment = SamplesPerSecond / 20;
  Filter low, high;
  low.Set(120);
  high.Set(1800);
  double sum = 0, most = 0;
  float peak = 0;
  std::vector<float> power(samples.size());
  for (size_t i = 0; i < samples.size(); i++) {
    low.Push(samples[i]);
    high.Push(low.High);
    float heard = low.High + high.High * 0.5f;
    sum += power[i] = heard * heard;
    // Keeps `sum` to the last `moment` samples. A sound shorter than that is still divided by the
    // full moment, and so counts as quieter.
    if (i >= moment) sum -= power[i - moment];
    most = std::max(most, sum);
    peak = std::max(peak, std::abs(samples[i]));
  }
  if (peak <= 0) return 1;
  constexpr float loudness = 0.3f, highest = 1.2f;  // above 1, because Level flattens the highest peaks
  return std::min(highest / peak, loudness / static_cast<float>(std::sqrt(most / moment)));
}

void Level(Samples& samples) {
  float factor = LevelingOf(samples);
  constexpr float straight = 0.5f, room = 0.45f;
  for (float& sample : samples) {
    sample *= factor;
    // Samples up to 0.5 stay as they are, and higher ones approach 0.95: 1.2 becomes about 0.91.
    // The curve starts with a slope of 1, so there is no kink where the two parts meet.
    float above = std::abs(sample) - straight;
    if (above > 0) sample = std::copysign(straight + room * std::tanh(above / room), sample);
  }
}

}  // namespace Skelder
