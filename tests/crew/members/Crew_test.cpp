// The crews' screen, and the effect of the crew in battle.
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "state/crew/members/MemberDataManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_crew.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

#include <cmath>
#include <limits>
#include <utility>

// Checks the crew on two levels. Most tests feed a hand-made crew to the client with ReceiveCrew,
// then compare the lists of MemberDataManager, what the screens show and the requests that clicks
// cause. The last two log in to a local server, change the crew with the buttons and compare the
// vehicle of the next battle with numbers worked out from the bonus. The expected ids follow from
// the order in which SomeCrew adds its members, so a change there moves them.
class MemberMainUILogic;
class ShopMainUILogic;

namespace {

using namespace PROTO_MEMBER;
using enum MemberVehicleTypeEnum;

// All recruits of tanks, and better members for some posts.
std::vector<TMember> SomeCrew() {
  // The ids count from 1 in the order of adding: the 16 recruits get "1" to "16", and the four
  // others "17" to "20". So "18" is the first 4103 and "20" is 4106.
  std::vector<TMember> crew;
  const auto add = [&](std::uint32_t member, std::uint32_t level, std::uint32_t stage, bool serves) {
    crew.push_back({.MemberID = std::to_string(crew.size() + 1),
                    .MemberStdID = member,
                    .Exp = 60,
                    .Level = level,
                    .Stage = stage,
                    .Select = serves});
  };
  // Steps of three keep the remainder by 3 the same, so all recruits have stage 1, while the
  // levels vary: 4101 % 7 is 6, which gives level 7.
  for (std::uint32_t recruit = 4101; recruit < 4148; recruit += 3) add(recruit, 1 + recruit % 7, 1 + recruit % 3, true);
  // These don't serve, so they are the possible replacements. 4103 is there twice to have two
  // members who differ only in their MemberID.
  for (const std::uint32_t other : {4102u, 4103u, 4103u, 4106u}) add(other, 12, 4, false);
  return crew;
}

// Sends the list between its begin and end commands, as the server does. A second call replaces
// the crew of the first instead of adding to it.
void ReceiveCrew(PlayerRig& ui, std::vector<TMember> crew) {
  const auto receive = [&](SVR_CMD command) {
    EventSubsystem::InnerProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_MEMBER, command));
  };
  receive(SM_MEMBER_LIST_BEGIN);
  ui.Receive(TSM_MEMBER_LIST{.List = std::move(crew)});
  receive(SM_MEMBER_LIST_END);
}

// Joins the numbers in the manager's order, with a space after each one, the last included; the
// expected strings need that space too.
std::string Serving(MemberVehicleTypeEnum type) {
  std::string all;
  for (const auto& one : MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(type))
    all += std::to_string(one->serverMember.MemberStdID) + " ";
  return all;
}

TEST(Crew, IsReplacedByTheServersLatestList) {
  PlayerRig ui;
  ReceiveCrew(ui, SomeCrew());
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4101 4104 4107 4110 ");
  // "18" is a 4103 and takes the post of 4101. It was added long after 4104, yet comes first
  // below, so the order follows the posts and not the arrival.
  ui.Receive(TSM_MEMBER_SELECT{.MemberID = "18"});
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4103 4104 4107 4110 ");
  EXPECT_EQ(Serving(MemberVehicle_Vavova), "4113 4116 4119 4122 ");
  // An unknown id must change nothing. The next message removes a serving member, and the post
  // stays empty: 4101 doesn't return to it.
  ui.Receive(TSM_MEMBER_SELECT{.MemberID = "nobody"});
  ui.Receive(TSM_MEMBER_DEL{.MemberID = "18"});
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4104 4107 4110 ");
  // After a lost connection the server sends the whole list again: members who have left in the meantime are gone.
  auto fewer = SomeCrew();
  // Keeps 4101 and 4104 only. With the four better members gone as well, there is no replacement
  // left to point out.
  fewer.resize(2);
  ReceiveCrew(ui, std::move(fewer));
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4101 4104 ");
  EXPECT_FALSE(MemberDataManager::Ins().MemberRedPoint());
}

TEST(Crew, CanHaveNoHighestRank) {
  PlayerRig ui;
  ReceiveCrew(ui, SomeCrew());
  const auto member = MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(MemberVehicle_Razi).front();
  // The row belongs to the loaded tables, which others read too, so the old value must be put back
  // at the end. The check in between is an EXPECT, since a failed ASSERT would return before that.
  auto& row = const_cast<StdMember&>(*member->protoMember);
  // With the largest int32 as the limit, a loop that counts up to it would hardly end, and adding
  // one to it would overflow.
  const auto before = std::exchange(row.max_stage, std::numeric_limits<std::int32_t>::max());
  EXPECT_FALSE(member->GetMemberUnlockPropertyList().empty());
  row.max_stage = before;
}

TEST(Crew, ShowsEachMemberAndTheirReplacements) {
  PlayerRig ui;
  ReceiveCrew(ui, SomeCrew());
  const auto open = [&] {
    UISubsystem::PushUIPlugin<MemberMainUILogic>();
    ui.Step(0.6);
  };
  ui.Pictures("crew", open);
  ui.Pictures("crew-one", [&] {
    open();
    ui.Click("Member4101");
  });
  ui.Pictures("crew-replace", [&] {
    open();
    ui.Click("Member4101");
    ui.Step(0.3);
    ui.Click("ReplaceButton");
  });
  // Here open doesn't clear anything itself, and the pictures have left their screens behind.
  UISubsystem::ClearAllUI();
  open();
  // Only the first tab has spare members: 4102 and 4103 for the post of 4101, and 4106 for that of
  // 4104.
  EXPECT_TRUE(ui.Shown("RaziButton/RedSprite"));
  EXPECT_FALSE(ui.Shown("VavovaButton/RedSprite"));
  ui.Click("Member4107");
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("ReplaceButton")) << "there is no replacement for this post";
  // Goes one member back, from 4107 to 4104, for whom 4106 is waiting.
  ui.Click("LeftSprite");
  ui.Step(0.3);
  ui.Click("ReplaceButton");
  ui.Step(0.3);
  ui.Click("Member4106/ReplaceButton");
  EXPECT_EQ(ui.Sent<TCM_MEMBER_SELECT>()->MemberID, "20");
  ui.Receive(TSM_MEMBER_SELECT{.MemberID = "20"});
  EXPECT_TRUE(ui.Shown("Member4104/ReplaceButton")) << "the replaced member can be selected again";
  // The first step back leaves the choice of replacements, the second the single member.
  for (int back = 0; back < 2; ++back) {
    ui.Click("BackButton");
    ui.Step(0.3);
  }
  EXPECT_TRUE(ui.Shown("Member4106"));
  ui.Click("VavovaButton");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("Member4113"));
  ui.Click("BackButton");
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("MemberFrame"));
}

TEST(Crew, ClassesWithoutACrewAreNoEmptyPage) {
  PlayerRig ui;
  ReceiveCrew(ui, {});
  UISubsystem::PushUIPlugin<MemberMainUILogic>();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("Nobody"));
  // The list arrives while the screen is open, so the screen has to rebuild itself without being
  // opened again.
  ReceiveCrew(ui, SomeCrew());
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("Nobody"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Crew, SaysWhichRanksOpenCommandersAndTheClub) {
  PlayerRig ui;
  ReceiveCrew(ui, SomeCrew());
  const auto open = [&](int rank) {
    UISubsystem::ClearAllUI();
    // Sets the rank before the screen is pushed, so that the screen is built with it.
    FunctionUnlockManager::Init(rank);
    UISubsystem::PushUIPlugin<MemberMainUILogic>();
    ui.Step(0.6);
  };
  ui.Pictures("crew-new", [&] { open(5); });
  open(5);
  EXPECT_EQ(ui.Text("NC_Label_2"), "from Lv.8 on");
  EXPECT_FALSE(ui.Shown("MemberItem1"));
  ui.Click("MemberClubButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MemberFrame")) << "it only says which rank opens the club";
  open(14);
  EXPECT_FALSE(ui.Shown("NoCommanderPanel"));
  EXPECT_TRUE(ui.Shown("MemberItem1"));
  EXPECT_FALSE(ui.Shown("ClubLock"));
}

TEST(Crew, PromotesWithBadgesOrOtherMembersAndDismissesTheRest) {
  PlayerRig ui;
  auto crew = SomeCrew();
  // Two spare copies of 4101, who is "1" in the crew. They differ in level, which decides below
  // whether the client asks before using them up.
  crew.push_back({.MemberID = "30", .MemberStdID = 4101, .Level = 1, .Stage = 1});
  crew.push_back({.MemberID = "31", .MemberStdID = 4101, .Level = 3, .Stage = 1});
  ReceiveCrew(ui, std::move(crew));
  const auto open = [&](std::initializer_list<const char*> way) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<MemberMainUILogic>();
    // Waits before each click, so that the button which the previous click brings up is there.
    for (const char* button : way) {
      ui.Step(0.5);
      ui.Click(button);
    }
    ui.Step(0.5);
  };
  ui.Have(16001, 15);
  ui.Have(16004, 2);
  ui.Have(6101, 12);
  ui.Pictures("crew-train", [&] {
    open({"Member4101", "LevlupButton"});
    ui.Hold("LevelItems/AddButton", 2);  // all of the items
    ui.Step(1);
  });
  ui.Pictures("crew-promote", [&] { open({"Member4101", "RankupButton"}); });
  ui.Pictures("crew-reserve", [&] { open({"ViewNoTeamButton", "StarSelect5"}); });
  ui.Pictures("crew-dismiss", [&] { open({"ViewNoTeamButton", "StarSelect5", "CheckBox", "DismissButton"}); });

  open({"Member4101", "RankupButton", "BadgesButton", "MemberStageUpExpend/UpgradeButton"});
  auto promoted = ui.Sent<TCM_MEMBER_STAGEUP>();
  ASSERT_TRUE(promoted);
  EXPECT_EQ(promoted->MemberID, "1");
  // An empty list of members tells the payment with badges from the one with duplicates.
  EXPECT_TRUE(promoted->MemberIDs.empty());
  open({"Member4101", "RankupButton", "MemberStageUpExpend/UpgradeButton"});
  promoted = ui.Sent<TCM_MEMBER_STAGEUP>();
  ASSERT_TRUE(promoted) << "duplicates pay first, and recruits of the first level need no confirmation";
  EXPECT_EQ(promoted->MemberIDs, std::vector<std::string>{"30"});
  // With "30" gone, only "31" of level 3 is left to pay with.
  ui.Receive(TSM_MEMBER_DEL{.MemberID = "30"});
  open({"Member4101", "RankupButton", "MemberStageUpExpend/UpgradeButton"});
  EXPECT_FALSE(ui.Sent<TCM_MEMBER_STAGEUP>()) << "asks first, since the other member has a higher level";
  ui.Click("CancelButton");

  // The shop is pushed over the crew's screen and popped again. The level-up panel must still be
  // open then, and two steps back must lead to the list.
  open({"Member4101", "LevlupButton"});  // books are bought on another screen
  UISubsystem::PushUIPlugin<ShopMainUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("MemberLevelUpExpend"));
  ui.Click("BackButton");
  ui.Click("BackButton");
  EXPECT_TRUE(ui.Shown("Member4104"));

  open({"ViewNoTeamButton", "StarSelect5", "AllSelect"});
  EXPECT_EQ(ui.Text("DismissNumobj"), "Chosen: 3") << "only those who are listed";
  // A second tap on AllSelect takes the choice back, and the third makes it again for the change
  // of stars that follows.
  ui.Click("AllSelect");
  EXPECT_FALSE(ui.Shown("DismissButton"));
  ui.Click("AllSelect");
  ui.Click("StarSelect2");
  EXPECT_FALSE(ui.Shown("DismissButton")) << "would dismiss somebody who isn't listed";
  // OkButton belongs to the dismissal itself and OKButton to the question after it, so nothing may
  // be sent until the second one is clicked.
  open({"ViewNoTeamButton", "StarSelect2", "CheckBox", "DismissButton", "OkButton"});
  EXPECT_FALSE(ui.Sent<TCM_MEMBER_DISMISS>());
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto dismissed = ui.Sent<TCM_MEMBER_DISMISS>();
  ASSERT_TRUE(dismissed);
  EXPECT_EQ(dismissed->MemberID, std::vector<std::string>{"31"});
  open({"ViewNoTeamButton", "StarSelect5", "AllSelect", "DismissButton", "OkButton"});
  EXPECT_FALSE(ui.Sent<TCM_MEMBER_DISMISS>()) << "asks first, since they have five stars";
  ui.Click("CancelButton");
  open({"ViewNoTeamButton", "StarSelect5", "CheckBox", "DismissButton", "VavovaButton"});
  EXPECT_FALSE(ui.Shown("OkButton")) << "it asked about somebody of the other tab";
  open({"ViewNoTeamButton", "StarSelect5", "CheckBox", "DismissButton"});
  EXPECT_TRUE(ui.Shown("OkButton"));
  // The check box had chosen this member, so the open confirmation has lost its subject and must
  // close.
  ui.Receive(TSM_MEMBER_DEL{.MemberID = "18"});
  EXPECT_FALSE(ui.Shown("OkButton")) << "they are gone";

  open({"Member4101", "RankupButton"});
  EXPECT_FALSE(ui.Shown("Cards/RisenLight"));
  ui.Receive(TSM_MEMBER_STAGEUP{.MemberID = "1", .Stagr = 2});
  EXPECT_TRUE(ui.Shown("Cards/RisenLight")) << "over the bonus that this stage unlocks";
  EXPECT_TRUE(ui.Shown("Cards/StageUp2")) << "in the colour of the stage";
}

// ---- with the server

constexpr std::uint32_t kHitPoints = 9000, kSight = 190000;

// Finds the property with id 10. A vehicle without it gives 0, so a missing property shows up as a
// wrong number in the comparison.
std::int32_t SightOf(const localserver::VehicleInfo& vehicle) {
  const auto sight = std::ranges::find(vehicle.props, 10u, [](const auto& prop) { return prop.prop_id; });
  return sight == vehicle.props.end() ? 0 : std::int32_t(sight->prop_value);
}

void EnterCrew(LobbyRig& rig) {
  rig.Step(3);
  rig.Click("OfficerButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Member4101"); }));
  rig.Step(0.5);
  rig.Click("Member4101");
  rig.Step(0.5);
}

// Returns to the hall and enters a battle: the player's vehicle in it.
localserver::VehicleInfo NextBattle(LobbyRig& rig) {
  // Steps back as often as needed, because the tests come here from screens of different depth.
  while (rig.Shown("MemberFrame")) {
    rig.Click("BackButton");
    rig.Step(0.5);
  }
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kKestrel, .Mode = 3});
  const auto battle = [&] { return rig.World().lobby.Part<localserver::Fights>().battles.Of(rig.Player().Uid()); };
  // An ASSERT can't be used in a function that returns a value. Without a battle the empty vehicle
  // below makes the caller's comparisons fail instead of dereferencing null.
  EXPECT_TRUE(rig.Until([&] { return bool(battle()); }));
  return battle() ? battle()->SeatOf(rig.Player().Uid())->vehicle : localserver::VehicleInfo();
}

TEST(Crew, ANewMemberOfTheCrewTakesPartInTheNextBattle) {
  constexpr std::uint32_t kVeteranCaptain = 6003;
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(5); });
  rig.Login("Ann");
  rig.World().lobby.Do("somebody better", [&] {
    localserver::Player player = rig.Player();
    player.Give({kVeteranCaptain, 1}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    (*rig.World().lobby.FindCheat("crew"))(player, {"20", "6"});
  });
  EnterCrew(rig);
  rig.Click("ReplaceButton");
  rig.Step(0.5);
  rig.Click("Member4103/ReplaceButton");
  // The request for the battle must not overtake the replacement, or the vehicle would still have
  // the old captain.
  ASSERT_TRUE(rig.Until([&] { return Serving(MemberVehicle_Razi).starts_with("4103"); }));
  const localserver::VehicleInfo vehicle = NextBattle(rig);
  EXPECT_EQ(vehicle.HP, kHitPoints * 102 / 100);
  EXPECT_EQ(SightOf(vehicle), std::int32_t(kSight * 108 / 100));
}

TEST(Crew, ATrainedMemberImprovesTheVehicleInTheNextBattle) {
  constexpr std::uint32_t kLeaflet = 16001;  // two of them raise the first level
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(5); });
  rig.Login("Ann");
  rig.World().lobby.Do("leaflets", [&] {
    localserver::Player player = rig.Player();
    player.Give({kLeaflet, 3}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  // Works out the vehicle with the server's own function before the training, so the difference at
  // the end is due to the new level alone.
  const std::int32_t before = SightOf(localserver::VehicleOf(VehicleDatas::Ins().Of(kKestrel)->Setup()));
  EnterCrew(rig);
  rig.Click("LevlupButton");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("MemberLevelUpExpend/AddValue"), "");
  for (int leaflet = 0; leaflet < 2; ++leaflet) rig.Click("LevelItems/AddButton");
  rig.Step(0.5);
  const std::string gain = rig.Text("MemberLevelUpExpend/AddValue");
  // Has to stop the test on any other text: std::stod below throws if it finds no number.
  ASSERT_EQ(gain, "+0.4%");
  rig.Click("MemberLevelUpExpend/UpgradeButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Text("LevelNow") == "2"; }));
  EXPECT_EQ(ItemManager::GetItemCount(kLeaflet), 1);
  // std::stod reads "+0.4" and stops at the percent sign, so 190000 * 0.4 / 100 gives 760.
  // Rounding keeps an inexact product from losing one.
  EXPECT_EQ(SightOf(NextBattle(rig)) - before, std::lround(kSight * std::stod(gain) / 100));
}

}  // namespace
