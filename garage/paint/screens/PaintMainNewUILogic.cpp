/*
 * Runs the screen where a player picks a vehicle's paints, sees them on it, buys, applies and
 * removes them. OnClickTabItem fills the strip for one kind of paint and settles the choice, which
 * is remembered per kind; RefreshPaintUIData then derives the buttons, prices, tips and preview
 * from that choice. Applying and buying just send requests, and OnReceivePaintUpdateCallback
 * redraws when paint or currency updates arrive. The free view and the vehicle list have no flags
 * of their own: the visibility of CancleViewButton and PaintsButton tells which is on, so these
 * buttons must be switched before anything that reads them.
 */
#include "garage/paint/screens/PaintMainNewUILogic.h"

#include "base/Clock.h"
#include "base/Enum.h"
#include "base/Format.h"
#include "core/Services.h"
#include "core/util/TimeText.h"
#include "garage/paint/screens/PaintNewGoodsUI.h"
#include "garage/paint/screens/PaintPropertyInfoUI.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"
#include "lobby/vehicles/VehicleSelectionUILogic.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "rules/garage/PaintRules.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/SettingDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/Refreshing.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/TitleUILogic.h"
#include "widgets/offers/Paying.h"

#include <algorithm>

using namespace PROTO_PAINTING;

namespace {

// Relies on the order of EPaintType: MainCannon and all values after it count as weapon kinds. A
// value added at the end gets the style switch and the weapon tips as well.
bool IsForWeapon(EPaintType kind) { return kind >= EPaintType::MainCannon; }
bool BringsModel(const StdPaint& paint) { return paint.ReplaceType == Num(EPaint_Replace_Type::EModel); }
std::string MadeForOthers(const StdPaint& paint) {
  return Format(L("ID_Paint_CannotUse"), PaintUIHelper::GetExtraName(paint));
}

// valid_time is in hours, so 72 becomes three days; zero means that the purchase doesn't expire.
std::string TimeOf(const TBuyMode& mode) {  // "3d" or "Forever"
  return mode.valid_time ? GameUtil::FormatTimerToString(mode.valid_time * Clock::kHour) : L("ID_Paint_Perpetual");
}

}  // namespace

// The tab of one kind of paint. A tab whose weapon isn't unlocked is dimmed but keeps its button,
// so that a click can explain with a toast why it doesn't open.
class PaintMainNewUILogic::PaintNewTabItem : public Cell<PaintUIHelper::PaintTab> {
public:
  explicit PaintNewTabItem(Ref<engine::Node> object) : Cell<PaintUIHelper::PaintTab>(std::move(object), true) {}
  TFunctionCallback<EPaintType> OnSelect;
  void OnClickItem(Ref<engine::Node>) override {
    if (mTData.EquipState) return OnSelect(mTData.PaintType);
    UIHelper::ShowToast({.mDesc = L("ID_Paint_Weapon_not_unlocked")});
  }
  void Show(const PaintUIHelper::PaintTab& tab, bool open) {
    mTData = tab;
    RootObj->name = Format("PaintTab{0}", Num(tab.PaintType));
    UpdateEnabled(RootObj->Get<engine::Button>(), !open);
    UISetters::UpdateSprite(Find<engine::Sprite>("icon"), PaintUIHelper::GetPaintTypeSpriteName(tab.PaintType));
    UpdateAlpha(Find<engine::Widget>("icon"), tab.EquipState ? 1 : 0.35f);
    // A locked tab gets no dot, because the player couldn't open it to look at the new paint.
    UpdateActive("RedPoint", tab.EquipState && PaintDataManager::Ins().PaintIsExistRedPoint(tab.PaintType));
  }
};

// One way to buy the chosen paint: for how long, and its price. Its data is the index in the paint's buyMode_list.
class PaintMainNewUILogic::BuyModeItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  // The place is kept as the cell's data and comes back through OnSelect to OnClickBuyButton,
  // which uses it as an index into buyMode_list. It can differ from the position in the grid.
  void Show(const TBuyMode& mode, std::uint32_t place, bool main) {
    mTData = place;
    const ItemCount price = PaintPrice(mode);
    const bool payable = ItemManager::CanPay(Items{price});
    // At most one offer stands out, and just while the player can pay for it. The inks below
    // follow this value, since text on the main button needs its own colour.
    const bool golden = main && payable;
    UpdateNormalSprite(RootObj->Get<engine::Button>(), golden ? "button.main" : "button.quiet");
    UISetters::UpdateLabel(Find<engine::Label>("DeadlineLabel"), TimeOf(mode),
                           UICommonUtil::Ink(golden ? "onmain" : "text"));
    UpdateSprite("CurrencySprite", UICommonUtil::GetCurrencySpriteName(int(mode.currency_type), false));
    // The struck-out price appears if PaintPrice came out below the listed one, such as 80 against
    // 100. With equal prices it stays hidden.
    UpdateActive("OldPrice", price.count < std::int64_t(mode.price));
    UISetters::UpdateLabel(Find<engine::Label>("OldPrice"), Format("[s]{0}[/s]", mode.price),
                           UICommonUtil::Ink(golden ? "onmain" : "dim"));
    UISetters::UpdateLabel(Find<engine::Label>("PriceLabel"), std::to_string(price.count),
                           UICommonUtil::Ink(!payable ? "bad"
                                             : golden ? "onmain"
                                                      : "text"));
  }
};

void PaintMainNewUILogic::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { Close(); }};
  mTitle = AddSubUI<TitleUILogic>("TweenUp");
  mTitle->OnActUpodateCurrency = [] {
    return PlayerCurrencyUI::Usual({PROTO_ITEMPACK::CurrencyType_Paint, PROTO_ITEMPACK::CurrencyType_BlackGold});
  };
  mVehicleTypes = AddSubUI<NewDVehicleTypeSelectUILogic>("VehicleTypeButton");
  mVehicles = AddSubUI<VehicleSelectionUILogic>("UserVehicleList");
  mVehicles->OnSelect = {this, &PaintMainNewUILogic::OnVehicleSelectChangeVehicle};
  mNewGoods = AddSubUI<PaintNewGoodsUI>("PaintNewGoodsUI");
  need("TabGrid", mTabItems);
  need("PaintGrid", mPaintItems);
  // The lists create their cells themselves, so the click handlers are attached as each new cell
  // is made.
  mTabItems.OnNew([this](PaintNewTabItem& cell) { cell.OnSelect = {this, &PaintMainNewUILogic::OnClickTabItem}; });
  mPaintItems.OnNew([this](PaintItemUI& cell) { cell.OnSelect = {this, &PaintMainNewUILogic::OnClickPaintIteam}; });
  need("PaintInfoPanel", mPropertyInfoUI);
  mPropertyInfoUI->OnSelect = {this, &PaintMainNewUILogic::JumpTo};
  need("BuyModeGrid", mBuyModes);
  mBuyModes.OnNew([this](BuyModeItem& cell) { cell.OnSelect = {this, &PaintMainNewUILogic::OnClickBuyButton}; });
  need("UninstallButton").click(this, &PaintMainNewUILogic::OnClickUninstallButton);
  need("StyleToggle").click(this, &PaintMainNewUILogic::OnSelectOnOffBtn);
  // Turns a method that takes a bool into a click handler with a fixed value, so that a pair of
  // buttons can switch the same mode on and off.
  const auto on = [this](void (PaintMainNewUILogic::*method)(bool), bool value) {
    return OnDelegateCloseUI{*this, [this, method, value](const Ref<engine::Node>&) { (this->*method)(value); }};
  };
  need("ViewButton").click(on(&PaintMainNewUILogic::OnView, true));
  need("CancleViewButton").click(on(&PaintMainNewUILogic::OnView, false));
  need("SwitchVehicleButton").click(on(&PaintMainNewUILogic::ShowVehicles, true));
  need("PaintsButton").click(on(&PaintMainNewUILogic::ShowVehicles, false));
}

// ---- opening and closing

void PaintMainNewUILogic::ShowUI(const Param& param) {
  FunctionUnlockManager::OpenFunction(FunctionType::Paint);
  if (!SettingDatas::Ins().UsedCustomSetting(SettingDatas::Type_Coat_Seen))
    DepotStageEvent::SendCustonSetting({{.Id = SettingDatas::Type_Coat_Seen, .nValue = 1}});
  const bool gone = mVehicle && !mVehicle->IsOwn();  // broken up on a screen that covered this one
  // A vehicle kept from before is used again, so returning from a covering screen continues with
  // it. After leaving with Back it is null, and the selected vehicle is taken.
  if (!mVehicle || gone) mVehicle = SelectedVehicle::Ins().Get();
  DepotVehicleDatas::Ins().CreateDepotVehicle(mVehicle);
  const bool returns = IsCovered();
  // Otherwise the player may have bought gold for the chosen one.
  if (!returns || gone) mCurSelectedPaint.clear();
  Screen::ShowUI(param);
  mTitle->ShowUI("ID_Coating");
  // Both modes live in the visibility of widgets, which outlasts a closing, so each opening resets
  // them.
  OnView(false);
  ShowVehicles(false);
  Listen(PaintEvents::Ins().OnReceivePaintUpdate, &PaintMainNewUILogic::OnReceivePaintUpdateCallback);
  // A changed balance can change which prices are payable, so it leads to the same redraw as a
  // paint update.
  Listen(CurrencyEvents::Ins().OnReceiveCurrencyupdate, &PaintMainNewUILogic::OnReceivePaintUpdateCallback);
  if (!returns) AnnounceNewGoods();
}

// Once per session, and not to players who are just learning to use this screen.
void PaintMainNewUILogic::AnnounceNewGoods() {
  // A reference, so that setting it below changes the manager's value, which outlives this
  // screen's opening.
  bool& shown = PaintDataManager::Ins().NewGoodsShown;
  // Returning here leaves the mark unset, so a later opening can still announce the goods.
  if (shown || NeverPainted() || !PaintNewGoodsUI::IsCanDisplayUI()) return;
  shown = true;
  PushUIBase(mNewGoods);
}

void PaintMainNewUILogic::HideUI() {
  PopAllUI();
  // Must come before WearOwn and before mVehicle is cleared: closing an open vehicle list
  // refreshes the paint data, which reads mVehicle and puts the preview on again.
  ShowVehicles(false);
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  hall.WearOwn();
  if (const auto shown = hall.GetCurDepotVehicle()) shown->ShowPlaceOf(nullptr, EPaintType::Paint);
  // When another screen merely covers this one, the vehicle and the chosen paints are kept for the
  // return.
  if (CurHideUIType == HideUIType::Back) {
    SoundReplace::PlayUISound("关闭（退出）涂装");
    Services::Ins().PointEvent("涂装UI", "");
    if (const auto camera = DepotCameraFollow::Of(hall.GetCurDepotVehicle().get())) camera->EndFlights();
    mVehicle = nullptr;
    hall.ShowOwn();
  }
  Screen::HideUI();
}

void PaintMainNewUILogic::ReloadDatas() {
  if (!mVehicle || !IsInitUI()) return;
  UpdateLabel("VehicleName", L(mVehicle->VehicleData()->name));
  const auto tabs = PaintUIHelper::GetVehiclePaintTabs(*mVehicle);
  // Another vehicle may lack the current tab or have its weapon locked. The screen then falls back
  // to the Paint tab; otherwise the tab stays.
  const bool open =
      std::ranges::any_of(tabs, [this](const auto& tab) { return tab.PaintType == mCurType && tab.EquipState; });
  OnClickTabItem(open ? mCurType : EPaintType::Paint);
}

// Goes back one step per click: first a screen on top, then the free view, then the vehicle list,
// and at last the whole screen.
void PaintMainNewUILogic::Close() {
  if (GetSubTopUI()) return PopUIBase();
  if (UIHelper::IsActive(Find<engine::Node>("CancleViewButton"))) return OnView(false);
  if (UIHelper::IsActive(Find<engine::Node>("PaintsButton"))) return ShowVehicles(false);
  UISubsystem::CloseUI(this);
}

// The paints slide out first, and in again afterwards.
void PaintMainNewUILogic::OnView(bool view) {
  if (view) SoundReplace::PlayUISound("点击观看模式");
  for (const char* object : {"TweenUp", "VehicleName"}) UpdateActive(object, !view);
  // Set before ShowBottom and RefreshPaintUIData, which both read this button to learn the mode.
  UpdateActive("CancleViewButton", view);
  if (view) {
    // ShowBottom is handed over as the callback, so the panel isn't switched off before it has
    // slid out. On the way back it runs first, since the panel must be active to slide in.
    BeginHideAnimation({this, &PaintMainNewUILogic::ShowBottom});
  } else {
    ShowBottom();
    BeginShowAnimation();
  }
  if (mVehicle) RefreshPaintUIData();
}

void PaintMainNewUILogic::ShowBottom() {
  // Reads the mode when it runs, not when the animation began. If the player has left the free
  // view meanwhile, a late callback leaves the panel visible.
  const bool view = UIHelper::IsActive(Find<engine::Node>("CancleViewButton"));
  UpdateActive("Bottom", !view);
  UpdateActive("Logo", view);
}

// ---- vehicles

void PaintMainNewUILogic::ShowVehicles(bool shown) {
  for (const char* object : {"Tabs", "SwitchVehicleButton", "Paints"}) UpdateActive(object, !shown);
  // Also marks that the strip now holds vehicles; RefreshPaintUIData and Close read it.
  UpdateActive("PaintsButton", shown);
  if (shown) {
    UpdateActive("UsePlace", false);
    mVehicles->HighlightUserVehicle(mVehicle);
    mVehicles->ShowUI({});
    mVehicleTypes->ShowUI({});  // makes its place visible, unless there are few vehicles
    UpdateActive("ModeTip", false);
    SlideIn(Find<engine::Node>("Strip"));
  } else if (mVehicles->IsVisible()) {
    // Reached just when the list was open. Opening the screen, JumpTo and others call
    // ShowVehicles(false) as a plain reset, which then causes no slide and no refresh.
    SlideIn(Find<engine::Node>("Strip"));
    mVehicles->HideUI();
    mVehicleTypes->HideUI();
    UpdateActive("VehicleTypePlace", false);
    // UsePlace and ModeTip were hidden for the vehicle list; the refresh decides anew whether they
    // are needed.
    RefreshPaintUIData();
  }
}

void PaintMainNewUILogic::OnVehicleSelectChangeVehicle(VehicleDatas::Vehicle vehicle) {
  ShowVehicles(false);
  if (vehicle == mVehicle) return;
  // Takes the preview off while the old vehicle is still the one in the hall, before
  // CreateDepotVehicle brings the next.
  DepotVehicleDatas::Ins().WearOwn();
  mVehicle = std::move(vehicle);
  // The choices were made for the old vehicle. With none left, OnClickTabItem starts again from
  // what the new one wears.
  mCurSelectedPaint.clear();
  DepotVehicleDatas::Ins().CreateDepotVehicle(mVehicle);
  ReloadDatas();
}

// ---- paints

const StdPaint* PaintMainNewUILogic::Worn(EPaintType kind) const {
  // Ids without a table row are skipped, and the first paint of the kind wins. Callers compare the
  // result with the chosen paint by address, so both must point to the same row. Needs mVehicle.
  for (const std::uint32_t id : mVehicle->PaintIds)
    if (const auto* paint = GetMetaData<StdPaint>(id); paint && paint->type == Num(kind)) return paint;
  return nullptr;
}

// True just in the Paint tab, so the example paint and the finger don't appear for other kinds.
bool PaintMainNewUILogic::NeverPainted() const {
  return mCurType == EPaintType::Paint && !SettingDatas::Ins().UsedCustomSetting(SettingDatas::Type_Coat_Use);
}

// The applied paint. Players who have never painted anything see the first one, as an example.
const StdPaint* PaintMainNewUILogic::FirstChoice(const std::vector<const StdPaint*>& list) const {
  // May be null, which means that nothing is chosen: this happens if no paint of the kind is worn
  // and the player has painted before, or the list is empty.
  const StdPaint* worn = Worn(mCurType);
  return worn || !NeverPainted() || list.empty() ? worn : list.front();
}

void PaintMainNewUILogic::OnClickTabItem(EPaintType kind) {
  if (kind != mCurType) SoundReplace::PlayUISound("切换下方按钮");
  mCurType = kind;
  mTabItems.Show(
      PaintUIHelper::GetVehiclePaintTabs(*mVehicle),
      [this](PaintNewTabItem& cell, const PaintUIHelper::PaintTab& tab) { cell.Show(tab, tab.PaintType == mCurType); });
  auto list = PaintUIHelper::ListPaints(*mVehicle, kind);
  // When a balance changes, paints that the player has bought or applied since stay where they are.
  if (Refreshing::Ins().now && std::ranges::is_permutation(list, mListPaints)) list = mListPaints;
  mListPaints = list;
  // A choice made earlier for this kind survives. JumpTo depends on it: it stores its paint first
  // and then opens the tab.
  if (!Chosen()) mCurSelectedPaint[kind] = FirstChoice(list);
  UpdateLabel("TypeName", PaintUIHelper::GetPaintTypeName(kind));
  UpdateActive("Empty", list.empty());
  // Needs the settled choice, and must be worked out before the list is moved into Show.
  const WrapReload atChosen = InSight(mPaintItems.List(), list, Chosen());
  mPaintItems.Show(
      std::move(list),
      [this](PaintItemUI& cell, const StdPaint* paint) {
        cell.Show(*paint, *mVehicle);
        cell.OnSelected(paint == Chosen());
      },
      atChosen);
  RefreshPaintUIData();
}

void PaintMainNewUILogic::OnClickPaintIteam(const StdPaint* paint) {
  mCurSelectedPaint[mCurType] = paint;
  // Nothing has arrived from the server; the callback is used because it also removes the red dot
  // and redraws the cells, which moves the highlight.
  OnReceivePaintUpdateCallback();
}

void PaintMainNewUILogic::JumpTo(const StdPaint* paint) {
  const auto kind = EPaintType(paint->type);
  const auto tabs = PaintUIHelper::GetVehiclePaintTabs(*mVehicle);
  const auto tab = std::ranges::find(tabs, kind, &PaintUIHelper::PaintTab::PaintType);
  // Without a tab of this kind the vehicle has no use for the paint, so the toast names what it is
  // made for.
  if (tab == tabs.end()) return UIHelper::ShowToast({.mDesc = MadeForOthers(*paint)});
  if (!tab->EquipState) return UIHelper::ShowToast({.mDesc = L("ID_Paint_Weapon_not_unlocked")});
  ShowVehicles(false);
  mCurSelectedPaint[kind] = paint;
  PaintDataManager::Ins().RemovePaintRedPoint(std::uint32_t(paint->id));  // the player sees it now
  OnClickTabItem(kind);
}

// Updates the remaining time of lent paints.
void PaintMainNewUILogic::EverySecond() {
  const std::int64_t minute = GlobalDatas::Datas().CurServerTime() / 60;
  // Called each second, but redraws once the minute changes: server times 118 and 119 both give 1,
  // and 120 gives 2. The exchange stores the new minute and returns the old one.
  if (std::exchange(mMinute, minute) != minute) mPaintItems.Refresh();
}

void PaintMainNewUILogic::OnReceivePaintUpdateCallback() {
  if (!mVehicle) return;
  // mBought is the paint of the last confirmed purchase, or 0. Updates that arrive before the
  // player owns it leave it waiting.
  if (mBought && PaintDataManager::Ins().GetOwnPaint(mBought)) {
    // Cleared at once, so that later updates don't play the effect again or apply the paint a
    // second time.
    const std::uint32_t bought = std::exchange(mBought, 0);
    mPaintItems.Each([bought](PaintItemUI& cell, int) {
      if (std::uint32_t(cell.ItemDatas()->id) == bought) cell.PlayBought();
    });
    // The vehicle wears it already, as a preview: without this it would have its old paint in the hall.
    const StdPaint* paint = Chosen();
    // Applied just if it is still the chosen paint, isn't worn yet and fits. One bought here for
    // another vehicle, or left for a different choice meanwhile, is not put on.
    if (paint && std::uint32_t(paint->id) == bought && paint != Worn(mCurType) &&
        PaintFits(*paint, *mVehicle->VehicleData()))
      Wear(*paint, true);
  }
  // Comes before the refreshes below, because the cells and tabs ask for red dots while they are
  // drawn.
  if (Chosen()) PaintDataManager::Ins().RemovePaintRedPoint(std::uint32_t(Chosen()->id));  // the player sees it now
  mTabItems.Refresh();
  mPaintItems.Refresh();
  RefreshPaintUIData();
}

void PaintMainNewUILogic::RefreshPaintUIData() {
  UpdateActive("OthersRedPoint", PaintDataManager::Ins().HasNewForOthers(*mVehicle));
  const StdPaint* paint = Chosen();
  const bool fits = paint && PaintFits(*paint, *mVehicle->VehicleData());
  const bool own = paint && PaintDataManager::Ins().GetOwnPaint(paint->id);
  const bool worn = paint && paint == Worn(mCurType);
  // One button for both directions: it removes a worn paint and applies an owned one that fits.
  // OnClickUninstallButton makes the same distinction.
  UpdateActive("UninstallButton", worn || (own && fits));
  const bool sold = ShowBuyModes(paint);
  UpdateActive("BuyModeGrid", sold);
  UpdateNormalSprite(Find<engine::Button>("UninstallButton"), worn ? "button.quiet" : "button.main");
  UpdateLabel(Find<engine::Label>("UseLabel"), L(worn ? "ID_Uninstall" : "ID_Use"),
              UICommonUtil::Ink(worn ? "text" : "onmain"));
  UpdateActive("Finger", !worn && own && fits && NeverPainted());
  const std::string cannot = paint && !fits ? MadeForOthers(*paint) : std::string();
  // When the paint is for sale, the buy buttons are shown instead and the same text goes into
  // ModeTip below.
  UpdateActive("CannotUse", !cannot.empty() && !sold);
  UpdateLabel("CannotUseLabel", cannot);
  const bool choosesVehicle = UIHelper::IsActive(Find<engine::Node>("PaintsButton"));
  UpdateActive("UsePlace", paint && !choosesVehicle);  // otherwise the strip of paints has its room

  const bool theme = mCurType == EPaintType::Theme;
  UpdateActive("StyleToggle", theme || IsForWeapon(mCurType));
  UpdateLabel("StyleLabel", SwitchName());
  UpdateActive("StyleOn", theme ? mVehicle->UsePaintTheme : mVehicle->UsePaintStyle);

  // A paint that fits can't be null, so it may be dereferenced here.
  const std::string tip = fits ? TipOf(*paint) : sold ? cannot : "";
  UpdateActive("ModeTip", !tip.empty() && !UIHelper::IsActive(Find<engine::Node>("PaintsButton")));
  UpdateLabel("ModeTip", tip);
  mPropertyInfoUI->ReloadDatas(paint, *mVehicle);
  // Follows ReloadDatas, so that the panel ends up hidden in the free view whatever that call did
  // to it.
  if (UIHelper::IsActive(Find<engine::Node>("CancleViewButton"))) UpdateActive("PaintInfoPanel", false);
  TryChosenOn();
}

// Rented paints can be rented for longer, or bought for good. Those for other vehicles can be bought here as well.
bool PaintMainNewUILogic::ShowBuyModes(const StdPaint* paint) {
  const PaintDataManager& store = PaintDataManager::Ins();
  const TPaintingInfo* known = paint ? store.GetPaint(paint->id) : nullptr;
  std::vector<std::pair<TBuyMode, std::uint32_t>> modes;  // with their indices
  // No offers for a paint owned for good; the empty list also clears the buttons of the previous
  // choice.
  if (known && !store.CheckIsForeveryHave(paint->id))
    for (const TBuyMode& mode : known->buyMode_list) {
      // The distance from the start of the list is the index, which works because mode is a
      // reference and not a copy. If entry 0 has no currency and is skipped, the first button
      // carries 1.
      const auto place = std::uint32_t(&mode - known->buyMode_list.data());
      if (mode.currency_type) modes.emplace_back(mode, place);
    }
  // Emptiness is read before the list is moved away. The main button is meant for a first
  // purchase: for a rented paint all offers are quiet, as applying it is the main action.
  const bool any = !modes.empty(), first = !store.GetOwnPaint(paint ? paint->id : 0);
  mBuyModes.Show(std::move(modes), [first](BuyModeItem& cell, const auto& mode, int index) {
    cell.Show(mode.first, mode.second, first && index == 0);
  });
  return any;
}

std::string PaintMainNewUILogic::SwitchName() const {
  return L(mCurType == EPaintType::Theme ? "ID_Paint_Take_the_original_theme" : "ID_Paint_Take_the_original_style");
}

// Why the chosen paint isn't visible now, or not by itself.
std::string PaintMainNewUILogic::TipOf(const StdPaint& paint) const {
  const bool coat = mCurType == EPaintType::Paint || IsForWeapon(mCurType);
  if (mCurType == EPaintType::Theme)
    return mVehicle->UsePaintTheme ? L("ID_Paint_Changing_Appearance1")
                                   : Format(L("ID_Paint_SwitchedOff"), SwitchName());
  // The order of these checks matters: mines are handled before the test for a theme, which would
  // otherwise not exclude them by itself but by their kind.
  if (mCurType == EPaintType::Mine) return L("ID_Paint_InBattle");  // also under a theme
  // A theme hides coats and weapon paints just when it is both switched on and worn. This is
  // tested before the style switch, as turning that on wouldn't make the paint visible.
  if (coat && mVehicle->UsePaintTheme && Worn(EPaintType::Theme)) return L("ID_Paint_UnderTheme");
  if (IsForWeapon(mCurType) && !mVehicle->UsePaintStyle) return Format(L("ID_Paint_SwitchedOff"), SwitchName());
  // Matches TryChosenOn, which leaves such a paint out of the preview until it is worn.
  return IsForWeapon(mCurType) && BringsModel(paint) && &paint != Worn(mCurType) ? L("ID_Paint_Changing_Appearance")
                                                                                 : "";
}

// Weapons with another model are only shown once the paint is applied.
void PaintMainNewUILogic::TryChosenOn() {
  // A copy, since the preview must not change what the vehicle really wears.
  std::vector<std::uint32_t> paints = mVehicle->PaintIds;
  const StdPaint* paint = Chosen();
  if (paint && PaintFits(*paint, *mVehicle->VehicleData()) && !(IsForWeapon(mCurType) && BringsModel(*paint))) {
    // The chosen paint replaces the worn one of its kind: with 11 and 20 worn, choosing 12 in the
    // tab of 11 tries on 20 and 12. If the choice is the worn paint itself, it is removed and
    // added again, so it doesn't appear twice.
    if (const StdPaint* worn = Worn(mCurType)) std::erase(paints, std::uint32_t(worn->id));
    paints.push_back(std::uint32_t(paint->id));
  }
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  hall.TryOn(PaintDataManager::Ins().Shown(paints));
  // In the free view the player turns the vehicle instead.
  const bool free = UIHelper::IsActive(Find<engine::Node>("CancleViewButton"));
  if (const auto shown = hall.GetCurDepotVehicle())
    shown->ShowPlaceOf(free ? nullptr : Chosen(), free ? EPaintType::Paint : mCurType);
}

// ---- requests

void PaintMainNewUILogic::OnClickUninstallButton() {
  const StdPaint* paint = Chosen();
  if (!paint) return;
  const bool worn = paint == Worn(mCurType);
  SoundReplace::PlayUISound(worn ? "点击卸载" : "点击使用");
  Wear(*paint, !worn);
  // Otherwise TryChosenOn would put the removed paint straight back on as a preview. The redraw
  // follows with the next update.
  if (worn) mCurSelectedPaint[mCurType] = nullptr;  // shows the vehicle without it
}

// Sends the request and leaves PaintIds alone, so Worn gives the old answer until the vehicle's
// data changes.
void PaintMainNewUILogic::Wear(const StdPaint& paint, bool on) {
  TCM_EQUIP_PAINTINGS request{.op = on ? EOP_INSTALL : EOP_UNINSTALL};
  request.painting.Make() = {.vehicle_id = std::uint32_t(mVehicle->Id()), .painting_id = {std::uint32_t(paint.id)}};
  NetSubsystem::Send(std::move(request));
  // Records the first use, which ends the example paint and the finger for this player.
  if (on && NeverPainted()) DepotStageEvent::SendCustonSetting({{.Id = SettingDatas::Type_Coat_Use, .nValue = 1}});
}

void PaintMainNewUILogic::OnClickBuyButton(std::uint32_t mode) {
  const TPaintingInfo* known = Chosen() ? PaintDataManager::Ins().GetPaint(Chosen()->id) : nullptr;
  // The index was stored when the button was drawn, and the list may have changed since.
  if (!known || mode >= known->buyMode_list.size()) return;
  SoundReplace::PlayUISound("点击购买");
  const TBuyMode& way = known->buyMode_list[mode];
  // The id is copied because the send callback runs after the player has confirmed, when the
  // pointer into the manager's data may no longer hold.
  const std::uint32_t id = known->painting_id;
  const ItemCount price = PaintPrice(way);
  if (!CanPayOrShowSources({price})) return;
  const std::string name = L(Chosen()->paint_name);
  AskToPay(mRoot, {.question = Format(L(way.valid_time ? "ID_Paint_BuyForTime" : "ID_Paint_BuyForGood"), name,
                                      price.count, UICommonUtil::NameOfMoney(int(way.currency_type)), TimeOf(way)),
                   .ok = L("ID_Shop_Buy"),
                   .price = {price},
                   .done = Format(L("ID_Act_Got"), name),
                   .send = {*this, [this, id, mode] {
                              // Set before sending, and just on confirmation, so that the update
                              // that brings the paint is recognised as this purchase.
                              mBought = id;
                              NetSubsystem::Send(TCM_BUY_PAINTINGS{.id = id, .mode = mode});
                            }}});
}

void PaintMainNewUILogic::OnSelectOnOffBtn() {
  const auto id = std::uint32_t(mVehicle->Id());
  if (mCurType == EPaintType::Theme) {
    // Changed locally before the request goes out, so the refresh below shows the new state
    // without waiting for an answer.
    mVehicle->UsePaintTheme = !mVehicle->UsePaintTheme;
    NetSubsystem::Send(PROTO_VEHICLE::TCM_PAINTING_THEME{.VehicleStdID = id, .UseTheme = mVehicle->UsePaintTheme});
  } else {
    // Used for every kind except Theme; RefreshPaintUIData shows the toggle for themes and weapons
    // alone.
    mVehicle->UsePaintStyle = !mVehicle->UsePaintStyle;
    NetSubsystem::Send(
        PROTO_VEHICLE::TCM_PAINTING_STYLE{.VehicleStdID = id, .UseEquipPaintStyle = mVehicle->UsePaintStyle});
  }
  RefreshPaintUIData();
}
