#pragma once

#include "ui/Screen.h"

// Shows a code that logs this device in once a logged-in player has scanned it on another one.
class LoginQRCodeUILogin : public Screen {
public:
  void LoadResource() override;
  void HideUI() override;
  void ReloadDatas() override;  // asks for a new code

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void ReceiveCode(const std::string& code);
  void ReceiveScan(const std::string& answer);
  void ShowCode(bool shown);

  std::string mLoginData;  // what the launcher service is asked with; empty: it isn't
  float mNextPoll = 0;     // s
};
