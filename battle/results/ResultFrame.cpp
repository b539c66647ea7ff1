#include "battle/results/ResultFrame.h"

#include "io/input/CameraInput.h"
#include "ui/Effects.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"

#include <utility>

namespace {
constexpr double kFirstTab = 0.5, kTabLock = 0.8, kEffect = 1;  // s
}

void ResultFrame::LoadResource() {
  need("MainVictorySprite", mVictory);
  need("MainFailSprite", mFail);
  need("razi_ui_zhandoushengli_ui", mVictoryEffect);
  need("razi_ui_zhandoushibai_ui", mFailEffect);
  ClosesWith("QuitBtn", &ResultFrame::Quit);
}

void ResultFrame::AddTab(std::string_view button) {
  Ref<engine::Button> tab;
  need(button, tab).click({*this, [this, index = mTabs.size()](const Ref<engine::Node>&) { Open(index); }});
  mTabs.push_back(tab);
}

void ResultFrame::ShowUI(const Param& param) {
  if (!HasReport()) return;
  CameraInput::Ins().BlockCameraAxis = true;
  Screen::ShowUI(param);
  mChosen = mLocked = false;
  ShowOutcome();
  After(kFirstTab, [this] {
    if (!mChosen && IsVisible()) Open(FirstTab());
  });
}

void ResultFrame::ShowOutcome() {
  const bool won = Won();
  UpdateActive(mVictory, won);
  UpdateActive(mFail, !won);
  UIHelper::PlayParitcle(mVictoryEffect, false);
  UIHelper::PlayParitcle(mFailEffect, false);
  After(kEffect, [this, won] {
    if (IsVisible()) UIHelper::PlayParitcle(won ? mVictoryEffect : mFailEffect, true);
  });
  if (!std::exchange(mHeard, true)) SoundReplace::PlayUISound(won ? "胜利" : "失败");
}

void ResultFrame::Open(std::size_t tab) {
  if (std::exchange(mLocked, true)) return;
  After(kTabLock, [this] { mLocked = false; });
  mChosen = true;
  for (std::size_t i = 0; i < mTabs.size(); ++i) UpdateEnabled(mTabs[i], i != tab);
  if (const Ref<UIBase> panel = PanelOf(tab)) {
    PopAllUI();
    PushUIBase(panel);
  }
}

void ResultFrame::Quit() {
  Forget();
  mHeard = false;
  UISubsystem::CloseUI(this);
}

void ResultFrame::HideUI() {
  PopAllUI();
  CameraInput::Ins().BlockCameraAxis = false;
  UISubsystem::HideTip();
  Screen::HideUI();
}
