#pragma once

#include "engine/qr_code.h"
#include "platform/WebPage.h"
#include "ui/Screen.h"

#include <string>

// The player pays an order on its page: with their phone, which reads the page's address from the screen, or in a
// browser.
class SWRechargeUILogic : public Dialog<std::string> {
public:
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("OpenButton").click(this, &SWRechargeUILogic::OnOpen);
  }
  void ReloadDatas() override {
    if (mData) UpdateTexture(Find<engine::Picture>("RechargeButton0"), engine::MakeQrCode(*mData));
  }

private:
  void OnOpen() {
    if (mData) OpenWebPage(*mData);
  }
};
