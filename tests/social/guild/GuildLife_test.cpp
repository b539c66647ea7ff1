// Three games play through the life of a guild: founding, joining, promotions, expulsion, leaving.
#include "activities/centre/ActivityMainUILogic.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/widget.h"
#include "localserver/activities/Activities.h"
#include "localserver/social/guild/Guilds.h"
#include "state/activities/ActivityDateManager.h"
#include "state/social/chat/ChatRequests.h"
#include "tests/rig/Items.h"
#include "tests/rig/Players.h"
#include "ui/UISubsystem.h"

namespace {

// Runs three game clients against one local server, so that what one player does has to reach the
// screens of the others. The tests press buttons by name in one game and then wait, with a limit,
// until a text or window appears in that game or another. Where the screen isn't enough, they ask
// the server's lobby directly for items and posts. The steps of a story build on each other and
// can't be reordered.
struct GuildLife : Players<3> {
  enum { Leader, Friend, Stranger };

  GuildLife() {
    // Has to be registered before EnterLobby, which is when the roles come into being. Each new
    // role then starts with what the guild requires, without having to play for it.
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(5);  // unlocks guilds
      player.Give({{kSilver, 60'000}, {kSteel, 20}});
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // no calendar pops up
    });
  }
  // Gives an empty text when the object or its label doesn't exist. The tests can therefore ask
  // again and again while a window is still being built.
  std::string Text(std::size_t game, std::string_view label) {
    return games[game].In([&] {
      const Ref<engine::Node> object = engine::Find(label);
      const Ref<engine::Label> found = object ? object->GetBelow<engine::Label>(engine::Include::All) : nullptr;
      return found ? found->Text() : std::string();
    });
  }
  std::string NameOf(std::size_t game) {
    return games[game].In([] { return GlobalDatas::Datas().Name; });
  }
  // Looks for the words anywhere within any label of the game. The labels are collected anew on
  // each attempt, because windows come and go while it waits.
  bool Sees(std::size_t game, std::string_view text) {
    return Until([&] {
      return games[game].In([&] {
        std::vector<Ref<engine::Label>> labels;
        for (const engine::Canvas* canvas : engine::Module<engine::WidgetLayer>().canvases)
          canvas->Node().Collect(labels);
        return std::ranges::any_of(
            labels, [&](const Ref<engine::Label>& one) { return one->Text().find(text) != std::string::npos; });
      });
    });
  }
  // Presses in the given order. Where several buttons share a name, the words after it tell them
  // apart, as in "FurtherButton Expel" and "FurtherButton Give a role".
  void PressAll(std::size_t game, std::initializer_list<std::string> buttons) {
    for (const std::string& button : buttons) PressIn(game, button);
  }

  static constexpr std::uint32_t kMachineParts = 1002;
};

TEST_F(GuildLife, FromItsFirstDayToItsNextLeader) {
  EnterLobby();
  PressAll(Leader, {"ArmyGroupButton", "CreateButton"});
  // The next line looks for the input field only once and uses it at once, so the window must be
  // there first.
  ASSERT_TRUE(Until([&] { return Shows(games[Leader], "CNameInput"); }));
  games[Leader].In([] { engine::Find("CNameInput")->Get<engine::InputField>()->SetValue("Copper Foxes"); });
  PressIn(Leader, "UpgradeButton");
  ASSERT_TRUE(Until([&] { return Shows(games[Leader], "LegionFrame"); }));

  // The first one joins with a tap.
  PressAll(Friend, {"ArmyGroupButton", "ApplyButton"});
  // The window can open before the leader's name has arrived, so an empty label isn't an answer
  // yet.
  ASSERT_TRUE(Until([&] { return Shows(games[Friend], "LegionFrame") && !Text(Friend, "LeaderName").empty(); }));
  EXPECT_EQ(Text(Friend, "LeaderName"), NameOf(Leader));
  EXPECT_TRUE(Until([&] { return Text(Leader, "MemberNum") == "2/20"; }));
  // From nothing, 500 points fill the first level with 150 and leave 350 of the 400 that the
  // second one needs.
  games[Leader].In([] { DepotStageEvent::SendGmChatMsgToServer("@guild exp 500"); });
  for (const std::size_t game : {Leader, Friend}) EXPECT_TRUE(Until([&] { return Text(game, "LevelLabel") == "2"; }));
  EXPECT_EQ(Text(Friend, "ExpLabel"), "350/400");

  // The next one needs the leader's approval.
  PressAll(Leader, {"SettingButton", "AutoCheckButton", "OkButton"});
  PressAll(Stranger, {"ArmyGroupButton", "ApplyButton"});
  EXPECT_TRUE(Sees(Stranger, "Applied"));
  PressIn(Leader, "ApplyButton");
  EXPECT_TRUE(Sees(Leader, NameOf(Stranger)));
  Run(1);
  Picture(Leader, "life-1-application");
  PressAll(Leader, {"OnePassButton", "CloseButton"});
  EXPECT_TRUE(Until([&] { return Shows(games[Stranger], "LegionFrame"); }));

  // The friend gets a post, and spends the reward of a donation.
  PressAll(Leader, {"TabMember", "MemberItem " + NameOf(Friend), "FurtherButton Give a role", "JobButton", "OKButton"});
  EXPECT_TRUE(Sees(Leader, "Deputy leader"));
  Run(1);
  Picture(Leader, "life-2-members");
  PressIn(Friend, "TabDonate");
  for (int i = 0; i < 5; ++i) PressIn(Friend, "DonateButton Give");
  EXPECT_TRUE(Sees(Friend, "Steel × 1"));
  Run(1);
  Picture(Friend, "life-3-donations");
  // Looks the role up on the server at each call, so the counts below are current ones.
  const auto friendsRole = [&] {
    return server.world.lobby.Of(localserver::RoleOf(games[Friend].In([] { return GlobalDatas::Datas().Uid; })));
  };
  // Five gifts at 10 each make the 50 that the friend can spend in the shop.
  EXPECT_TRUE(Until([&] { return friendsRole().Count(2010) == 50; }));
  // Counted before the purchase, since only the difference of three pieces matters and not what
  // the role had already.
  const std::int64_t parts = friendsRole().Count(kMachineParts);
  PressAll(Friend, {"TabShop", "CommonItem Machine parts"});
  Run(1);
  Picture(Friend, "life-4-shop");
  PressIn(Friend, "FunctionButton");
  EXPECT_TRUE(Until([&] { return friendsRole().Count(kMachineParts) == parts + 3; }));
  Run(1);
  Picture(Friend, "life-5-bought");

  // The stranger is expelled. All members can read what has happened.
  PressAll(Leader, {"MemberItem " + NameOf(Stranger), "FurtherButton Expel", "OKButton"});
  EXPECT_TRUE(Sees(Stranger, "You are no longer in a guild"));
  Run(1);
  Picture(Stranger, "life-6-sent-away");
  PressAll(Leader, {"TabMain", "DynamicButton"});
  for (const std::string& line : {NameOf(Friend) + " has joined the guild", NameOf(Friend) + " is now: Deputy leader",
                                  NameOf(Leader) + " has expelled " + NameOf(Stranger)})
    EXPECT_TRUE(Sees(Leader, line)) << line;
  Run(1);
  Picture(Leader, "life-7-events");

  // The leader is away for two weeks.
  games[Leader].Kill();
  Run(5);
  clock.SetUnixTime(Clock::UnixTime() + 15 * 86400);
  EXPECT_TRUE(Until([&] {
    return server.world.lobby.Part<localserver::Guilds>().MemberOf(friendsRole().role)->job ==
           PROTO_ARMY_FRAME::eArmyJob_Master;
  }));
  Run(1);
  Picture(Friend, "life-8-new-leader");
  Start(games[Leader]);
  PressAll(Leader, {"LoginButton", "CloseButton", "CloseButton", "ArmyGroupButton"});  // news, and a new calendar
  EXPECT_TRUE(Until([&] { return Text(Leader, "LeaderName") == NameOf(Friend); }));
  Run(1);
  Picture(Leader, "life-9-back");
  PressAll(Leader, {"ExitButton", "OKButton"});
  EXPECT_TRUE(Sees(Leader, "You are no longer in a guild"));
  // The guild outlives the departure of its founder.
  EXPECT_EQ(server.world.lobby.Part<localserver::Guilds>().Of(friendsRole().role)->name, "Copper Foxes");
}

// The leaders of two guilds have the page of the steel collection open.
TEST_F(GuildLife, BothSeeWhichGuildLeads) {
  EnterLobby();
  localserver::Lobby& lobby = server.world.lobby;
  lobby.Do("two guilds", [&] {
    for (const std::size_t game : {Leader, Friend}) {
      localserver::Player player =
          lobby.Of(localserver::RoleOf(games[game].In([] { return GlobalDatas::Datas().Uid; })));
      // Founds the guilds on the server itself, as the screens for it are covered by the other
      // test.
      lobby.Part<localserver::Guilds>().Found(player,
                                              {.Name = game == Leader ? "Copper Foxes" : "Salt Owls", .JoinLevel = 1});
      player.Give({kSteel, 9});
    }
    lobby.Part<localserver::Activities>().Start("collection", 86400);
  });
  Run(1);
  for (const std::size_t game : {Leader, Friend})
    games[game].In([] { UISubsystem::PushUIPlugin<ActivityMainUILogic>(nullptr, Param(1300u)); });
  Run(1);
  // Both labels must be right at the same moment. Checked one after the other, an old rank could
  // pass in one game before the update arrives.
  const auto places = [&](const char* first, const char* second) {
    return Until(
        [&] { return Text(Leader, "LegionInfoRankLabel") == first && Text(Friend, "LegionInfoRankLabel") == second; });
  };
  games[Leader].In([] { ActivityDateManager::SendActivityDonate(1); });
  EXPECT_TRUE(Until([&] { return Text(Leader, "LegionInfoRankLabel") == "1"; }));
  // Three pieces against one put the friend's guild first. The leader's page has to drop to 2
  // although nobody touches it.
  games[Friend].In([] { ActivityDateManager::SendActivityDonate(3); });
  EXPECT_TRUE(places("2", "1"));
}

}  // namespace
