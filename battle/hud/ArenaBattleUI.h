#pragma once

#include "tables/enums.h"
#include "ui/uibase.h"

class BattleQuickVoice;
class DrivingControl;
class ButtonJoystickUI;
class FreeJoystickUI;
struct MessageObject;

// The display over a running battle: the player's controls, and the panels of the rule set (HudPanel.h), which it
// creates, updates and destroys.
class ArenaBattleUI : public UIBase {
public:
  ArenaBattleUI();
  ~ArenaBattleUI() override;
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void OnApplicationFocus(bool focus) override;
  static void BackToDepot();                                // the player leaves the battle
  static void PlaceScope(const Ref<engine::Node>& button);  // on the side that the player has chosen

protected:
  void OnUpdate(float DeltaTime) override;
  void OnDestory() override;

private:
  void BindActions();
  void OnSwitchJoystickMode(const MessageObject& Msg);
  void OnSwitchPCControlMode(const MessageObject& Msg);
  void OnShowArenaCanvas(bool Show);
  void MakePanels();
  void ObeyHands(float seconds);
  void PlaceControls();
  void FollowWindow();
  template <class F> void EachJoystick(F call);

  void OnCameraKickofClick();
  void OnScrollCameraKickoff();
  void OnShowOption(Ref<engine::Node>);
  void OnQuitRankMapClick(Ref<engine::Node>);

  Ref<engine::Node> mPads, mScopeBroken, mQuitRankMapButton;
  EBattleMode mMode = EBattleMode::EBattleModeNone;  // for which the panels were made
  engine::Vec2 mWindow;                              // pixels, in the last frame
  bool mWindowChanged = false;
  bool mFlies = false;  // the player's vehicle, in the last frame
  // A setting decides which one of these two is used.
  std::unique_ptr<ButtonJoystickUI> mButtonJoystickUI;
  std::unique_ptr<FreeJoystickUI> mFreeJoystickUI;
  std::unique_ptr<BattleQuickVoice> mBattleQuickVoice;
};
