/*
 * Runs the panel of one advance part: raising its rank, remoulding it or refining it, with locks,
 * price and warnings. Select sets handleType_, and ReloadDatas redraws everything that depends on
 * it and copies the mounted part into curAdPartData_, which the handlers use. Paying goes through
 * OnPaid, which asks its questions and then calls SendToHandle. The server's answer comes back as
 * an event that runs ReloadDatas again. The list of spare parts and the ten refinings are sibling
 * screens that receive the same shown_.
 */
#include "garage/advance/screens/VehicleAdvencePartUILogic.h"

#include "base/Format.h"
#include "garage/advance/screens/AdPartRefineSelectUILogic.h"
#include "garage/advance/screens/VehicleAdPartReplaceUILogic.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/rows_equip.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/tabs/TabNote.h"
#include "widgets/UIHelper.h"
#include "widgets/attributes/ColourGuard.h"
#include "widgets/growth/Risen.h"

#include <algorithm>

class VehicleAdPartAttributeViewUILogic;

using namespace PROTO_VEHICLE;

namespace {

using AdvanceParts::Work;

// One row for each tab: its button, the object with its options and its caption. ProtectedRemould
// has no row, as it is Remould with an option switched on.
constexpr struct {
  Work work;
  const char *button, *ways, *text;
} kHandles[] = {{Work::RankUp, "ADPartRankUpBtn", "RankUpWays", "ID_RankUp"},
                {Work::Remould, "ADPartRemouldBtn", "RemouldWays", "ID_AdPartRemould"},
                {Work::Refine, "ADPartRefineBtn", "RefineWays", "ID_AdPartRefine"}};

// Both rolls of attributes have a button for the protected colour.
constexpr const char* kGuards[] = {"QualitySeting", "RefineGuard"};

}  // namespace

void VehicleAdvencePartUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("AttriGrid", attributes_);
  need("ActivationGrid", activationAttributes_);
  need("NeedItemUpgrade", cost_);
  attributes_.OnLock([this](int place) { OnLockHandle(place); });
  cost_->OnPay = {this, &VehicleAdvencePartUILogic::OnPaid};
  for (const auto& handle : kHandles)
    need(handle.button).click({*this, [this, work = handle.work](const Ref<engine::Node>&) { Select(work); }});
  need("ADPartChangeButton").click(this, &VehicleAdvencePartUILogic::OnReplace);
  need("EmptyChangeButton").click(this, &VehicleAdvencePartUILogic::OnReplace);
  need("ViewBtnSprite").click(this, &VehicleAdvencePartUILogic::OnViewAttribute);
  need("ProtectButton").click(this, &VehicleAdvencePartUILogic::OnProtect);
  for (const char* button : kGuards) need(button).click(this, &VehicleAdvencePartUILogic::OnGuard);
  need("WishButton").click(this, &VehicleAdvencePartUILogic::OnWish);
  need("ChangeCountButton").click(this, &VehicleAdvencePartUILogic::OnRefineTen);
  need("AdPartHelpBtn").click(this, &VehicleAdvencePartUILogic::OnHelp);
  need("NextSlotButton").click(this, &VehicleAdvencePartUILogic::OnNextSlot);
}

void VehicleAdvencePartUILogic::ShowUI(const Param& param) {
  // Only a new parameter resets the protection; shown again without one, the panel keeps its slot
  // and this choice.
  if (const auto shown = param.As<AdvancePartParam>()) {
    shown_ = *shown;
    remouldSelect_ = false;
  }
  curAdPartData_ = {};
  Screen::ShowUI(param);
  Listen(AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip, &VehicleAdvencePartUILogic::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &VehicleAdvencePartUILogic::ReloadDatas);
  Listen(CurrencyEvents::Ins().OnReceiveCurrencyupdate, &VehicleAdvencePartUILogic::ReloadDatas);
}

void VehicleAdvencePartUILogic::ReloadDatas() {
  if (!shown_.slot) return;
  const auto mounted = shown_.Mounted();
  const auto* row = mounted ? GetMetaData<StdEquip>(mounted->AdvencePartStdID) : nullptr;
  const bool own = shown_.IsOwn(), spare = own && !AdvencePartManager::Ins().GetAdPartList(*shown_.slot).empty();
  // NextSlot returns the shown slot itself when no other is open, and the button is then hidden.
  UpdateActive("NextSlotButton", NextSlot() != shown_.slot);
  UpdateActive("HandleObj", row != nullptr);
  UpdateActive("NoAdPart", !row);
  UpdateActive("EmptyChangeButton", spare);
  for (const char* object : {"Face", "RankRow"}) UpdateActive(object, row != nullptr);
  UpdateLabel("TitleLabel", L(row ? row->name : shown_.slot->Slotname));
  // Set before the early return, so that an empty slot leaves a part with an empty ID and not the
  // previous one.
  curAdPartData_ = row ? *mounted : AdvanceParts::Part();
  if (!row) return;
  // Somebody else's part has no tabs, so a work chosen earlier on an own part must not decide what
  // is displayed.
  if (!own) handleType_ = Work::RankUp;
  const bool rises = handleType_ == Work::RankUp;
  UpdateSprite("QuatilySprite", UICommonUtil::GetShopQuality(row->equip_star));
  UpdateTexture("PartIcon", GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(*row)));
  UpdateSprite("RankSprite", UICommonUtil::RankSign(curAdPartData_.Rank));
  UpdateLabel("StarLabel", UICommonUtil::GetEquipStars(*row));
  UpdateLabel("RankLabel", Format(L("ID_AdPartRankOf"), curAdPartData_.Rank, row->rank_max));
  ShowRisen(GetUIGameObject(Find<engine::Node>("RankLabel"), "RisenLight"), curAdPartData_.AdvencePartID,
            {int(curAdPartData_.Rank)});
  attributes_.Show(curAdPartData_.AdvencePartID,
                   AttributesOf(curAdPartData_, rises ? std::nullopt : std::optional(handleType_), own && rises),
                   own ? "AdvencepartAttri" : "");
  activationAttributes_.Show(
      AdvanceParts::Suits(*row), [this, row, own](ActivationAttributeItem& cell, const AttributeSuit& suit) {
        cell.Init(suit, AdvanceParts::PlacesAt(*row, row->rank_max), AdvanceParts::IsActive(suit, curAdPartData_),
                  own ? curAdPartData_.AdvencePartID : "");
      });
  UpdateActive("ADPartChangeButton", spare);
  UpdateActive("Tabs", own);
  ShowWays();
  // Only raising the rank comes to an end: at rank 5 of 5 the price disappears, but it returns
  // when remoulding or refining is selected.
  const bool finished = rises && int(curAdPartData_.Rank) >= row->rank_max;
  ShowFinished(Find<engine::Node>("PartFullLev"), finished);
  UpdateActive("NeedItemUpgrade", own && !finished);
  // The price follows WorkNow, since a protected remould is priced as a work of its own. The
  // caption is searched by handleType_, because kHandles has no row for ProtectedRemould and the
  // search would end without a match.
  if (own && !finished)
    cost_->Show(WorkPrice(curAdPartData_, WorkNow()),
                L(std::ranges::find(kHandles, handleType_, [](const auto& one) { return one.work; })->text));
}

void VehicleAdvencePartUILogic::ShowWays() {
  for (const auto& handle : kHandles) {
    // The button of the selected work is disabled, which marks it as the current tab.
    UpdateEnabled(Find<engine::Button>(handle.button), handle.work != handleType_);
    UpdateActive(handle.ways, handle.work == handleType_);
    if (handle.work == handleType_) UIHelper::ShowTabNote(Find<engine::Label>("TabNote"), handle.text);
  }
  const AdvencePartManager& parts = AdvencePartManager::Ins();
  const int rank = shown_.vehicle->CurRank;
  UpdateActive("RankUpRed", shown_.IsOwn() && parts.CanRaise(*shown_.slot, rank));
  UpdateActive("ChangeRed", shown_.IsOwn() && parts.HasBetter(*shown_.slot, rank));
  UpdateActive("ProtectOn", remouldSelect_);
  for (const char* button : kGuards) UpdateLabel(button, ColourGuard::Caption());
  UpdateLabel("WishButton", Format(L("ID_AdPartWish"), UICommonUtil::GetChineseColorByInt(curRefineSelectType_)));
}

// ---- options

void VehicleAdvencePartUILogic::Select(Work handle) {
  SoundReplace::PlayUISound("切换载具类型");
  handleType_ = handle;
  ReloadDatas();
}
void VehicleAdvencePartUILogic::OnProtect() {
  remouldSelect_ = !remouldSelect_;
  // The protection changes the work that WorkNow returns and with it the price, so redrawing the
  // options alone wouldn't do.
  ReloadDatas();
}
void VehicleAdvencePartUILogic::OnWish() {
  // Steps through the colours by number and starts again at 1 after kRed. Only the caption depends
  // on it, so ShowWays is enough.
  curRefineSelectType_ = curRefineSelectType_ == kRed ? 1 : curRefineSelectType_ + 1;
  ShowWays();
}
void VehicleAdvencePartUILogic::OnGuard() {
  ColourGuard::Next();
  ShowWays();
}

void VehicleAdvencePartUILogic::OnLockHandle(int place) {
  AdPartRefineSelectUILogic::SwitchLock(curAdPartData_, handleType_, place);
}

// Asks before gold is spent, and before good attributes or the results of ten refinings are lost.
void VehicleAdvencePartUILogic::OnPaid() {
  // Raising the rank rolls nothing, and a protected remould keeps the colours; neither can lose a
  // good colour.
  const bool losesColours = handleType_ == Work::Refine || WorkNow() == Work::Remould;
  // Locked attributes don't count: if the only guarded colour is under a lock of the selected
  // work, nothing is in danger.
  const bool inDanger = losesColours && std::ranges::any_of(curAdPartData_.BaseAttribute, [this](const auto& one) {
                          return !AdvanceParts::IsLocked(one, handleType_) && ColourGuard::Guards(int(one.Color));
                        });
  const std::string text = handleType_ == Work::Refine ? "ID_AdPart_Tips2" : "ID_AdPart_Tips3";
  const std::string work = L(handleType_ == Work::Refine ? "ID_AdPartRefine" : "ID_AdPartRemould");
  const AdvencePartManager& parts = AdvencePartManager::Ins();
  // Ten refinings still waiting for a choice matter here only if they belong to the displayed
  // part.
  const bool losesResults = parts.mRefined.AdvencePartID == curAdPartData_.AdvencePartID;
  // The questions are nested: first the waiting results, then the gold, then the colours. Each one
  // passes the next as its callback, and the request is sent only from the last. The danger and
  // the texts are fixed at the click, while the price is worked out after the first question.
  AskAboutResults(losesResults ? parts.Refined() : "",
                  {*this, [this, inDanger, text, work] {
                     AskForGold(WorkPrice(curAdPartData_, WorkNow()), work,
                                {*this, [this, inDanger, text] {
                                   ColourGuard::Ask(inDanger, text, {this, &VehicleAdvencePartUILogic::SendToHandle});
                                 }});
                   }});
}

// Exactly one of the three requests goes out, as handleType_ never holds ProtectedRemould; the
// protection travels as IsReservedValue instead. Refining here is a single roll with a desired
// colour, unlike the ten rolls of the other screen.
void VehicleAdvencePartUILogic::SendToHandle() {
  const std::string& id = curAdPartData_.AdvencePartID;
  if (handleType_ == Work::RankUp) cost_->Send(TCM_ADVENCEPART_RANKUP{.PartID = id});
  if (handleType_ == Work::Remould)
    cost_->Send(TCM_ADVENCEPART_REMOULD{.PartID = id, .IsReservedValue = remouldSelect_});
  if (handleType_ == Work::Refine)
    cost_->Send(TCM_ADVENCEPART_REFINE{.PartID = id, .Count = 1, .Color = std::uint32_t(curRefineSelectType_)});
}

// ---- navigation

// The vehicle's next open slot, since this panel covers the buttons of the others.
const StdEquipSlot* VehicleAdvencePartUILogic::NextSlot() const {
  std::vector<const StdEquipSlot*> open = shown_.vehicle->AdPartList();
  // Keeps the shown slot even if it is locked, so that the search below can find it.
  std::erase_if(open, [this](const StdEquipSlot* slot) {
    return slot != shown_.slot && shown_.vehicle->CurRank < slot->unlock_rank;
  });
  const auto own = std::ranges::find(open, shown_.slot);
  // Wraps around at the end: with A and B open and C locked, A leads to B and B back to A.
  return own == open.end() || own + 1 == open.end() ? open.front() : *(own + 1);
}

void VehicleAdvencePartUILogic::OnNextSlot() {
  const Ref<UIBase> garage = GetOwner();
  // Screens above this one were opened for the old slot, so they are closed before the slot
  // changes. The first test ends the loop if no screen is left.
  while (garage->GetSubTopUI() && garage->GetSubTopUI() != Ref<UIBase>(this))
    garage->PopUIBase();  // closes the list beside this panel
  shown_.slot = NextSlot();
  curAdPartData_ = {};
  remouldSelect_ = false;
  ReloadDatas();
}

void VehicleAdvencePartUILogic::OnReplace() {
  // The same button toggles the list: a visible one is popped, a hidden one is pushed with the
  // current slot.
  const Ref<VehicleAdPartReplaceUILogic> list = GetOwner()->GetSubUI<VehicleAdPartReplaceUILogic>();
  if (list && list->IsVisible())
    GetOwner()->PopUIBase();
  else if (list)
    GetOwner()->PushUIBase(list, shown_);
}
void VehicleAdvencePartUILogic::OnRefineTen() {
  const Ref<AdPartRefineSelectUILogic> ten = GetOwner()->GetSubUI<AdPartRefineSelectUILogic>();
  if (!ten) return;
  ten->Holds(cost_->PayButton());
  GetOwner()->PushUIBase(ten, shown_);
}
void VehicleAdvencePartUILogic::OnViewAttribute() {
  UISubsystem::PushUIPlugin<VehicleAdPartAttributeViewUILogic>(nullptr, curAdPartData_);
}
void VehicleAdvencePartUILogic::OnHelp() {
  UIHelper::ShowRuleDes({.Title = L("ID_AdPart_The_title"), .Rule = L("ID_AdPart_hellp")});
}
