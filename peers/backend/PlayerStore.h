#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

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
  int64_t LastSeen = 0;  // when the player came or left, in Unix seconds
};

// How one player stands to another. Each pair is stored from both sides.
enum class Relationship {
  None = 0,
  Sent = 1,      // has asked the other to be a friend
  Received = 2,  // was asked
  Friends = 3,
  Ended = 4,  // were friends: a social network doesn't make them friends again, a code does
};

struct RankedPlayer {
  std::string Id;
  int32_t Trophies = 0;
};

// A code for people to type: letters and digits that nobody mistakes for others.
std::string NewCode(size_t length);

// The players, in one SQLite file that survives the end of the process at any moment. Not for several threads
// at once.
class PlayerStore {
public:
  // ":memory:" keeps them as long as the object. Throws std::runtime_error.
  explicit PlayerStore(const std::string& file);
  PlayerStore(const PlayerStore&) = delete;

  // All that is stored meanwhile, or nothing of it unless it is committed. One at a time.
  class Transaction {
  public:
    explicit Transaction(PlayerStore& store);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    void Commit();

  private:
    PlayerStore& _store;
    bool _isOpen = true;
  };

  // Returns the new player's access token.
  std::string Add(const PlayerRecord& player);
  // Another one, for another device. Tokens can't be read back: only their hashes are kept.
  std::string AddToken(const std::string& playerId);
  void Save(const PlayerRecord& player);
  // Results are remembered for a week, longer than any match server repeats them.
  void AddResult(uint64_t resultId, int64_t day);
  bool KnowsResult(uint64_t resultId);
  // Of a sale for money. False for one that is known already.
  bool AddOrder(const std::string& number);
  std::optional<PlayerRecord> FindById(const std::string& id);
  std::optional<PlayerRecord> FindByToken(const std::string& token);

  // The code by which others find the player: always the same.
  std::string FriendCode(const std::string& playerId);
  std::string FindByFriendCode(const std::string& code);  // empty for none

  Relationship RelationshipOf(const std::string& playerId, const std::string& otherId);
  std::vector<std::pair<std::string, Relationship>> RelationshipsOf(const std::string& playerId);
  void Relate(const std::string& playerId, const std::string& otherId, Relationship relationship);

  // Accounts and the users of social services belong together one to one. Empty for none.
  std::string FindLinked(const std::string& provider, const std::string& userId);
  std::string LinkOf(const std::string& provider, const std::string& playerId);
  void Link(const std::string& provider, const std::string& userId, const std::string& playerId);

  // The ranking of one character, or of all trophies for "". The best first; who has none isn't ranked.
  void Rank(const std::string& character, const RankedPlayer& player);
  std::vector<RankedPlayer> Ranking(const std::string& character, int64_t from, int64_t count);
  std::pair<int32_t, int32_t> TrophiesAndRank(const std::string& character, const std::string& playerId);

private:
  class Query;
  static std::optional<PlayerRecord> Read(Query& query);
  static std::string FirstText(Query& query);

  template <class T>
  using Owned = std::unique_ptr<T, int (*)(T*)>;
  using Statement = Owned<sqlite3_stmt>;
  // One run of a statement, which is prepared the first time.
  Query Run(const char* text);

  Owned<sqlite3> _database;
  std::map<const char*, Statement> _statements;  // by their literal
};

}  // namespace Skelder
