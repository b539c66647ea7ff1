#pragma once

#include "state/social/chat/ChatMsgDataManager.h"

#include <string>
#include <string_view>

// How lines look, in the chat and on the main screen.
namespace ChatLooks {

std::string_view GetTextColor(const MsgDataWithRoleInfo& message);  // a colour code
std::string GetChannelName(ChatChannel channel);
std::string SenderPart(
    const MsgDataWithRoleInfo& message);  // the author, and for private lines the recipient, if known

}  // namespace ChatLooks
