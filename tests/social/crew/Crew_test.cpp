// The crews' screen, and what who serves gives in battle.
#include "localserver/battle/Fights.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "social/crew/MemberDataManager.h"
#include "tables/rows_crew.h"
#include "tables/store.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

// Declared outside the unnamed namespace, since inside it the name would mean another class. The
// declaration is enough, because the class serves just as a template argument here.
class MemberMainUILogic;

namespace {

using namespace PROTO_MEMBER;
using enum MemberVehicleTypeEnum;

// All recruits of tanks, and somebody better for some places.
std::vector<TMember> SomeCrew() {
  std::vector<TMember> crew;
  const auto add = [&](std::uint32_t member, std::uint32_t level, std::uint32_t stage, bool serves) {
    crew.push_back({.MemberID = std::to_string(crew.size() + 1), .MemberStdID = member, .Exp = 60, .Level = level, .Stage = stage, .Select = serves});
  };
  // Sixteen recruits, 4101 to 4146, get the ids "1" to "16" and all of them serve, four to a
  // vehicle. Steps of three keep recruit % 3 at 0, so their stage is 1.
  for (std::uint32_t recruit = 4101; recruit < 4148; recruit += 3) add(recruit, 1 + recruit % 7, 1 + recruit % 3, true);
  // The reserve follows with the ids "17" to "20": 4102, 4103 twice, and 4106. The tests select by
  // these ids, so the order of the calls matters.
  for (const std::uint32_t other : {4102u, 4103u, 4103u, 4106u}) add(other, 12, 4, false);
  return crew;
}

// Sends the list between its begin and end commands, which carry no data of their own. A list told
// this way replaces the one before.
void TellCrew(PlayerRig& ui, std::vector<TMember> crew) {
  const auto tell = [&](SVR_CMD command) {
    EventSubsystem::InnerProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_MEMBER, command));
  };
  tell(SM_MEMBER_LIST_BEGIN);
  ui.Tell(TSM_MEMBER_LIST{.List = std::move(crew)});
  tell(SM_MEMBER_LIST_END);
}

// Gives the table ids of those who serve in a vehicle, in the manager's order and with a space
// after each, so the expected strings end with a space too.
std::string Serving(MemberVehicleTypeEnum type) {
  std::string all;
  for (const auto& one : MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(type))
    all += std::to_string(one->serverMember.MemberStdID) + " ";
  return all;
}

TEST(Crew, IsWhatTheServerToldLast) {
  PlayerRig ui;
  TellCrew(ui, SomeCrew());
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4101 4104 4107 4110 ");
  // Id "18" is a 4103, who takes the place of 4101. The other three places and the other vehicle
  // don't change.
  ui.Tell(TSM_MEMBER_SELECT{.MemberID = "18"});
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4103 4104 4107 4110 ");
  EXPECT_EQ(Serving(MemberVehicle_Vavova), "4113 4116 4119 4122 ");
  ui.Tell(TSM_MEMBER_SELECT{.MemberID = "nobody"});
  // An unknown id changes nothing. Deleting who serves leaves the place empty: 4101 doesn't come
  // back by himself, so three remain.
  ui.Tell(TSM_MEMBER_DEL{.MemberID = "18"});
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4104 4107 4110 ");
  // After a lost line all of it comes again: who has left meanwhile is gone.
  auto fewer = SomeCrew();
  fewer.resize(2);
  TellCrew(ui, std::move(fewer));
  EXPECT_EQ(Serving(MemberVehicle_Razi), "4101 4104 ");
  EXPECT_FALSE(MemberDataManager::Ins().MemberRedPoint());
}

TEST(Crew, ShowsEachOfThemAndWhoCouldTakeHisPlace) {
  PlayerRig ui;
  TellCrew(ui, SomeCrew());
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
  UISubsystem::ClearAllUI();
  open();
  EXPECT_TRUE(ui.Shown("RaziButton/RedSprite"));
  EXPECT_FALSE(ui.Shown("VavovaButton/RedSprite"));
  // 4107 has no substitute in the reserve, while his neighbour on the left, 4104, can be replaced
  // by 4106.
  ui.Click("Member4107");
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("ReplaceButton")) << "nobody else knows his place";
  ui.Click("LeftSprite");
  ui.Step(0.3);
  ui.Click("ReplaceButton");
  ui.Step(0.3);
  ui.Click("Member4106/ReplaceButton");
  EXPECT_EQ(ui.Sent<TCM_MEMBER_SELECT>()->MemberID, "20");
  ui.Tell(TSM_MEMBER_SELECT{.MemberID = "20"});
  EXPECT_TRUE(ui.Shown("Member4104/ReplaceButton")) << "who served before could do so again";
  // The first click leaves the list of substitutes and the second the member's page, which leads
  // back to the whole crew.
  for (int back = 0; back < 2; ++back) {
    ui.Click("CloseButton");
    ui.Step(0.3);
  }
  EXPECT_TRUE(ui.Shown("Member4106"));
  ui.Click("VavovaButton");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("Member4113"));
  ui.Click("CloseButton");
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("MemberFrame"));
}

TEST(Crew, WhoIsPutIntoAPlaceFightsInTheNextBattle) {
  using namespace localserver;
  constexpr std::uint32_t kHitPoints = 9000, kSight = 190000, kVeteranCaptain = 6003;
  LobbyRig rig;
  // Set before the login, because Ann's role is created during it and has to start at level 5.
  rig.World().lobby.OnNewRole([](Player& player) { player.SetLevel(5); });
  rig.Login("Ann");
  rig.World().lobby.Do("somebody better", [&] {
    Player player = rig.Player();
    player.Give({kVeteranCaptain, 1}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    (*rig.World().lobby.FindCheat("crew"))(player, {"20", "6"});
  });
  rig.Step(3);
  rig.Click("OfficerButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Member4101"); }));
  rig.Step(0.5);
  rig.Click("Member4101");
  rig.Step(0.5);
  rig.Click("ReplaceButton");
  rig.Step(0.5);
  rig.Click("Member4103/ReplaceButton");
  // The battle must not be asked for before the server has confirmed the exchange, or it could
  // begin with the old crew.
  ASSERT_TRUE(rig.Until([&] { return Serving(MemberVehicle_Razi).starts_with("4103"); }));
  for (int back = 0; back < 3; ++back) {
    rig.Step(0.5);
    rig.Click("CloseButton");
  }
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = 110024, .Mode = 3});
  // Looked up anew on each call, since the battle appears some time after the request.
  const auto battle = [&] { return rig.World().lobby.Part<Fights>().battles.Of(rig.Player().Uid()); };
  ASSERT_TRUE(rig.Until([&] { return bool(battle()); }));
  const VehicleInfo& vehicle = battle()->SeatOf(rig.Player().Uid())->vehicle;
  // The new member adds 2 % to the hit points and 8 % to the sight: 9000 becomes 9180 and 190000
  // becomes 205200.
  EXPECT_EQ(vehicle.HP, kHitPoints * 102 / 100);
  const auto sight = std::ranges::find(vehicle.props, 10u, [](const auto& prop) { return prop.prop_id; });
  ASSERT_NE(sight, vehicle.props.end());
  EXPECT_EQ(sight->prop_value, std::int32_t(kSight * 108 / 100));
}

}  // namespace
