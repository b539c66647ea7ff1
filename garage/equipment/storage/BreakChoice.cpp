/*
 * Shows what breaking down one piece of equipment returns under either plan, and reports the
 * chosen plan after a confirmation. It sends nothing itself: its owner sets OnBreak and does the
 * rest.
 */
#include "garage/equipment/storage/BreakChoice.h"

#include "state/garage/items/ItemData.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

void BreakChoice::LoadUI() {
  need("DecomposeGrid", mReturns);
  need("DecomposeButton").click({*this, [this](const Ref<engine::Node>&) { AskToBreak(); }});
  need("StuffButton").click({*this, [this](const Ref<engine::Node>&) { Choose(1); }});
  need("PartButton").click({*this, [this](const Ref<engine::Node>&) { Choose(2); }});
}

void BreakChoice::Show(StoredEquip broken) {
  mBroken = std::move(broken);
  // Keeps the plan chosen earlier, so a reload doesn't switch the player back to materials.
  Choose(mPlan);
}

void BreakChoice::Choose(int plan) {
  mPlan = plan;
  UpdateEnabled(Find<engine::Button>("StuffButton"), plan != 1);
  UpdateEnabled(Find<engine::Button>("PartButton"), plan != 2);
  // Before the first Show there is nothing to break down, so only the buttons change.
  if (!mBroken) return;
  mReturns.Show(mBroken->Returns(plan).value_or(Items()), &PublicItemUI::ShowReward);
}

void BreakChoice::AskToBreak() {
  UIHelper::PushDialog({.Desc = L("ID_FenJieQueRen"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this, [this] { OnBreak(std::uint32_t(mPlan)); }},
                        .CancelStr = L("ID_Cancel")});
}
