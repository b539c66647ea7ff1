/*
 * Checks the hints that the game gives to the services of phone makers, as far as they show in the
 * journal. Hints picks the lines of three services and remembers how far it has read, so a test
 * can look at one part of the game after the other.
 */
#include "platform/phones/PhoneHints.h"

#include "base/JsonText.h"
#include "base/Split.h"
#include "platform/Editions.h"
#include "platform/journal/Journal.h"
#include "tests/rig/LobbyRig.h"

#include <gmock/gmock.h>

namespace {

// "RedMagicSDK SetLightEffect 7 1000" for each hint since the last call.
std::vector<std::string> Hints(std::size_t& read) {
  const std::string journal = GameUtil::GetStringFromFile(Journal::File());
  std::vector<std::string> hints;
  ForEachPart(std::string_view(journal).substr(read), "\n", [&](std::string_view line) {
    const auto json = JsonText::Object(line);
    const std::string service = JsonText::Text(json, "service");
    if (service != "SamsungSceneSDK" && service != "RedMagicSDK" && service != "VivoVGBSDK") return;
    std::string hint = service + " " + JsonText::Text(json, "operation");
    // The names are kept because many hints differ only in them. The values must be strings, or
    // get throws.
    for (const auto& [name, value] : json.items())
      if (name != "time" && name != "service" && name != "operation")
        hint += " " + name + "=" + value.get<std::string>();
    // the frame rate is reported at any time
    if (!hint.starts_with("SamsungSceneSDK UpdateGameInfo 3=")) hints.push_back(hint);
  });
  // The next call starts here and returns only what was added since.
  read = journal.size();
  return hints;
}

TEST(PhoneHints, FollowThePlayerToTheFieldAndBack) {
  LobbyRig rig;
  Editions::Choose("Android_Samsung");
  auto& makers = PhoneHints::Makers::Ins();
  // Samsung's hints come with the edition chosen above, the other two with these flags. All are
  // set before the login, whose hints are checked first.
  makers.RedMagic = makers.Vivo = true;
  rig.Login("Ann");
  std::size_t read = 0;
  // Here other hints may come in between and in any order, whereas the list after DriveButton must
  // match exactly.
  EXPECT_THAT(Hints(read), testing::IsSupersetOf({"RedMagicSDK SetLightEffect loop=3 duration=1000",
                                                  "SamsungSceneSDK UpdateGameInfo 2=4", "VivoVGBSDK SendScene scene=4",
                                                  "SamsungSceneSDK UpdateGameInfo 2=0"}));
  rig.Click("DriveButton");
  ASSERT_TRUE(rig.Until([] { return bool(engine::Find("QuitRankMapButton")); }));
  EXPECT_THAT(Hints(read),
              testing::ElementsAre("RedMagicSDK ReportScenceId sceneId=5", "VivoVGBSDK SendScene scene=8",
                                   "SamsungSceneSDK UpdateGameInfo 2=3", "SamsungSceneSDK UpdateGameInfo 2=7"));
}

TEST(PhoneHints, AreSilentElsewhere) {
  LobbyRig rig;
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  std::size_t read = 0;
  EXPECT_THAT(Hints(read), testing::IsEmpty());
}

}  // namespace
