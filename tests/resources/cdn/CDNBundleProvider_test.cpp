/*
 * Runs whole updates of a player's files against a CdnServer on the same machine. A test publishes
 * files, calls Run, and compares Installed with what was published. Run registers the provider,
 * starts the download and steps the engine until the callback raises wentOn or a dialog arrives
 * with a question. Tests of failures can then use the dialog's callbacks as the player would, and
 * check that the old files are still there.
 */
#include "base/Files.h"
#include "core/Services.h"
#include "core/app/MetaDataSubsystem.h"
#include "engine/platform.h"
#include "resources/ResourcesPathHelper.h"
#include "resources/cdn/CDNHelper.h"
#include "resources/cdn/CDNRequest.h"
#include "resources/cdn/InstalledResources.h"
#include "tests/resources/cdn/CdnServer.h"
#include "tests/rig/FullDisk.h"

#include <gtest/gtest.h>

namespace {

using Files = CdnServer::Files;

// A player's device with its downloaded files.
struct CdnUpdate : testing::Test {
  CdnServer cdn;
  engine::Engine engine;
  const std::filesystem::path folder = ResourcesPathHelper::GetCDNBundleCachePath();
  Services::Dialog dialog;  // the last dialog
  int wentOn = 0;

  CdnUpdate() {
    CDNHelper::SetHttpUrl(cdn.Host());
    Services::Ins().LoadingShowDialog = [this](const Services::Dialog& shown) { dialog = shown; };
  }
  // Needs an empty dialog text at the start, or it returns at once. After 10000 rounds without an
  // outcome it gives up, which leaves the text empty as after a success; wentOn and the installed
  // files tell the two apart.
  void Wait() {
    const int before = wentOn;
    for (int i = 0; i < 10000 && wentOn == before && dialog.text.empty(); ++i) {
      engine.Step(0.01);
      usleep(500);
    }
  }
  // The question to the player; empty if the update succeeded.
  std::string Run() {
    dialog = {};
    CDNHelper::AddCDNProvider(CdnServer::kCheckFile);
    CDNHelper::StartDownloadCDNData([this] { ++wentOn; });
    Wait();
    return dialog.text;
  }
  std::string RunQuietly() {  // hides the log of expected failures
    testing::internal::CaptureStderr();
    Run();
    testing::internal::GetCapturedStderr();
    return dialog.text;
  }
  Files Installed() const {
    Files files;
    // The iterator throws if the folder doesn't exist. Version.txt is left out since the tests
    // don't publish it.
    if (GameUtil::DirectoryExsit(folder))
      for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file() && file.path().filename() != "Version.txt")
          files[file.path().lexically_relative(folder)] = GameUtil::GetStringFromFile(file.path());
    return files;
  }
};

// From the first set to the second, one file changes, one stays, one goes and two are added: an
// empty one, and one whose name has to be encoded in a URL.
const Files kOld{{"Datas/metadata.bytes", "old tables"}, {"GUI/star.asset", "a star"}, {"Map/star.asset", "a hill"}};
const Files kNew{
    {"Datas/metadata.bytes", "new tables"}, {"GUI/star.asset", "a star"}, {"Map/empty", ""}, {"a b+c", "x"}};

TEST_F(CdnUpdate, DownloadsNewFilesAndDeletesOldOnes) {
  cdn.Publish(kOld);
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(Installed(), kOld);
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(cdn.Asked("game/ResMainfest.txt"), 1) << "no new list, since nothing was published";

  cdn.Publish(kNew);
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(Installed(), kNew);
  // The same path and content keep their URL, so this counts the requests of all three runs so
  // far.
  EXPECT_EQ(cdn.Asked(cdn.UrlOf("GUI/star.asset", "a star")), 1) << "unchanged files aren't downloaded again";
  EXPECT_FALSE(GameUtil::DirectoryExsit(ResourcesPathHelper::PersistentDataPath() / "pvrn"));

  GameUtil::DeleteFile(folder / "GUI/star.asset");
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(Installed(), kNew) << "missing files are downloaded again";
  GameUtil::SaveStringToFile(folder / "GUI/star.asset", "");
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(Installed(), kNew) << "so are files that a crash of the machine has emptied";
  EXPECT_EQ(wentOn, 5);
}

TEST_F(CdnUpdate, AsksTheNextServerWhenOneIsDown) {
  CDNHelper::SetHttpUrl("127.0.0.1:1||" + cdn.Host());
  cdn.Publish(kOld);
  EXPECT_EQ(RunQuietly(), "");
  EXPECT_EQ(Installed(), kOld);
}

TEST_F(CdnUpdate, UnpacksCompressedResponses) {
  const std::string packed("\x1F\x8B\x08\0\0\0\0\0\0\x03\x4B\x4C\x4A\x06\0\xC2\x41\x24\x35\x03\0\0\0", 23);  // "abc"
  cdn.Publish({{"a", "abc"}, {"b", "b"}});
  // The list still has the size and digest of abc, so these have to be compared after unpacking; b
  // is served plain beside it.
  cdn.Set(cdn.UrlOf("a", "abc"), packed);
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(Installed(), (Files{{"a", "abc"}, {"b", "b"}}));
}

// Whatever the server sends, the old files stay until all new ones are there. A second attempt only downloads the
// missing ones.
TEST_F(CdnUpdate, KeepsTheOldFilesAfterAFailureAndContinuesLater) {
  cdn.Publish(kOld);
  Run();
  cdn.Publish(kNew);
  const std::string url = cdn.UrlOf("Datas/metadata.bytes", "new tables");
  // One byte short, the right length with a wrong letter, and empty.
  for (const char* damaged : {"new table", "New tables", ""}) {
    cdn.Set(url, damaged);
    EXPECT_NE(RunQuietly().find("ID_CDNDownloadFailed\n(ErrorCode :"), std::string::npos) << damaged;
    EXPECT_EQ(Installed(), kOld);
  }
  // Each of the three runs asks 8 times for the file before it gives up.
  EXPECT_EQ(cdn.Asked(url), 3 * 8);
  dialog.onOk();
  EXPECT_EQ(wentOn, 2) << "the player can continue without the update";

  RunQuietly();
  cdn.Set(url, "new tables");
  // Copied first, because clearing the dialog destroys its callbacks; it has to be cleared for
  // Wait to see the new outcome.
  const auto again = dialog.onCancel;
  dialog = {};
  again();
  Wait();
  EXPECT_EQ(dialog.text, "");
  EXPECT_EQ(Installed(), kNew);
  EXPECT_EQ(cdn.Asked(cdn.UrlOf("Map/empty", "")), 1) << "not downloaded again by the second attempt";
}

TEST_F(CdnUpdate, RefusesAListThatLeadsOutOfTheFolder) {
  cdn.Publish(kOld);
  Run();
  cdn.SetList(ResourcesPathHelper::GetLocalPackageVersion() +
              "\n3.0.12.4|GUI/star.asset|x|1\n3.0.12.4|../../evil|x|1\n@\n");
  EXPECT_NE(RunQuietly(), "");
  EXPECT_EQ(Installed(), kOld);
}

TEST_F(CdnUpdate, OnAFullDiskKeepsTheOldFiles) {
  cdn.Publish(kOld);
  Run();
  Files big = kNew;
  big["big"] = std::string(300000, 'x');
  cdn.Publish(big);
  {
    const FullDisk full(100000);
    EXPECT_NE(RunQuietly(), "");
  }
  EXPECT_EQ(Installed(), kOld);
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(Installed(), big);

  cdn.SetList(ResourcesPathHelper::GetLocalPackageVersion() + "\n3.0.12.4|huge|x|1|bundle|1|1000000000000000\n@\n");
  // The last field, 10^15 bytes, is 0.8882 PB at 2^50 bytes each; the question names twice that,
  // 1.7764 PB.
  EXPECT_NE(Run().find("1.7764PB"), std::string::npos) << dialog.text;
  EXPECT_EQ(Installed(), big);
}

TEST_F(CdnUpdate, TurnsFilesIntoFoldersAndBack) {
  const Files before{{"a", "a file"}, {"b/x", "in a folder"}}, after{{"a/x", "in a folder"}, {"b", "a file"}};
  // Publishing kOld in between removes a and b/x. The emptied folder b has to go too, or the file
  // b could not be written in its place.
  for (const Files& published : {before, after, before}) {
    cdn.Publish(published);
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(Installed(), published);
    GameUtil::CreateFolder(folder / "notes");
    // A file that no update has installed must survive one. It is removed again below, or the next
    // comparison would find it.
    GameUtil::SaveStringToFile(folder / "notes/mine", "kept");
    cdn.Publish(kOld);
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(GameUtil::GetStringFromFile(folder / "notes/mine"), "kept");
    GameUtil::DeleteDirectory(folder / "notes");
  }
}

// A login page, half a list, or data that unpacks to more than the limit.
TEST_F(CdnUpdate, RefusesOtherFilesAsList) {
  cdn.Publish(kOld);
  Run();
  for (const char* list : {"<html>", "", "0.0.0.1\n@\n0.0.0.0\n3.0.12.4|GUI/star.asset|x|1"}) {
    // SetList also writes the digest of this text into the check file, so the refusal has to come
    // from reading the list.
    cdn.SetList(list);
    EXPECT_NE(RunQuietly(), "") << list;
    EXPECT_EQ(Installed(), kOld);
  }
}

// Other publishers have digests of another kind, or write more below the list.
TEST_F(CdnUpdate, AcceptsOtherDigestsAndRemarks) {
  cdn.Publish({{"a", "abc"}});
  const std::string url = cdn.UrlOf("a", "abc");
  // The digest has 8 digits instead of the 32 of an MD5, and the second size is missing.
  cdn.SetList(ResourcesPathHelper::GetLocalPackageVersion() + "\n3.0.12.4|a|352441c2|3|bundle|" +
              url.substr(url.rfind('.') + 1) + "\n@\nmade on Friday");
  EXPECT_EQ(Run(), "");
  EXPECT_EQ(Installed(), (Files{{"a", "abc"}}));
}

TEST_F(CdnUpdate, ReloadsUpdatedTables) {
  auto& tables = MetaDataSubsystem::Ins();
  tables.Load({});
  ASSERT_TRUE(tables.InitInfished());
  cdn.Publish({{"GUI/star.asset", "a star"}});
  Run();
  EXPECT_TRUE(tables.InitInfished());
  cdn.Publish({{"Datas/metadata.bytes", "new tables"}});
  Run();
  EXPECT_FALSE(tables.InitInfished());
}

TEST_F(CdnUpdate, ReloadsTablesWhenDownloadedOnesWereWithdrawn) {
  auto& tables = MetaDataSubsystem::Ins();
  cdn.Publish({{"Datas/metadata.old", "tables"}, {"GUI/star.asset", "a star"}});
  Run();
  tables.Load({});
  ASSERT_TRUE(tables.InitInfished());
  // star.asset is unchanged, so the withdrawal of the old table alone has to clear the flag.
  cdn.Publish({{"GUI/star.asset", "a star"}});
  Run();
  EXPECT_FALSE(tables.InitInfished());
}

}  // namespace
