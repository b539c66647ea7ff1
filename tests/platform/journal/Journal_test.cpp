/*
 * Plays through a first login and a first evening and checks which events the journal has
 * afterwards, in which order and how often, and that it holds no secrets. Events shortens the
 * journal's JSON lines to texts that can be compared, and Play drives the game with script lines.
 * The remaining tests look at the point table alone: how it finds points, reads packed data and
 * names the values of an event.
 */
#include "platform/journal/Journal.h"

#include "app/ScriptFinger.h"
#include "base/Base64.h"
#include "base/JsonText.h"
#include "base/Split.h"
#include "battle/offline/ArenaGuideManage.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "platform/journal/PointTable.h"
#include "resources/cdn/InstalledResources.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/UiRig.h"

#include <initializer_list>
#include <map>

namespace {

// "RecordAction 打开游戏" for each line.
std::vector<std::string> Events(std::string_view journal) {
  std::vector<std::string> events;
  ForEachPart(journal, "\n", [&](std::string_view line) {
    // A line without any of the three names gives just its operation, as in "playerLogin". If it
    // has several of them, they are added in the order of the list.
    const auto json = JsonText::Object(line);
    std::string event = JsonText::Text(json, "operation");
    for (const char* about : {"name", "event_name", "event"})
      if (json.contains(about)) event += " " + JsonText::Text(json, about);
    events.push_back(std::move(event));
  });
  return events;
}

// Plays the lines of a script, without their times.
void Play(LobbyRig& rig, std::initializer_list<const char*> lines) {
  for (const std::string line : lines) {
    ScriptFinger finger;
    // Lines that the finger doesn't take are console commands, so a script can mix both.
    if (!finger.Take(line)) GameManager::GetSubsystem<ConsoleSubSystem>()->Run(line);
    // Waits until the finger is done before the next line. A failure leaves only Play, and the
    // test that called it goes on.
    ASSERT_TRUE(rig.Until([&] { return !finger.Busy(Clock::Now()); })) << line;
  }
}

TEST(Journal, RecordsAFirstLoginWithoutSecrets) {
  LobbyRig rig;
  // Stored before the game starts, so that the version 7 can be found in the journal below.
  CDNHelper::SavePublication({.digest = "", .version = "7"});
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  // The name panel comes after the NPC's lines, and each click on Mask below moves them on until
  // CreatNameButton shows.
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("NpcName") && !UIHelper::IsLoading(); }));
  while (!rig.Shown("CreatNameButton")) rig.Click("Mask");
  rig.Step(2);
  rig.Click("CreatNameButton");
  ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); }));

  const std::string journal = GameUtil::GetStringFromFile(Journal::File());
  const std::vector<std::string> message = Events(journal);
  // In this order, possibly with other events in between.
  auto next = message.begin();
  for (const char* expected :
       {"RecordAction 打开游戏", "RecordAction 上传版本号", "RecordAction 进入登录UI", "RecordAction 调用SDK登录",
        "RecordAction SDK登陆成功", "RecordCommonValue sdk账号登录", "RecordAction 获取服务器列表成功",
        "RecordAction 点击进入游戏", "SendEvent market_start_game", "RecordAction 获取网关成功", "setGameUserId",
        "RecordAction 创角面板", "RecordAction 角色创建", "RecordCommonValue 角色登录", "playerRegister",
        "OnCreateRole", "playerLogin", "OnGameLogin"}) {
    // The search goes on from the last event found, which makes the order count. It starts at that
    // event itself, so two equal neighbours in the list would both match one event.
    next = std::find(next, message.end(), expected);
    ASSERT_NE(next, message.end()) << expected << " is missing in\n" << journal;
  }

  EXPECT_NE(journal.find("CDNResourceVersionNum:[7]"), journal.npos);

  const auto accounts =
      JsonText::Object(GameUtil::GetStringFromFile(engine::Module<engine::Folders>().Settings() / "accounts.json"));
  const std::string secret = JsonText::Text(accounts["own"], "secret");
  // An empty text is found at the start of any journal, so without this check the next one would
  // fail for a misleading reason.
  ASSERT_FALSE(secret.empty());
  EXPECT_EQ(journal.find(secret), journal.npos);
  EXPECT_EQ(journal.find("session"), journal.npos);
}

TEST(Journal, HasTheEventsOfAFirstEveningOnce) {
  LobbyRig rig;
  rig.StartGame();
  // Unlike the test above, this one presses Mask exactly twice, so the dialogue before the name
  // panel must not need more.
  Play(rig, {"press LoginButton", "press Mask", "press Mask", "press CreatNameButton", "press PlayButton"});
  ASSERT_TRUE(rig.Until(InBattle));
  // Going from rank 4 straight to 12 passes 5 and 10 together. Both market_level events must still
  // come, each once.
  Play(rig, {"Cheat win", "press QuitBtn", "Cheat rank 4", "Cheat rank 12", "see MilitaryUpFrame",
             "OpenUI RechargeUILogic", "press rechargeBut 9.99", "press OKButton"});
  rig.Step(3);

  std::map<std::string, int> counts;
  const std::string journal = GameUtil::GetStringFromFile(Journal::File());
  // An event that is missing counts as 0 below, so the checks find lost events as well as repeated
  // ones.
  for (const std::string& event : Events(journal)) ++counts[event];
  for (const char* once : {"RecordAction 打开游戏",
                           "RecordAction 进入loading",
                           "RecordAction 闪屏后首页面",
                           "SendEvent market_login_screen",
                           "RecordCommonValue sdk账号登录",
                           "RecordAction 账号登陆",
                           "OnSDKLogin",
                           "RecordAction 区服状态请求",
                           "RecordAction 点击快速登陆",
                           "RecordAction 获取网关成功",
                           "setThirdUserId",
                           "RecordAction 创角对话",
                           "RecordCommonValue 角色创建",
                           "RecordAction 角色登陆",
                           "playerRegister",
                           "playerLogin",
                           "RecordAction 进入大厅场景",
                           "RecordAction 账号登录成功后首页面",
                           "RecordAction 上报平均帧率",
                           "SendEvent market_level_5",
                           "SendEvent market_level_10",
                           "RecordAction 创建订单",
                           "SendRechargeEvent purchase_gold320"})
    EXPECT_EQ(counts[once], 1) << once;
  for (const char* twice : {"OnCreateRole", "OnGameLogin", "OnPurchase"})
    EXPECT_EQ(counts[twice], 2) << twice << ": two services get it";
  // Four scenes with two events each make 8.
  EXPECT_EQ(counts["RecordAction 场景加载"], 8) << "the beginning and end of login, hall, battle, hall";
  // The id must not be reported before it is known, so no line may have it empty.
  EXPECT_EQ(journal.find(R"("thirdUserId":"")"), journal.npos);
}

TEST(PointTable, KnowsTheStepsOfTheTutorialBattle) {
  const UiRig ui;
  const PointTable table;
  // The id of a point is ten times the step of the tutorial. Only the two ends of the range are
  // checked.
  for (const int step : {ArenaGuideManage::kFirst, ArenaGuideManage::kLast}) EXPECT_TRUE(table.GetData(10 * step));
}

TEST(PointTable, ReadsPackedFiles) {
  const UiRig ui;
  PointTable table;
  // The decoded bytes live only until the end of this statement, so Read can't keep a view of them
  // for the GetID below.
  table.Read(AsBytes(FromBase64("H4sIAAAAAAACA2NkYGBgNGVgNGALTswpLUkFAHDsJAoQAAAA")));
  EXPECT_EQ(table.GetID("Salute"), 5);
}

TEST(PointTable, ReturnsTheValuesOfItsGroup) {
  const UiRig ui;
  const PointTable table;
  // Makes an event of the named point and joins its values in the order in which GetExParam
  // returns them. The words are separated by bars, one for each key.
  const auto message = [&table](std::string_view name, const std::string& words) {
    const EventData event{.point = table.GetData(table.GetID(name)), .Param1 = words, .event_time = 5};
    std::string all;
    for (const auto& [key, value] : event.GetExParam()) all += key + "=" + value + " ";
    return all;
  };
  EXPECT_EQ(message("创建订单", "a|b|3|4"), "product_id=a product_type=b order_create_time=3 game_order_id=4 ");
  EXPECT_EQ(message("SDK登陆结果", "1"), "Result=1 ") << "ends at the first missing value";
  // Only button_path comes from the words. The time is the event's own 5, and the level is 0 as
  // nobody has logged in.
  EXPECT_EQ(message("点击事件", "P->B"), "button_path=P->B onclick_time=5 role_level=0 ");
  // Zero stands for an unknown name, so no real point can use it as its id.
  EXPECT_EQ(table.GetID("no such point"), 0);
}

}  // namespace
