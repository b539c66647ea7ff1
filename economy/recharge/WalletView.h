#pragma once

#include "ui/LooseCell.h"

// The player's remaining play money, and when they get more: a `Wallet` in the layout of any screen that sells for it.
//
//   std::shared_ptr<WalletView> mWallet;                  need("Wallet", mWallet);
class WalletView : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void ShowIf(bool sells);  // for screens where some goods cost gold instead

private:
  void Refresh();
  bool mSells = true;
};
