/*
 * Runs the server's SQL on one SQLite connection and turns SQLite's error codes into exceptions.
 * The constructor opens, sets up and checks the file before anything else can use it. Each query
 * then goes through a Running, which borrows a prepared statement from kept_, binds the values,
 * steps through the rows and gives the statement back in its destructor. Tables brings a subject's
 * schema up to date step by step and records its progress in the database itself. WriteBack alone
 * uses a connection of its own.
 */
#include "localserver/Database.h"

#include "base/Format.h"
#include "localserver/FoldCase.h"

#include <sqlite3.h>

#include <stdexcept>

namespace localserver {

static void FoldInSql(sqlite3_context* context, int, sqlite3_value** values) {
  const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
  if (!text) return;  // NULL stays NULL
  const std::string folded = FoldCase({text, std::size_t(sqlite3_value_bytes(values[0]))});
  sqlite3_result_text(context, folded.data(), int(folded.size()), SQLITE_TRANSIENT);
}

Database::Database(const std::filesystem::path& file) {
  const std::string name = file.empty() ? ":memory:" : file.string();
  const int opened = sqlite3_open(name.c_str(), &db_);
  try {
    if (opened != SQLITE_OK) Fail(name);
    // SQLite opens a write-protected file read-only without an error, so this would otherwise show
    // up only at the first write.
    if (sqlite3_db_readonly(db_, "main") == 1)
      throw std::runtime_error(name + " can't be written: the user who runs the server must own it and its folder");
    sqlite3_busy_timeout(db_, 5000);
    // The deterministic flag promises the same result for the same text; SQLite demands that of
    // functions used in an index.
    sqlite3_create_function(db_, "folded", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, FoldInSql, nullptr, nullptr);
    // With a write-ahead log a commit only appends. A crash of the program loses nothing, a crash of the machine only
    // the last moments.
    Execute(
        "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON;"
        "CREATE TABLE IF NOT EXISTS tables (subject TEXT PRIMARY KEY, steps INTEGER)");
    // SQLite 3.40's quick check reports NULLs that aren't there in some tables without row ids. Only what the complete
    // check confirms is damage, since the server then returns to an old copy.
    const auto check = [this](const char* how) { return First<std::string>(how).value_or("no answer"); };
    if (check("PRAGMA quick_check(1)") != "ok")
      if (const std::string fault = check("PRAGMA integrity_check(1)"); fault != "ok")
        throw DamagedDatabase("database: " + fault);
  } catch (...) {
    // The destructor doesn't run when a constructor throws, so the connection has to be released
    // here.
    Close();
    throw;
  }
}

Database::~Database() { Close(); }

void Database::Close() {
  // Statements go first: sqlite3_close refuses to close a connection that still has some.
  for (const auto& [sql, kept] : kept_) sqlite3_finalize(kept.statement);
  sqlite3_close(db_);
}

// Reads the error from the connection, so call it right after the call that failed, before another
// one replaces the message and code.
void Database::Fail(std::string_view what) const {
  const std::string error = Format("database: {0} ({1})", sqlite3_errmsg(db_), what);
  const int code = sqlite3_errcode(db_);
  if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw DamagedDatabase(error);
  throw std::runtime_error(error);
}

void Database::Execute(const std::string& sql) {
  if (sqlite3_exec(db_, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) Fail(sql);
}

void Database::Rollback() {
  if (!sqlite3_get_autocommit(db_)) Execute("ROLLBACK");  // some failures have rolled back already
}

void Database::WriteBack(const std::filesystem::path& file) {
  constexpr int kTries = 20;  // a write during a checkpoint leaves a rest in the log
  sqlite3* db = nullptr;
  // Without the flag for creating files, a missing database is an error and doesn't become an
  // empty one.
  int result = sqlite3_open_v2(file.c_str(), &db, SQLITE_OPEN_READWRITE, nullptr);
  // The query makes SQLite open the log.
  if (result == SQLITE_OK) result = sqlite3_exec(db, "SELECT COUNT(*) FROM sqlite_master", nullptr, nullptr, nullptr);
  // The starting values force a first try. If the log has 10 frames and 7 were taken, it tries
  // again; 10 of 10, or an empty log with 0 of 0, ends the loop.
  for (int i = 0, logged = 1, taken = 0; i < kTries && result == SQLITE_OK && taken < logged; ++i)
    result = sqlite3_wal_checkpoint_v2(db, nullptr, SQLITE_CHECKPOINT_PASSIVE, &logged, &taken);
  sqlite3_close(db);
  // Busy only means that someone else is in the way: what wasn't copied stays in the log.
  if (result != SQLITE_OK && result != SQLITE_BUSY)
    throw std::runtime_error(Format("database: {0} (its log)", sqlite3_errstr(result)));
}

int Database::Changed() const { return sqlite3_changes(db_); }
std::int64_t Database::LastId() const { return sqlite3_last_insert_rowid(db_); }

int Database::Steps(std::string_view subject) {
  return First<int>("SELECT steps FROM tables WHERE subject = ?", subject).value_or(0);
}

// With 2 steps recorded and 5 given, the steps at index 2 to 4 run and record 3, 4 and 5. Step and
// record share a savepoint, so a failure keeps neither and the next call begins with the same
// step.
void Database::Tables(std::string_view subject, std::span<const std::string> steps) {
  const int done = Steps(subject);
  if (done > int(steps.size()))
    throw std::runtime_error(
        Format("a newer server has changed this database ({0}). Use that one, or restore the copy "
               "from before the update: see --help",
               subject));
  // Emptied before the call, so that further subjects with new steps don't call it again.
  if (done < int(steps.size()))
    if (const auto call = std::exchange(beforeChange, nullptr)) call();
  for (int i = done; i < int(steps.size()); ++i) {
    Execute("SAVEPOINT step");
    try {
      Execute(steps[std::size_t(i)]);
      Run("INSERT OR REPLACE INTO tables VALUES (?, ?)", subject, i + 1);
    } catch (...) {
      // ROLLBACK TO undoes the changes but leaves the savepoint open; RELEASE removes it.
      Execute("ROLLBACK TO step; RELEASE step");
      throw;
    }
    Execute("RELEASE step");
  }
}

sqlite3_stmt* Database::Prepare(std::string_view sql) const {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(db_, sql.data(), int(sql.size()), &statement, nullptr) != SQLITE_OK) Fail(sql);
  return statement;
}

Database::Running::Running(Database& db, std::string_view sql) : db_(db) {
  auto kept = db.kept_.find(sql);
  // The statement's text is the key. Entries of a std::map don't move, so the pointer to this one
  // stays valid while nested queries add others.
  if (kept == db.kept_.end()) kept = db.kept_.emplace(sql, Kept{db.Prepare(sql)}).first;
  // If the kept statement is already running, as in a nested query, this one gets its own.
  kept_ = kept->second.runs ? nullptr : &kept->second;
  statement_ = kept_ ? kept_->statement : db.Prepare(sql);
  if (kept_) kept_->runs = true;
}

Database::Running::~Running() {
  if (!kept_) {
    sqlite3_finalize(statement_);
    return;
  }
  // First stops after one row, and a statement that isn't reset would keep its read transaction
  // open. Resetting doesn't clear the bindings, hence the next call.
  sqlite3_reset(statement_);
  sqlite3_clear_bindings(statement_);
  kept_->runs = false;
}

bool Database::Running::Step() const {
  const int result = sqlite3_step(statement_);
  if (result != SQLITE_ROW && result != SQLITE_DONE) db_.Fail(sqlite3_sql(statement_));
  return result == SQLITE_ROW;
}

// SQLite takes unbound parameters as NULL, so a forgotten value would otherwise go unnoticed.
void Database::Running::CheckCount(int values) const {
  if (const int wanted = sqlite3_bind_parameter_count(statement_); wanted != values)
    throw std::logic_error(Format("{0} values for: {1}", values, sqlite3_sql(statement_)));
}
void Database::Running::BindNumber(int place, std::int64_t value) const {
  if (sqlite3_bind_int64(statement_, place, value) != SQLITE_OK) db_.Fail(sqlite3_sql(statement_));
}
void Database::Running::BindReal(int place, double value) const {
  if (sqlite3_bind_double(statement_, place, value) != SQLITE_OK) db_.Fail(sqlite3_sql(statement_));
}
// A null pointer would bind NULL, so an empty view without data becomes "" instead. SQLite copies
// the text.
void Database::Running::BindText(int place, std::string_view value) const {
  if (sqlite3_bind_text(statement_, place, value.data() ? value.data() : "", int(value.size()), SQLITE_TRANSIENT) !=
      SQLITE_OK)
    db_.Fail(sqlite3_sql(statement_));
}

// NULL reads as 0 here, and as empty text in Text.
std::int64_t Database::Running::Number(int index) const { return sqlite3_column_int64(statement_, index); }
double Database::Running::Real(int index) const { return sqlite3_column_double(statement_, index); }
std::string Database::Running::Text(int index) const {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, index));
  return text ? std::string(text, std::size_t(sqlite3_column_bytes(statement_, index))) : std::string();
}

}  // namespace localserver
