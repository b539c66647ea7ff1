/*
 * Shows the chat lines of the player's team, sends what they type and works the voice buttons. A
 * new line redraws the list, and each cell asks OtherRoles for the sender before it writes its
 * text. A sent line leaves the input at once but is kept with its number, so that a refusal can
 * bring it back. Team must be set before ShowUI, which reads the team's id. The server's chat
 * switch, the voice setting and open_ decide together what is visible.
 */
#include "match/team/TeamChatUILogic.h"

#include "base/BBCodeHelper.h"
#include "base/Format.h"
#include "base/Split.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/state/GlobalConfig.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/markup.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "resources/looks/Ink.h"
#include "rules/battle/RoomRules.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/match/team/TeamRecord.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/chat/ChatRequests.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/people/ChatEmojiManager.h"

#include <algorithm>
#include <utility>

namespace {
VoiceChatSubSystem* Voice() { return GameManager::GetSubsystem<VoiceChatSubSystem>(); }
bool Talks() { return VoiceChatSubSystem::IsOffered() && GameSetting::EnabledRealTimeVoice(); }
}  // namespace

using UICommonUtil::Inked;

void TeamChatItem::ReloadDatas(ChatMsgDataManager::Message message) {
  // Stored before the request, since ShowLine takes the text from here and only the sender from
  // the answer.
  mTData = std::move(message);
  OtherRoles::Ins().GetOtherRoleInfo(mTData->SendId, {this, &TeamChatItem::ShowLine});
}
void TeamChatItem::ShowLine(const OtherRoleInfo& sender) {
  if (sender.roleId != mTData->SendId) return;  // the cell shows another line now
  const std::string text = BBCodeHelper::Format(mTData->Content);
  if (!mTData->RoomGroup)
    return UpdateLabel("ContentLabel", Format(L("ID_ChatLine"), sender.about.RoleName, Inked(text, "good")));
  constexpr const char* kInks[] = {"blue", "red", "accent", "dim"};  // by CampGroup
  // Groups above CAMP_ALL take the ink of CAMP_ALL, which gives the index an upper bound.
  const char* const ink = kInks[std::min<std::size_t>(*mTData->RoomGroup, CAMP_ALL)];
  UpdateLabel("ContentLabel", Format("{0}  {1}", Inked(GroupName(*mTData->RoomGroup), ink),
                                     Format(L("ID_ChatLine"), sender.about.RoleName, Inked(text, ink))));
}

void TeamChatUILogic::LoadResource() {
  need("chatScrollView", chatScrollView_);
  need("ChatGrid", chatWrap_);
  need("NormalInput", normalInput_);
  normalInput_->onSubmit += {this, &TeamChatUILogic::OnSubmit};
  need("SendButton").click(this, &TeamChatUILogic::OnClickSendButton);
  need("ChannelButton").click(this, &TeamChatUILogic::OnChannel);
  need("EmojiPart", emojis_);
  emojis_->Input = normalInput_;
  need("EmojiButton").click({*this, [this](const Ref<engine::Node>&) {
                               emojis_->Toggle();
                               ReloadDatas();
                             }});
  const auto click = Callback<void(RealTimeVoiceWidgetButton&)>{this, &TeamChatUILogic::OnClickVoice};
  micButton_ = std::make_unique<RealTimeVoiceWidgetButton>(Find<engine::Node>("MicButton"),
                                                           ERealTimeButtonType::MicOnOff, click);
  voiceButton_ = std::make_unique<RealTimeVoiceWidgetButton>(Find<engine::Node>("VoiceButton"),
                                                             ERealTimeButtonType::VoiceOnOff, click);
  GameSetting::AddRealTimeCallback({this, &TeamChatUILogic::EnabledRealTimeCallback});
}
void TeamChatUILogic::OnDestory() {
  // Must name the same object and method as the registration in LoadResource.
  GameSetting::RemoveRealTimeCallback({this, &TeamChatUILogic::EnabledRealTimeCallback});
}

void TeamChatUILogic::ShowUI(const Param& param) {
  Listen(ChatMsgDataManager::Ins().onUpdateItem, &TeamChatUILogic::UpdateItemData);
  Listen(ChatOutbox::Ins().refused, &TeamChatUILogic::OnRefused);
  if (Voice()) Listen(Voice()->changed, &TeamChatUILogic::UpdateRealTimeButtonState);
  // What the player didn't finish was for their last team.
  const std::string team((*Team)->TeamID);
  // A half-typed line survives closing and reopening the room of the same team, and is cleared
  // when the id differs.
  if (std::exchange(writesTo_, team) != team) normalInput_->SetValue("");
  Screen::ShowUI(param);
  // Set before the call below, since OnSyncFunctionSwitchState does nothing while the panel is
  // closed.
  open_ = true;
  EnabledRealTimeCallback();
}

void TeamChatUILogic::HideUI() {
  open_ = false;
  emojis_->SetActive(false);  // next time the lines are there again
  Screen::HideUI();
}

// A touch outside closes the emojis, for example on the input. The lines come back.
void TeamChatUILogic::OnUpdate(float) {
  const bool picks = emojis_->IsVisible();
  // Goes on only in the frame in which the emojis have just closed: the old value is true and the
  // new one false.
  if (!std::exchange(picksEmoji_, picks) || picks) return;
  engine::ArrangeSoon(*mRoot->Parent());
  ReloadDatas();
}

// The server can switch off the lines. Players still talk.
void TeamChatUILogic::OnSyncFunctionSwitchState() {
  // The switch may change while the room shows its offers, and the panel must not appear then.
  if (!open_) return;
  const bool writes = GlobalConfig::Ins().EnableChat;
  UpdateActive("Texts", writes);
  // With the lines off, the panel stays for its voice buttons; with both off, it goes.
  ActiveRoot(writes || Talks());
}

// ---- chat lines

void TeamChatUILogic::ReloadDatas() {
  auto lines = ChatMsgDataManager::Ins().GetChatDataFilterTeamInvit(ChatChannel::Team);
  if (!lines.empty()) ChatMsgDataManager::Ins().SetChatMsgPrompt(ChatChannel::Team, false);  // they are read here
  // Taken before the lines are moved into the list. Without lines, -1 becomes 0.
  const int newest = std::max(0, int(lines.size()) - 1);
  // An empty chat needs no room, and the emojis replace the lines.
  if (UpdateActive(chatScrollView_, !lines.empty() && !emojis_->IsVisible())) engine::ArrangeSoon(*mRoot->Parent());
  chatWrap_.Show(std::move(lines), &TeamChatItem::ReloadDatas, {.startIndex = newest});
}

// Scrolls to the new line only if the player isn't reading older ones.
void TeamChatUILogic::UpdateItemData(const MsgDataWithRoleInfo& message) {
  if (message.Channel != ChatChannel::Team) return;
  // A hidden list has no place to keep. ReloadDatas also clears the channel's prompt, which stays
  // on while the player reads older lines.
  if (!chatScrollView_->Node().ActiveSelf() || chatScrollView_->ShowsEnd()) return ReloadDatas();
  chatWrap_.Show(ChatMsgDataManager::Ins().GetChatDataFilterTeamInvit(ChatChannel::Team), &TeamChatItem::ReloadDatas,
                 kKeepPlace);
}

void TeamChatUILogic::OnSubmit(const std::string&) {
  if (!normalInput_->Value().empty()) OnClickSendButton();
  normalInput_->SetSelected(true);
}
// In a duel, each player is alone on their side. The line stays, to be sent to everybody.
bool TeamChatUILogic::SpeaksToNobody() const {
  // With two players on different sides, the count is 1 and the line isn't sent. A player alone in
  // the room has nobody to switch to, so the size test lets the line pass.
  const PROTO_TEAM::stTeamMember* own = Team->Own();
  const auto& members = (*Team)->Members;
  return !toAll_ && own && members.size() > 1 &&
         std::ranges::count(members, own->unGroup, &PROTO_TEAM::stTeamMember::unGroup) == 1;
}
void TeamChatUILogic::OnClickSendButton() {
  const std::string text = BBCodeHelper::Format(normalInput_->Value());
  // Only the test trims the text, so a line of blanks counts as empty, but other lines keep their
  // outer blanks.
  if (Trimmed(text).empty()) return UIHelper::ShowToast({L("ID_NoContent")});
  if (SpeaksToNobody()) return UIHelper::ShowToast({L("ID_RoomNobodyReads")});
  DepotStageEvent::SendTeamChatMsgToServer(text, toAll_);
  sent_ = normalInput_->Value();
  // Must directly follow the sending, since Last is taken as the number of this line.
  sentNumber_ = ChatOutbox::Ins().Last();
  normalInput_->SetValue("");
}
void TeamChatUILogic::OnRefused(std::uint32_t line) {
  // Only the newest line comes back, and only into an empty input, so that a refusal doesn't
  // overwrite what the player has typed since.
  if (line == sentNumber_ && normalInput_->Value().empty()) normalInput_->SetValue(sent_);
}

void TeamChatUILogic::SpeaksToSides() {
  UpdateActive("ChannelButton", true);
  // OnChannel flips this to false and writes the label, so the room begins with the own side.
  toAll_ = true;
  OnChannel();
}
void TeamChatUILogic::OnChannel() {
  toAll_ = !toAll_;
  UpdateLabel("ChannelButton", L(toAll_ ? "ID_RoomToAll" : "ID_RoomToSide"));
}

// ---- voice chat

void TeamChatUILogic::EnabledRealTimeCallback() {
  const bool talks = Talks();
  micButton_->ActiveButton(talks);
  voiceButton_->ActiveButton(talks);
  if (UpdateActive("Voices", talks)) engine::ArrangeSoon(*mRoot->Parent());
  // Voice counts for whether the panel is visible at all, so this is decided again.
  OnSyncFunctionSwitchState();
  UpdateRealTimeButtonState();
}
void TeamChatUILogic::UpdateRealTimeButtonState() {
  if (!Voice()) return;
  micButton_->OffOn(!Voice()->IsMicOpen());
  voiceButton_->OffOn(!Voice()->IsListenOpen());
}

void TeamChatUILogic::OnClickVoice(RealTimeVoiceWidgetButton& button) {
  if (Voice()) Voice()->Press(button.mButtonType, (*Team)->TeamID);
}
