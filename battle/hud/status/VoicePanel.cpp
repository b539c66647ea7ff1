/*
 * Runs the two voice switches of the battle display. A click or a key ends in Press, which only
 * passes the wish on to the voice subsystem. The icons are drawn from the subsystem's own state in
 * UpdateRealTimeButtonState, which is hooked to its change event. A change of the setting goes
 * through EnabledRealTimeVoiceCallback, which decides whether the buttons are offered at all.
 */
#include "battle/hud/status/VoicePanel.h"

#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "io/voice/VoiceChatSubSystem.h"

void VoicePanel::Bind() {
  mRoot->SetSiblingIndex(0);  // left of the settings button
  mVoiceButton = AddButton(BattleAction::Talk, ERealTimeButtonType::MicOnOff);
  mMicButton = AddButton(BattleAction::Listen, ERealTimeButtonType::VoiceOnOff);
  GameSetting::AddRealTimeCallback({this, &VoicePanel::EnabledRealTimeVoiceCallback});
  if (auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>())
    voice->changed += {this, &VoicePanel::UpdateRealTimeButtonState};
  // Sets the first state. It must come after both AddButton calls, since it uses the buttons
  // without a null check.
  EnabledRealTimeVoiceCallback();
}
VoicePanel::~VoicePanel() { GameSetting::RemoveRealTimeCallback({this, &VoicePanel::EnabledRealTimeVoiceCallback}); }

std::unique_ptr<RealTimeVoiceCanvasButton> VoicePanel::AddButton(BattleAction action, ERealTimeButtonType type) {
  const Ref<engine::Node> button = GetUIGameObject(mRoot, BattleActions::Of(action).button);
  BattleActions::ShowCap(GetUIGameObject(button, "Key"), action);
  // Key and click share one handler, so the same cooldown holds for both.
  BattleActions::BindKeys(*this, action, [this, type] { Press(type); });
  return std::make_unique<RealTimeVoiceCanvasButton>(
      button, Callback<void(Ref<engine::Node>)>(*this, [this, type](Ref<engine::Node>) { Press(type); }));
}

// Only for players with a side of their own: there is nobody else to talk to.
void VoicePanel::EnabledRealTimeVoiceCallback() {
  auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
  const bool active = voice && VoiceChatSubSystem::IsOffered() && GameSetting::EnabledRealTimeVoice() &&
                      !GlobalDatas::Datas().IsLookBattle && !ArenaMatch::Ins().VoiceRoomId.empty();
  // An open microphone is muted as the buttons go, because the player would have no switch left
  // for it.
  if (voice && voice->IsInChannel() && voice->IsMicOpen() && !active) voice->SDKMuteLocalAudioStream(true, false);
  mVoiceButton->ActiveButton(active);
  mMicButton->ActiveButton(active);
  UpdateRealTimeButtonState();
}

void VoicePanel::UpdateRealTimeButtonState() {
  const auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
  mVoiceButton->OffOn(!voice || !voice->IsMicOpen());
  mMicButton->OffOn(!voice || !voice->IsListenOpen());
}

void VoicePanel::Press(ERealTimeButtonType type) {
  RealTimeVoiceCanvasButton& button = ButtonOf(type);
  auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
  // A key can be pressed while its button is hidden, so that is checked here too. Presses during
  // the cooldown are dropped.
  if (!voice || !button.Shown() || button.EnableCD()) return;
  button.SetEnableCD(true);
  voice->Press(type, ArenaMatch::Ins().VoiceRoomId);
}

void VoicePanel::Update(float seconds) {
  mVoiceButton->Update(seconds);
  mMicButton->Update(seconds);
}
