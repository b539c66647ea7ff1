/*
 * Runs the frame around the shop's tabs. Read turns the opening parameter into a place and the row
 * index of a tab, ShowUI fetches the open tabs of that place, and Select marks one and pushes its
 * panel with the shop or subtype as parameter. Server events and clicks on places replace mTabs as
 * a whole, so the choice is kept as the row's index in mIndex and looked up again by Current.
 * Clicks that would leave a tab first ask IsCanClose, so a busy tab holds the player.
 */
#include "economy/shop/ShopMainUILogic.h"

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "core/Services.h"
#include "economy/shop/ShopTrailerGlowMove.h"
#include "economy/shop/screens/ShopPreviewUI.h"
#include "economy/store/StorePage.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/ShopKinds.h"
#include "state/economy/shop/ShopOffers.h"
#include "state/economy/shop/ShopSurplus.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/obtain/NewVehicles.h"

#include <algorithm>

class StorageUILogic;

namespace {

// The shop screens with buttons for each other. Shops of single modes are opened from their modes.
constexpr std::pair<EShopShowType, std::string_view> kPlaces[] = {{EShopShowType::ShopUI, "ID_Shop"},
                                                                  {EShopShowType::SupplyShopUI, "ID_Welfare"}};

std::string_view TitleOf(EShopShowType place) {
  switch (place) {
    case EShopShowType::SupplyShopUI: return "ID_Welfare";
    case EShopShowType::BattlePassUI: return "ID_BattlePassShop";
    case EShopShowType::CareerBattlePassUI: return "ID_CareerBpShop";
    default: return "ID_Shop";
  }
}

// The first rule that fits wins: the fuel shop, then pages with a subtype, then a text named after
// the shop, then the common one for surplus goods. Shop 2008, for instance, asks for
// "ID_Shop_Tip2008". An empty result clears the label.
std::string TipOf(const ShopTab& tab) {
  constexpr std::uint32_t kFuelShop = 1021;  // the tip says how much fuel was spent this week
  const auto& fuel = MatchDatas::Ins().fuelInfo;
  // Until the fuel data is there, the tip shows 0.
  if (tab.shop == kFuelShop) return Format(L("ID_ActiveStoreTips"), fuel ? fuel->FuelCostWeek : 0);
  if (tab.subtype) return "";  // the page of tickets explains itself; the tip is for the shop's other page
  // Another publisher's language needn't have them: ours are about our own goods.
  const std::string id = Format("ID_Shop_Tip{0}", tab.shop);
  if (StringMessageLoc::Exists(id)) return L(id);
  const bool surplus = KindOfShop(tab.shop) == ShopKind::Refresh && StringMessageLoc::Exists("ID_ReflashShopTip");
  return surplus ? L("ID_ReflashShopTip") : "";
}

// Asks for the tabs anew, because mTabs only holds those of the place on show.
bool HasRed(EShopShowType place) {
  return std::ranges::any_of(OpenShopTabs(place), [](const ShopTab& tab) { return tab.IsRed(); });
}

}  // namespace

// Its data is the index of a StdShopRank row, or an EShopShowType.
class ShopMainUILogic::ShopTabItem : public ChoiceCell<std::int32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const ShopTab& tab, bool chosen) {
    RootObj->name = Format("Shop{0}", tab.shop);  // scripts and the guide look for this name
    Show(tab.row->index, tab.row->name, chosen, tab.IsRed());
  }
  void Show(EShopShowType place, std::string_view name, bool chosen) {
    RootObj->name = Format("Place{0}", int(place));
    // The chosen place has no dot of its own: the dots on its tabs already tell the player where
    // to look.
    Show(std::int32_t(place), name, chosen, !chosen && HasRed(place));
  }

private:
  void Show(std::int32_t id, std::string_view name, bool chosen, bool red) {
    mTData = id;
    UpdateLabel("TabLabel", L(name));
    ShowChosen(chosen);
    UpdateActive("RedPoint", red);
  }
};

void ShopMainUILogic::LoadResource() {
  ShowsNewVehicles(*this);
  ClosesWith("CloseButton", &ShopMainUILogic::OnClickCloseButton);
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("ProbabilityPromptBtn", mOdds);
  need("TabGrid", mShopTabItems);
  mShopTabItems.OnNew([this](ShopTabItem& cell) { cell.OnSelect = {this, &ShopMainUILogic::OnClickTab}; });
  need("StoreButton").click(this, &ShopMainUILogic::OnClickStore);
  need("StorageButton").click(this, &ShopMainUILogic::OnClickStorage);
  need("PlaceGrid", mPlaceItems);
  mPlaceItems.OnNew([this](ShopTabItem& cell) { cell.OnSelect = {this, &ShopMainUILogic::OnClickPlace}; });
}

// "1|2002|4" gives place 1, shop 2002 and subtype 4; a plain number gives only the place. A part
// that is no number counts as 0, and a first number of 0 opens ShopUI. If no open tab fits, mIndex
// stays 0 and ShowUI takes the first tab.
void ShopMainUILogic::Read(const Param& param) {
  std::vector<std::int64_t> numbers;
  if (const auto place = param.Int())
    numbers = {*place};
  else
    ForEachPart(param.Text(), "|",
                [&](std::string_view part) { numbers.push_back(ReadNumber<std::int64_t>(part).value_or(0)); });
  mEShopShowType = numbers.empty() || !numbers[0] ? EShopShowType::ShopUI : EShopShowType(numbers[0]);
  mIndex = 0;
  if (numbers.size() < 2) return;
  const auto shop = std::uint32_t(numbers[1]);
  // Tables can list a shop on several screens.
  if (std::ranges::none_of(OpenShopTabs(mEShopShowType), [shop](const ShopTab& tab) { return tab.shop == shop; }))
    mEShopShowType = PlaceOfShop(shop).value_or(mEShopShowType);
  // Without a third number, the shop's first tab in display order is taken, whatever its subtype.
  for (const ShopTab& tab : OpenShopTabs(mEShopShowType))
    if (tab.shop == shop && (numbers.size() < 3 || tab.row->Subtypes == numbers[2])) {
      mIndex = tab.row->index;
      return;
    }
}

void ShopMainUILogic::ShowUI(const Param& param) {
  // from a screen that covered this one: the player continues there
  const bool returns = IsCovered();
  // On a return the parameter isn't read again, since that would throw away the tab and the place
  // chosen in the meantime.
  if (!returns) {
    SoundReplace::PlayUISound("打开商城");
    Read(param);
    using namespace PROTO_SHOP;  // there may be new free draws
    for (const ESHOP_TYPE draws : {eShop_Lottery1, eShop_Lottery2}) NetSubsystem::Send(TCM_SHOP_REQUEST{.type = draws});
  }
  mTabs = OpenShopTabs(mEShopShowType);
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &ShopMainUILogic::OnReceiveOffers);
  Listen(ShopGoodsEvents::Ins().OnReceiveShopItemUpdate, &ShopMainUILogic::OnReceiveShopItemUpdate);
  Listen(ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate, &ShopMainUILogic::OnReceiveOffers);
  Listen(ShopGoodsEvents::Ins().OnReceiveBuyResult, &ShopMainUILogic::OnReceiveBuyResult);
  Listen(StoreEvents::Ins().changed, &ShopMainUILogic::ReloadDatas);  // the red dot of the store's button
  // HideUI popped the panel, so the tab is selected again even on a return. If it has closed
  // since, the first one takes its place.
  if (mTabs.empty())
    ShowOdds({}, {});
  else
    Select(Current() ? *Current() : mTabs.front());
  // Current points into mTabs, so the difference is the cell's position: 2 for the third tab. On a
  // return the list isn't scrolled.
  if (!returns && Current()) BringIntoSight(mShopTabItems.List(), Current() - mTabs.data());
  // This has to follow Select, which pops everything and would take the preview away again.
  if (returns && mPreviewed) OpenPreviewUI(mPreviewed);
}

void ShopMainUILogic::HideUI() {
  // Decided before PopAllUI, after which the preview would no longer be on top. It is remembered
  // only if another screen covers the shop while the preview is the top panel; in other cases a
  // return shows the draw's panel alone.
  if (!IsCovered() || !mPreview || GetSubTopUI() != mPreview) mPreviewed = 0;
  PopAllUI();
  UpdateActive("BoughtGlow", false);  // the player doesn't see it arrive
  Screen::HideUI();
}

// Draws the frame from mTabs and mIndex and leaves the panel alone. It doesn't fetch mTabs again,
// so whoever expects other tabs must replace the list first.
void ShopMainUILogic::ReloadDatas() {
  UpdateLabel("Title", L(TitleOf(mEShopShowType)));
  if (const ShopTab* tab = Current()) UpdateLabel("ShopTip", TipOf(*tab));
  UpdateActive("TabView", mTabs.size() > 1);
  mShopTabItems.Show(
      mTabs, [this](ShopTabItem& cell, const ShopTab& tab) { cell.Show(tab, tab.row->index == mIndex); }, kKeepPlace);
  // A place without open tabs gets no button, and a single remaining place is no choice, so the
  // grid is hidden then.
  std::vector<std::pair<EShopShowType, std::string_view>> places;
  std::ranges::copy_if(kPlaces, std::back_inserter(places),
                       [](const auto& one) { return !OpenShopTabs(one.first).empty(); });
  // Places outside kPlaces, such as the battle pass shop, show neither the buttons for other
  // places nor the one for the store.
  const bool among = std::ranges::count(places, mEShopShowType, [](const auto& one) { return one.first; }) > 0;
  UpdateActive("PlaceGrid", among && places.size() > 1);
  UpdateActive("StoreButton", among && FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::TradeShop)));
  UpdateActive("StoreRed", IsStoreRed());
  mPlaceItems.Show(places, [this](ShopTabItem& cell, const auto& one) {
    cell.Show(one.first, one.second, one.first == mEShopShowType);
  });
}

// Null if no tab is chosen or the chosen one has closed. The pointer leads into mTabs and is void
// once that is assigned again, so ask anew after each OpenShopTabs.
const ShopTab* ShopMainUILogic::Current() const {
  const auto tab = std::ranges::find_if(mTabs, [this](const ShopTab& one) { return one.row->index == mIndex; });
  return tab == mTabs.end() ? nullptr : &*tab;
}

// The index is looked up in mTabs before anything changes, so a click on a tab that is gone does
// nothing. Neither does one on the chosen tab, whose panel would otherwise be pushed again.
void ShopMainUILogic::OnClickTab(std::int32_t index) {
  const auto tab = std::ranges::find_if(mTabs, [index](const ShopTab& one) { return one.row->index == index; });
  if (tab == mTabs.end() || index == mIndex || !IsCanClose()) return;
  SoundReplace::PlayUISound("切换商店");
  Select(*tab);
}

void ShopMainUILogic::OnClickPlace(std::int32_t place) {
  if (EShopShowType(place) == mEShopShowType || !IsCanClose()) return;
  SoundReplace::PlayUISound("切换商店");
  mEShopShowType = EShopShowType(place);
  if (mEShopShowType == EShopShowType::SupplyShopUI) Services::Ins().MarketEvent("点击补给");
  // Row indexes of the former place mean nothing here, so the new place starts at its first tab.
  mTabs = OpenShopTabs(mEShopShowType);
  if (!mTabs.empty()) Select(mTabs.front());
}

void ShopMainUILogic::OnClickStore() {
  if (!IsCanClose()) return;
  Services::Ins().MarketEvent("点击贸易");
  UICommon::ShowQuickUI({QUI_TradeShop});
}

void ShopMainUILogic::OnClickStorage() {
  if (IsCanClose()) UISubsystem::PushUIPlugin<StorageUILogic>();
}

// Lets a glow fly from the goods to the storage button.
void ShopMainUILogic::OnReceiveBuyResult(const std::vector<PROTO_SHOP::TItemInfo>&) {
  const auto glow = Find<engine::Node>("BoughtGlow"), place = Find<engine::Node>("ShopPlace"),
             storage = Find<engine::Node>("StorageButton");
  if (!glow || !place || !storage) return;
  // The middle point has the height of the button above or below the goods. From (0, 0) to (4, 3)
  // it is (0, 3): the glow sets out along y and arrives along x.
  const engine::Vec3 from = place->Position(), to = storage->Position();
  glow->GetOrAdd<ShopTrailerGlowMove>()->Play(from, {from.x, to.y, from.z}, to,
                                              {*this, [this] { UpdateActive("BoughtGlow", false); }});
}

// Some tabs are only there while the server offers something. Right after a login no shop has goods yet.
void ShopMainUILogic::OnReceiveOffers() {
  mTabs = OpenShopTabs(mEShopShowType);
  // If the chosen tab is still there, only the frame is drawn again and its panel stays as it is.
  // With no tabs at all there is nothing to select.
  if (Current() || mTabs.empty()) return ReloadDatas();
  Select(mTabs.front());
}

// The tabs' red dots may have changed. The top bar shows the currencies of the goods, which are known once the server
// has sent them.
void ShopMainUILogic::OnReceiveShopItemUpdate(std::uint32_t shop) {
  if (mTabs.empty()) return OnReceiveOffers();
  // The tabs carry the currencies worked out from the goods, so the list must be built again
  // before the top bar is filled from it.
  mTabs = OpenShopTabs(mEShopShowType);
  if (const ShopTab* tab = Current(); tab && tab->shop == shop) {
    mPlayerCurrencyUI->ReloadDatas(tab->currencies);
    // Comes before ReloadDatas, so that the dots are drawn from the state that this leaves.
    ShopSurplus::Ins().Look(shop);
  }
  ReloadDatas();
}

// mIndex is set first because ReloadDatas finds the chosen tab by it. The tab may be an element of
// mTabs, so nothing called here may replace that list while it is in use.
void ShopMainUILogic::Select(const ShopTab& tab) {
  mIndex = tab.row->index;
  ShopSurplus::Ins().Look(tab.shop);
  ReloadDatas();
  mPlayerCurrencyUI->ReloadDatas(tab.currencies);
  // Before the panel is pushed: a panel with several draws calls ShowOdds itself, and its choice
  // must not be overwritten.
  ShowOdds(std::string(tab.draw), tab.help);
  PopAllUI();
  // The row with subtype 4 passes 4; one with subtype 0 passes the shop's number, such as 3001.
  // That is how a shared panel learns what to show.
  PushUIBase(PanelOf(tab), tab.row->Subtypes ? tab.row->Subtypes : std::int32_t(tab.shop));
}

// Panels are made at their first use and kept for later visits. Tabs with the same layout get the
// same object, so a panel must take its content from the parameter and not from its creation.
Ref<UIBase> ShopMainUILogic::PanelOf(const ShopTab& tab) {
  Ref<UIBase>& panel = mPanels[tab.panel.layout];
  if (!panel) panel = tab.panel.MakeIn(this, Find<engine::Node>("ShopPlace"));
  return panel;
}

// An id without a row is ignored. The preview is made once, in its own place, and gets the row as
// parameter each time.
void ShopMainUILogic::OpenPreviewUI(int preview) {
  if (!GetMetaData<StdPreview>(preview)) return;
  if (!mPreview) mPreview = ShopTab::Of<ShopUI::ShopPreviewUI>().MakeIn(this, Find<engine::Node>("PreviewPlace"));
  mPreviewed = preview;
  PushUIBase(mPreview, preview);
}

void ShopMainUILogic::ShowOdds(std::string draw, std::string_view help) {
  // An empty id is passed on as empty text and isn't looked up.
  mOdds->Show(std::move(draw), help.empty() ? "" : L(help));
}

void ShopMainUILogic::OnClickCloseButton() {
  if (!IsCanClose()) return;
  SoundReplace::PlayUISound(mEShopShowType == EShopShowType::RankUI ? "关闭（退出）天梯商店" : "关闭商城");
  mIndex = 0;
  UISubsystem::CloseUI(this);
}
