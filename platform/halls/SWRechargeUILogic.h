#pragma once

#include "base/Base64.h"
#include "base/Bytes.h"
#include "engine/image.h"
#include "engine/qr_code.h"
#include "platform/WebPage.h"
#include "ui/Screen.h"

#include <string>

// The player pays an order on its page: with their phone, which reads the page's address from the screen, or in a
// browser. Shown with the address, or with a picture of the code as Base64.
class SWRechargeUILogic : public Dialog<std::string> {
public:
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("OpenButton").click(this, &SWRechargeUILogic::OnOpen);
  }
  void ReloadDatas() override {
    if (!mData) return;
    const bool isPage = mData->starts_with("http");
    UpdateActive("OpenButton", isPage);
    UpdateTexture(Find<engine::Picture>("RechargeButton0"),
                  isPage ? engine::MakeQrCode(*mData) : engine::ReadImage(AsBytes(FromBase64(*mData)), "payment code"));
  }

private:
  void OnOpen() {
    if (mData) OpenWebPage(*mData);
  }
};
