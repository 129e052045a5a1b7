#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Random.h"
#include "engine/sound/Filter.h"
#include "engine/sound/Recipe.h"

// Music is written as a score and played anew each time, so that it never repeats exactly.
namespace Skelder {

struct ScorePart {
  std::string Instrument;
  // One of these lines is played in each round. Each letter lasts a sixteenth, and spaces have no meaning.
  //   . a pause   1 to 9 and 0 for ten: steps of the scale above the chord   a to g: 1 to 7, an octave lower
  //   v a chord, struck downwards   ^ upwards   x a drum   X a loud drum   | has no meaning
  // A line that is shorter than the round is repeated.
  std::vector<std::string> Lines;
  std::string Rounds;   // plays only in these rounds; if empty, in all
  bool Melody = false;  // its steps start from the key instead of the chord
  int Octave = 0;
  float Volume = 1;
  float Pan = 0;
  float Rests = 0;  // the share of the rounds in which it is silent, from 0 to 1
  // The volume in each state; silent in states that aren't listed; if empty, always 1
  std::map<std::string, float> In;
  static constexpr auto Fields = FieldList(
      Field("Instrument", &ScorePart::Instrument), Field("Lines", &ScorePart::Lines),
      Field("Rounds", &ScorePart::Rounds), Field("Melody", &ScorePart::Melody),
      Field("Octave", &ScorePart::Octave), Field("Volume", &ScorePart::Volume), Field("Pan", &ScorePart::Pan),
      Field("Rests", &ScorePart::Rests), Field("In", &ScorePart::In));
};

struct Score {
  float Tempo = 100;  // beats per minute
  float Swing = 0;    // the delay of every second sixteenth, as a share of its length
  int Key = 0;        // all instruments except drums are higher by this many semitones
  std::vector<int> Scale = {0, 2, 4, 5, 7, 9, 11};
  std::map<std::string, std::vector<int>> Rounds;  // by letter: a chord for each bar, as steps of the scale
  std::string Form;                                // the order of the rounds, which is repeated
  std::string State;                               // the group whose state controls the volumes of the parts
  float Room = 0;
  std::map<std::string, SoundRecipe> Instruments;
  std::vector<ScorePart> Parts;
  static constexpr auto Fields =
      FieldList(Field("Tempo", &Score::Tempo), Field("Swing", &Score::Swing), Field("Key", &Score::Key),
                Field("Scale", &Score::Scale), Field("Rounds", &Score::Rounds), Field("Form", &Score::Form),
                Field("State", &Score::State), Field("Room", &Score::Room),
                Field("Instruments", &Score::Instruments), Field("Parts", &Score::Parts));

  // Throws std::invalid_argument if the score can't be played.
  void Check() const;
};

// A score with all the notes that it needs.
class Orchestra {
public:
  explicit Orchestra(Score score);
  const Score Sheet;
  const Samples& NoteOf(const ScorePart& part, char letter, int step, int chord) const;

private:
  std::map<std::pair<std::string, int>, Samples> _notes;  // by instrument and semitones
};

// Plays a score.
class Musicians {
public:
  Musicians(std::shared_ptr<const Orchestra> orchestra, Random& random);

  const Score& Sheet() const { return _orchestra->Sheet; }
  // Returns the next sixteenth as alternating left and right samples. If the state has changed, parts start
  // or stop here.
  Samples PlaySixteenth(const std::string& state);
  // Returns how many notes are heard now or ring on.
  size_t NotesSounding() const { return _sounding.size(); }

private:
  struct Player {
    const ScorePart* Part;
    const std::string* Line = nullptr;  // null while the part is silent
    float Volume = -1;
  };
  struct Sounding {
    const Samples* Note;
    size_t Start;  // in this sixteenth or one of the next
    size_t At;
    float Left, Right;
  };
  void BeginRound();
  void Strike(const Player& player, size_t start);

  std::shared_ptr<const Orchestra> _orchestra;
  Random& _random;
  std::vector<Player> _players;
  std::vector<Sounding> _sounding;
  const std::vector<int>* _chords = nullptr;
  size_t _round = 0;
  int _sixteenth = 0;  // in the round
  Room _left, _right{23};
};

}  // namespace Skelder
