#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

struct sqlite3;
struct sqlite3_stmt;

namespace Skelder {

// One player's row. The state is the bytes of the answer that a login gets.
struct PlayerRecord {
  std::string Id;
  std::string State;
  int32_t OpenMatches = 0;  // entered, without a result so far
  int32_t ChestUnits = 0;   // toward the next chest
  int32_t ChestsWon = 0;
  int32_t GoldToday = 0;  // won in matches on the day `GoldDay` since 1970
  int64_t GoldDay = 0;
};

// The players, in one SQLite file that survives the end of the process at any moment. Not for several threads
// at once.
class PlayerStore {
public:
  // ":memory:" keeps them as long as the object. Throws std::runtime_error.
  explicit PlayerStore(const std::string& file);
  PlayerStore(const PlayerStore&) = delete;

  // Returns the new player's access token, which is kept nowhere.
  std::string Add(const PlayerRecord& player);
  void Save(const PlayerRecord& player);
  // Both or neither. Results are remembered for a week, longer than any match server repeats them.
  void SaveWithResult(const PlayerRecord& player, uint64_t resultId, int64_t day);
  bool KnowsResult(uint64_t resultId);
  std::optional<PlayerRecord> FindById(const std::string& id);
  std::optional<PlayerRecord> FindByToken(const std::string& token);

private:
  class Query;
  static std::optional<PlayerRecord> Read(Query& query);

  template <class T>
  using Owned = std::unique_ptr<T, int (*)(T*)>;
  using Statement = Owned<sqlite3_stmt>;
  Statement Prepare(const std::string& text);

  Owned<sqlite3> _database;
  Statement _add, _save, _findById, _findByToken, _addResult, _forgetResults, _findResult;
};

}  // namespace Skelder
