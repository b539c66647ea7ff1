// A title is earned in one game and shown in another: in the chat, while a battle loads, above the tank, and to the
// players that it destroys.
#include "localserver/social/Titles.h"
#include "battle/arena/ArenaTitles.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/setting/GameQuality.h"
#include "lobby/helper/HelperSDKManager.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/social/Sharing.h"
#include "social/chat/ChatMainUILogic.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "tests/rig/Players.h"
#include "ui/UISubsystem.h"

namespace {

using namespace PROTO_TITLE;
using localserver::BattlePlan, localserver::Fights, localserver::Titles;

// The first battle brings kTried; the test hands out the other two itself.
constexpr std::uint32_t kTried = 101, kFlames = 603, kStars = 704;

// Two games share one server. The helpers start and end battles directly in the server's lobby,
// without going through the players' menus, and the tests then check on one game what the other
// player did or wears.
struct Wearers : Players<2> {
  // The id is read inside the game and then looked up on the server, so the result is the server's
  // own record and changes to it take effect there.
  localserver::Player PlayerOf(std::size_t game) {
    return server.world.lobby.Of(localserver::RoleOf(games[game].In([] { return GlobalDatas::Datas().Uid; })));
  }
  // This returns only when both games are fighting, and hands back the id that End needs to find
  // the battle. A failed wait is reported but doesn't stop the test, as a function with a return
  // value can't use ASSERT_TRUE.
  std::string Begin() {
    BattlePlan plan{
        .map = localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal), .seconds = 600, .countdown = 1};
    for (std::uint32_t i = 0; i < 2; ++i)
      plan.seats.push_back(localserver::SeatOf(PlayerOf(i), localserver::Garage::Chosen(PlayerOf(i), 0), i));
    const std::string id = server.world.lobby.Part<Fights>().Start(std::move(plan));
    EXPECT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]); }));
    Run(2);
    return id;
  }
  void End(const std::string& battle) {
    SeatOf(games[0]).orders = 5;  // as if they had driven: idle players earn nothing
    server.world.lobby.Part<Fights>().battles.Find(battle)->End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
    Press("QuitBtn");
    for (OneGame& game : games) EXPECT_TRUE(Until([&] { return Shows(game, "MainFrame"); }));
  }
  // Whether the second game shows this text on this screen.
  bool Sees(const char* screen, const std::string& text) {
    return games[1].In([&] {
      const Ref<engine::Node> root = engine::Find(screen);
      std::vector<engine::Node*> all;
      // A screen that is missing or hidden gives false, so callers can poll this while it opens.
      if (root && root->Active()) all.push_back(root.get());
      while (!all.empty()) {
        engine::Node* node = all.back();
        all.pop_back();
        const auto label = node->ActiveSelf() ? node->Get<engine::Label>() : Ref<engine::Label>();
        if (label && label->Text() == text) return true;
        // Children are added only below active nodes. As the root is active too, checking each
        // node's own flag is enough to skip hidden branches.
        if (node->ActiveSelf()) all.insert(all.end(), node->Children().begin(), node->Children().end());
      }
      return false;
    });
  }
};

// The first player earns one title in battle, is given two more and wears all three. The second
// game must then show them at each stage, and a kill at the end sets off the effects of both given
// titles.
TEST_F(Wearers, AreSeenByOthers) {
  EnterLobby();
  End(Begin());
  ASSERT_TRUE(Until([&] { return games[0].In([] { return TitleNameManager::Ins().IsGet(kTried); }); }))
      << "a battle brings a title";
  EXPECT_TRUE(games[0].In([] { return TitleNameManager::IsNew(kTried); }));
  server.world.lobby.Do("others, for many deeds", [&] {
    for (const std::uint32_t id : {kFlames, kStars})
      server.world.lobby.Part<Titles>().Give(PlayerOf(0), *GetMetaData<StdTitle>(id));
  });
  games[0].In([] { TitleNameManager::SendToServerUseTitle({kTried, 201, 301, 401, 0, kFlames, kStars}); });
  // The choice goes through the server, so the test waits until it has come back before anything
  // displays it.
  ASSERT_TRUE(
      Until([&] { return games[0].In([] { return TitleNameManager::Ins().Worn(eTitleType_Title) == kTried; }); }));

  // In the chat.
  server.world.lobby.Do("ranks", [&] {
    PlayerOf(0).SetLevel(10);
    PlayerOf(1).SetLevel(10);
  });
  games[0].In([] { DepotStageEvent::SendWorldChatMsgToServer("Who comes along?"); });
  games[1].In([] { UISubsystem::PushUIPlugin<ChatMainUILogic>(); });
  EXPECT_TRUE(Until([&] { return Sees("ChatMainFrame", "Rookie"); }));
  games[1].In([] { UISubsystem::PopUIPlugin(1); });

  // While a battle loads, and above the tank.
  BattlePlan plan{.map = localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal), .seconds = 600, .countdown = 1};
  // Begin can't be used here: it waits until both games fight, and by then the loading screen
  // would be gone. This has to look for the title between the start and the fight.
  for (std::uint32_t i = 0; i < 2; ++i)
    plan.seats.push_back(localserver::SeatOf(PlayerOf(i), localserver::Garage::Chosen(PlayerOf(i), 0), i));
  const std::string battle = server.world.lobby.Part<Fights>().Start(std::move(plan));
  EXPECT_TRUE(Until([&] { return Sees("ArenaLoadingFrame", "Rookie"); }));
  ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]); }));
  Run(3);
  games[1].In([] { GameSetting::SetQuality(EQuality_High); });
  // The server's seat ids also serve as vehicle ids in the games, which is how the second game
  // finds the first player's tank below.
  const std::uint32_t killer = SeatOf(games[0]).id, victim = SeatOf(games[1]).id;
  // This reads what the second game knows about the first player, not what the first game knows
  // about itself. Zero means no title of that kind.
  const auto shown = [&](ETitleType kind) {
    return games[1].In([&] {
      const StdTitle* title = ArenaTitleOf(*GameArenaManager::Manager()->GetVehicle(int(killer)), kind);
      return title ? std::uint32_t(title->ID) : 0;
    });
  };
  EXPECT_EQ(shown(eTitleType_Title), kTried);
  EXPECT_EQ(shown(eTitleType_DieEffect), kStars);
  localserver::Battle& fought = SeatOf(games[0]).battle;
  // The victim comes first, then the killer. One kill is checked on both sides: the banner in the
  // killer's game, the ending in the victim's.
  fought.Kill(*fought.Find(victim), *fought.Find(killer));
  EXPECT_TRUE(Until([&] {
    return games[0].In([] {
      const Ref<engine::Node> banner = engine::Find("KillCountBg");
      const auto sprite = banner && banner->Active() ? banner->Get<engine::Sprite>() : Ref<engine::Sprite>();
      return sprite && sprite->sprite == "kill.flames.first";
    });
  })) << "the killer's own banner";
  EXPECT_TRUE(Until([&] { return games[1].In([] { return bool(engine::Find("end_stars")); }); })) << "and how it ends";
  End(battle);
}

// The second game starts with the mark cleared, the first shares a picture, and the mark must
// return once the second asks again.
TEST_F(Wearers, ASharedPictureShowsARedDotInOtherGames) {
  EnterLobby();
  const auto marked = [&] { return games[1].In([] { return HelperSDKManager::Ins().IsNew(HelperSDKManager::Club); }); };
  ASSERT_TRUE(
      Until([&] { return games[1].In([] { return HelperSDKManager::Ins().IsThere(HelperSDKManager::Club); }); }));
  // The page has been opened.
  games[1].In([] { HelperSDKManager::Ins().showActivitypotEntrance(HelperSDKManager::Club); });
  // Without this check, a mark left from before could pass for the one the share brings.
  EXPECT_FALSE(marked());
  // An empty string means success, so the start value must not be empty. If the callback never
  // runs, the failure message reads "no answer".
  std::string refused = "no answer";
  games[0].In([&] {
    constexpr std::uint8_t kPicture[] = {0xff, 0xd8, 0xff, 1, 2, 3, 0xff, 0xd9};
    HelperSDKManager::HelperShare(kPicture, [&](const std::string& why) { refused = why; });
  });
  EXPECT_TRUE(Until([&] { return refused.empty(); })) << refused;
  // The server must hold the picture before the second game asks, or the mark would have no cause.
  EXPECT_GT(localserver::NewestPicture(server.world.lobby), 0);
  games[1].In([] { HelperSDKManager::Ins().Ask(); });
  EXPECT_TRUE(Until(marked));
}

}  // namespace
