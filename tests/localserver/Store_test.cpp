#include "localserver/Store.h"

#include "tests/rig/FullDisk.h"
#include "tests/rig/TempFolder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace localserver;

// Even on a server where battles run all the time.
TEST(Store, WriteAheadLogStaysSmallDuringBattles) {
  const TempFolder folder("store");
  Store store(folder);
  Database& db = store.Db();
  db.Execute("CREATE TABLE note (text TEXT)");
  store.Tidy();  // makes the daily backup
  constexpr std::uintmax_t kAMinute = 2'000'000;
  const std::string text(kAMinute / 20, 'x');
  for (std::uintmax_t minute = 1; minute <= 10; ++minute) {
    for (int i = 0; i < 20; ++i) db.Run("INSERT INTO note VALUES (?)", text);
    for (int wait = 0; wait < 500 && std::filesystem::file_size(folder / "state.db") < minute * kAMinute; ++wait) {
      store.Tidy(true);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(100));  // the checkpoint thread writes its position last
  }
  EXPECT_LT(std::filesystem::file_size(folder / "state.db-wal"), 5 * kAMinute);
  EXPECT_EQ(db.First<int>("SELECT COUNT(*) FROM note"), 200);
}

// A crowd of players can write faster than the log is moved into the database.
TEST(Store, LongLogsAreShortenedWhilePlayersKeepWriting) {
  constexpr std::uintmax_t kMega = 1 << 20;
  const TempFolder folder("store_log");
  Store store(folder);
  store.Db().Execute("CREATE TABLE note (text TEXT); INSERT INTO note VALUES ('')");
  std::uintmax_t longest = 0;
  for (std::uintmax_t written = 0; written < 200 * kMega; written += kMega) {
    store.Db().Run("UPDATE note SET text = ?", std::string(kMega, 'x'));
    longest = std::max(longest, std::filesystem::file_size(folder / "state.db-wal"));
    for (int wait = 0; wait < 100 && store.ShortenLog(); ++wait)
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_LT(longest, 80 * kMega);
}

// SQLite's quick check finds faults in such a table that it doesn't have.
TEST(Store, ContinuesWithTablesWhoseKeyHasAnotherOrder) {
  const TempFolder folder("store");
  {
    Store store(folder);
    store.Db().Execute("CREATE TABLE request (asks INTEGER, role INTEGER, PRIMARY KEY (role, asks)) WITHOUT ROWID");
  }
  {
    Store(folder).Db().Run("INSERT INTO request VALUES (1, 2)");
  }  // after the copy
  Store store(folder);
  EXPECT_EQ(store.trouble, "");
  EXPECT_EQ(store.Db().First<int>("SELECT COUNT(*) FROM request"), 1);
}

TEST(Store, IsCopiedAlthoughTheClockWasAheadAtTheLastCopy) {
  const TempFolder folder("store_copies");
  {
    Store(folder).Db().Execute("CREATE TABLE note (text TEXT)");
  }
  Store store(folder);
  store.Tidy();
  const auto copy = folder / "copy.db", older = folder / "copy.older.db";
  ASSERT_TRUE(std::filesystem::exists(copy));
  const auto now = std::filesystem::file_time_type::clock::now();
  std::filesystem::last_write_time(copy, now + std::chrono::hours(24 * 365));
  store.Tidy();
  EXPECT_LT(std::filesystem::last_write_time(copy), now + std::chrono::hours(1));
  EXPECT_TRUE(std::filesystem::exists(older));
}

// It would take the last space of the disk, and players couldn't store anything any more.
TEST(Store, LeavesNothingOfACopyThatFails) {
  const TempFolder folder("store_full");
  Store store(folder);
  store.Db().Execute("CREATE TABLE note (text TEXT)");
  store.Db().Run("INSERT INTO note VALUES (?)", std::string(1'000'000, 'x'));
  store.Tidy();
  const auto copy = folder / "copy.db";
  std::filesystem::last_write_time(copy, std::filesystem::file_time_type::clock::now() - std::chrono::hours(25));
  {
    const FullDisk full(500'000);
    EXPECT_ANY_THROW(store.Tidy());
  }
  EXPECT_FALSE(std::filesystem::exists(folder / "copy.new"));
  EXPECT_GT(std::filesystem::file_size(copy), 1'000'000u);
}

// After an evening, its operator saves the copy. The older one stays from another day.
TEST(Store, IsCopiedWhenTheServerStops) {
  const TempFolder folder("store_end");
  Store store(folder);
  store.Db().Execute("CREATE TABLE note (text TEXT); INSERT INTO note VALUES ('first')");
  const auto notes = [&](const char* copy) {
    return std::filesystem::exists(folder / copy) ? Database(folder / copy).First<int>("SELECT COUNT(*) FROM note")
                                                  : -1;
  };
  for (const auto& [last, older] : {std::pair(1, -1), std::pair(2, 1), std::pair(3, 1)}) {
    store.CopyAtEnd();
    EXPECT_EQ(notes("copy.db"), last);
    EXPECT_EQ(notes("copy.older.db"), older);
    store.Db().Execute("INSERT INTO note VALUES ('next')");
  }
}

// Days after an update, its operator may want to return to the last release, which refuses tables that it doesn't know.
TEST(Store, KeepsACopyFromBeforeTheUpdate) {
  const TempFolder folder("store_update");
  std::vector<std::string> steps{"CREATE TABLE note (text TEXT)"};
  {
    Store(folder).Db().Tables("notes", steps);
  }
  steps.push_back("ALTER TABLE note ADD time INTEGER");
  Store store(folder);
  store.Db().Tables("notes", steps);
  const auto copy = folder / "copy.db", before = folder / "copy.before-update.db";
  for (int day = 0; day < 3; ++day) {
    store.Tidy();
    std::filesystem::last_write_time(copy, std::filesystem::file_time_type::clock::now() - std::chrono::hours(25));
  }
  EXPECT_EQ(Database(copy).Steps("notes"), 2);
  EXPECT_EQ(Database(before).Steps("notes"), 1);
}

TEST(Store, IsCopiedWhilePlayersAreHereAllTheTime) {
  const TempFolder folder("store_busy");
  Store store(folder);
  store.Db().Execute("CREATE TABLE note (text TEXT)");
  store.Tidy();
  const auto copy = folder / "copy.db", older = folder / "copy.older.db";
  std::filesystem::last_write_time(copy, std::filesystem::file_time_type::clock::now() - std::chrono::hours(25));
  store.Db().Execute("INSERT INTO note VALUES ('new')");
  for (int wait = 0; wait < 500 && !(std::filesystem::exists(older) && std::filesystem::exists(copy)); ++wait) {
    store.Tidy(true);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_EQ(Database(copy).First<int>("SELECT COUNT(*) FROM note"), 1);
}

// What the server's help tells operators. A killed server leaves a log, which must not be written into the backup.
TEST(Store, ContinuesWithABackupInPlaceOfTheCopy) {
  const TempFolder folder("store_backup"), killed("store_killed");
  const auto count = [](Store& store) { return store.Db().First<int>("SELECT COUNT(*) FROM note"); };
  {
    Store store(folder);
    store.Db().Execute("CREATE TABLE note (text TEXT); INSERT INTO note VALUES ('backup')");
    store.Tidy();
    for (int i = 0; i < 500; ++i) store.Db().Run("INSERT INTO note VALUES (?)", std::string(500, 'x'));
    std::filesystem::copy(folder, killed, std::filesystem::copy_options::recursive);
  }
  ASSERT_GT(std::filesystem::file_size(killed / "state.db-wal"), 100'000u);
  std::filesystem::remove(killed / "state.db");
  for (int start = 0; start < 2; ++start) {
    Store store(killed);
    EXPECT_EQ(count(store), 1);
  }
}
