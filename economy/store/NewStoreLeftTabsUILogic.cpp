/*
 * Runs the store's frame: a column of page and tab buttons beside the panel of the chosen page.
 * mType and mTab hold the choice; Read and OnClick set it, and OpenPage corrects it if it isn't
 * available, then swaps the panel. ReloadDatas only redraws the buttons. OnChanged decides whether
 * a change in the offers needs just that or a newly opened page.
 */
#include "economy/store/NewStoreLeftTabsUILogic.h"

#include "base/Number.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/economy/shop/ShopOffers.h"
#include "tables/rows_shop.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

namespace NewStoreNamespace {

// The button of a page, or of one of its tabs.
class NewStoreLeftTabsUILogic::Row : public Cell<> {
public:
  struct Entry {
    ENewStoreType type;
    std::int32_t tab;
    std::string_view name;
    bool chosen = false, red = false, isNew = false;
  };
  using Cell<>::Cell;
  Callback<void(ENewStoreType, std::int32_t)> OnSelect;

  void LoadUI() override {
    // Both buttons can share a handler, because Show activates only one of them and mEntry says
    // what it stands for.
    for (const char* button : {"PageButton", "TabButton"})
      need(button).click({*this, [this](const Ref<engine::Node>&) { OnSelect(mEntry.type, mEntry.tab); }});
  }
  void Show(const Entry& entry) {
    mEntry = entry;
    const bool isPage = entry.tab == 0;
    UpdateActive("PageButton", isPage);
    UpdateActive("TabButton", !isPage);
    UpdateLabel(isPage ? "PageLabel" : "TabLabel", L(entry.name));
    // The chosen page's button stays clickable, since another tap folds its tabs. The chosen tab
    // has nothing more to do, so its button is disabled.
    if (isPage)
      UpdateSprite("PageButton", entry.chosen ? "tab.on" : "tab");
    else
      UpdateEnabled(Find<engine::Button>("TabButton"), !entry.chosen);
    UpdateActive(isPage ? "RedPoint" : "TabRed", entry.red);
    UpdateActive("NewTag", entry.isNew);
  }

private:
  Entry mEntry{};
};

void NewStoreLeftTabsUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("HelpButton").click(this, &NewStoreLeftTabsUILogic::OnClickHelpButton);
  mRows.OnNew([this](Row& row) { row.OnSelect = {this, &NewStoreLeftTabsUILogic::OnClick}; });
  need("PageGrid", mRows);
}

void NewStoreLeftTabsUILogic::ShowUI(const Param& param) {
  // from a screen that covered this one: the player continues there
  const bool returns = IsCovered();
  mPages = OpenStorePages();
  if (!returns) Read(param);
  Screen::ShowUI(param);
  mPlayerCurrencyUI->ReloadDatas({PROTO_ITEMPACK::CurrencyType_BlackGold, PROTO_ITEMPACK::CurrencyType_Gold});
  Listen(StoreEvents::Ins().changed, &NewStoreLeftTabsUILogic::OnChanged);
  Listen(ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate, &NewStoreLeftTabsUILogic::OnChanged);
  OpenPage();
}

void NewStoreLeftTabsUILogic::HideUI() {
  PopAllUI();
  Screen::HideUI();
}

// The number is page * 100000 + tab: 300002 means page 3, tab 2. An empty or unreadable parameter
// gives 0 for both, and OpenPage then picks a tab, or another page if none of that type is open.
void NewStoreLeftTabsUILogic::Read(const Param& param) {
  constexpr std::int64_t kPage = 100000;
  const std::int64_t wanted = param.Int().value_or(ReadNumber<std::int64_t>(param.Text()).value_or(0));
  mType = ENewStoreType(wanted / kPage);
  mTab = std::int32_t(wanted % kPage);
  mUnfolded = true;
}

// The pointer leads into mPages, so it must be fetched again after mPages is assigned, as
// OnChanged does.
const StorePage* NewStoreLeftTabsUILogic::Current() const {
  const auto page = std::ranges::find(mPages, mType, &StorePage::type);
  return page == mPages.end() ? nullptr : &*page;
}

// A page with a single tab needs no tab buttons.
void NewStoreLeftTabsUILogic::ReloadDatas() {
  std::vector<Row::Entry> rows;
  for (const StorePage& page : mPages) {
    const bool chosen = page.type == mType;
    const auto tabs = page.Tabs();
    // The tab being viewed never gets a dot, and a page without `redIn` has none on its tabs.
    const auto isRed = [&](const StdShopSort* tab) {
      return tab->labelNumber != mTab && page.redIn && page.redIn(tab->labelNumber);
    };
    // Its tabs have the red dots of the open page, unless they are folded.
    const bool red = chosen ? !mUnfolded && std::ranges::any_of(tabs, isRed) : page.red && page.red();
    // Tab 0 marks the page's own row. An open, unfolded page with three tabs gives four rows, any
    // other page one.
    rows.push_back({page.type, 0, page.name, chosen, red, page.IsNew()});
    if (chosen && mUnfolded && tabs.size() > 1)
      for (const StdShopSort* tab : tabs)
        rows.push_back({page.type, tab->labelNumber, tab->labelName, tab->labelNumber == mTab, isRed(tab)});
  }
  mRows.Show(std::move(rows), &Row::Show, kKeepPlace);
}

void NewStoreLeftTabsUILogic::OnClick(ENewStoreType type, std::int32_t tab) {
  // A tap on what is already open keeps the panel: the page's button folds or unfolds its tabs,
  // and the current tab just redraws.
  if (type == mType && (tab == 0 || tab == mTab)) {
    if (tab == 0) mUnfolded = !mUnfolded;
    return ReloadDatas();
  }
  mType = type;
  mTab = tab;
  mUnfolded = true;
  OpenPage();
}

// Something has been bought, or a sale has begun or ended. The open panel updates itself.
void NewStoreLeftTabsUILogic::OnChanged() {
  // While the page awaits new offers, even mPages stays as it is, so the page can't vanish from
  // under the player. A later change event tries again.
  if (const StorePage* page = Current(); page && page->awaits && page->awaits()) return;
  mPages = OpenStorePages();
  const StorePage* page = Current();
  const auto tabs = page ? page->Tabs() : std::vector<const StdShopSort*>();
  // A page without tabs counts as present whatever mTab holds.
  const bool there = page && (tabs.empty() || std::ranges::count(tabs, mTab, &StdShopSort::labelNumber));
  if (!there) return OpenPage();
  page->Visit();  // the player sees its new goods
  ReloadDatas();
}

void NewStoreLeftTabsUILogic::OpenPage() {
  // Falls back to the first page if the wanted one isn't open.
  if (!Current() && !mPages.empty()) {
    mType = mPages.front().type;
    mTab = 0;
  }
  const StorePage* page = Current();
  if (!page) return;
  const auto tabs = page->Tabs();
  // Tab 0 or one that is gone becomes the page's first tab. With tabs 2 and 5, a wanted 4 becomes
  // 2.
  if (!std::ranges::count(tabs, mTab, &StdShopSort::labelNumber)) mTab = tabs.empty() ? 0 : tabs.front()->labelNumber;
  // Comes before ReloadDatas, which asks each page again whether it is new.
  page->Visit();
  ReloadDatas();
  UpdateActive("StoreDesc", !page->text.empty());
  // Another publisher's language has one text for the whole store: ours are about our own goods.
  if (!page->text.empty())
    UpdateLabel("StoreDesc", L(StringMessageLoc::Exists(page->text) ? page->text : "ID_StoreDesc"));
  PopAllUI();
  // Panels are made on the first visit and kept by page type, so switching tabs reuses the panel
  // with a new parameter.
  Ref<UIBase>& panel = mPanels[mType];
  if (!panel) panel = page->panel.MakeIn(this, Find<engine::Node>("StorePlace"));
  PushUIBase(panel, page->param ? page->param() : Param(mTab));
}

void NewStoreLeftTabsUILogic::OnClickHelpButton() {
  UIHelper::ShowRuleDes({.Title = L("ID_StdNewShopTitle"), .Rule = L("ID_StdNewShopDes")});
}

}  // namespace NewStoreNamespace
