#include "platform/journal/Journal.h"

#include "base/JsonText.h"
#include "base/Split.h"
#include "platform/journal/PointTable.h"
#include "resources/cdn/InstalledResources.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/UiRig.h"

#include <set>

namespace {

TEST(Journal, RecordsAFirstLoginWithoutSecrets) {
  LobbyRig rig;
  CDNHelper::SavePublication({.digest = "", .version = "7"});
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("NpcName") && !UIHelper::IsLoading(); }));
  while (!rig.Shown("CreatNameButton")) rig.Click("Mask");
  rig.Step(2);
  rig.Click("CreatNameButton");
  ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); }));

  const std::string journal = GameUtil::GetStringFromFile(Journal::File());
  std::vector<std::string> message;
  ForEachPart(journal, "\n", [&](std::string_view line) {
    const auto json = JsonText::Object(line);
    const std::string about = JsonText::Text(json, json.contains("name") ? "name" : "event_name");
    message.push_back(JsonText::Text(json, "operation") + (about.empty() ? "" : " " + about));
  });
  // In this order, possibly with other events in between.
  auto next = message.begin();
  for (const char* expected :
       {"RecordAction 打开游戏", "RecordAction 上传版本号", "RecordAction 进入登录UI", "RecordAction 调用SDK登录",
        "RecordAction SDK登陆成功", "RecordCommonValue sdk账号登录", "RecordAction 获取服务器列表成功",
        "RecordAction 点击进入游戏", "SendEvent", "RecordAction 获取网关成功", "setGameUserId", "RecordAction 创角面板",
        "RecordAction 角色创建", "RecordCommonValue 角色登录", "playerRegister", "OnCreateRole", "playerLogin",
        "OnGameLogin"}) {
    next = std::find(next, message.end(), expected);
    ASSERT_NE(next, message.end()) << expected << " is missing in\n" << journal;
  }

  EXPECT_NE(journal.find("CDNResourceVersionNum:[7]"), journal.npos);

  const auto accounts =
      JsonText::Object(GameUtil::GetStringFromFile(engine::Module<engine::Folders>().Settings() / "accounts.json"));
  const std::string secret = JsonText::Text(accounts["own"], "secret");
  ASSERT_FALSE(secret.empty());
  EXPECT_EQ(journal.find(secret), journal.npos);
  EXPECT_EQ(journal.find("session"), journal.npos);
}

TEST(PointTable, ReturnsTheValuesOfItsGroup) {
  const UiRig ui;
  const PointTable table;
  const auto message = [&table](std::string_view name, const std::string& words) {
    const EventData event{.point = table.GetData(table.GetID(name)), .Param1 = words, .event_time = 5};
    std::string all;
    for (const auto& [key, value] : event.GetExParam()) all += key + "=" + value + " ";
    return all;
  };
  EXPECT_EQ(message("创建订单", "a|b|3|4"), "product_id=a product_type=b order_create_time=3 game_order_id=4 ");
  EXPECT_EQ(message("SDK登陆结果", "1"), "Result=1 ") << "ends at the first missing value";
  EXPECT_EQ(message("点击事件", "P->B"), "button_path=P->B onclick_time=5 role_level=0 ");
  EXPECT_EQ(table.GetID("no such point"), 0);
}

}  // namespace
