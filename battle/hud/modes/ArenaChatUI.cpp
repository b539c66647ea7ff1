/*
 * Runs the chat of a battle: typing, sending, receiving and the list of recent lines. One button
 * opens the input and, when pressed again, sends the text and closes it. Messages go to the
 * server, and lines come in through the chat event; on a run map, the message is handed straight
 * to ReceiveArenaChat instead. ShowLines draws the labels from mLines and has to be called after
 * each change that affects which lines are visible: a new one, one whose time is up, or the input
 * opening or closing.
 */
#include "battle/hud/modes/ArenaChatUI.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/minimap/MipmapUI.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/SideColors.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "core/util/BadWords.h"
#include "engine/input.h"
#include "io/input/InputSubsystem.h"
#include "net/session/NetSubsystem.h"
#include "state/social/people/FriendDataManager.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>
#include <utility>

namespace {
constexpr std::uint32_t kAll = 1, kCamp = 2, kSystem = 3;
constexpr float kShown = 12;  // s

bool MayWrite() { return GlobalConfig::Ins().EnableChat && !GlobalDatas::Datas().IsLookBattle; }

// The player has blocked whoever drives this vehicle, as in the lobby's chat.
bool IsFromBlocked(std::uint32_t vehicle) {
  // An id for which the roster has no player counts as not blocked, so lines without a sender get
  // through.
  const LoadingPlayerInfo* sender = ArenaRoster::Ins().Player(vehicle);
  return sender && FriendDataManager::Ins().IsBlocked(sender->Player.roleId);
}

// As in a duel: all others who could read a line are on the other side. Computer players have no role.
bool IsAloneOnSide() {
  const std::vector<LoadingPlayerInfo>& all = ArenaRoster::Ins().ArenaLoadingPlayers;
  const auto own = std::ranges::find_if(all, &LoadingPlayerInfo::LocalPlayer);
  // With nobody else on the own side and one person on the other, mates is 0 and others is 1: the
  // result is true. If there is no one else at all, or no local player in the roster, others stays
  // 0 and the result is false.
  std::size_t mates = 0, others = 0;
  for (const LoadingPlayerInfo& one : all)
    if (own != all.end() && !one.LocalPlayer && !one.Player.roleId.empty()) ++(one.Camp == own->Camp ? mates : others);
  return mates == 0 && others > 0;
}
}  // namespace

void ArenaChatUI::Bind() {
  need("Chat", mChat);
  need("Typing", mTyping);
  need("Input", mInput);
  mChannel = GetUIComponet<engine::Label>(GetUIGameObject(mRoot, "Channel"), "Desc");
  for (std::size_t i = 0; i < mLabels.size(); ++i)
    mLabels[i] = GetUIComponet<engine::Label>(mRoot, "Line" + std::to_string(i + 1));
  mButton = BattleActions::Bind(*this, BattleAction::Chat, [this] { OnShowChatInputOrSendChat(); });
  mIsOpen = GlobalConfig::Ins().EnableChat;
  UpdateActive(mButton, HudMode::Current().chat == HudMode::kChat && MayWrite());
  const Ref<engine::Node> channel = GetUIGameObject(mRoot, "Channel");
  BattleActions::ShowCap(GetUIGameObject(channel, "Key"), BattleAction::Players);
  AddCanvasPressDownCallback(channel, {*this, [this](Ref<engine::Node>, int, engine::Vec2) {
                                         ChatChannelChange();
                                         mInput->SetSelected(true);  // keeps the keyboard focus
                                       }});
  AddCanvasPressDownCallback(GetUIGameObject(mRoot, "SendButton"),
                             {*this, [this](Ref<engine::Node>, int, engine::Vec2) { OnShowChatInputOrSendChat(); }});
  PlaceForFingers(mChat, engine::Side::TopLeft, {352, 206});  // below the clock and notices
  BattleEvents::Ins().chat += {this, &ArenaChatUI::ReceiveArenaChat};
}

void ArenaChatUI::OnShow(bool shown) {
  if (!shown) DeactivateInput();
}

// The server can disable the chat at any time. Players who are typing get their keys back.
void ArenaChatUI::WatchSwitch() {
  const bool open = GlobalConfig::Ins().EnableChat;
  // The new state is stored and compared with the old one in one step, so the rest runs only when
  // the switch has changed since the last update.
  if (std::exchange(mIsOpen, open) == open) return;
  UpdateActive(mButton, HudMode::Current().chat == HudMode::kChat && MayWrite());
  if (!open) DeactivateInput();
}

void ArenaChatUI::Update(float seconds) {
  WatchSwitch();
  // The field can lose its selection without the chat button. Typing has to end then, too, or the
  // keys would stay disabled.
  if (mInputFocused && !(mInput && mInput->IsSelected())) DeactivateInput();
  if (MapView::Ins().Enlarged()) return;  // it covers the lines, which can be read later
  bool ends = false;
  for (Line& line : mLines) {
    // A line ends in the one update in which its time passes 0: with 0.01 s left and an update of
    // 0.016 s, that is now. Its time keeps falling afterwards, but the first test stops it from
    // ending twice. The line itself stays in mLines, to be shown again while the player types.
    ends |= line.time > 0 && line.time <= seconds;
    line.time -= seconds;
  }
  if (ends) ShowLines();
}

// ---- sending

// Under another screen, such as an introduction that the player wants to leave with Enter, nobody would see the input,
// and the keys for driving would be dead.
void ArenaChatUI::OnShowChatInputOrSendChat() {
  const HudMode::Chat rule = HudMode::Current().chat;
  if (!MayWrite() || !mRoot->Active()) return;
  if (rule == HudMode::kNoChat || rule == HudMode::kOthersOpenIt || !mInput) return;
  if (!mInputFocused) return ActivateInput();
  // If SendArenaChat keeps the text because no one on the side would read it, the input closes all
  // the same, and the text waits in the field.
  SendArenaChat();
  DeactivateInput();
}

void ArenaChatUI::ActivateInput() {
  if (const auto map = Hud<MipmapUI>(); map && MapView::Ins().Enlarged())
    map->OnClickScaleOption();  // it covers the chat
  // Must be set before ShowLines, which shows lines whose time is up only while this is true.
  mInputFocused = true;
  UpdateActive(mTyping, true);
  UpdateActive(GetUIGameObject(mRoot, "SendButton"), PlayedByFingers::Now());  // others have Enter
  UpdateLabel(mChannel, L(mIsTeam ? "ID_Arena_Chat_Team" : "ID_Arena_Chat_All"));
  ShowLines();
  UICommonUtil::PlayAnimation(mTyping);
  mInput->SetSelected(true);
  // DeactivateInput undoes all three with a single call, so every way out of typing has to lead
  // through it.
  for (const int key : {engine::key::Return, engine::key::KeypadEnter, engine::key::Tab})
    InputSubsystem::RegisteDisableAllKeycodeFunc(key);
}

void ArenaChatUI::DeactivateInput() {
  // Does nothing unless the player is typing, so callers needn't check. The flag is cleared first
  // because ShowLines, below, must already hide the lines whose time is up.
  if (!std::exchange(mInputFocused, false)) return;
  InputSubsystem::UnRegisteDisableAllKeycodeFunc();
  if (mInput) mInput->SetSelected(false);
  UpdateActive(mTyping, false);
  ShowLines();
}

void ArenaChatUI::ChatChannelChange() {
  mIsTeam = !mIsTeam;
  UpdateLabel(mChannel, L(mIsTeam ? "ID_Arena_Chat_Team" : "ID_Arena_Chat_All"));
}

void ArenaChatUI::SendArenaChat() {
  const std::string text = BadWordsCheck::Ins().CheckAndReplaceBadWords(mInput->Value());
  // The notice is shown as a system line on this screen only; nothing is sent.
  if (!text.empty() && mIsTeam && IsAloneOnSide())  // the line stays, to be sent to all
    return ReceiveArenaChat({.channel = kSystem, .text = L("ID_RoomNobodyReads")});
  mInput->SetValue("");
  if (text.empty()) return;
  constexpr std::uint32_t kNoVehicle = 1;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  const std::uint32_t id = own ? std::uint32_t(own->GetVehicleID()) : kNoVehicle, channel = mIsTeam ? kCamp : kAll;
  if (GameArenaManager::IsRunMapMode())  // no other players
    ReceiveArenaChat({.remoteID = id, .channel = channel, .text = text});
  else
    NetSubsystem::Send(PROTO_ARENA_LOGIC::TCM_CHAT{.remoteID = id, .channel = channel, .text = text});
}

// ---- receiving

void ArenaChatUI::ReceiveArenaChat(const PROTO_ARENA_LOGIC::TSM_CHAT& chat) {
  if (IsFromBlocked(chat.remoteID)) return;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> sender = arena ? arena->GetVehicle(int(chat.remoteID)) : nullptr;
  // Lines without a known sender, such as the server's, get the friendly colour.
  const bool friendly = !sender || sender->IsTeam() || sender->IsLocalVehicle();
  std::string text = chat.text;  // the server's own lines have another channel, and seldom a sender
  if (chat.channel == kAll || chat.channel == kCamp)
    text = Format(L("ID_Arena_Chat_Line"), L(chat.channel == kAll ? "ID_Arena_Chat_All" : "ID_Arena_Chat_Team"),
                  sender ? sender->Name : "", text);
  else if (sender)
    text = Format(L("ID_NameAndValue"), sender->Name, text);
  // Each message has one label, so line breaks in it become spaces.
  std::ranges::replace(text, '\n', ' ');
  mLines.push_back({std::move(text), friendly ? kFriendColor : kEnemyColor, kShown});
  // Each call adds one line, so removing the oldest one is enough to never keep more lines than
  // there are labels.
  if (mLines.size() > mLabels.size()) mLines.pop_front();
  ShowLines();
}

// With touch controls there is only room for the newest ones.
void ArenaChatUI::ShowLines() {
  const auto stays = [this](const Line& line) { return mInputFocused || line.time > 0; };
  const std::size_t room = PlayedByFingers::Now() ? 4 : mLabels.size(),
                    count = std::min(room, std::size_t(std::ranges::count_if(mLines, stays))),
                    skipped = mLines.size() - count;
  UpdateActive(mChat, mInputFocused || count > 0);
  const Ref<engine::Node> lines = GetUIGameObject(mRoot, "Lines");
  // Has to be read before UpdateActive changes it: the animation is for a list that was hidden,
  // not for each further line.
  const bool arrives = count > 0 && !(lines && lines->ActiveSelf());
  UpdateActive(lines, count > 0);
  if (arrives) UICommonUtil::PlayAnimation(lines);
  for (std::size_t i = 0; i < mLabels.size(); ++i) {
    const bool shown = skipped + i < mLines.size();
    if (mLabels[i]) mLabels[i]->Node().SetActive(shown);
    if (shown) UpdateLabel(mLabels[i], mLines[skipped + i].text, mLines[skipped + i].color);
  }
}
