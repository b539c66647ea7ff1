/*
 * Keeps the wallet's cell current: loading, a changed charge list and a call of ShowIf all end in
 * Refresh, which hides the cell if there is no wallet.
 */
#include "economy/recharge/WalletView.h"

#include "state/economy/recharge/ChargeDatas.h"

void WalletView::LoadUI() {
  ChargeEvents::Ins().onChargeListUpdate += {this, &WalletView::Refresh};
  Refresh();
}

void WalletView::ShowIf(bool sells) {
  mSells = sells;
  Refresh();
}

void WalletView::Refresh() {
  const auto& wallet = ChargeDatas::Ins().Wallet();
  UpdateActive(RootObj, wallet && mSells);
  if (!wallet) return;
  UpdateLabel("Money", ChargeDatas::Ins().Amount(wallet->Left));
  const std::string next = ChargeDatas::Ins().WalletNextText();
  UpdateActive("Next", !next.empty());
  UpdateLabel("Next", next);
}
