/*
 * Shows what is left in the purse and the text about the next amount, on loading and after each
 * charge list update; without a purse it hides itself.
 */
#include "economy/recharge/PurseView.h"

#include "state/economy/recharge/ChargeDatas.h"

void PurseView::LoadUI() {
  ChargeEvents::Ins().onChargeListUpdate += {this, &PurseView::Refresh};
  Refresh();
}

void PurseView::Refresh() {
  const auto& purse = ChargeDatas::Ins().Purse();
  UpdateActive(RootObj, purse.has_value());
  if (!purse) return;
  Text("Money", ChargeDatas::GetChargePrice(purse->Left, "USD"));
  const std::string next = ChargeDatas::Ins().PurseNextText();
  Shown("Next", !next.empty());
  Text("Next", next);
}
