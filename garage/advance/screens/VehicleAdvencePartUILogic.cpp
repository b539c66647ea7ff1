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
  need("AttriGrid", mAttrList);
  need("ActivationGrid", mActAttrlist);
  need("NeedItemUpgrade", mCost);
  mAttrList.OnLock([this](int place) { OnLockHandle(place); });
  mCost->OnPay = {this, &VehicleAdvencePartUILogic::OnPaid};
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
  if (const auto shown = param.As<AdvancePartParam>()) {
    mShown = *shown;
    RemouldSelect_B = false;
  }
  mCurAdPartData = {};
  Screen::ShowUI(param);
  Listen(AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip, &VehicleAdvencePartUILogic::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &VehicleAdvencePartUILogic::ReloadDatas);
  Listen(CurrencyEvents::Ins().OnReceiveCurrencyupdate, &VehicleAdvencePartUILogic::ReloadDatas);
}

void VehicleAdvencePartUILogic::ReloadDatas() {
  if (!mShown.slot) return;
  const auto mounted = mShown.Mounted();
  const auto* row = mounted ? GetMetaData<StdEquip>(mounted->AdvencePartStdID) : nullptr;
  const bool own = mShown.IsOwn(), spare = own && !AdvencePartManager::Ins().GetAdPartList(*mShown.slot).empty();
  UpdateActive("NextSlotButton", NextSlot() != mShown.slot);
  UpdateActive("HandleObj", row != nullptr);
  UpdateActive("NoAdPart", !row);
  UpdateActive("EmptyChangeButton", spare);
  for (const char* object : {"Face", "RankRow"}) UpdateActive(object, row != nullptr);
  UpdateLabel("TitleLabel", L(row ? row->name : mShown.slot->Slotname));
  mCurAdPartData = row ? *mounted : AdvanceParts::Part();
  if (!row) return;
  if (!own) HandleType = Work::RankUp;
  const bool rises = HandleType == Work::RankUp;
  UpdateSprite("QuatilySprite", UICommonUtil::GetShopQuality(row->equip_star));
  UpdateTexture("PartIcon", GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(*row)));
  UpdateSprite("RankSprite", UICommonUtil::RankSign(mCurAdPartData.Rank));
  UpdateLabel("StarLabel", Format("{0}★", row->equip_star));
  UpdateLabel("RankLabel", Format(L("ID_AdPartRankOf"), mCurAdPartData.Rank, row->rank_max));
  ShowRisen(GetUIGameObject(Find<engine::Node>("RankLabel"), "RisenLight"), mCurAdPartData.AdvencePartID,
            {int(mCurAdPartData.Rank)});
  mAttrList.Show(mCurAdPartData.AdvencePartID,
                 AttributesOf(mCurAdPartData, rises ? std::nullopt : std::optional(HandleType), own && rises),
                 own ? "AdvencepartAttri" : "");
  mActAttrlist.Show(AdvanceParts::Suits(*row),
                    [this, row, own](ActivationAttributeItem& cell, const AttributeSuit& suit) {
                      cell.Init(suit, AdvanceParts::PlacesAt(*row, row->rank_max),
                                AdvanceParts::IsActive(suit, mCurAdPartData), own ? mCurAdPartData.AdvencePartID : "");
                    });
  UpdateActive("ADPartChangeButton", spare);
  UpdateActive("Tabs", own);
  ShowWays();
  const bool finished = rises && int(mCurAdPartData.Rank) >= row->rank_max;
  ShowFinished(Find<engine::Node>("PartFullLev"), finished);
  UpdateActive("NeedItemUpgrade", own && !finished);
  if (own && !finished)
    mCost->Show(WorkPrice(mCurAdPartData, WorkNow()),
                L(std::ranges::find(kHandles, HandleType, [](const auto& one) { return one.work; })->text));
}

void VehicleAdvencePartUILogic::ShowWays() {
  for (const auto& handle : kHandles) {
    UpdateEnabled(Find<engine::Button>(handle.button), handle.work != HandleType);
    UpdateActive(handle.ways, handle.work == HandleType);
    if (handle.work == HandleType) UIHelper::ShowTabNote(Find<engine::Label>("TabNote"), handle.text);
  }
  const AdvencePartManager& parts = AdvencePartManager::Ins();
  const int rank = mShown.vehicle->CurRank;
  UpdateActive("RankUpRed", mShown.IsOwn() && parts.CanRaise(*mShown.slot, rank));
  UpdateActive("ChangeRed", mShown.IsOwn() && parts.HasBetter(*mShown.slot, rank));
  UpdateActive("ProtectOn", RemouldSelect_B);
  for (const char* button : kGuards) UpdateLabel(button, ColourGuard::Caption());
  UpdateLabel("WishButton", Format(L("ID_AdPartWish"), UICommonUtil::GetChineseColorByInt(mCurRefineSelectType)));
}

// ---- options

void VehicleAdvencePartUILogic::Select(Work handle) {
  SoundReplace::PlayUISound("切换载具类型");
  HandleType = handle;
  ReloadDatas();
}
void VehicleAdvencePartUILogic::OnProtect() {
  RemouldSelect_B = !RemouldSelect_B;
  ReloadDatas();
}
void VehicleAdvencePartUILogic::OnWish() {
  mCurRefineSelectType = mCurRefineSelectType == kRed ? 1 : mCurRefineSelectType + 1;
  ShowWays();
}
void VehicleAdvencePartUILogic::OnGuard() {
  ColourGuard::Next();
  ShowWays();
}

void VehicleAdvencePartUILogic::OnLockHandle(int place) {
  AdPartRefineSelectUILogic::SwitchLock(mCurAdPartData, HandleType, place);
}

// Asks before gold is spent, and before good attributes or the results of ten refinings are lost.
void VehicleAdvencePartUILogic::OnPaid() {
  const bool losesColours = HandleType == Work::Refine || WorkNow() == Work::Remould;
  const bool inDanger = losesColours && std::ranges::any_of(mCurAdPartData.BaseAttribute, [this](const auto& one) {
                          return !AdvanceParts::IsLocked(one, HandleType) && ColourGuard::Guards(int(one.Color));
                        });
  const std::string text = HandleType == Work::Refine ? "ID_AdPart_Tips2" : "ID_AdPart_Tips3";
  const std::string work = L(HandleType == Work::Refine ? "ID_AdPartRefine" : "ID_AdPartRemould");
  const AdvencePartManager& parts = AdvencePartManager::Ins();
  const bool losesResults = parts.mRefined.AdvencePartID == mCurAdPartData.AdvencePartID;
  AskAboutResults(losesResults ? parts.Refined() : "",
                  {*this, [this, inDanger, text, work] {
                     AskForGold(WorkPrice(mCurAdPartData, WorkNow()), work,
                                {*this, [this, inDanger, text] {
                                   ColourGuard::Ask(inDanger, text, {this, &VehicleAdvencePartUILogic::SendToHandle});
                                 }});
                   }});
}

void VehicleAdvencePartUILogic::SendToHandle() {
  const std::string& id = mCurAdPartData.AdvencePartID;
  if (HandleType == Work::RankUp) mCost->Send(TCM_ADVENCEPART_RANKUP{.PartID = id});
  if (HandleType == Work::Remould)
    mCost->Send(TCM_ADVENCEPART_REMOULD{.PartID = id, .IsReservedValue = RemouldSelect_B});
  if (HandleType == Work::Refine)
    mCost->Send(TCM_ADVENCEPART_REFINE{.PartID = id, .Count = 1, .Color = std::uint32_t(mCurRefineSelectType)});
}

// ---- navigation

// The vehicle's next open slot, since this panel covers the buttons of the others.
const StdEquipSlot* VehicleAdvencePartUILogic::NextSlot() const {
  std::vector<const StdEquipSlot*> open = mShown.vehicle->AdPartList();
  std::erase_if(open, [this](const StdEquipSlot* slot) {
    return slot != mShown.slot && mShown.vehicle->CurRank < slot->unlock_rank;
  });
  const auto own = std::ranges::find(open, mShown.slot);
  return own == open.end() || own + 1 == open.end() ? open.front() : *(own + 1);
}

void VehicleAdvencePartUILogic::OnNextSlot() {
  const Ref<UIBase> garage = GetOwner();
  while (garage->GetSubTopUI() && garage->GetSubTopUI() != Ref<UIBase>(this))
    garage->PopUIBase();  // closes the list beside this panel
  mShown.slot = NextSlot();
  mCurAdPartData = {};
  RemouldSelect_B = false;
  ReloadDatas();
}

void VehicleAdvencePartUILogic::OnReplace() {
  const Ref<VehicleAdPartReplaceUILogic> list = GetOwner()->GetSubUI<VehicleAdPartReplaceUILogic>();
  if (list && list->IsVisible())
    GetOwner()->PopUIBase();
  else if (list)
    GetOwner()->PushUIBase(list, mShown);
}
void VehicleAdvencePartUILogic::OnRefineTen() {
  const Ref<AdPartRefineSelectUILogic> ten = GetOwner()->GetSubUI<AdPartRefineSelectUILogic>();
  if (!ten) return;
  ten->Holds(mCost->PayButton());
  GetOwner()->PushUIBase(ten, mShown);
}
void VehicleAdvencePartUILogic::OnViewAttribute() {
  UISubsystem::PushUIPlugin<VehicleAdPartAttributeViewUILogic>(nullptr, mCurAdPartData);
}
void VehicleAdvencePartUILogic::OnHelp() {
  UIHelper::ShowRuleDes({.Title = L("ID_AdPart_The_title"), .Rule = L("ID_AdPart_hellp")});
}
