/*
 * Chooses the words and colours of a chat line from its channel, its type and the people involved.
 * ChatItem combines the results. Names come from OtherRoles and are empty until that data has
 * arrived, so a line has to be asked for again afterwards.
 */
#include "social/chat/ChatLooks.h"

#include "base/Format.h"
#include "base/Split.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PersonName.h"
#include "ui/language/StringMessageLoc.h"

namespace {

// Empty until the player's data has arrived.
std::string NameOf(const std::string& role) {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  return who ? PersonName(*who) : "";
}

std::string Sender(const MsgDataWithRoleInfo& message) {
  // An empty sender means that no player wrote the line: it becomes the system's name on the
  // system channel and GM in private chat.
  const bool nobody = message.SendId.empty(), own = GlobalDatas::Datas().IsSelf(message.SendId);
  switch (message.Channel) {
    case ChatChannel::System: return nobody || own ? L("ID_SystemMsg") : Format(L("ID_Talk"), NameOf(message.SendId));
    case ChatChannel::Private:
      if (nobody) return "GM";
      // The player's own private lines name the receiver, those of others the sender.
      return own ? Format(L("ID_YouToOther"), NameOf(message.ReceId))
                 : Format(L("ID_OtherToYou"), NameOf(message.SendId));
    default: return NameOf(message.SendId);
  }
}

}  // namespace

engine::Color ChatLooks::GetTextColor(const MsgDataWithRoleInfo& message) {
  using namespace UICommonUtil;
  switch (message.Channel) {
    case ChatChannel::World:
      // Shared vehicles are tested first, as their type would otherwise count as one of the other
      // special messages. Type 0 gets the same colour as local chat.
      return WorldChatMsgType(message.MsgType) == WorldChatMsgType::ShareVehicle ? Rgb(0xE19687)
             : message.MsgType                                                   ? Rgb(0x00C8C8)
                                                                                 : Rgb(0xC8DCF0);
    case ChatChannel::Local: return Rgb(0xC8DCF0);
    case ChatChannel::Private: return Rgb(0xF7C8FF);
    case ChatChannel::Legion: return Rgb(0x64A0FF);
    case ChatChannel::Team: return Ink("good");
    case ChatChannel::System: return Ink("accent");
    default: return ColorDefault;
  }
}

std::string ChatLooks::GetChannelName(ChatChannel channel) {
  // Indexed by the channel's number, so the order must follow ChatChannel and a new channel needs
  // an entry here; number 3, for example, gives ID_CHAT_Private.
  static constexpr const char* kNames[] = {"ID_CHAT_Complex", "ID_CHAT_World", "ID_CHAT_Local", "ID_CHAT_Private",
                                           "ID_CHAT_Legion",  "ID_CHAT_Team",  "ID_CHAT_System"};
  return L(kNames[std::size_t(channel)]);
}

std::string ChatLooks::GetChannelName(const MsgDataWithRoleInfo& message) {
  // In a room, what the player answers here is read by the other side, too.
  if (message.RoomGroup && *message.RoomGroup != CAMP_ALL) return GroupName(*message.RoomGroup);
  // Only world messages go on to the switch, where MsgType is read as a WorldChatMsgType. The
  // room's side, tested before, takes precedence over any channel.
  if (message.Channel != ChatChannel::World) return GetChannelName(message.Channel);
  switch (WorldChatMsgType(message.MsgType)) {
    case WorldChatMsgType::TeamInvite:
    case WorldChatMsgType::LegionTeamInvite: return L("ID_CHAT_World1");
    case WorldChatMsgType::ShareVehicle: return L("ID_CHAT_World2");
    case WorldChatMsgType::LegionInvite: return L("ID_CHAT_World3");
    // World lines of other types keep the plain channel name.
    default: return GetChannelName(message.Channel);
  }
}

std::string ChatLooks::GetBackground(const MsgDataWithRoleInfo& message) {
  using enum WorldChatMsgType;
  // Works by exclusion: a type added to the world channel gets the invitation's background unless
  // it is excluded here.
  const bool invites = message.Channel == ChatChannel::World && message.MsgType != std::uint32_t(Normal) &&
                       message.MsgType != std::uint32_t(ShareVehicle);
  return invites ? "chat_bg_invite" : "row";
}

// Trimming removes blanks that a format may leave at the ends while the name is still empty.
std::string ChatLooks::SenderPart(const MsgDataWithRoleInfo& message) { return std::string(Trimmed(Sender(message))); }
