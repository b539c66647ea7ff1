#pragma once

#include "ui/Screen.h"

#include <memory>

namespace ShopUI {

class LotteryItem;

// The shop's draws of supplies, for silver on the left and for gold on the right.
class ShopLotteryUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OpenPreview(int preview);
  std::shared_ptr<LotteryItem> mLotteryItems[2];
};

}  // namespace ShopUI
