/*
 * Plays one conversation at a time. ShowUI takes the lines, OnOKClick moves through them, and
 * HideUI ends the conversation and calls back. The variant for battles adds blocked keys and a
 * freed cursor, taken before the base class shows the lines and given back before it closes them.
 */
#include "lobby/guide/GuideConversation.h"

#include "base/Clock.h"
#include "core/app/GameManager.h"
#include "engine/input.h"
#include "io/input/InputSubsystem.h"
#include "io/input/JoystickSubsystem.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_guide.h"
#include "ui/language/StringMessageLoc.h"

void GuideConversation::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) {
  Screen::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}

void GuideConversation::LoadResource() { need("NextButton").click(this, &GuideConversation::OnOKClick); }

void GuideConversation::ShowUI(const Param& param) {
  constexpr double kIgnoreTaps = 0.8;  // seconds in which taps are ignored
  // Set only if the screen was hidden: a conversation that replaces a visible one gets no new
  // pause.
  if (!IsVisible()) listens_ = Clock::Now() + kIgnoreTaps;
  talk_ = param.As<GuideDialogParam>();
  curDialogIndex_ = 0;
  // HideUI still calls the callback of a conversation without lines, so whoever waits for its end
  // goes on.
  if (!talk_ || talk_->Lines.empty()) return HideUI();
  const bool comes = !IsVisible();
  Screen::ShowUI(param);
  UpdateDatas();
  if (comes) BeginShowAnimation();
}

void GuideConversation::HideUI() {
  Screen::HideUI();
  // talk_ is emptied before the call, so a conversation that the callback starts isn't wiped
  // afterwards, and a second HideUI doesn't call back again.
  if (const auto talk = std::exchange(talk_, nullptr)) talk->CloseCallback();  // it may start the next conversation
}

void GuideConversation::UpdateDatas() {
  const GuideDialogData& line = talk_->Lines[curDialogIndex_];
  UpdateActive("LNpc", line.SGDE->IsNpcLeft == 1);
  UpdateActive("RNpc", line.SGDE->IsNpcLeft != 1);
  UpdateLabel("Name", L(line.SGDE->NpcName));
  UpdateLabel("Desc", line.Desc_L());
  auto* voices = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>();
  // A negative SoundName means a line without a voice.
  if (voices && line.SGDE->SoundName >= 0) voices->PlayVoiceSound(line.SGDE->SoundName, {}, {});
}

void GuideConversation::OnOKClick() {
  if (!talk_ || Clock::Now() < listens_) return;
  // With three lines the index runs 0, 1, 2; the next tap makes it 3, the size, and closes.
  if (++curDialogIndex_ == talk_->Lines.size()) return HideUI();
  UpdateDatas();
}

void CanvasGuideMainUILogic::ShowUI(const Param& param) {
  constexpr int kQuit = 445;  // id of the only key that still works
  ResourceSubsystem::UpdateCanTriggerEvent(true);
  InputSubsystem::RegisteDisableAllKeycodeFunc(kQuit);
  cover_.emplace();
  if (auto* pad = GameManager::GetSubsystem<JoystickSubsystem>()) pad->ShowMouse(mRoot);
  GuideConversation::ShowUI(param);
}
void CanvasGuideMainUILogic::HideUI() {
  cover_.reset();
  if (auto* pad = GameManager::GetSubsystem<JoystickSubsystem>()) pad->HideMouse(mRoot);
  InputSubsystem::UnRegisteDisableAllKeycodeFunc();
  // Comes last, since its callback may open the next conversation, which blocks the keys and takes
  // the cover anew; releasing them after that would undo it.
  GuideConversation::HideUI();
}
void CanvasGuideMainUILogic::OnUpdate(float) {
  using namespace engine::key;
  // Through OnOKClick the keys obey the same initial pause as taps.
  if (InputSubsystem::GetKeyDown(Space) || InputSubsystem::GetKeyDown(Return)) OnOKClick();
}
