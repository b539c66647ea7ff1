#include "tools/publisher/Publication.h"

#include "core/app/MetaDataSubsystem.h"
#include "engine/ui/skin.h"
#include "localserver/http/Json.h"
#include "resources/ResourceSubsystem.h"
#include "resources/ResourcesPathHelper.h"
#include "resources/cdn/CDNHelper.h"
#include "resources/cdn/InstalledResources.h"
#include "resources/cdn/VersionList.h"
#include "tables/install.h"
#include "tests/rig/LobbyRig.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace {

// A server that keeps its players between starts, and the program that publishes files to it.
struct Publisher : testing::Test {
  const std::filesystem::path place =
      std::filesystem::temp_directory_path() / ("publisher_" + std::to_string(getpid()));
  const std::filesystem::path changed = place / "changed", site = place / "server" / "updates";
  std::int64_t time = 1700000000;
  ~Publisher() override { std::filesystem::remove_all(place); }

  void Write(const std::string& name, std::string_view text) {
    GameUtil::CheckFolder(changed / name);
    GameUtil::SaveStringToFile(changed / name, text);
  }
  Publication::Made Publish() { return Publication{changed, site, ++time}.Publish(); }
  // Starts the same player's game again, up to the login.
  template <class F> void Play(F&& look) {
    LobbyRig rig({.state = place / "server"});
    engine::Module<engine::Folders>().UseBelow(place / "player");
    rig.StartGame();
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
    running = &rig;
    look();
  }
  LobbyRig* running = nullptr;
  static std::string Read(const std::string& path) {
    const auto text = ResourceSubsystem::LoadResourceSync<engine::TextAsset>(path);
    return text ? text->text : "";
  }
};

TEST_F(Publisher, GamesDownloadPublishedFilesAtTheirNextStart) {
  Write("Notes/greeting.txt", "Good evening");
  Write("Notes/other/greeting.txt", "Good night");
  Write("AI/newcomer.bytes", "a graph");
  Play([&] {
    EXPECT_EQ(Read("Notes/greeting"), "");
    EXPECT_EQ(Publish().files, 3);
  });
  Play([&] {
    EXPECT_EQ(Read("Notes/greeting"), "Good evening");
    EXPECT_EQ(Read("Notes/other/greeting"), "Good night");
    EXPECT_EQ(GameUtil::GetStringFromFile(ResourcesPathHelper::GetAIPath() / "newcomer.bytes"), "a graph");
    // Only new files are downloaded, and removed files are deleted.
    Write("Notes/greeting.txt", "Good morning");
    std::filesystem::remove(changed / "Notes/other/greeting.txt");
    EXPECT_EQ(Publish().fresh, 1);
  });
  Play([&] {
    EXPECT_EQ(Read("Notes/greeting"), "Good morning");
    EXPECT_EQ(Read("Notes/other/greeting"), "");
  });
}

// Tables name icons without their folders.
TEST_F(Publisher, IconsOfOtherTablesAreSeen) {
  const Bytes picture = GameUtil::GetByteFromFile("data/assets/GUI/Icons/graphic1.jpg").value();
  for (const char* icon :
       {"BattleBuffer/tp_smoke", "BattleMipMap/tp_help", "Icons/grade_9", "Icons/Skill/currency/wave_buff"}) {
    const auto file = changed / "GUI" / (std::string(icon) + ".jpg");
    GameUtil::CheckFolder(file);
    GameUtil::SaveByteToFile(file, picture);
  }
  Play([&] { Publish(); });
  Play([] {
    for (const char* icon : {"tp_smoke", "tp_help", "grade_9", "wave_buff"})
      EXPECT_TRUE(engine::Module<engine::Skin>().Has(icon)) << icon;
    EXPECT_FALSE(engine::Module<engine::Skin>().Has("tp_fire"));
  });
}

// A corrected layout moves a button, without a new version of the program.
TEST_F(Publisher, CorrectsScreens) {
  constexpr const char* kLayout = "ui/lobby/LoginUI_LoginLumoSDK.ui";
  std::string layout = GameUtil::GetStringFromFile(std::string("data/") + kLayout);
  const std::string_view before = "dock=b off=0,56";
  ASSERT_NE(layout.find(before), layout.npos);
  layout.replace(layout.find(before), before.size(), "dock=t off=0,56");
  Write(kLayout, layout);
  Write("ui/lobby/NobodyKnows.ui", "NobodyKnows box\n");
  const auto height = [this] { return running->Find("LoginButton")->Position().y; };
  float low = 0;
  Play([&] {
    low = height();
    Publish();
  });
  testing::internal::CaptureStderr();
  Play([&] { EXPECT_GT(height(), low + 1); });
  EXPECT_NE(testing::internal::GetCapturedStderr().find("no layout NobodyKnows"), std::string::npos);
}

// A layout may even lack the login's button. It mustn't stay when its server withdraws it, or with another server.
TEST_F(Publisher, WithdrawnFilesAreDeleted) {
  Write("ui/lobby/LoginUI_LoginLumoSDK.ui", "LoginUI_LoginLumoSDK box\n");
  Play([&] { Publish(); });
  {
    LobbyRig rig({.state = place / "server"});
    engine::Module<engine::Folders>().UseBelow(place / "player");
    rig.StartGame();
    EXPECT_TRUE(rig.Until([] { return CDNHelper::ReadInstalled().has_value(); }));
  }
  std::filesystem::remove_all(site);
  Play([&] { EXPECT_FALSE(CDNHelper::ReadInstalled()); });
}

// Players in the lobby are asked to restart for the update.
TEST_F(Publisher, PlayersInTheLobbyAreNotified) {
  Write("Notes/greeting.txt", "Good evening");
  LobbyRig rig({.state = place / "server"});
  rig.Login("Ann");
  Publish();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); }));
  rig.Click("OKButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  EXPECT_EQ(Read("Notes/greeting"), "Good evening");
}

// An operator has changed prices: players with the original tables get those of the server, and what was published.
TEST_F(Publisher, GamesWithOtherTablesGetTheServers) {
  Write("Notes/greeting.txt", "Good evening");
  Play([&] {
    Publish();
    const auto update = [&](const std::string& tables) {
      using namespace localserver;
      const localserver::HttpRequest question{.path = "/notice_upgrade", .body = Json{{"tables", tables}}.dump()};
      return TextOf(ReadJson(running->World().lobby.Answer(question).body), "Resource");
    };
    const std::string own = BuiltTables();
    EXPECT_EQ(update(own), "updates/check.txt");
    for (const auto& [method, status] : {std::pair("GET", 200), {"POST", 404}})
      EXPECT_EQ(running->World().lobby.Answer({.method = method, .path = "/updates/check.txt"}).status, status);
    // What games of others go by: they don't name their tables, tell a list by its name, and read their tables again
    // after a file with a certain name.
    const auto text = [&](const std::string& path) {
      return running->World().lobby.Answer({.method = "GET", .path = path}).body;
    };
    const std::string check = update(""), list = GetConfigValue(text("/" + check)).dataFileName;
    EXPECT_NE(list.find("ResMainfest"), list.npos);
    EXPECT_NE(text("/tables/" + list).find("|Datas/TarskWar."), list.npos);
    const auto blocks = LoadVerionList(text("/tables/" + list));
    ASSERT_TRUE(blocks && blocks->size() == 2);
    EXPECT_EQ(blocks->back().mPkgVersion, VersionNumInfo()) << "of a game that doesn't know its package's version";
    EXPECT_EQ(blocks->back().mVerList, blocks->front().mVerList);
    CDNHelper::AddCDNProvider(update("others"));
    bool done = false;
    CDNHelper::StartDownloadCDNData([&done] { done = true; });
    ASSERT_TRUE(running->Until([&done] { return done; }));
    EXPECT_EQ(Read("Notes/greeting"), "Good evening");
    const auto installed = ResourcesPathHelper::GetCDNBundleCachePath() / "Datas/metadata.bytes";
    EXPECT_EQ(GameUtil::GetByteFromFile(installed), BuiltPackage("metadata"));
  });
}

// Players who have played on a friend's server return to one with other tables.
TEST_F(Publisher, TablesOfAnotherServerAreReplaced) {
  const std::string own = BuiltTables();
  Play([&] {
    const auto downloads = ResourcesPathHelper::GetCDNBundleCachePath() / "Datas";
    GameUtil::CheckFolder(downloads / "metadata.bytes");
    GameUtil::SaveByteToFile(downloads / "metadata.bytes", *BuiltPackage("metadata"));
    GameUtil::SaveStringToFile(downloads / "metadata_version.bytes", "another server's");
    EXPECT_EQ(MetaDataSubsystem::Ins().Version(), "another server's");
  });
  Play([&] { EXPECT_EQ(MetaDataSubsystem::Ins().Version(), own); });
}

// If it named downloaded tables, its server would have no update for it, and the game would delete them.
TEST_F(Publisher, GamesNameTheTablesThatTheyCameWith) {
  const std::string own = BuiltTables();
  LobbyRig rig({.state = place / "server"});
  engine::Module<engine::Folders>().UseBelow(place / "player");
  const auto downloads = ResourcesPathHelper::GetCDNBundleCachePath() / "Datas";
  GameUtil::CheckFolder(downloads / "metadata.bytes");
  GameUtil::SaveByteToFile(downloads / "metadata.bytes", *BuiltPackage("metadata"));
  GameUtil::SaveStringToFile(downloads / "metadata_version.bytes", "the server's");
  std::string named;
  rig.World().lobby.OnHttp("/notice_upgrade", [&named](const localserver::HttpRequest& request) {
    named = localserver::TextOf(localserver::ReadJson(request.body), "tables");
    return localserver::JsonAnswer(localserver::Json::object());
  });
  rig.StartGame();
  EXPECT_TRUE(rig.Until([&] { return !named.empty(); }));
  EXPECT_EQ(named, own);
}

TEST_F(Publisher, UnknownFilesArentPublished) {
  engine::Engine engine;
  Write("notes.doc", "?");
  EXPECT_THROW(Publish(), std::runtime_error);
  EXPECT_FALSE(std::filesystem::exists(site / "check.txt"));
}

}  // namespace
