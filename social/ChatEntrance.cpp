#include "core/state/GlobalConfig.h"
#include "lobby/main/MainEntrances.h"
#include "social/chat/DepotChatManager.h"

class ChatMainUILogic;

void ChatEntrance(MainEntrances& main) {
  main.Add({.name = "OpenButton",
            .place = MainPlace::Own,
            .function = FunctionType::Chat,
            .locks = {FunctionType::ChatSentMsg},
            .open = Opens<ChatMainUILogic>(),
            .shown = [] { return GlobalConfig::Ins().EnableChat; },
            .red = [] { return ChatMsgDataManager::Ins().GetMainChatMsgPrompt().has_value(); },
            .tick = [](const Ref<engine::Node>& button) {  // the latest lines lie in their place
              const bool silent = ChatMsgDataManager::Ins().GetChatDataList(ChatChannel::Complex).empty();
              for (const char* sign : {"Icon", "ChatTip"})
                UISetters::UpdateActive(UIBinding::GetUIGameObject(button, sign), silent);
            }});
  main.Panel<DepotChatManager>("DepotChatGrid");
}
