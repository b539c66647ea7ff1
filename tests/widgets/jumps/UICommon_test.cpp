/*
 * Checks where a quick jump takes the player: to a screen with a parameter, to a toast that gives
 * the reason, or nowhere. The fixture holds small tables, and a Lobby builds the rig, sets rank
 * and server time, sends the jump and reads the outcome back as one string. Game state lives in
 * singletons, so the long list of cases makes a new Lobby per row and lets a small function change
 * the state before the jump. The other tests cover the caller's parameter, the team check and a
 * server refusal.
 */
#include "widgets/jumps/UICommon.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_TEAM.h"
#include "state/activities/carnival/CarnivalDataManager.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/activities/pageant/PageantManager.h"
#include "state/economy/draws/medals/MedalLotteryManager.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchDatas.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/rows_general.h"
#include "tables/rows_guide.h"
#include "tables/rows_ranking.h"
#include "tables/rows_shop.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

class CarnivalUILogic;
class ChallengeActivityUILogic;
class FriendMainUILogic;
class LegionCreateUILogic;
class LegionMainUILogic;
class MatchTimeUILogic;
class MedalLotteryUILogic;
class PageantMainUI;
class ShopMainUILogic;
class SingleFirstRechargeUILogic;
class SolderFriendUILogic;
class TaskMainUILogic;

namespace {

// The screens that Jump can recognise. One that a table row names but that is missing here would
// come back as a toast or an empty string.
constexpr std::initializer_list<const ScreenType*> kScreens = {&kScreenType<CarnivalUILogic>,
                                                               &kScreenType<ChallengeActivityUILogic>,
                                                               &kScreenType<FriendMainUILogic>,
                                                               &kScreenType<LegionCreateUILogic>,
                                                               &kScreenType<LegionMainUILogic>,
                                                               &kScreenType<MatchTimeUILogic>,
                                                               &kScreenType<MedalLotteryUILogic>,
                                                               &kScreenType<PageantMainUI>,
                                                               &kScreenType<ShopMainUILogic>,
                                                               &kScreenType<SolderFriendUILogic>,
                                                               &kScreenType<SingleFirstRechargeUILogic>,
                                                               &kScreenType<TaskMainUILogic>};

struct QuickJumps : testing::Test {
  // Row ids are jump ids. For ids above 108 the last column names the function that decides: 128
  // points to function 17, which opens at level 3, and its own entry with level 9 doesn't count.
  // With a 0 there the jump's own id decides. Function 5 opens at 2, the player's very rank, so
  // the limit is inclusive. In row 43 the part before the dot doesn't belong to the screen's name.
  const TestTables tables{{{&StdQuickJump::kClass,
                            "id script_name param stdFunctionId\n"
                            "1 MatchTimeUILogic -1 0\n"
                            "3 ShopMainUILogic -1 0\n"
                            "4 ShopMainUILogic -1 0\n"
                            "5 TaskMainUILogic 1 0\n"
                            "11 ShopMainUILogic -1 0\n"
                            "13 TaskMainUILogic -1 0\n"
                            "16 ChallengeActivityUILogic -1 0\n"
                            "17 FriendMainUILogic -1 0\n"
                            "18 SingleFirstRechargeUILogic -1 0\n"
                            "21 LegionMainUILogic -1 0\n"
                            "34 CarnivalUILogic -1 0\n"
                            "38 NoSuchUILogic -1 0\n"
                            "43 Social.FriendMainUILogic -1 17\n"
                            "48 LegionMainUILogic -1 0\n"
                            "49 LegionMainUILogic -1 0\n"
                            "55 MedalLotteryUILogic -1 0\n"
                            "59 TaskMainUILogic daily 0\n"
                            "62 SolderFriendUILogic -1 0\n"
                            "74 PageantMainUI -1 0\n"
                            "128 ShopMainUILogic -1 17\n"
                            "129 ShopMainUILogic -1 3\n"
                            "135 ShopMainUILogic 1|1030 0\n"
                            "138 TaskMainUILogic 2 0\n"
                            "139 TaskMainUILogic 2 34\n"},
                           {&StdFirstrecharge::kClass, "ID type StdFirstrechargeAward CommodityId\n1 1 1 first\n"},
                           {&StdFirstrechargeAward::kClass, "ID StdFirstrechargeId Day\n101 1 1\n"},
                           {&StdFunctionOpen::kClass, "ID level\n5 2\n17 3\n128 9\n129 9\n"},
                           {&StdShopCommon::kClass, "id condition1 param1\n1002 1 9\n1021 1 9\n"},
                           {&StdRoleInfo::kClass, "rank rankname\n1 One\n2 Two\n3 Three\n9 Nine\n"}}};
};

// A player of the second rank.
struct Lobby {
  // The rig is a member and exists before this body runs. Rank 2 is one below the 3 that the
  // friends need, and 1000 is the moment around which the cases place the begin and end of their
  // events.
  Lobby() {
    AddEmptyScreens(kScreens);
    GlobalDatas::Datas().SetMilitaryrank(2);
    GlobalDatas::Datas().SetCurServerTime(1000);
  }

  // What the jump opens: a screen with its parameter, or a toast.
  std::string Jump(std::int32_t id, Param param = {}) {
    UICommon::ShowQuickUI({id, std::move(param)});
    ui.Step(0.3);
    // Being open isn't enough, the screen must also be on top. A number is written as digits and
    // another parameter as its text, so an empty one leaves just the space at the end.
    for (const ScreenType* type : kScreens)
      if (const Ref<UIBase> top = UISubsystem::GetUI(*type); top && top == UISubsystem::GetTopUI()) {
        const Param& given = top->LastParam;
        return Format("{0} {1}", type->name, given.Int() ? std::to_string(*given.Int()) : given.Text());
      }
    return ui.Shown("Toast1") ? ui.Text("Description") : "";
  }

  UiRig ui;
};

// The level and the name in brackets come from the tables: function 17 opens at 3, and rank 3 is
// called Three.
constexpr std::string_view kLocked = "Friends: from Lv.3 on (Three)", kClosed = "This event isn’t running now";

TEST_F(QuickJumps, OpenScreensOrTellWhyNot) {
  static const struct {
    std::int32_t id;
    std::string_view seen;
    // Runs after the Lobby has set its defaults, so it can override them. Rows that expect a
    // refusal because state is missing stand before the row that supplies it.
    void (*before)() = [] {};
  } kJumps[] = {
      {QUI_None, ""},
      {QUI_Storage, ""},  // no row
      {QUI_Welfare, ""},  // no such screen
      {QUI_NormalBattle, "MatchTimeUILogic 1"},
      {QUI_Task_Ach, "TaskMainUILogic 1"},
      {QUI_DayTask, "TaskMainUILogic 0"},
      {QUI_MainLineTask, "TaskMainUILogic daily"},
      {QUI_Friends, kLocked},
      {QUI_Member, "FriendMainUILogic "},  // the function in its row counts only for ids above 108
      {QUI_Friends, "FriendMainUILogic ", [] { GlobalDatas::Datas().SetMilitaryrank(3); }},
      {QUI_Shop_Materials, kClosed},  // the shop sells nothing yet
      {QUI_ElementShop, "You can’t buy this yet: from Lv.9"},
      {QUI_JunWuShop, kLocked},
      {QUI_JunGongShop, "You can’t buy this yet: from Lv.9"},  // its function is another shop, which sells nothing
      {QUI_RaridiShop, "ShopMainUILogic 1|1030"},
      {138, "TaskMainUILogic 2"},  // our own tables have something else there
      {139, kClosed},              // its function's event
      {QUI_ChallengeTask, "The challenge isn’t running now"},
      {QUI_ChallengeTask, "ChallengeActivityUILogic ",
       [] {
         // The server time 1000 lies between the two, so the challenge is running.
         ChallengeActivityManger::Ins().BeginTime = 999;
         ChallengeActivityManger::Ins().EndTIme = 1001;
       }},
      {QUI_ShouChong, "You have already received this reward"},
      {QUI_ShouChong, "SingleFirstRechargeUILogic ",
       [] {
         // The goods need the tag that the table has as CommodityId, and the current list needs
         // the ID of that table row, here 1. With neither, the toast of the row above appears.
         ChargeDatas::Ins().Receive({.Items = {{.ItemID = "1", .activity_tag = "first"}}});
         FirstRechargeDataManager::Ins().CurrentFirstRechargeList = {{.stdid = 1}};
       }},
      {QUI_JunTuan, "LegionCreateUILogic "},
      {QUI_Legion_Shop, "LegionCreateUILogic "},
      {QUI_Legion_Welfare, "LegionMainUILogic 2", [] { LegionDataMod::Ins().Id = "7"; }},
      {QUI_Carnival, kClosed},
      {QUI_Carnival, "CarnivalUILogic ", [] { CarnivalDataManager::Ins().training.group = 1; }},
      {QUI_MedalLottery, kClosed, [] { MedalLotteryManager::Ins().all = {{.open_level = 3}}; }},
      {QUI_MedalLottery, "MedalLotteryUILogic ", [] { MedalLotteryManager::Ins().all = {{.open_level = 2}}; }},
      {QUI_SolderFriend, kClosed},
      {QUI_SolderFriend, "SolderFriendUILogic ", [] { SolderFriendDataManager::Ins().base.emplace(); }},
      {QUI_Pageant, kClosed, [] { PageantManager::Ins().info = {.activity_show_end = 1000}; }},
      {QUI_Pageant, "PageantMainUI ", [] { PageantManager::Ins().info = {.activity_show_end = 1001}; }},
  };
  for (const auto& [id, seen, before] : kJumps) {
    // Puts the rank back to 2 as well. Otherwise the rank 3 of the second friends row would also
    // open the shop that depends on the same function.
    Lobby lobby;
    before();
    EXPECT_EQ(lobby.Jump(id), seen) << id;
  }
}

TEST_F(QuickJumps, PassTheCallersParameterOn) {
  Lobby lobby;
  // The table gives this jump the parameter 1, and the caller's 7 takes precedence.
  EXPECT_EQ(lobby.Jump(QUI_Task_Ach, 7), "TaskMainUILogic 7");
}

TEST_F(QuickJumps, ATeamMustBeLeftBeforeBattle) {
  Lobby lobby;
  EXPECT_FALSE(UICommon::EnterFightAndJudgIsMatchTeam());
  // A team message with default values is enough to count as being in a team. The result true
  // means that the battle is held back, and a toast gives the reason.
  MatchDatas::Ins().mTeamInfodata.Apply(PROTO_TEAM::TSM_TEAM_INFO());
  EXPECT_TRUE(UICommon::EnterFightAndJudgIsMatchTeam());
  lobby.ui.Step(0.5);
  EXPECT_EQ(lobby.ui.Text("Description"), "Leave your team first");
}

TEST_F(QuickJumps, TheServersRefusalForARankHasTheSameText) {
  Lobby lobby;
  EXPECT_EQ(UICommon::TextOfRefusal(3017), kLocked);
  // A text read for the code replaces the one that is built from the function and the rank.
  StringMessageLoc::ReadCdnDatas("3017|Our own reason");  // another game's language
  EXPECT_EQ(UICommon::TextOfRefusal(3017), "Our own reason");
}

}  // namespace
