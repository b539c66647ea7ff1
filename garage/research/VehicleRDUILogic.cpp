/*
 * Drives the research screen: tabs choose a class, filters narrow it, and the grid and the side
 * panel show the result. The state is the class, the filter and the selected entry; handlers
 * change one of them and call ReloadDatas, which redraws the screen from that state, and server
 * events call it too. A pick in the grid and one in the family view both end in OnSelect. The
 * handbook is a sub-screen that takes the place of the columns, so Close first leaves it. The
 * buttons for the selected vehicle open further screens.
 */
#include "garage/research/VehicleRDUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "garage/factory/OpenFactory.h"
#include "garage/vehicles/screens/VehicleToGet.h"
#include "lobby/main/MainEntrances.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "rules/garage/VehicleWays.h"
#include "state/economy/giftbags/WelfarePops.h"
#include "state/garage/blueprints/BluePrintDataManager.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "state/garage/vehicles/VehicleWaits.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/tips/TipData.h"

#include <algorithm>

class BluePrintUILogic;
class DriveVehicleInfoUILogic;
class VehicleInfoUILogic;
class VehiclePropertyCompareUILogic;
class VehicleUpgradeUILogic;

namespace {

constexpr struct {
  const char* button;
  RDVehicleSelectType which;
} kFilters[] = {{"RadioButtonAll", RDVehicleSelectType::ID_ALL},
                {"RadioButtonHave", RDVehicleSelectType::ID_YetHave},
                {"RadioButtonNoHave", RDVehicleSelectType::ID_NoYetHave}};

bool MayBuy() { return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::BuyVehicleByGold)); }

// Neither the player's nor one that they can research yet, as long as their rank is lower than this one.
bool IsBeyond(const AVehicle& vehicle, int rank) {
  const auto own = std::int64_t(GlobalDatas::Datas().Militaryrank());
  const StdVehicle& row = *vehicle.VehicleData();
  // With a limit of 10 and a player at rank 5, a vehicle researched from rank 7 is beyond (5 < 7),
  // one researched from rank 4 is not, and one that comes another way is beyond until rank 10.
  // From rank 10 on nothing is.
  return own < rank && !vehicle.IsOwn() && (WayOf(row) != VehicleWay::Researched || own < row.unlock_level);
}

EVehicleType TypeOf(DepotVehicleSelectType kind) {
  // The kind must have a row in kVehicleClasses, since the result is dereferenced at once. ShowUI
  // keeps to that by testing a number from outside before it takes it.
  return std::ranges::find(kVehicleClasses, kind, [](const auto& one) { return one.kind; })->type;
}

}  // namespace

void VehicleRDUILogic::LoadResource() {
  ClosesWith("CloseButton", &VehicleRDUILogic::Close);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("TableGrid", mTableGrid);
  need("RightObj", mVehicleRDShow);
  mVehicleRDShow->OnSelect = {*this, [this](const VehicleDatas::Vehicle& vehicle) { OnSelect(vehicle); }};
  mTableGrid.OnNew([this](RDVehicleTypeProfile& section) { section.OnSelect = {this, &VehicleRDUILogic::OnSelect}; });
  for (const auto& one : kVehicleClasses)
    need(one.button).click({*this, [this, kind = one.kind](const Ref<engine::Node>&) { OnSelectType(kind); }});
  for (const auto& one : kFilters)
    need(one.button).click({*this, [this, which = one.which](const Ref<engine::Node>&) {
                              FilterRDVehicleData(which);
                            }});
  need("GetButton").click(this, &VehicleRDUILogic::OnGetSource);
  need("TrydriverButton").click(this, &VehicleRDUILogic::OnTryDriver);
  need("ViewButton").click(this, &VehicleRDUILogic::OnViewVehicle);
  mHandBook = AddSubUI<HandBookUILogic>("HandBook");
  need("HandBookButton").click(this, &VehicleRDUILogic::OnHandBook);
  need("BluePrintButton").click(this, &VehicleRDUILogic::OnBluePrints);
  need("CompareButton").click(this, &VehicleRDUILogic::OnCompare);
  NameSign(Find<engine::Node>("CompareButton"), "garage.CompareButton", L("ID_Contrast"));
  need("VehicleInfoButton").click(this, &VehicleRDUILogic::OnClickVehicleInfo);
}

// ---- opening and closing

void VehicleRDUILogic::ShowUI(const Param& param) {
  const bool returns = IsCovered();  // from a screen that was opened over this one
  // The parameter counts just for a fresh opening with a known class. On a return it is passed
  // over, so a class that the player has picked since then stays.
  if (const auto kind = param.Int();
      kind && !returns && std::ranges::count(kVehicleClasses, *kind, [](const auto& one) { return int(one.kind); }))
    mVehicleStype = DepotVehicleSelectType(*kind);
  SoundReplace::PlayUISound("打开研发");
  Screen::ShowUI(param);
  UpdateActive("Columns", !GetSubTopUI());  // a task may have led here again from a vehicle of the handbook
  mPlayerCurrency->ShowUsual();
  RDVehicleTypeProfile::GetGoldVehicleDiscount();
  VehicleEvents& events = VehicleEvents::Ins();
  // These three events carry a vehicle id, so they go to OnVehicle, which drops it. The ones below
  // carry nothing and can call ReloadDatas directly.
  for (auto* event : {&events.OnReceiveAddVhicle, &events.OnReceiveDelVhicle, &events.OnReceiveUpdateVehicle})
    Listen(*event, &VehicleRDUILogic::OnVehicle);
  // The answers to what the player has done on a vehicle's page may come after they have left it.
  std::vector<VoidFunctionCallback*> changes = ImprovementEvents();
  changes.insert(changes.end(),
                 {&events.OnReceiveVehicleDiscount, &VehicleRDPromotionDataManager::Ins().tasks.changed,
                  &VehicleStudyEvents::Ins().OnTasksChanged, &BluePrintEvents::Ins().OnBluePrintsChanged});
  for (VoidFunctionCallback* event : changes) Listen(*event, &VehicleRDUILogic::ReloadDatas);
}

void VehicleRDUILogic::HideUI() {
  mVehicleRDShow->Clear();
  // When another screen merely covers this one, the handbook stays pushed, and ShowUI finds it
  // with GetSubTopUI on the way back.
  if (CurHideUIType == HideUIType::Back) {
    PopAllUI();
    SoundReplace::PlayUISound("关闭（退出）研发");
  }
  Screen::HideUI();
}

void VehicleRDUILogic::ReloadDatas() {
  if (!IsInitUI()) return;
  if (mHandBook->IsVisible()) mHandBook->ReloadDatas();
  const EVehicleType type = TypeOf(mVehicleStype);
  for (const auto& one : kVehicleClasses) {
    UpdateEnabled(Find<engine::Button>(one.button), one.kind != mVehicleStype);
    const auto tab = Find<engine::Node>(one.button);
    UpdateActive(GetUIGameObject(tab, "RDRedSprite"), ResearchTree::HasNews(one.type));
    ShowImprovement(one.button, ResearchTree::ImprovementIn(one.type));
  }
  for (const auto& one : kFilters) UpdateEnabled(Find<engine::Button>(one.button), one.which != mCurRDsType);
  const ResearchTree::VehicleStatistics count = ResearchTree::StatisticsVehicleNum(type);
  UpdateLabel("StatisticsLabel",
              Format(L("ID_NameAndValue"), L("ID_Have"), Format("{0}/{1}", count.OwnerNumber, count.TotalNumber)));

  UpdateActive("HandBookButton", FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::HandBook)));
  const bool prints = FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::BluePrint));
  UpdateActive("BluePrintButton", prints);
  UpdateActive("BluePrintRed", prints && BluePrintDataManager::Ins().ShowBluePrintRed());

  std::vector<RDVehicleTypeProfile::Vehicles> sections = RDVehicleTypeProfile::Sections(type, mCurRDsType);
  UpdateActive("EmptyLabel", sections.empty());
  // One vehicle of this class is always selected: the next one that can be researched, or else the first.
  if (!sections.empty() && (!mCurSelect || mCurSelect->vehicle->VehicleType() != type)) {
    const auto next =
        std::ranges::find_if(sections.front(), [](const auto& one) { return one.vehicle->IsResearchOpen(); });
    mCurSelect = next == sections.front().end() ? sections.front().front() : *next;
  }
  // The object is looked up anew by its id and put back into the entry before the grid and the
  // panel get it, so they show the current one. It is null if there is no selection.
  const VehicleDatas::Vehicle chosen =
      mCurSelect ? VehicleDatas::Ins().Of(std::uint32_t(mCurSelect->vehicle->Id())) : nullptr;
  if (mCurSelect) mCurSelect->vehicle = chosen;  // a new login creates new objects
  mTableGrid.Show(
      std::move(sections),
      [chosen](RDVehicleTypeProfile& cell, const RDVehicleTypeProfile::Vehicles& vehicles) {
        cell.Init(vehicles, chosen);
      },
      kKeepPlace);

  UpdateActive("RightObj", bool(chosen));
  if (!chosen) return;
  mVehicleRDShow->Init(*mCurSelect);
  const bool waits = VehicleWaits(*chosen);
  UpdateActive("ViewRed", waits);
  // A waiting vehicle already shows the red sign, so the arrow gives way and the button has one of
  // the two at most.
  ShowImprovement("ViewButton", waits ? Improvement::None : ImprovementOf(*chosen));
  const VehicleRDType way = mCurSelect->way;
  UpdateActive("GetButton",
               !chosen->IsOwn() && way != VehicleRDType::Recion_Vehicle && way != VehicleRDType::Remould_Vehicle);
  // A button that isn't due looks quiet but can still be pressed: if the rank is too low, for
  // example, OnGetSource answers with the one that is required.
  const bool due = way == VehicleRDType::Rank_Vehicle ? chosen->IsResearchOpen() : ResearchTree::IsSourceOpen(*chosen);
  UpdateNormalSprite(Find<engine::Button>("GetButton"), due ? "button.main" : "button.quiet");
  const char* caption = way == VehicleRDType::Rank_Vehicle   ? "ID_RD_Now"
                        : way == VehicleRDType::Gold_Vehicle ? "ID_BuyVehicle"
                                                             : "ID_Get";
  UpdateLabel(Find<engine::Label>("GetLabel"), L(caption), UICommonUtil::Ink(due ? "onmain" : "dim"));
  UpdateActive("VehicleInfoButton", MainEntrances::IsWritten(Opens<VehicleInfoUILogic>()));
}

// During the guide its lessons lead to what can be improved.
void VehicleRDUILogic::ShowImprovement(const char* button, Improvement improvement) {
  const auto sign = GetUIComponet<engine::Sprite>(Find<engine::Node>(button), "UpgradeIcon");
  UpdateActive(sign, improvement != Improvement::None && GuideDatas::IsFinished());
  UpdateSprite(sign, SpriteOf(improvement));
}

void VehicleRDUILogic::OnHandBook() {
  PushUIBase(mHandBook);
  // Hidden by hand, and brought back by Close or by the next ShowUI without a sub-screen.
  UpdateActive("Columns", false);
}

void VehicleRDUILogic::Close() {
  if (!GetSubTopUI()) return UISubsystem::CloseUI(this);
  PopUIBase();
  UpdateActive("Columns", true);
}

void VehicleRDUILogic::OnSelectType(DepotVehicleSelectType type) {
  SoundReplace::PlayUISound("切换载具分类按钮");
  mVehicleStype = type;
  ReloadDatas();
  // ReloadDatas keeps the place in the list, which makes no sense for another class, so the scroll
  // view is reset after the new sections are in.
  UpdateScrollViewReposition("ExpandScrollView");
}

void VehicleRDUILogic::FilterRDVehicleData(RDVehicleSelectType which) {
  mCurRDsType = which;
  ReloadDatas();
  UpdateScrollViewReposition("ExpandScrollView");
}

void VehicleRDUILogic::OnSelect(VehicleDatas::Vehicle vehicle) {
  // Without the table row there is no limit. A refused vehicle leaves the selection as it was.
  if (const auto* rule = GetMetaData<StdOther>(OtherRow::ResearchRank); rule && IsBeyond(*vehicle, rule->type_int))
    return UIHelper::ShowToast({.mDesc = L(rule->type_string)});
  SoundReplace::PlayUISound("切换载具");
  // The selection needs the whole entry with its way, not just the vehicle. The sections are built
  // without the current filter, so a member of the family that the filter hides can be found too.
  // If nothing matches, the old selection stays.
  for (const auto& section : RDVehicleTypeProfile::Sections(vehicle->VehicleType()))
    for (const ResearchTree::Entry& entry : section)
      if (entry.vehicle == vehicle) mCurSelect = entry;
  ResearchTree::RecordClickRankVehicleItem(*vehicle);
  ReloadDatas();
}

// ---- buttons for the selected vehicle

void VehicleRDUILogic::OnGetSource() {
  if (!mCurSelect) return;
  const StdVehicle& row = *mCurSelect->vehicle->VehicleData();
  if (const auto first = ResearchTree::MadeOf(*mCurSelect->vehicle))
    return UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, first);
  if (VehicleFactoryManager::FactoryOf(row.id)) return OpenFactoryOf(row);
  if (mCurSelect->way == VehicleRDType::Special_Vehicle) return UICommon::ShowQuickUI({QuickUIType(row.function_id)});
  if (mCurSelect->way == VehicleRDType::Rank_Vehicle && !mCurSelect->vehicle->IsResearchOpen())
    return UIHelper::ShowToast({.mDesc = UICommonUtil::UnlocksAtRank(L(row.name), row.unlock_level)});
  if (mCurSelect->way == VehicleRDType::Gold_Vehicle && !MayBuy())
    return UICommon::ShowLevelLimitToast(std::int32_t(FunctionType::BuyVehicleByGold), L("ID_Glod_Vehicle"));
  // VehicleToGet tells the garage screen that the vehicle is to be obtained; OnViewVehicle passes
  // the bare vehicle to the same screen.
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleToGet{mCurSelect->vehicle});
}

void VehicleRDUILogic::OnBluePrints() { UISubsystem::PushUIPlugin<BluePrintUILogic>(); }

void VehicleRDUILogic::OnTryDriver() {
  if (!mCurSelect) return;
  SoundReplace::PlayUISound("点击试驾");
  WelfarePops::SaveState(WelfarePops::kTriedVehicle);
  UISubsystem::PushUIPlugin<DriveVehicleInfoUILogic>(nullptr, mCurSelect->vehicle);
}

void VehicleRDUILogic::OnViewVehicle() {
  if (!mCurSelect) return;
  SoundReplace::PlayUISound("点击查看");
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, mCurSelect->vehicle);
}

void VehicleRDUILogic::OnCompare() {
  if (mCurSelect) UISubsystem::PushUIPlugin<VehiclePropertyCompareUILogic>(nullptr, mCurSelect->vehicle);
}

void VehicleRDUILogic::OnClickVehicleInfo() { UISubsystem::PushUIPlugin<VehicleInfoUILogic>(); }
