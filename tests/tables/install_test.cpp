/*
 * Runs LoadTables on a temporary folder with small made-up packages and checks which of them ends
 * up installed and readable. The fixture's places name an installed and a download folder, and two
 * callbacks supply the built-in package and the free space. A test changes these, calls Load and
 * compares the number it finds in row 1. Each load starts from what the previous one left on disk,
 * so the order of steps within a test matters.
 */
#include "tables/install.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "tables/files.h"
#include "tables/pack.h"
#include "tables/rows_general.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

namespace fs = std::filesystem;

namespace {

// The zip of the table files and the text of its version, as they are stored in metadata.bytes and
// metadata_version.bytes.
struct Package {
  Bytes metadata, version;
};

// A package whose row 1 of StdOther contains its number; `edit` can damage its files.
Package Pack(int number, const std::function<void(std::vector<ZipEntry>&)>& edit = {}) {
  std::vector<TableRows> tables(1);
  tables[0].table = &StdOther::kClass;
  auto row = std::make_unique<StdOther>();
  row->ID = 1;
  row->type_int = number;
  tables[0].rows.push_back(std::move(row));
  auto files = PackTables(tables);
  // The version is taken before the edit, so a damaged package still claims the hash and size of
  // the intact files.
  const std::string version = PackageVersion(files);
  if (edit) edit(files);
  return {WriteZip(files), {version.begin(), version.end()}};
}

// A test's own folder together with the sources LoadTables reads from. It starts with package 1
// built in, no download and nothing installed.
struct Install : testing::Test {
  Install() {
    places.installed = folder / "3.0/data/";
    places.downloaded = folder / "Resources/1.2.3.4/Datas/";
    // Reads the field at the time of the call, so a test can replace or reset the built-in package
    // between two loads.
    places.builtIn = [this](std::string_view name) -> std::optional<Bytes> {
      if (!builtIn) return {};
      return name == "metadata" ? builtIn->metadata : builtIn->version;
    };
    places.freeSpace = [this](const fs::path&) { return free; };
    GameUtil::CreateFolder(places.downloaded);
  }
  ~Install() override { GameUtil::DeleteDirectory(folder); }

  // The number of the package whose tables are loaded; 0 if they can't be used.
  int Load() {
    load = LoadTables(places);
    if (!load.tables) return 0;
    const StdOther* row = load.tables->GetMetaData<StdOther>(1);
    // The -1 tells tables that loaded without a row 1 from a failed load, which gives 0. Package
    // numbers therefore start at 1.
    return row ? row->type_int : -1;
  }
  void Download(const Package& package, bool withVersion = true) const {
    GameUtil::SaveByteToFile(places.downloaded / "metadata.bytes", package.metadata);
    // Without a version, a text that already lies in the folder stays there beside the new
    // package.
    if (withVersion) GameUtil::SaveByteToFile(places.downloaded / "metadata_version.bytes", package.version);
  }
  fs::path Installed(const char* name) const { return places.installed / (std::string(name) + ".bytes"); }

  // The process id keeps test programs that run at the same time out of each other's folders.
  const fs::path folder = fs::temp_directory_path() / ("install_" + std::to_string(getpid()));
  TablePlaces places;
  std::optional<Package> builtIn = Pack(1);
  // While this is empty, the callback reports no amount at all, which is different from 0 bytes.
  std::optional<std::uint64_t> free;
  TableLoad load;
};

TEST_F(Install, WritesOnlyWhenTheVersionChanges) {
  EXPECT_EQ(Load(), 1);
  // The data file's time shows whether a load wrote the tables again, which the number in row 1
  // can't tell.
  const auto time = fs::last_write_time(Installed("TarskWar"));
  EXPECT_EQ(Load(), 1);
  EXPECT_EQ(fs::last_write_time(Installed("TarskWar")), time);
  builtIn = Pack(2);
  EXPECT_EQ(Load(), 2);
  Download(Pack(3));
  EXPECT_EQ(Load(), 3);
  // Without the download the built-in package 2 counts again, although the newer package 3 is
  // installed.
  GameUtil::DeleteDirectory(places.downloaded);
  EXPECT_EQ(Load(), 2);
  EXPECT_EQ(std::distance(fs::directory_iterator(folder / "3.0"), {}), 1);  // nothing else is in the folder
}

TEST_F(Install, ReadsAByteOrderMarkBeforeTheVersion) {
  const Bytes mark{0xEF, 0xBB, 0xBF};
  // If the mark became part of the comparison on one side only, the versions would never match and
  // each start would install again.
  builtIn->version.insert(builtIn->version.begin(), mark.begin(), mark.end());
  EXPECT_EQ(Load(), 1);
  const auto time = fs::last_write_time(Installed("TarskWar"));
  EXPECT_EQ(Load(), 1);
  EXPECT_EQ(fs::last_write_time(Installed("TarskWar")), time) << "installed again";
}

TEST_F(Install, RepairsMissingOrTruncatedFiles) {
  // The package and its version stay the same here, so only a look at the installed files
  // themselves can start the repair.
  for (const char* name : {"manifest", "StdOther", "StdVehicle", "TarskWar", "metadata", "metadata_version"}) {
    EXPECT_EQ(Load(), 1);
    GameUtil::DeleteFile(Installed(name));
    EXPECT_EQ(Load(), 1) << name;
    EXPECT_TRUE(GameUtil::FileExsit(Installed(name))) << name;
    fs::resize_file(Installed(name), name == std::string_view("metadata") ? 1 : 0);
    EXPECT_EQ(Load(), 1) << name;
  }
}

TEST_F(Install, TakesAPackageOnlyWithItsOwnVersion) {
  Download(Pack(2));
  // Leaves the version of package 2 without its package. Such a version must not hide the built-in
  // tables.
  GameUtil::DeleteFile(places.downloaded / "metadata.bytes");
  EXPECT_EQ(Load(), 1);
  Download(Pack(3));
  EXPECT_EQ(Load(), 3);
}

TEST_F(Install, NoticesPackagesThatComeAlone) {
  Download(Pack(2), false);
  EXPECT_EQ(Load(), 2);
  const fs::path text = places.downloaded / "metadata_version.bytes";
  // The load itself has written the missing version, as the MD5 hash of the package.
  EXPECT_EQ(GameUtil::GetStringFromFile(text), GameUtil::GetMd5Hash(Pack(2).metadata));
  Download(Pack(3), false);
  // The text still holds the hash of package 2, and only a newer package file shows that it is out
  // of date. Both files can be written within one tick of the file system's clock, so the test
  // sets the time.
  fs::last_write_time(places.downloaded / "metadata.bytes", fs::last_write_time(text) + std::chrono::seconds(1));
  EXPECT_EQ(Load(), 3);
}

TEST_F(Install, RefusesBadPackagesAndKeepsTheOldTables) {
  // The result is erased or dereferenced at once, so the name has to be in the package.
  const auto find = [](std::vector<ZipEntry>& files, std::string_view name) {
    return std::ranges::find(files, name, &ZipEntry::name);
  };
  // The two faults that lack a file must stay in front, because the loop with little free space
  // takes the first two.
  const std::function<void(std::vector<ZipEntry>&)> faults[] = {
      [&](auto& files) { files.erase(find(files, "StdOther.bytes")); },
      [&](auto& files) { files.erase(find(files, "TarskWar.bytes")); },
      [&](auto& files) { find(files, "TarskWar.bytes")->data.resize(3); },
      [&](auto& files) { find(files, "manifest.bytes")->data.resize(40); },
      [&](auto& files) { find(files, "StdOther.bytes")->name = "../StdOther.bytes"; },
  };
  EXPECT_EQ(Load(), 1);
  for (const auto& fault : faults) {
    builtIn = Pack(2, fault);
    EXPECT_EQ(Load(), 0);
    // The failed load returns no tables, so a new TableSet opens the installed folder to show that
    // package 1 is still whole.
    EXPECT_EQ(TableSet(places.installed).GetMetaData<StdOther>(1)->type_int, 1);
  }
  for (const auto& lacksFile : std::span(faults).first(2)) {
    builtIn = Pack(2, lacksFile);
    // 5 << 20 is 5,242,880 bytes, the part that NeededSpace adds to a package's size; what is
    // missing is the size of the package.
    free = 5 << 20;  // the old tables would have to be deleted first
    EXPECT_EQ(Load(), 0);
    free.reset();
    EXPECT_EQ(TableSet(places.installed).GetMetaData<StdOther>(1)->type_int, 1);
  }
  builtIn = Pack(2);
  // A zip ends with the record that leads to its directory, so half of the file can't be opened as
  // an archive.
  builtIn->metadata.resize(builtIn->metadata.size() / 2);
  EXPECT_EQ(Load(), 0);
  free = 5 << 20;  // the old tables would have to be deleted first
  EXPECT_EQ(Load(), 0);
  free = 0;
  EXPECT_EQ(TableSet(places.installed).GetMetaData<StdOther>(1)->type_int, 1);

  // Other files in the package are ignored, and aren't written to the folder.
  free.reset();
  builtIn = Pack(3, [](auto& files) {
    files.push_back({"metadata.bytes", {1}});
    files.push_back({"../outside.bytes", {1}});
    files.push_back({"notes.txt", {1}});
  });
  EXPECT_EQ(Load(), 3);
  EXPECT_FALSE(GameUtil::FileExsit(places.installed / "notes.txt"));
  // Seen from 3.0/data/, the name "../outside.bytes" would lead to this place.
  EXPECT_FALSE(GameUtil::FileExsit(folder / "3.0/outside.bytes"));
}

// A publisher may count versions: "17" isn't the package's size.
TEST_F(Install, AcceptsVersionsWithoutASize) {
  // "17" reads as a size of 17 bytes and gives a need of 5,242,897 bytes, but this entry alone
  // unpacks to 6 << 20 = 6,291,456. The install may not fail because the sizes disagree.
  builtIn = Pack(2, [](auto& files) { files.push_back({"StdUnknown.bytes", Bytes(6 << 20)}); });
  builtIn->version = {'1', '7'};
  EXPECT_EQ(Load(), 2);
}

TEST_F(Install, AsksForSpaceAndTouchesNothingWithoutIt) {
  EXPECT_EQ(Load(), 1);
  builtIn = Pack(2);
  const std::uint64_t needed = NeededSpace(AsText(builtIn->version));
  std::uint64_t old = 0;
  // The old tables can be deleted to make room, so their size counts as space that can be gained.
  for (const auto& file : fs::directory_iterator(places.installed)) old += file.file_size();

  // One byte too few even after deleting the old tables, so they must stay and the load has to
  // report the full need.
  free = needed - old - 1;
  EXPECT_EQ(Load(), 0);
  EXPECT_EQ(load.neededSpace, needed);
  EXPECT_EQ(TableSet(places.installed).GetMetaData<StdOther>(1)->type_int, 1);
  free = needed - old;  // enough once the old tables are deleted
  EXPECT_EQ(Load(), 2);
  builtIn = Pack(3);
  // Package 3 differs from package 2 only in one 32-bit number, so its size and its need are the
  // same.
  free = needed;
  EXPECT_EQ(Load(), 3);
}

TEST(NeededSpace, FollowsTheFirstUnderscore) {
  // Applies when no positive number follows the first underscore: "a_b_12" leaves "b_12", which is
  // none. A text without an underscore is read as a whole. With a number the need is size +
  // 5,242,880, so 1,048,576 gives 6,291,456. The largest signed 64-bit size still has to fit,
  // which takes an unsigned sum.
  const std::uint64_t unknown = 104'857'600;
  const struct {
    std::string_view version;
    std::uint64_t needed;
  } cases[] = {{"id_1048576", 6'291'456},
               {"1048576", 6'291'456},
               {"id_0", unknown},
               {"id_-5", unknown},
               {"id_x", unknown},
               {"id_", unknown},
               {"a_b_12", unknown},
               {"id_9223372036854775807", (1ull << 63) - 1 + 5'242'880},
               {"D41D8CD98F00B204E9800998ECF8427E", unknown}};
  for (const auto& c : cases) EXPECT_EQ(NeededSpace(c.version), c.needed) << c.version;
}

TEST_F(Install, WorksWithTheAvailablePackages) {
  EXPECT_EQ(Load(), 1);
  // With no package to install from, the tables in the folder are used as they are.
  builtIn.reset();
  EXPECT_EQ(Load(), 1);
  GameUtil::DeleteDirectory(places.installed);
  EXPECT_EQ(Load(), -1);  // loaded, but without any row
}

// Kills the program at a random moment of an install: afterwards either the old or the new tables are complete.
TEST_F(Install, SurvivesAPowerCut) {
  EXPECT_EQ(Load(), 1);
  builtIn = Pack(2);
  // Measures one whole install, so that the kills below can be spread over its length.
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(Load(), 2);
  const auto time = std::chrono::steady_clock::now() - start;
  constexpr int kCuts = 16;
  int cuts = 0;
  for (int i = 0; i < kCuts; ++i) {
    const Package package = Pack(3 + i);
    builtIn = package;
    const pid_t child = fork();
    if (child == 0) {
      LoadTables(places);
      // Leaves without running destructors; the fixture's would delete the folder the parent goes
      // on using.
      _exit(0);
    }
    // Round 0 kills at once, round 8 after half of the measured time and round 15 after 15/16 of
    // it.
    std::this_thread::sleep_for(time * i / kCuts);
    kill(child, SIGKILL);
    int status = 0;
    waitpid(child, &status, 0);
    // A child that finished before the signal came exits normally and doesn't count as a cut.
    cuts += WIFSIGNALED(status);
    // Without a package the next load can only use what the cut left behind; otherwise it would
    // install again and hide a broken state.
    builtIn.reset();
    const int found = Load();
    EXPECT_TRUE(found == 2 + i || found == 3 + i) << found;
    builtIn = package;
    // Completes the install, so that package 3 + i is the old one of the next round.
    EXPECT_EQ(Load(), 3 + i);
  }
  EXPECT_GT(cuts, 0);
}

}  // namespace
