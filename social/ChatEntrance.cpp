#include "core/state/GlobalConfig.h"
#include "lobby/main/MainEntrances.h"
#include "social/chat/DepotChatManager.h"

class ChatMainUILogic;
class EmailUILogic;

void ChatEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveEmailButton", .place = MainPlace::Options, .order = 50, .text = "ID_Email",
            .function = FunctionType::Mail, .open = Opens<EmailUILogic>()});
  main.Add({.name = "OpenButton", .place = MainPlace::Own, .function = FunctionType::Chat,
            .locks = {FunctionType::ChatSentMsg}, .open = Opens<ChatMainUILogic>(),
            .shown = [] { return GlobalConfig::Ins().EnableChat; }});
  main.Panel<DepotChatManager>("DepotChatGrid");
}
