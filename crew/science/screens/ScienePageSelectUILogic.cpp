/*
 * Lets the player switch, buy and rename the skill pages of one vehicle type. ShowUI stores the
 * type that the other methods work on, and PagesOf merges the table's pages with the player's own
 * into the entries of the drop-down list. Picking an entry changes no state here: it sends a
 * request or asks for payment first, and the science events then lead to ReloadDatas, which shows
 * the page in use.
 */
#include "crew/science/screens/ScienePageSelectUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Vehicles.h"
#include "state/crew/science/SkillDatas.h"
#include "state/crew/science/SkillPageManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/DialogInputUILogic.h"
#include "widgets/offers/Paying.h"

#include <algorithm>
#include <utility>

using namespace PROTO_SCIENCE;

void ScienePageSelectUILogic::LoadResource() {
  need("CurSelectLabel").click(this, &ScienePageSelectUILogic::OnClickSort);
  need("RenameSprite").click(this, &ScienePageSelectUILogic::OnRename);
  uiDropDown_ = AddSubUI<WidgetDropDown>("ScieneDropDown");
  uiDropDown_->RegeditDropDownSelectHandler({this, &ScienePageSelectUILogic::OnDropDownSelect});
}

void ScienePageSelectUILogic::ShowUI(const Param& vehicleType) {
  // Stored first, because HasChoice and ReloadDatas read it.
  curEvehicleType_ = DataAs<int>(vehicleType);
  Screen::ShowUI(vehicleType);
  // A type of 0 or less hides the selector. With CanBuy a single page is enough to show it;
  // otherwise HasChoice must find a second one. The skill function has to be unlocked in both
  // cases.
  ActiveRoot(curEvehicleType_ > 0 && (CanBuy || HasChoice()) &&
             FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::Skill)));
  Listen(ScienceEvents::Ins().OnReceiveSkillPageUpdate, &ScienePageSelectUILogic::ReloadDatas);
  Listen(ScienceEvents::Ins().OnReceiveSkillDataCallback, &ScienePageSelectUILogic::ReloadDatas);
}

std::vector<DropDownData> ScienePageSelectUILogic::PagesOf(int vehicleType) {
  const SkillPageManager& pages = SkillPageManager::Ins();
  std::vector<std::uint32_t> all;
  for (const StdSciencePage& row : GetMetaDataMap<StdSciencePage>())
    if (row.type == vehicleType) all.push_back(std::uint32_t(row.id));
  // Pages with a row come in the order of their ids, however the table is ordered. Own pages
  // without a row follow behind them in the manager's order.
  std::ranges::sort(all);
  // Without the check for a row, an own page that the loop above took from the table would be
  // listed twice.
  for (const TPAGE& own : pages.PagesOf(vehicleType))  // those that aren't for sale have no row
    if (!GetMetaData<StdSciencePage>(own.page_idx)) all.push_back(own.page_idx);
  std::vector<DropDownData> entries;
  for (const std::uint32_t page : all) {
    const TPAGE* own = pages.GetTpageInfoByPageIndex(page);
    std::string text = pages.PageName(page);
    // An expire of 0 adds no time to the name. With an expire of 1000 and a server time of 940,
    // the remaining 60 are appended as a time; from 1000 on, left is below 1 and the text for a
    // page that is over takes its place.
    if (own && own->expire != 0) {
      const std::int64_t left = std::int64_t(own->expire) - GlobalDatas::Datas().CurServerTime();
      text += " " + (left < 1 ? L("ID_SciencePageOver") : GameUtil::FormatTimerToStringEx(left));
    }
    entries.push_back({.DDText = std::move(text), .Index = int(page), .IsUnlock = pages.IsUnlockSciencePage(page)});
  }
  return entries;
}

bool ScienePageSelectUILogic::HasChoice() const {
  const auto pages = PagesOf(curEvehicleType_);
  // PagesOf also returns pages that are still locked, so just the unlocked ones count: three
  // entries of which one is unlocked are no choice.
  return std::ranges::count(pages, true, &DropDownData::IsUnlock) > 1;
}

void ScienePageSelectUILogic::HideUI() {
  uiDropDown_->HideUI();
  Screen::HideUI();
}

void ScienePageSelectUILogic::ReloadDatas() {
  const SkillPageManager& pages = SkillPageManager::Ins();
  const std::uint32_t used = pages.GetCurSelectScienePageIndexByVehicleType(curEvehicleType_);
  UpdateLabel("PageName", pages.PageName(used));
  uiDropDown_->SetData(PagesOf(curEvehicleType_));
  uiDropDown_->ShowSelectItem(int(used));
  UpdateActive("RenameSprite", CanBuy);
}

void ScienePageSelectUILogic::OnClickSort() {
  // The same label opens and closes the list, and closing reloads nothing.
  if (uiDropDown_->IsVisible()) return uiDropDown_->HideUI();
  ReloadDatas();  // pages run out, and a tap on a locked one has moved the mark
  uiDropDown_->ShowUI({});
}

// The page is the Index that PagesOf gave the entry. An unlocked page is requested at once, a
// locked one with a row leads to the question about its price if CanBuy is set, and the rest end
// in a toast.
void ScienePageSelectUILogic::OnDropDownSelect(const std::string&, int page) {
  const auto id = std::uint32_t(page), type = std::uint32_t(curEvehicleType_);
  if (SkillPageManager::Ins().IsUnlockSciencePage(id))
    return void(NetSubsystem::Send(TCM_SCIENCE_PAGE_SET{.vehicle_type = type, .page_idx = id}));
  const auto* row = GetMetaData<StdSciencePage>(page);
  if (!CanBuy || !row) return UIHelper::ShowToast({L("ID_SciencePageUnlock")});
  // The id and the type are copied into the callback, since it runs after the question is
  // answered, when the members may have changed.
  AskToBuyPage(std::uint32_t(row->currencyType), row->price,
               [id, type] { NetSubsystem::Send(TCM_SCIENCE_PAGE_UNLOCK{.vehicle_type = type, .page_idx = id}); });
}

void AskToBuyPage(std::uint32_t currency, std::int64_t price, VoidFunctionCallback send) {
  const Ref<engine::Node> everywhere;  // only the closed list shows the new page, so a toast tells it here, too
  // The text and the payment take their price and currency from the same arguments, so the
  // question can't name another amount than the one to be paid.
  AskToPay(everywhere, {.question = Format(L("ID_ScienceUnlockTps"), price, UICommonUtil::NameOfMoney(int(currency))),
                        .ok = L("ID_SciencePageBuy"),
                        .price = {{MoneyItem(currency), price}},
                        .done = L("ID_PurchaseSucceeds"),
                        .send = std::move(send)});
}

// The question names the page and its kind of vehicles: a name that was refused can be corrected, and for another page
// the input is empty. While the player types, the page in use may change.
void ScienePageSelectUILogic::OnRename() {
  const SkillPageManager& pages = SkillPageManager::Ins();
  const std::uint32_t page = pages.GetCurSelectScienePageIndexByVehicleType(curEvehicleType_);
  // Captures the page by value, so the name goes to the page that the question named. An empty
  // input sends nothing.
  const auto send = [page](const std::string& name) {
    if (!name.empty()) NetSubsystem::Send(TCM_SCIENCE_PAGE_RENAME{.page_idx = page, .name = name});
  };
  const std::string which =
      Format("{0} · {1}", UICommonUtil::GetVehicleTypeName(curEvehicleType_), pages.PageName(page));
  UISubsystem::PushUIPlugin<DialogInputUILogic>(
      nullptr, DiaLogInputData{.mDesStr = Format(L("ID_SciencePageNameIt"), which), .mOnOKCallBack = {*this, send}});
}
