/*
 * Keeps the lobby's chat lines by channel and tracks what is unread. The AddMsgData overloads
 * bring the server's messages into one form and pass them to Add, which drops unwanted ones, reads
 * the link, updates unread signs and private partners, and has Insert store the line. A line in
 * its own channel and in Complex is one shared object, so greying an invitation or marking a
 * complaint shows in both. Overloads that report to ChatOutbox do so first, so even a line that is
 * then dropped counts as delivered.
 */
#include "state/social/chat/ChatMsgDataManager.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/RoomRules.h"
#include "rules/lobby/SaidText.h"
#include "rules/social/UnreadLines.h"
#include "state/lobby/SettingDatas.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/social/chat/ChatLink.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/people/FriendDataManager.h"
#include "tables/enums.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

using namespace PROTO_CHAT;

namespace {
constexpr std::size_t MsgMaxCount = 50, kPartners = 10;
// The main screen has room for one sign: private messages come first, however much the guild chats.
constexpr ChatChannel kPrompting[] = {ChatChannel::Private, ChatChannel::Team, ChatChannel::Legion};

// Of a voice message without recognised words players see at least that it is one, and how long.
template <class T> std::string ContentOf(const T& record) {
  const auto& voice = *record.voiceInfo;
  const bool clip = voice.isVoice && voice.voiceDuration != 0 && !voice.voiceURL.empty();
  if (!SaidText(record).empty() || !clip) return SaidText(record);
  // The duration is in milliseconds: 3200 is shown as 3.2''.
  return Format("{0} {1:0.0}''", L("ID_OP_MainChatVoice"), double(voice.voiceDuration) / 1000);
}
}  // namespace

void MsgDataWithRoleInfo::ChangeTeamColorToGray() {
  constexpr std::string_view kLive = ChatLink::kGold, kGone = "A0A0A0";
  // Finds the link by its colour in the text, so it relies on ChatLink::Read having written kGold
  // there. With Link empty, IsInvitation() is false from now on and a tap does nothing.
  for (std::size_t at; (at = Content.find(kLive)) != Content.npos;) Content.replace(at, kLive.size(), kGone);
  Link.clear();
}

// ---- chat lines

// Invitations are sent as world chat, but shown in the channel of teams or of the guild.
void ChatMsgDataManager::AddMsgData(const TSM_CHAT_WORLD& record) {
  ChatOutbox::Ins().Delivered(record.RoleID, record.Number, record.TextContent);
  const auto type = WorldChatMsgType(record.Type);
  // An invitation that moves to another channel loses its type below, as MsgType is kept for world
  // lines only.
  const ChatChannel channel = type == WorldChatMsgType::TeamInvite         ? ChatChannel::Team
                              : type == WorldChatMsgType::LegionTeamInvite ? ChatChannel::Legion
                                                                           : ChatChannel::World;
  Add({.SendId = record.RoleID,
       .Content = ContentOf(record),
       .Channel = channel,
       .MsgType = channel == ChatChannel::World ? record.Type : 0,
       .ChatTime = record.ChatTime,
       .LineId = record.LineID});
}
void ChatMsgDataManager::AddMsgData(const TSM_CHAT_REGION& record) {
  // Without time and LineId the line goes to the end of its list and is never taken for a repeat.
  Add({.SendId = record.RoleID, .Content = ContentOf(record), .Channel = ChatChannel::Local});
}
void ChatMsgDataManager::AddMsgData(const TSM_CHAT_PRIVATE& record) {
  // A line from before this login can't confirm one that was sent now.
  if (!record.Earlier) ChatOutbox::Ins().Delivered(record.SendRoleID, record.Number, record.TextContent);
  Add({.SendId = record.SendRoleID,
       .Content = ContentOf(record),
       .Channel = ChatChannel::Private,
       .ReceId = record.ReceRoleID,
       .ChatTime = record.ChatTime,
       .LineId = record.LineID,
       .Earlier = record.Earlier});
}
void ChatMsgDataManager::AddMsgData(const TSM_CHAT_ARMY& record) {
  Add({.SendId = record.RoleID, .Content = ContentOf(record), .Channel = ChatChannel::Legion});
}
void ChatMsgDataManager::AddMsgData(const PROTO_ARMY_FRAME::TSM_ARMY_CHAT& record) {
  if (!record.Earlier) ChatOutbox::Ins().Delivered(record.RoleID, record.Number, record.TextContent);
  Add({.SendId = record.RoleID,
       .Content = ContentOf(record),
       .Channel = ChatChannel::Legion,
       .ChatTime = record.ChatTime,
       .LineId = record.LineID,
       .Earlier = record.Earlier});
}
void ChatMsgDataManager::AddMsgData(const TSM_CHAT_SYSTEM& record) {
  Add({.SendId = record.RoleID, .Content = record.TextContent, .Channel = ChatChannel::System});
}
void ChatMsgDataManager::AddMsgData(const PROTO_TEAM::TSM_CHAT_TEAM& record) {
  ChatOutbox::Ins().Delivered(record.RoleID, record.Number, record.TextContent);
  MsgDataWithRoleInfo said{
      .SendId = record.RoleID, .Content = ContentOf(record), .Channel = ChatChannel::Team, .LineId = record.LineID};
  if (EMatchMode(record.MatchMode) == EMatchMode::EMatchModeCustom) {
    // Without an own entry in the room the sides can't be compared, and the line is kept.
    const auto* own = FreedomModeDataManager::Ins().team.Own();
    const std::uint32_t readers = record.unShowGroup;
    if (own && readers != CAMP_ALL && readers != own->unGroup) return;  // some servers send it to the other side, too
    said.RoomGroup = readers;
  }
  Add(std::move(said));
}
void ChatMsgDataManager::AddMsgData(const PROTO_GM::TSM_GM& record) {
  // AddNewPrivateName ignores the empty SendId, so the server doesn't become a chat partner.
  Add({.SendId = "", .Content = record.TextContent, .Channel = ChatChannel::Private});
}

void ChatMsgDataManager::Add(MsgDataWithRoleInfo said) {
  // System lines pass whomever the player has blocked. This comes before the LineId is noted, so a
  // blocked line isn't remembered as received.
  if (said.Channel != ChatChannel::System && FriendDataManager::Ins().IsBlocked(said.SendId)) return;
  if (said.LineId != 0 && !received_.insert(said.LineId).second) return;  // the server repeats what may have been lost
  // Has to come before the line is stored: it rewrites Content, and IsInvitation() below depends
  // on Link.
  said.Link = ChatLink::Read(said.Content);
  const auto message = std::make_shared<MsgDataWithRoleInfo>(std::move(said));
  // The player's own lines and those known before this login never set the unread sign.
  const bool own = GlobalDatas::Datas().IsSelf(message->SendId), isNew = !own && !message->Earlier;
  if (isNew && std::ranges::count(kPrompting, message->Channel))
    SetChatMsgPrompt(message->Channel, true, message->LineId);
  // A new line of the player's own leaves the partners as they are. In an earlier one the partner
  // is its recipient, not its sender.
  if (message->Channel == ChatChannel::Private) {
    if (isNew)
      AddNewPrivateName(message->SendId);
    else if (message->Earlier)
      AddEarlierPartner(own ? message->ReceId : message->SendId);
  }
  // World lines of a special type, such as a shared vehicle, appear in Complex only.
  if (message->Channel != ChatChannel::World || message->MsgType == 0) Insert(message->Channel, message);
  // The invitations of all players would push out everything else; those of the guild are few.
  const bool fromAnybody = message->Channel == ChatChannel::Team && message->IsInvitation();
  if (message->Channel != ChatChannel::Local && !fromAnybody) Insert(ChatChannel::Complex, message);
  // Last, so that listeners already find the line in the lists.
  onUpdateItem(*message);
}

void ChatMsgDataManager::AskForEarlier() {
  // The flag is set by the same step that tests it, so further calls send nothing.
  if (!std::exchange(askedForEarlier_, true)) NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_CHAT, CM_CHAT_EARLIER);
}

// Sorts lines by their time, if they have one. Of the same second, the server numbers them.
void ChatMsgDataManager::Insert(ChatChannel channel, const Message& message) {
  auto& list = msgDic_[channel];
  auto place = list.end();
  // Lines without a time have just been said, and stay at the end.
  if (message->ChatTime != 0) {
    const auto earlier = std::find_if(list.rbegin(), list.rend(), [&](const Message& one) {
      return one->ChatTime != 0 &&
             std::pair(one->ChatTime, one->LineId) <= std::pair(message->ChatTime, message->LineId);
    });
    if (earlier != list.rend())
      place = std::find_if(earlier.base(), list.end(), [](const Message& one) { return one->ChatTime != 0; });
  }
  list.insert(place, message);
  // Each call adds one line, so removing one from the front is enough to keep the limit.
  if (list.size() > MsgMaxCount) list.erase(list.begin());
}

// Copies in Complex stay. The unread sign goes only when the channel is empty, so invitations that
// remain in the team channel keep it.
void ChatMsgDataManager::DeleteChatMsg(ChatChannel channel) {
  std::erase_if(msgDic_[channel],
                [channel](const Message& one) { return channel != ChatChannel::Team || !one->IsInvitation(); });
  if (msgDic_[channel].empty()) SetChatMsgPrompt(channel, false);  // nothing is left to read
  onDelete(channel);
}

std::vector<ChatMsgDataManager::Message> ChatMsgDataManager::GetChatDataFilterTeamInvit(ChatChannel channel) {
  std::vector<Message> lines;
  for (const Message& one : msgDic_[channel])
    if (!one->IsInvitation()) lines.push_back(one);
  return lines;
}

// ---- unread messages

std::optional<ChatChannel> ChatMsgDataManager::GetMainChatMsgPrompt() const {
  for (const ChatChannel channel : kPrompting)
    if (GetChatMsgPrompt(channel)) return channel;
  return {};
}
void ChatMsgDataManager::SetChatMsgPrompt(ChatChannel channel, bool value, std::uint64_t line) {
  bool& unread = chatMsgPrompt_.at(std::size_t(channel));
  if (channel == CurrentChannel || unread == value) return;
  unread = value;
  // The team's sign lives only in memory; these two are also sent as settings, with 0 when they
  // are cleared.
  if (channel != ChatChannel::Private && channel != ChatChannel::Legion) return;
  DepotStageEvent::SendCustonSetting({{.Id = UnreadSetting(std::uint32_t(channel)), .nValue = std::int32_t(line)}});
}

// Moves a known partner to the front instead of listing them twice: if C writes, A, B, C becomes
// C, A, B. An eleventh partner pushes out the last.
void ChatMsgDataManager::AddNewPrivateName(const std::string& role) {
  if (role.empty()) return;
  std::erase(PrivateChatNameList, role);
  PrivateChatNameList.insert(PrivateChatNameList.begin(), role);
  if (PrivateChatNameList.size() > kPartners) PrivateChatNameList.pop_back();
}

// They come after those who have written since then, the latest ones first.
void ChatMsgDataManager::AddEarlierPartner(const std::string& role) {
  // Unlike a new partner, an earlier one never pushes anybody out or changes the order.
  if (PrivateChatNameList.size() < kPartners && !std::ranges::count(PrivateChatNameList, role))
    PrivateChatNameList.push_back(role);
}

void ChatMsgDataManager::Complain(const Message& about) {
  // Marked before the server answers; ComplaintAnswered takes the mark back if the complaint is
  // refused.
  about->IsReport = true;
  complaint_ = about;
}
void ChatMsgDataManager::ComplaintAnswered(bool taken) {
  // The exchange uses up the complaint, so an answer without an open one changes nothing.
  if (const Message about = std::exchange(complaint_, nullptr)) about->IsReport = taken;
}

// ---- invitations

void ChatMsgDataManager::FollowLink(const Message& message) {
  // Those to the guild war stand among the guild's lines, but end like all others.
  const bool toWar = !message->Link.empty() && message->Link[0] == "JTYQ";
  // Stored before the link is followed, so that TeamNotExit can find it. Any other link replaces
  // an older invitation with null, which keeps a late answer from greying the wrong line.
  lastClickedJoinData_ = message->IsInvitation() || toWar ? message : nullptr;
  ChatLink::Follow(message->Link);
}
void ChatMsgDataManager::TeamNotExit() {
  // The shared pointer keeps the line alive even if newer ones have pushed it out of the lists
  // meanwhile.
  const Message followed = std::exchange(lastClickedJoinData_, nullptr);
  if (!followed) return;
  followed->ChangeTeamColorToGray();
  onUpdateItem(*followed);
}
