/*
 * Two variants of the skip button share one screen and differ in what OnClickSkip does. The first
 * ends the function guide as the player's choice; the second calls an action that ShowUI received
 * and that lasts until HideUI.
 */
#pragma once

#include "lobby/guide/FunctionGuideSubsystem.h"
#include "ui/Screen.h"

// A button that ends the guide.
class GuideSkipUILogic : public Screen {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override {
    Screen::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
    ActiveRoot(false);
  }
  bool IsBaseUI() const override { return true; }
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override { need("SkipButton").click(this, &GuideSkipUILogic::OnClickSkip); }

protected:
  virtual void OnClickSkip() {
    FunctionGuideSubsystem::ProcessingSkilGuideStepToEnd(FunctionGuideSubsystem::Skip::ByPlayer);
  }
};

// The same for a screen with its own guide, which sets the button's action.
class GuideSkipExtUILogic : public GuideSkipUILogic {
public:
  void ShowUI(const Param& param) override {
    GuideSkipUILogic::ShowUI(param);
    // A missing or empty callback leaves the current action in place.
    if (const auto skip = param.As<VoidFunctionCallback>(); skip && *skip) mVFFunc = *skip;
  }
  void HideUI() override {
    GuideSkipUILogic::HideUI();
    // Dropped so that one screen's action can't carry over to the next one that shows the button.
    mVFFunc = {};
  }

protected:
  void OnClickSkip() override { mVFFunc(); }

private:
  VoidFunctionCallback mVFFunc;
};
