/*
 * Adds the chat button and the small chat panel to the main screen. The button's state comes from
 * ChatMsgDataManager: its tick swaps the icon for the latest lines and picks the unread sign by
 * channel.
 */
#include "core/state/GlobalConfig.h"
#include "lobby/main/MainEntrances.h"
#include "social/chat/DepotChatManager.h"

class ChatMainUILogic;

namespace {

// Private and team messages have signs of their own; any other channel shares the third.
const char* SignOf(ChatChannel channel) {
  return channel == ChatChannel::Private ? "chat_message2"
         : channel == ChatChannel::Team  ? "chat_message1"
                                         : "chat_message3";
}

}  // namespace

// The screen is named only as a type argument, so its forward declaration is enough here.
void ChatEntrance(MainEntrances& main) {
  main.Add({.name = "OpenButton",
            .place = MainPlace::Own,
            .function = FunctionType::Chat,
            .locks = {FunctionType::ChatSentMsg},
            .open = Opens<ChatMainUILogic>(),
            .shown = [] { return GlobalConfig::Ins().EnableChat; },
            .red = [] { return ChatMsgDataManager::Ins().GetMainChatMsgPrompt().has_value(); },
            .tick = [](const Ref<engine::Node>& button) {  // the latest chat lines replace the icon
              auto& chat = ChatMsgDataManager::Ins();
              // An empty Complex list brings back both the icon and the tip.
              const bool silent = chat.GetChatDataList(ChatChannel::Complex).empty();
              for (const char* sign : {"Icon", "ChatTip"})
                UISetters::UpdateActive(UIBinding::GetUIGameObject(button, sign), silent);
              const auto unread = chat.GetMainChatMsgPrompt();
              const Ref<engine::Sprite> sign = UIBinding::GetUIComponet<engine::Sprite>(button, "Unread");
              UISetters::UpdateActive(sign, unread.has_value());
              // The sprite is changed only when a channel is waiting, as an empty optional must
              // not be read; the sign is hidden then anyway.
              if (unread) UISetters::UpdateSprite(sign, SignOf(*unread));
            }});
  main.Panel<DepotChatManager>("DepotChatGrid");
}
