#include "PlayerStore.h"

#include <openssl/sha.h>
#include <sqlite3.h>
#include <stdexcept>

#include "engine/Uuid.h"

namespace Skelder {

namespace {

// How the file came to its present form. A file that has seen the first N steps says so in its user_version
// and gets the rest when it is opened, so a step that has been released is never changed: add another one.
constexpr const char* Steps[] = {
    R"(CREATE TABLE IF NOT EXISTS players (
         id TEXT PRIMARY KEY,
         token BLOB NOT NULL UNIQUE,  -- its SHA-256: whoever reads the file can't log in with it
         state BLOB NOT NULL,
         in_match INTEGER NOT NULL,
         chest_units INTEGER NOT NULL,
         chests_won INTEGER NOT NULL,
         gold_today INTEGER NOT NULL,
         gold_day INTEGER NOT NULL
       ) WITHOUT ROWID)",
    R"(ALTER TABLE players RENAME COLUMN in_match TO open_matches;
       CREATE TABLE results (id INTEGER PRIMARY KEY, day INTEGER NOT NULL))",
};

std::string Hash(const std::string& token) {
  std::string hash(SHA256_DIGEST_LENGTH, '\0');
  SHA256(reinterpret_cast<const unsigned char*>(token.data()), token.size(),
         reinterpret_cast<unsigned char*>(hash.data()));
  return hash;
}

std::string NewToken() {
  std::string token;
  for (char byte : UnguessableBytes(32)) {
    constexpr char digits[] = "0123456789abcdef";
    token += digits[static_cast<uint8_t>(byte) >> 4];
    token += digits[byte & 15];
  }
  return token;
}

}  // namespace

// One run of a statement.
class PlayerStore::Query {
public:
  explicit Query(sqlite3_stmt* statement) : _statement(statement) {}
  ~Query() {
    sqlite3_reset(_statement);
    sqlite3_clear_bindings(_statement);
  }
  Query& Text(const std::string& value) {
    sqlite3_bind_text(_statement, ++_bound, value.data(), static_cast<int>(value.size()), SQLITE_TRANSIENT);
    return *this;
  }
  Query& Blob(const std::string& value) {
    sqlite3_bind_blob(_statement, ++_bound, value.data(), static_cast<int>(value.size()), SQLITE_TRANSIENT);
    return *this;
  }
  Query& Number(int64_t value) {
    sqlite3_bind_int64(_statement, ++_bound, value);
    return *this;
  }
  Query& Progress(const PlayerRecord& player) {
    return Number(player.OpenMatches)
        .Number(player.ChestUnits)
        .Number(player.ChestsWon)
        .Number(player.GoldToday)
        .Number(player.GoldDay);
  }
  // Whether there is a row.
  bool Step() {
    const int result = sqlite3_step(_statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
      throw std::runtime_error(std::string("The players' file: ") +
                               sqlite3_errmsg(sqlite3_db_handle(_statement)));
    return result == SQLITE_ROW;
  }
  std::string Bytes(int column) const {
    const auto* data = static_cast<const char*>(sqlite3_column_blob(_statement, column));
    return data ? std::string(data, static_cast<size_t>(sqlite3_column_bytes(_statement, column))) : "";
  }
  int64_t Whole(int column) const { return sqlite3_column_int64(_statement, column); }

private:
  sqlite3_stmt* _statement;
  int _bound = 0;
};

namespace {

void Run(sqlite3* database, const std::string& text) {
  if (sqlite3_exec(database, text.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
    throw std::runtime_error(sqlite3_errmsg(database));
}

size_t Version(sqlite3* database) {
  int64_t version = 0;
  const auto read = [](void* to, int, char** values, char**) {
    *static_cast<int64_t*>(to) = std::atoll(values[0]);
    return 0;
  };
  if (sqlite3_exec(database, "PRAGMA user_version", read, &version, nullptr) != SQLITE_OK)
    throw std::runtime_error(sqlite3_errmsg(database));
  return static_cast<size_t>(version);
}

void Upgrade(sqlite3* database) {
  Run(database, "BEGIN IMMEDIATE");  // ends with the connection if a step fails
  const size_t version = Version(database);
  if (version > std::size(Steps))
    throw std::runtime_error("its version is " + std::to_string(version) + " and this backend knows " +
                             std::to_string(std::size(Steps)) + ": a later backend has written it");
  for (size_t step = version; step < std::size(Steps); step++) Run(database, Steps[step]);
  Run(database, "PRAGMA user_version = " + std::to_string(std::size(Steps)));
  Run(database, "COMMIT");
}

sqlite3* Open(const std::string& file) {
  sqlite3* database = nullptr;
  try {
    if (sqlite3_open(file.c_str(), &database) != SQLITE_OK)
      throw std::runtime_error(sqlite3_errmsg(database));
    sqlite3_busy_timeout(database, 2000);
    Run(database, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL");
    Upgrade(database);
    return database;
  } catch (const std::exception& problem) {
    const std::string text = file + ": " + problem.what();
    sqlite3_close(database);
    throw std::runtime_error(text);
  }
}

const std::string Select =
    "SELECT id, state, open_matches, chest_units, chests_won, gold_today, gold_day FROM players ";

}  // namespace

PlayerStore::PlayerStore(const std::string& file)
    : _database(Open(file), sqlite3_close),
      _add(
          Prepare("INSERT INTO players (id, token, state, open_matches, chest_units, chests_won, gold_today, "
                  "gold_day) VALUES (?, ?, ?, ?, ?, ?, ?, ?)")),
      _save(Prepare(
          "UPDATE players SET state = ?, open_matches = ?, chest_units = ?, chests_won = ?, gold_today = ?, "
          "gold_day = ? WHERE id = ?")),
      _findById(Prepare(Select + "WHERE id = ?")),
      _findByToken(Prepare(Select + "WHERE token = ?")),
      _addResult(Prepare("INSERT INTO results (id, day) VALUES (?, ?)")),
      _forgetResults(Prepare("DELETE FROM results WHERE day < ?")),
      _findResult(Prepare("SELECT id FROM results WHERE id = ?")) {}

PlayerStore::Statement PlayerStore::Prepare(const std::string& text) {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(_database.get(), text.c_str(), -1, &statement, nullptr) != SQLITE_OK)
    throw std::runtime_error(text + ": " + sqlite3_errmsg(_database.get()));
  return {statement, sqlite3_finalize};
}

std::string PlayerStore::Add(const PlayerRecord& player) {
  std::string token = NewToken();
  Query(_add.get()).Text(player.Id).Blob(Hash(token)).Blob(player.State).Progress(player).Step();
  return token;
}

void PlayerStore::Save(const PlayerRecord& player) {
  Query(_save.get()).Blob(player.State).Progress(player).Text(player.Id).Step();
}

void PlayerStore::SaveWithResult(const PlayerRecord& player, uint64_t resultId, int64_t day) {
  constexpr int64_t RememberedDays = 7;
  Run(_database.get(), "BEGIN IMMEDIATE");
  try {
    Save(player);
    Query(_addResult.get()).Number(static_cast<int64_t>(resultId)).Number(day).Step();
    Query(_forgetResults.get()).Number(day - RememberedDays).Step();
    Run(_database.get(), "COMMIT");
  } catch (...) {
    sqlite3_exec(_database.get(), "ROLLBACK", nullptr, nullptr, nullptr);
    throw;
  }
}

bool PlayerStore::KnowsResult(uint64_t resultId) {
  return Query(_findResult.get()).Number(static_cast<int64_t>(resultId)).Step();
}

std::optional<PlayerRecord> PlayerStore::FindById(const std::string& id) {
  Query query(_findById.get());
  query.Text(id);
  return Read(query);
}
std::optional<PlayerRecord> PlayerStore::FindByToken(const std::string& token) {
  Query query(_findByToken.get());
  query.Blob(Hash(token));
  return Read(query);
}

std::optional<PlayerRecord> PlayerStore::Read(Query& query) {
  if (!query.Step()) return std::nullopt;
  return PlayerRecord{query.Bytes(0),
                      query.Bytes(1),
                      static_cast<int32_t>(query.Whole(2)),
                      static_cast<int32_t>(query.Whole(3)),
                      static_cast<int32_t>(query.Whole(4)),
                      static_cast<int32_t>(query.Whole(5)),
                      query.Whole(6)};
}

}  // namespace Skelder
