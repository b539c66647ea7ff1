/*
 * Drives the profile screen, and the picture shared from it, with a rig that stands in for the
 * server: replies are fed in as messages, and the tests read node texts by name or look at the
 * requests that were sent. The fixture first fills the local player's data, then Open pushes the
 * screen, gives it time, and delivers the summary of the role that was asked for. The own profile
 * takes its name and its vehicles from the local state, while somebody else's rests on the
 * summary. Changes of name or flag show up after the server's reply, not after the tap.
 */
#include "social/profile/UserInfoUILogic.h"

#include "base/Clock.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/controls/input_field.h"
#include "protocol/PROTO_RANK.h"
#include "rules/social/RenameCard.h"
#include "social/share/PlayerInfoShareUILogic.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/social/people/OtherRoles.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ROLE;
using namespace PROTO_ROLEABSTRACT;

struct Profile : testing::Test {
  Profile() {
    // The member ui is built before this body runs, although it is declared further down, so the
    // rig is in place when the player's data are written.
    GlobalDatas& player = GlobalDatas::Datas();
    player.Uid = "7";
    player.RoleNumID = 10231;
    player.Name = "HammerAmber99x";
    // Counted back from the present, so the age of the account is 400 days whenever the tests run.
    player.CreateTime = std::uint32_t(Clock::UnixTime() - 400 * 86400);
    player.country = 15;
    player.SetMilitaryrank(12);
    player.Exp = 500;
  }
  // Each role gets the same figures and only the name differs, so a test tells two answers apart
  // by their names. It may be called again while the screen is open.
  void Answer(const std::string& role, const char* name) {
    TSM_ROLEABSTRACT_REQUEST who{.RoleID = role, .Time = 0};
    who.Abstract.Make() = {.RoleName = name,
                           .country = 3,
                           .online = 1,
                           .rank = 1500,
                           .Level = 20,
                           .army_name = "Iron Wolves",
                           .army_job = 10,
                           .battle_count = 1312,
                           .win_count = 700,
                           .lose_count = 600,
                           .atk_kill = 4100,
                           .die_count = 3900,
                           .atk_hit = 525,
                           .max_kill = 11,
                           .average_kill = 3,
                           .rate_total = 5335,
                           .rate_rank = 5000,
                           .mvp_count = 90,
                           .mvp_rank = 20,
                           .average_out = 3110,
                           .max_atk_out = 12880,
                           .razi_count = 7,
                           .razi_use = 10,
                           .razi_win = 4,
                           .atk_count = 1000,
                           .artillery_count = 2,
                           .artillery_use = 1000,
                           .artillery_win = 600};
    // The assignment above writes the whole summary and resets what it doesn't name, so these four
    // must come after it.
    who.Abstract.Make().rank_single = 1500;
    who.Abstract.Make().rank_team = 640;
    who.Abstract.Make().title = 103;
    who.Abstract.Make().background = 402;
    ui.Receive(std::move(who));
  }
  // An empty role opens the own profile, which the server answers as role 7. Even that answer says
  // Lindqvist, so a test that then reads HammerAmber99x knows that the name came from GlobalDatas.
  void Open(const std::string& role = "") {
    UISubsystem::PushUIPlugin<UserInfoUILogic>({}, role.empty() ? Param() : Param(role));
    ui.Step(0.6);
    Answer(role.empty() ? "7" : role, "Lindqvist");
    ui.Step(0.2);
  }
  PlayerRig ui;
};

TEST_F(Profile, ShowsTheStatisticsOfAnotherPlayer) {
  Open("20");
  EXPECT_EQ(ui.Text("RoleName"), "Lindqvist");
  EXPECT_EQ(ui.Text("Position"), "From Red Canyon");
  // The label contains a no-break space; a comparison with an ordinary one would fail.
  EXPECT_EQ(ui.Text("LegionJob"), "Role:\u00a0Deputy leader");
  EXPECT_EQ(ui.Text("VehicleItem#1/WinTime"), "4");
  // Losses are derived: razi_use 10 less razi_win 4 leaves 6.
  EXPECT_EQ(ui.Text("VehicleItem#1/FailTime"), "6");
  EXPECT_EQ(ui.Text("VehicleItem#4/VehicleCount"), "× 2");
  // Both rate_total, 5335 in hundredths of a percent, and 700 wins of 1312 battles give 53.35.
  // Wins against wins and losses alone would be 53.8, as 12 battles were neither.
  EXPECT_EQ(ui.Text("StatisticsGrid/UserDateItem#4/DataNum"), "53.3%");
  // 525 hits of an atk_count of 1000 make 52.5%.
  EXPECT_EQ(ui.Text("StatisticsGrid2/UserDateItem#1/DataNum"), "52.5%");
  // mvp_count 90 and mvp_rank 20 are added up.
  EXPECT_EQ(ui.Text("StatisticsGrid2/UserDateItem#6/DataNum"), "110") << "with those of ranked battles";
  EXPECT_TRUE(ui.Shown("BackGroundBigTexture"));
  for (const char* own : {"ChangeNameBut", "ChangePosBut", "ThemesButton"}) EXPECT_FALSE(ui.Shown(own)) << own;
  Answer("20", "Marta");
  EXPECT_EQ(ui.Text("RoleName"), "Marta") << "the new name arrives while the profile is open";
}

// The summary claims two vehicles of the artillery, yet the fourth item must show 0: for the own
// profile the garage counts, not the server's figures.
TEST_F(Profile, CountsThePlayersOwnVehiclesInTheGarage) {
  VehicleDatas::Ins().AddVehicle({.VehicleStdID = kKestrel, .Rank = 1});
  Open();
  EXPECT_EQ(ui.Text("VehicleItem#1/VehicleCount"), "× 1");
  EXPECT_EQ(ui.Text("VehicleItem#4/VehicleCount"), "× 0");
}

TEST_F(Profile, NeverShowsThePreviousPlayer) {
  Open();
  UISubsystem::PopUIPlugin();
  ui.Step(0.3);
  Open("20");
  UISubsystem::PopUIPlugin();
  ui.Step(0.3);
  // No answer follows this time, so whatever the screen kept of role 20 would show up here as
  // Lindqvist.
  UISubsystem::PushUIPlugin<UserInfoUILogic>();
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("RoleName"), "HammerAmber99x") << "before the server has answered";
}

TEST_F(Profile, IsStillThatOfTheOtherPlayerAfterAnotherScreen) {
  Open("20");
  UISubsystem::PushUIPlugin<PlayerInfoShareUILogic>();
  ui.Step(0.6);
  // Going back passes no role, so the screen itself must remember whose profile it was showing.
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("RoleName"), "Lindqvist");
  EXPECT_FALSE(ui.Shown("ChangeNameBut"));
}

TEST_F(Profile, ShowsBothLadders) {
  ui.Receive(PROTO_RANK::TSM_RANK_SWITCH{.rank_switch = 1});
  Open("20");
  EXPECT_EQ(ui.Text("LadderScore"), "1500");
  EXPECT_EQ(ui.Text("TeamScore"), "640");
}

TEST_F(Profile, ANewNameNeedsACardAndTheServersConsent) {
  Open();
  EXPECT_EQ(ui.Text("RoleName"), "HammerAmber99x");
  // Types a name, confirms it and returns the request, if one was sent. The list of sent messages
  // is emptied just before the confirmation, so an earlier request can't be taken for this one.
  const auto choose = [&](const char* name) {
    ui.Click("ChangeNameBut");
    ui.Step(0.3);
    ui.Type("NameInput", name);
    ui.sent.clear();
    ui.Click("SureBut");
    return ui.Sent<TCM_CHANGE_ROLENAME>();
  };
  EXPECT_FALSE(choose("Marta")) << "the player has no card";
  // A refused name leaves the dialog open; it is closed here because choose opens it from the
  // profile.
  ui.Click("ChangeNamePart/CloseButton");
  ui.Step(0.3);
  ui.Have(kRenameCard, 1);
  // With its space the text has 15 characters, one more than the player's present name. The card
  // is there now, so only the text can hold the request back.
  EXPECT_FALSE(choose("fifteen letters"));
  ui.Click("ChangeNamePart/CloseButton");
  ui.Step(0.3);
  EXPECT_TRUE(choose("Marta "));
  ui.Receive(TSM_CHANGE_ROLENAME{.name = "Marta"});
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("SureBut"));
  EXPECT_EQ(ui.Text("RoleName"), "Marta");
  EXPECT_TRUE(choose("Otter"));
  // The reply carries no name, so the client must still know which one it asked for.
  ui.Receive(TSM_CHANGE_ROLENAME{});
  EXPECT_EQ(ui.Text("RoleName"), "Otter") << "servers needn't repeat it";
}

TEST_F(Profile, ALateSuggestionDoesntReplaceTheTypedName) {
  Open();
  ui.Click("ChangeNameBut");
  ui.Step(0.3);
  const auto input = ui.Find("NameInput")->Get<engine::InputField>();
  ui.Click("RandomBut");
  ui.Receive(TSM_GET_ROLENAME{.name = "Otter"});
  EXPECT_EQ(input->Value(), "Otter");
  // The suggestion is dropped because the field was changed between the tap and the reply; above,
  // with the field untouched, it was taken.
  ui.Click("RandomBut");
  input->SetValue("Marta");
  ui.Receive(TSM_GET_ROLENAME{.name = "Heron"});
  EXPECT_EQ(input->Value(), "Marta");
}

TEST_F(Profile, OneTapChangesTheFlag) {
  Open();
  ui.Click("ChangePosBut");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("FlagItem#15/Chosen"));
  ui.Click("FlagItem#4");
  EXPECT_EQ(ui.Sent<TCM_CHANGE_COUNTRY>()->country, 4u);
  // Opening the profile may have asked for a summary already; only a request made after the reply
  // counts below.
  ui.sent.clear();
  ui.Receive(TSM_CHANGE_COUNTRY{.country = 4});
  EXPECT_TRUE(ui.Sent<TCM_ROLEABSTRACT_REQUEST>()) << "a picture that is shared now has the new flag";
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("FlagItem#4"));
  EXPECT_EQ(ui.Text("Position"), "From Highmoor");
}

TEST_F(Profile, ASharedPictureShowsTheAgeOfTheAccount) {
  using Clock::kDay;
  // A negative age gives no text, and an hour already counts as the first day. 370 days are a year
  // and 5 days, too few for a month, while 400 leave 35 and so add one.
  const std::pair<std::int64_t, const char*> kAges[] = {{-1, ""},           {3600, "1d"},       {10 * kDay, "10d"},
                                                        {45 * kDay, "1mo"}, {370 * kDay, "1y"}, {400 * kDay, "1y 1mo"}};
  for (const auto& [seconds, age] : kAges) EXPECT_EQ(PlayerInfoShareUILogic::AccountAge(seconds), age) << seconds;
  Open();
  ui.Click("shareButton");
  // A vehicle of 0 asks for the picture of the player instead of one vehicle.
  EXPECT_EQ(ui.Sent<PROTO_SHARE::TCM_VEHICLE_MOMENT>()->VehicleStdID, 0u);
  ui.Receive(PROTO_SHARE::TSM_VEHICLE_MOMENT{.UseVehicleID = 110024});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Class"), L("ID_Vehicle_110024"));
  EXPECT_EQ(ui.Text("Nationnality"), "Red Canyon");
}

TEST_F(Profile, Looks) {
  ui.Have(kRenameCard, 1);
  ui.Pictures("profile-own", [&] { Open(); });
  UISubsystem::ClearAllUI();
  ui.Pictures("profile-other", [&] { Open("20"); });
  UISubsystem::ClearAllUI();
  ui.Pictures("profile-name", [&] {
    Open();
    ui.Click("ChangeNameBut");
  });
  UISubsystem::ClearAllUI();
  ui.Pictures("profile-flags", [&] {
    Open();
    ui.Click("ChangePosBut");
  });
  UISubsystem::ClearAllUI();
  ui.Pictures("profile-share", [&] {
    Open();
    // No tap on the share button precedes it: the message alone opens the picture.
    ui.Receive(PROTO_SHARE::TSM_VEHICLE_MOMENT{.UseVehicleID = 110024});
  });
  // Read once at the end, so it covers all five sets of pictures.
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
