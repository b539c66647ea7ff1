#pragma once

#include "engine/math/types.h"
#include "state/social/chat/ChatMsgDataManager.h"

#include <string>
#include <string_view>

// How lines look, in the chat and on the main screen.
namespace ChatLooks {

engine::Color GetTextColor(const MsgDataWithRoleInfo& message);
std::string GetChannelName(ChatChannel channel);
std::string GetChannelName(const MsgDataWithRoleInfo& message);  // and what kind of line it is
std::string GetBackground(const MsgDataWithRoleInfo& message);   // a sprite
// The author, and for private lines the recipient, if known.
std::string SenderPart(const MsgDataWithRoleInfo& message);

}  // namespace ChatLooks
