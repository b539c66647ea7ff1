#include "core/state/GlobalConfig.h"
#include "lobby/main/MainEntrances.h"
#include "social/chat/DepotChatManager.h"

class ChatMainUILogic;

void ChatEntrance(MainEntrances& main) {
  main.Add({.name = "OpenButton", .place = MainPlace::Own, .function = FunctionType::Chat,
            .locks = {FunctionType::ChatSentMsg}, .open = Opens<ChatMainUILogic>(),
            .shown = [] { return GlobalConfig::Ins().EnableChat; },
            .red = [] { return ChatMsgDataManager::Ins().GetMainChatMsgPrompt().has_value(); }});
  main.Panel<DepotChatManager>("DepotChatGrid");
}
