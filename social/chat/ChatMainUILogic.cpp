#include "social/chat/ChatMainUILogic.h"

#include "base/BBCodeHelper.h"
#include "base/Clock.h"
#include "base/Format.h"
#include "base/Split.h"
#include "core/app/GameManager.h"
#include "core/log/LogSubsystem.h"
#include "core/setting/Setting.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/input_field.h"
#include "resources/looks/Players.h"
#include "social/chat/ChatLooks.h"
#include "social/chat/ChatReportUI.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/people/PersonName.h"
#include "tables/constants.h"
#include "tables/enums.h"
#include "ui/Refreshing.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/UIUnlockStateSwitcher.h"
#include "widgets/people/ChatEmojiManager.h"
#include "widgets/people/PlayerOperateBox.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr Setting<std::string_view> kDebugWord{"PrefsType_DebugWord", "@@WhisperOxTalonMazy",
                                               "a cheat that ends with this word turns debug logging on"};

// The channels from `first` to Team. Only members of a guild have its channel.
std::vector<ChatChannel> ChannelsFrom(ChatChannel first) {
  std::vector<ChatChannel> channels;
  for (auto i = std::int32_t(first); i <= std::int32_t(ChatChannel::Team); ++i)
    if (ChatChannel(i) != ChatChannel::Legion || LegionDataMod::Ins().Exist()) channels.push_back(ChatChannel(i));
  return channels;
}

double PauseIn(ChatChannel channel) {
  return double(Constant(channel == ChatChannel::World ? OtherRow::WorldChatPause : OtherRow::CountryChatPause));
}

// Of the player's country, beside the channel that only its players read.
void ShowFlag(const Ref<engine::Picture>& flag, ChatChannel channel) {
  const std::uint32_t country = std::max(1u, GlobalDatas::Datas().country);  // 0: they haven't chosen any
  const std::string picture = UICommonUtil::CountryFlagPicture(int(country));
  UIHelper::UpdateTexture(flag, picture, channel == ChatChannel::Local);
}

bool Refuse(std::string why) {
  UIHelper::ShowToast({std::move(why)});
  return false;
}

}  // namespace

void ChatChannelItem::ReloadDatas(ChatChannel channel) {
  mTData = channel;
  UpdateLabel("Caption", ChatLooks::GetChannelName(channel));
  ShowFlag(Find<engine::Picture>("Flag"), channel);
}
void ChatChannelItem::Mark(bool chosen, bool waits) {
  ShowChosen(chosen);
  UpdateActive("RedPoint", waits && !chosen);
}

void ChatMainUILogic::LoadResource() {
  ClosesWith("CloseButton");
  mTopChannels.OnNew([this](ChatChannelItem& tab) { tab.OnSelect = {this, &ChatMainUILogic::OnClickTopChannelItem}; });
  need("TopChannelGrid", mTopChannels, "Channel_{0}");
  mLines.OnNew([this](ChatItem& line) {
    line.onClickChatName = {this, &ChatMainUILogic::OnClickChatRoleName};
    line.onClickJoinTeam = {*this, [](const Message& message) { ChatMsgDataManager::Ins().FollowLink(message); }};
  });
  need("WrapContent", mLines);
  need("ChatView", mView);
  need("OperateBox", mOperateBox);
  mOperateBox->onPrivateChat = {this, &ChatMainUILogic::OnClickOperatePrivateChat};
  mReport = AddSubUI<ChatReportUI>("ReportPanel");

  need("ChannelButton").click(this, &ChatMainUILogic::OnClickChannelButton);
  mSelectChannels.OnNew(
      [this](ChatChannelItem& entry) { entry.OnSelect = {this, &ChatMainUILogic::OnClickSelectChannelItem}; });
  need("SelectChannelGrid", mSelectChannels);
  need("PrivateNameButton").click(this, &ChatMainUILogic::OnClickPrivateNameButton);
  mPartners = AddSubUI<PrivateChatManager>("SelectPersonPart");
  mPartners->onChoceChatPerson = {this, &ChatMainUILogic::OnChoicePrivateChatPerson};
  need("NormalInput", mInput);
  mInput->onSubmit += {this, &ChatMainUILogic::OnSubmit};
  need("SendButton").click(this, &ChatMainUILogic::OnClickSendButton);
  need("EmojiPart", mEmojis);
  mEmojis->Input = mInput;
  need("EmojiButton").click({*this, [this](const Ref<engine::Node>&) { mEmojis->Toggle(); }});
}

void ChatMainUILogic::ShowUI(const Param& param) {
  ChatMsgDataManager& store = ChatMsgDataManager::Ins();
  Listen(store.onUpdateItem, &ChatMainUILogic::UpdateItemData);
  Listen(store.onDelete, &ChatMainUILogic::OnDelete);
  Listen(ChatOutbox::Ins().refused, &ChatMainUILogic::OnRefused);
  Listen(LegionDataMod::Ins().OnReceiveLegionId, &ChatMainUILogic::OnReceiveLegionId);
  LeaveLostGuild();
  LeaveLostTeam();
  store.SetChatMsgPrompt(mMsgChannel, false);
  store.CurrentChannel = mMsgChannel;
  Screen::ShowUI(param);
  if (const auto role = DataAs<std::string>(param); !role.empty()) OnClickOperatePrivateChat(role);
}

// Resets the screen for the next time. Players who only look at a profile find everything as it was, and so do those
// who were writing: what they have written to one player mustn't go to all.
void ChatMainUILogic::HideUI() {
  mOperateBox->Close();
  if (!IsCovered() || mPartners->IsVisible()) PopAllUI();  // the report of a line, or the choice of a partner
  mEmojis->SetActive(false);
  UpdateActive("SelectChannelGrid", false);
  ChatMsgDataManager::Ins().CurrentChannel = ChatChannel::Complex;
  if (!IsCovered() && Trimmed(mInput->Value() + mOtherText).empty()) {
    mMsgChannel = ChatChannel::Complex;
    mInputChannel = ChatChannel::World;
    mChoicedPerson.clear();
  }
  Screen::HideUI();
}

// The player has joined or left a guild.
void ChatMainUILogic::OnReceiveLegionId() {
  if (!LeaveLostGuild()) return ShowTabs();
  ChatMsgDataManager::Ins().CurrentChannel = mMsgChannel;
  ReloadDatas();
}

// Without a guild, its channel is gone. What they were writing to it mustn't go to all. False: they weren't there.
bool ChatMainUILogic::LeaveLostGuild() {
  const bool reads = mMsgChannel == ChatChannel::Legion, writes = mInputChannel == ChatChannel::Legion;
  if (LegionDataMod::Ins().Exist() || (!reads && !writes)) return false;
  if (reads) mMsgChannel = ChatChannel::Complex;
  if (writes) {
    mInputChannel = ChatChannel::World;
    mInput->SetValue("");
  }
  return true;
}

// What they were writing to their last team isn't for the next one.
void ChatMainUILogic::LeaveLostTeam() {
  const TeamRoomKind* room = OwnTeamRoom();
  const std::string team(room ? std::string(room->team()->TeamID) : "");
  const std::string before = std::exchange(mTeam, team);
  if (!before.empty() && before != team && mInputChannel == ChatChannel::Team) mInput->SetValue("");
}

void ChatMainUILogic::ReloadDatas() {
  ShowTabs();
  ReloadChatData();
  OnChatInputChannelChanged();
  Find<UIUnlockStateSwitcher>("InputPlace")->Switcher(FunctionType::ChatSentMsg);
}

// ---- chat lines

void ChatMainUILogic::ShowTabs() {
  mTopChannels.Show(ChannelsFrom(ChatChannel::Complex), [this](ChatChannelItem& tab, ChatChannel channel) {
    tab.ReloadDatas(channel);
    tab.Mark(channel == mMsgChannel, ChatMsgDataManager::Ins().GetChatMsgPrompt(channel));
  });
}

void ChatMainUILogic::OnClickTopChannelItem(ChatChannel channel) {
  if (channel == mMsgChannel) return;
  mMsgChannel = channel;
  mInputChannel = channel == ChatChannel::Complex ? ChatChannel::World : channel;
  ChatMsgDataManager& store = ChatMsgDataManager::Ins();
  store.SetChatMsgPrompt(channel, false);
  store.CurrentChannel = channel;
  ReloadDatas();
}

void ChatMainUILogic::ReloadChatData() {
  const auto& lines = ChatMsgDataManager::Ins().GetChatDataList(mMsgChannel);
  UpdateActive("EmptyLabel", lines.empty());
  const bool readsOn = !lines.empty() && std::ranges::count(mRead, lines.front()) > 0;  // not if their guild is gone
  if (readsOn && Refreshing::Ins().Stays() && !mView->ShowsEnd()) return ShowInPlace();
  mRead = lines;
  mLines.Show(lines, &ChatItem::ReloadDatas, {.startIndex = std::max(0, int(lines.size()) - 1)});
}

// Older lines keep their place in the view, also if the oldest ones have been removed.
void ChatMainUILogic::ShowInPlace() {
  const auto& lines = ChatMsgDataManager::Ins().GetChatDataList(mMsgChannel);
  const auto removed = std::ranges::find(mRead, lines.front()) - mRead.begin();
  mRead = lines;
  mLines.Show(lines, &ChatItem::ReloadDatas, kKeepPlace);
  if (removed > 0) mView->SetOffset({0, mView->Offset().y - float(removed) * mLines.List()->itemSize()});
}

// Scrolls to the new line only if the player isn't reading older ones.
void ChatMainUILogic::UpdateItemData(const MsgDataWithRoleInfo& message) {
  if (message.Channel == ChatChannel::Local && GlobalDatas::Datas().IsSelf(message.SendId)) mSent = {};  // it arrived
  ShowTabs();
  const auto& lines = ChatMsgDataManager::Ins().GetChatDataList(mMsgChannel);
  if (std::ranges::find(lines, &message, &Message::get) == lines.end()) return;
  if (lines.size() == 1 || mView->ShowsEnd()) return ReloadChatData();
  ShowInPlace();
}

// The player has left their team, for example.
void ChatMainUILogic::OnDelete(ChatChannel channel) {
  ShowTabs();
  if (channel == mMsgChannel) ReloadChatData();
}

void ChatMainUILogic::OnClickChatRoleName(const Message& message, const Ref<engine::Node>& line) {
  if (message->SendId.empty() || GlobalDatas::Datas().IsSelf(message->SendId)) return;
  mTapped = message;
  std::vector<PlayerOperateBox::Further> further;
  const bool said = message->Channel != ChatChannel::System && !message->IsInvitation();  // else the game wrote it
  if (said && !message->IsReport)
    further.push_back({"ID_Report_Player", {*this, [this](const std::string&) {
                                              mReport->Said = mTapped;
                                              PushUIBase(mReport);
                                            }}});
  mOperateBox->Open(message->SendId, "", line, std::move(further));
}

// ---- choosing the channel and the partner

void ChatMainUILogic::OnClickChannelButton() {
  const bool opens = !Find<engine::Node>("SelectChannelGrid")->ActiveSelf();
  UpdateActive("SelectChannelGrid", opens);
  if (opens) mSelectChannels.Show(ChannelsFrom(ChatChannel::World), &ChatChannelItem::ReloadDatas);
}
void ChatMainUILogic::OnClickSelectChannelItem(ChatChannel channel) {
  UpdateActive("SelectChannelGrid", false);
  mInputChannel = channel;
  OnChatInputChannelChanged();
}

// Private lines have a text of their own, so that players who switch channels don't send it to all.
void ChatMainUILogic::OnChatInputChannelChanged() {
  const bool isPrivate = mInputChannel == ChatChannel::Private;
  if (std::exchange(mWritesPrivately, isPrivate) != isPrivate)
    mInput->SetValue(std::exchange(mOtherText, mInput->Value()));
  UpdateLabel("ChannelButton", ChatLooks::GetChannelName(mInputChannel));
  ShowFlag(Find<engine::Picture>("ChannelFlag"), mInputChannel);
  if (UpdateActive("Private", isPrivate)) engine::ArrangeSoon(*mRoot);
  UpdateLabel("PrivateNameButton", L("ID_ClickInputName"));
  OtherRoles::Ins().GetOtherRoleInfo(mChoicedPerson, {this, &ChatMainUILogic::ShowPartner});
}
void ChatMainUILogic::ShowPartner(const OtherRoleInfo& who) {
  if (who.roleId == mChoicedPerson) UpdateLabel("PrivateNameButton", PersonName(who));
}

void ChatMainUILogic::OnClickPrivateNameButton() { PushUIBase(mPartners); }
void ChatMainUILogic::AddPrivatePlayers(const std::vector<std::string>& roles) { mPartners->AddPrivatePlayers(roles); }
void ChatMainUILogic::OnChoicePrivateChatPerson(const std::string& role) {
  mChoicedPerson = role;
  OnChatInputChannelChanged();
}
void ChatMainUILogic::OnClickOperatePrivateChat(const std::string& role) {
  const bool isOther = !mChoicedPerson.empty() && role != mChoicedPerson;
  OnClickTopChannelItem(ChatChannel::Private);
  mInputChannel = ChatChannel::Private;
  OnChoicePrivateChatPerson(role);
  if (isOther) mInput->SetValue("");  // it was for somebody else
}

// ---- writing

void ChatMainUILogic::OnSubmit(const std::string&) {
  OnClickSendButton();
  mInput->SetSelected(true);
}
void ChatMainUILogic::OnClickSendButton() {
  const std::string text = BBCodeHelper::Format(mInput->Value());
  if (Trimmed(text).empty()) return void(Refuse(L("ID_NoContent")));
  if (!SendChatMsg(text)) return;
  const std::uint32_t number = mInputChannel == ChatChannel::Local ? 0 : ChatOutbox::Ins().Last();
  mSent = {mInputChannel, mChoicedPerson, mInput->Value(), number};
  mInput->SetValue("");
}

// Nobody has read it. The player can send it again at once, or change it.
void ChatMainUILogic::OnRefused(std::uint32_t line) {
  if (mSent.typed.empty() || mSent.number != line) return;
  const Sent sent = std::exchange(mSent, {});
  mReady.erase(sent.channel);
  mSaid.erase({sent.channel, BBCodeHelper::Format(sent.typed)});
  if (mInputChannel == sent.channel && mChoicedPerson == sent.partner && mInput->Value().empty())
    mInput->SetValue(sent.typed);
}

bool ChatMainUILogic::SendChatMsg(const std::string& text) {
  switch (mInputChannel) {
    case ChatChannel::Private: return SendPrivately(text);
    case ChatChannel::Legion: return DepotStageEvent::SendArmyChatMsgToServer(text), true;
    case ChatChannel::Team:
      if (!OwnTeamRoom()) return Refuse(L("ID_ChatNoTeam"));  // the tab is there for invitations
      return DepotStageEvent::SendTeamChatMsgToServer(text, true), true;
    case ChatChannel::Local: return MaySayToAll(text) && (DepotStageEvent::SendRegionChatMsgToServer(text), true);
    default: return MaySayToAll(text) && (DepotStageEvent::SendWorldChatMsgToServer(text), true);
  }
}

// Without a partner, a line that begins with "@" is a cheat. It is sent as it was typed.
bool ChatMainUILogic::SendPrivately(const std::string& text) {
  if (!mChoicedPerson.empty()) {
    // Their answers wouldn't be shown.
    if (FriendDataManager::Ins().IsBlocked(mChoicedPerson)) return Refuse(L("ID_PlayerInBlackList"));
    ChatMsgDataManager::Ins().AddNewPrivateName(mChoicedPerson);
    DepotStageEvent::SendPrivateChatMsgToServer(mChoicedPerson, text);
    return true;
  }
  const std::string typed = mInput->Value();
  if (!typed.starts_with('@')) return Refuse(L("ID_NoPrivateName"));
  const std::string word = kDebugWord();
  auto* log = GameManager::GetSubsystem<LogSubsystem>();
  if (log && !word.empty() && typed.ends_with(word)) log->CreateDebugLogFile();
  DepotStageEvent::SendGmChatMsgToServer(typed);
  return true;
}

bool ChatMainUILogic::MaySayToAll(const std::string& text) {
  constexpr double kRepeat = 30;  // s in which the same text is refused
  const double now = Clock::Now();
  if (const double left = mReady[mInputChannel] - now; left > 0)
    return Refuse(Format(L("ID_CHAT_CD"), int(std::ceil(left))));
  std::erase_if(mSaid, [&](const auto& one) { return now - one.second > kRepeat; });
  if (!mSaid.try_emplace(std::pair(mInputChannel, text), now).second) return Refuse(L("ID_CHAT_Repeat"));
  mReady[mInputChannel] = now + PauseIn(mInputChannel);
  return true;
}
