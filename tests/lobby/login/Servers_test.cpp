/*
 * Plays the login screen against a local lobby whose HTTP answers each test can replace. The
 * handlers are installed before StartGame, because the game may ask as soon as it runs. They read
 * captured variables at each request, so a later request can get another answer than the first.
 * The tests then wait with Until for what the player would see.
 */
#include "base/Archive.h"
#include "base/Clock.h"
#include "core/setting/GamePrefs.h"
#include "engine/ui/label.h"
#include "lobby/stage/ComingBack.h"
#include "localserver/http/Json.h"
#include "resources/ResourcesPathHelper.h"
#include "tests/engine/HttpServer.h"
#include "tests/rig/LobbyRig.h"

#include <utility>

// The controls around the start button.
namespace {

TEST(LoginScreen, GreysAServerUntilItAnswers) {
  // Declared before the rig, so it outlives the handler that refers to it.
  bool moved = false;
  LobbyRig rig;
  const std::string port = std::to_string(rig.World().LauncherPort());
  rig.World().lobby.OnHttp("/refresh_groups", [port, &moved](const localserver::HttpRequest&) {
    const auto group = [](const char* id, const char* name, const std::string& address) {
      return localserver::Json{{"ID", id}, {"Name", name}, {"Entrance", {"http://127.0.0.1:" + address + "/gateway"}}};
    };
    // Nothing is expected to listen on port 1, so the second server gives no answer until `moved`
    // puts the lobby's real port in its address.
    constexpr const char* kNobody = "1";
    return localserver::JsonAnswer(
        {{"ServerGroup", {group("1", "Here", port), group("2", "Gone", moved ? port : kNobody)}}});
  });
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ServerItemPrifile#2"); }));
  const auto alpha = [&](const char* row) {
    return rig.Find(std::string(row) + "/ServerLabel")->GetBelow<engine::Label>()->color.a;
  };
  EXPECT_TRUE(rig.Until([&] { return alpha("ServerItemPrifile#2") < 0.5f; }))
      << "a server that doesn't answer must be grey";
  EXPECT_EQ(alpha("ServerItemPrifile#1"), 1);
  rig.Picture("servers");
  moved = true;
  // The game isn't restarted, so it has to fetch the list again by itself to learn the new
  // address.
  EXPECT_TRUE(rig.Until([&] { return alpha("ServerItemPrifile#2") == 1; })) << "its new address isn't tried";
}

// Some servers answer with an error until somebody has scanned the code.
TEST(LoginScreen, AsksUntilItsCodeIsScanned) {
  LobbyRig rig;
  int asked = 0;
  rig.World().lobby.OnHttp("/scan_code_login", [&asked](const localserver::HttpRequest&) {
    ++asked;
    return localserver::JsonAnswer({{"error", 1000051}, {"message", "Nobody has scanned it yet."}});
  });
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("AccountButton");
  rig.Click("QRCodeButton");
  // An error mustn't end the polling: the count has to climb to 3 without another click.
  EXPECT_TRUE(rig.Until([&] { return asked == 3; }));
}

TEST(LoginScreen, OffersANewerVersionAndContinues) {
  LobbyRig rig;
  // The first request gets a page that isn't JSON, so the dialog can appear only if the game
  // survives that and asks again.
  rig.World().lobby.OnHttp("/notice_upgrade", [asked = false](const localserver::HttpRequest&) mutable {
    if (!std::exchange(asked, true)) return localserver::HttpAnswer{.body = "<style>a {}</style>"};  // a proxy's page
    return localserver::JsonAnswer(
        {{"Upgrade", {{"Version", "9.1"}, {"URL", "http://127.0.0.1/"}, {"Force", "false"}}}});
  });
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("CDNDialogFrame"); }));
  EXPECT_EQ(rig.Text("DialogDescTmp"), "Version 9.1 of the game is available.");
  rig.Click("CancelButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
}

// The login takes longer than the game's limit, so its dialog appears; the player confirms it and tries again at once.
TEST(LoginScreen, PlayersWhoPressStartAgainAndAgainGetInOnASlowLine) {
  LobbyRig rig({.lobby = {.line = {.delay = 4}}});
  rig.StartGame();
  int starts = 0;
  const double begin = Clock::Now();
  // After a click at second 20, the callback does nothing until second 21. While the waiting frame
  // shows, the time keeps moving on, so the next click comes a second after the frame was last
  // seen.
  double next = 0;  // the dialog needs a moment to open and close
  EXPECT_TRUE(rig.Until([&] {
    // Returns true on success and on timeout alike, so the check of the clock below has to tell
    // them apart.
    if (rig.Shown("Mask") || Clock::Now() > begin + 100) return true;
    const bool waits = rig.Shown("WaitingFrame");
    if (!waits && Clock::Now() < next) return false;
    next = Clock::Now() + 1;
    if (waits) return false;
    if (rig.Shown("OKButton"))
      rig.Click("OKButton");
    else if (rig.Shown("LoginButton")) {
      rig.Click("LoginButton");
      ++starts;
    }
    return false;
  }));
  EXPECT_LT(Clock::Now(), begin + 100);
  EXPECT_GT(starts, 1) << "the line isn't slow enough for this test";
}

TEST(LoginScreen, PlayersCanGiveUpALobbyThatDoesntAnswer) {
  LobbyRig rig;
  // Sends the game to a gate on port 1 of this machine, where no lobby answers.
  rig.World().lobby.OnHttp("/gateway", [](const localserver::HttpRequest&) {
    return localserver::JsonAnswer(
        {{"login_data", {{"session", ""}}},
         {"gates", localserver::Json::array({{{"id", 1}, {"ip", "127.0.0.1"}, {"port", 1}, {"type", "8"}}})}});
  });
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame/CancelButton"); })) << "they aren't asked";
  rig.Click("DialogFrame/CancelButton");
  // Ten seconds give a forgotten retry time to show itself.
  rig.Step(10);
  EXPECT_EQ(ComingBack::Ins().Now(), ComingBack::Phase::Up) << "it still tries to take them there";
  EXPECT_TRUE(rig.Shown("LoginButton"));
}

TEST(LoginScreen, DownloadsFromAPlayersOwnServer) {
  // Four bytes with the lowest first: 5 becomes 5, 0, 0, 0. Only the first byte is filled, so this
  // works for small values only.
  const auto number = [](std::size_t value) { return std::string{char(value), 0, 0, 0}; };
  // The parts have 4 + 1 + 5 + 4 + 5 bytes, so the list below announces a length of 19. The name's
  // length takes one byte, the content's length four.
  const std::string archive = number(1) + char(5) + "a.txt" + number(5) + "hello";
  // Size and checksum are computed from the archive, so they still match when its content is
  // changed here.
  const std::string list = "new.zip-l:" + std::to_string(archive.size()) +
                           ",crc:" + std::to_string(GameUtil::Checksum::GetChecksum(AsBytes(archive))) + "#";
  HttpServer files([&](const std::string& request) {
    if (request.find("new.zip") != request.npos) return HttpServer::Ok(archive);
    return HttpServer::Ok(request.find("fileList") != request.npos ? list : "a.txt");
  });
  LobbyRig rig;
  rig.StartGame();
  GamePrefs::SetStringValue("PrefsType_UpdateResourcesURL", "http://" + files.Host() + "/");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("OKButton"); })) << "the player isn't asked";
  rig.Picture("download");
  rig.Click("OKButton");
  const auto file = ResourcesPathHelper::GetCDNBundleCachePath() / "a.txt";
  EXPECT_TRUE(rig.Until([&] { return GameUtil::FileExsit(file); })) << "the file isn't downloaded";
}

}  // namespace
