/*
 * Runs a whole lobby and watches the chat preview on the main screen. Messages go directly into
 * ChatMsgDataManager, and the checks read the widgets by name after the screen has had time to
 * follow.
 */
#include "core/Services.h"
#include "core/state/GlobalConfig.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "tests/rig/LobbyRig.h"

namespace {

TEST(MainScreen, ShowsTheLatestLinesOfTheChat) {
  LobbyRig rig;
  rig.Login("Ann");
  EXPECT_FALSE(rig.Shown("ChatMsg3"));
  const std::string own = GlobalDatas::Datas().Uid;
  for (const char* text : {"one", "two", "three", "four"})
    ChatMsgDataManager::Ins().AddMsgData(PROTO_TEAM::TSM_CHAT_TEAM{.RoleID = own, .TextContent = text});
  EXPECT_TRUE(rig.Until([&] { return rig.Text("ChatMsg3").find("Ann:") != std::string::npos; }))
      << rig.Text("ChatMsg3");
  EXPECT_NE(rig.Text("ChatMsg3").find("four"), std::string::npos);
  EXPECT_NE(rig.Text("ChatMsg1").find("two"), std::string::npos);
  EXPECT_TRUE(rig.Shown("ChatMsg3"));
  EXPECT_FALSE(rig.Shown("OpenButton/FunctionState"));
  ChatMsgDataManager::Ins().AddMsgData(
      PROTO_CHAT::TSM_CHAT_PRIVATE{.SendRoleID = "999", .ReceRoleID = own, .TextContent = "hello"});
  rig.Step(1);
  EXPECT_TRUE(rig.Shown("OpenButton/FunctionState")) << "there is an unread private message";
  rig.Picture("chat");
  GlobalConfig::Ins().EnableChat = false;  // by the server
  // The changed flag is passed on by this call, and the step after it lets the screen hide the
  // chat.
  Services::Ins().SyncServerFunctionSwitchState();
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("ChatMsg3"));
  EXPECT_FALSE(rig.Shown("OpenButton"));
}

}  // namespace
