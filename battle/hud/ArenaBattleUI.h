#pragma once

#include "ui/uibase.h"

class BattleQuickVoice;
class ButtonJoystickUI;
class DrivingControl;
class FreeJoystickUI;
struct MessageObject;

namespace engine {
class Label;
}

// What lies over a running battle.
class ArenaBattleUI : public UIBase {
public:
  ArenaBattleUI();
  ~ArenaBattleUI() override;
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void OnApplicationFocus(bool focus) override;

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void OnSwitchJoystickMode(const MessageObject& Msg);
  void OnSwitchPCControlMode(const MessageObject& Msg);
  void OnShowArenaCanvas(bool Show);
  void UpdateCountDown();
  template <class F> void EachJoystick(F call);
  void OnShowOption(Ref<engine::Node>);
  void OnClickQuitRankMapButton(Ref<engine::Node>);

  Ref<engine::Node> mDownTimeBg, mKeysTips;
  Ref<engine::Label> mGameCountDown;
  int mCachedCountDownTime = 0;
  // The player chooses which one of these drives.
  std::unique_ptr<ButtonJoystickUI> mButtonJoystickUI;
  std::unique_ptr<FreeJoystickUI> mFreeJoystickUI;
  std::unique_ptr<BattleQuickVoice> mBattleQuickVoice;
};
