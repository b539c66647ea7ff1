#pragma once

#include "ui/uibase.h"

class LoginQRCodeUILogin;
class LoginUI_DownloadCND;
class LoginUI_LoginLumoSDK;

// The first screen: it logs the player in by itself, then offers the servers. Its buttons change the account.
class LoginUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  void ShowUI(const Param& param) override;
  bool IsBaseUI() const override { return true; }
  void LoadResource() override;
  void ReloadDatas() override;
  void Login();

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void OnReceiveLoginSuccessCallback();
  void ShowServers();  // of the account that has just logged in
  void OnClickLoginCallback(Ref<engine::Node>);
  void OnClickNoticeButton(Ref<engine::Node>);
  void OnClickAgeTipButton(Ref<engine::Node>);
  void OnSwitchAccountCallBack(Ref<engine::Node>);
  void OnBindAccountCallBack(Ref<engine::Node>);
  void OnClickClearCacheButton(Ref<engine::Node>);
  void OnClickQRCodeButton(Ref<engine::Node>);
  void OnClickScanQRCodeButton(Ref<engine::Node>);
  void OnClickReportResourcesBtn(Ref<engine::Node>);
  void OnClickVersion(Ref<engine::Node>);
  void OnClickAccount(Ref<engine::Node>) { Unfold(mAccountBox); }
  void OnClickHelp(Ref<engine::Node>) { Unfold(mHelpBox); }
  void Unfold(const Ref<engine::Node>& box);  // or fold it

  Ref<engine::Label> mCurVersionLabel;
  Ref<engine::Node> mLoginSprite, mTapHint, mNoticeButton, mLumoSwitchBtn, mLumoBindBtnObj, mQRCodeButton,
      mScanQRCodeButton, mAccountBox, mHelpBox;
  Ref<LoginUI_LoginLumoSDK> mServers;
  Ref<LoginQRCodeUILogin> mLoginQRCodeUILogin;
  Ref<LoginUI_DownloadCND> mDownload;  // only until it has looked once
  float mUpdateServerListTime = 10;    // s until the list is asked again
  int mClickVersionNum = 0;
  double mLastClickVersionTime = 0;
};
