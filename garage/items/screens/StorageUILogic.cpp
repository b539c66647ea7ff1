/*
 * Builds the storage screen from the registered tabs, each with a button, a page and its
 * currencies. LoadResource sorts them and creates all the pages, and Select then keeps one page
 * visible. ShowUI listens to the bag's events before it picks a tab, and most of what arrives
 * leads to a refresh.
 */
#include "garage/items/screens/StorageUILogic.h"

#include "base/Format.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "state/activities/pass/BattlePassManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/items/ItemToasts.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void StorageUILogic::LoadResource() {
  ClosesWith("CloseButton", &StorageUILogic::OnClickCloseButton);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  for (StorageTabRecord* const record : AllStorageTabs()) mTabs.push_back({record(), {}, {}});
  // Sorted before the loop below, because the click callbacks keep indices into mTabs. A later
  // change of the order would make buttons open the wrong pages.
  std::ranges::sort(mTabs, {}, [](const Tab& tab) { return tab.record.place; });
  for (std::size_t i = 0; i < mTabs.size(); ++i) {
    Tab& tab = mTabs[i];
    need(tab.record.button, tab.button).click({*this, [this, i](const Ref<engine::Node>&) {
                                                 SoundReplace::PlayUISound("物品类型切换");
                                                 Select(i);
                                               }});
    tab.page = AddSubUI(tab.record.page.create());
    NamedUI::BindPanel(
        this, *tab.page,
        engine::Module<engine::Layouts>().Make(tab.record.page.layout, Find<engine::Node>("CenterAnchor")));
  }
}

void StorageUILogic::ShowUI(const Param& param) {
  // from a screen that covered this one: the player continues there
  const bool returns = IsCovered();
  if (!returns) SoundReplace::PlayUISound("打开仓库");
  Screen::ShowUI(param);
  ItemPackEvents& events = ItemPackEvents::Ins();
  Listen(events.OnReceiveAddItem, &StorageUILogic::Reflesh);
  Listen(events.OnReceiveUpdateItem, &StorageUILogic::Reflesh);
  Listen(events.OnReceiveDeleteItem, &StorageUILogic::ItemGone);
  Listen(events.OnUsed, &StorageUILogic::ItemUsed);
  Listen(BattlePassEvents::Ins().OnReceiveBPLevelUpdate, &StorageUILogic::PassRose);
  if (mTabs.empty()) return;
  // The tab stays as it was. Select would call the page's ShowUI, which goes back to its first
  // filter.
  if (returns) return mTabs[mCurrent].page->Reflesh();
  // Only the parameter 0 looks for the command room. If no tab has that place, the first tab
  // opens, as for other parameters.
  const auto wanted = std::ranges::find_if(
      mTabs, [&](const Tab& tab) { return param.Int() == 0 && tab.record.place == StorageTab::CommandRoom; });
  Select(wanted == mTabs.end() ? 0 : std::size_t(wanted - mTabs.begin()));
}

void StorageUILogic::Select(std::size_t chosen) {
  mCurrent = chosen;
  for (std::size_t i = 0; i < mTabs.size(); ++i) {
    UpdateEnabled(mTabs[i].button, i != chosen);
    // Only visible pages are hidden, so HideUI isn't called on pages that haven't been opened.
    if (i != chosen && mTabs[i].page->IsVisible()) mTabs[i].page->HideUI();
  }
  mTabs[chosen].page->ShowUI({});
  // All pages hang under this anchor, so moving it slides in whichever was chosen.
  SlideIn(Find<engine::Node>("CenterAnchor"));
  mPlayerCurrency->ReloadDatas(mTabs[chosen].record.currencies);
}

void StorageUILogic::ItemGone(const Param& stack) {
  // Something left of the stack means that the tile stays, and nothing is rebuilt for it here.
  if (!stack) Reflesh();
}
void StorageUILogic::ItemUsed(const PROTO_ITEMPACK::TSM_ITEMPACK_USE& used) { ItemToasts::ShowUsed(used); }

void StorageUILogic::PassRose(std::uint32_t levels) {
  UIHelper::ShowToast({Format(L("ID_BattlePassLevelPromoteTip"), levels)});
}

void StorageUILogic::ReloadDatas() {
  for (const Tab& tab : mTabs) {
    UpdateActive(tab.button, FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(tab.record.function)));
    // Not every tab has a check for its red dot; without one the dot isn't touched.
    if (tab.record.red) UpdateActive(GetUIGameObject(&tab.button->Node(), "RedPoint"), tab.record.red());
  }
}

void StorageUILogic::OnClickCloseButton() {
  SoundReplace::PlayUISound("关闭仓库");
  UISubsystem::CloseUI(this);
}
