/*
 * Lists the stored weapons and advance parts by vehicle class and equipment type, and lets the
 * player pick several to break down together. mType narrows the list, and mPicked holds the chosen
 * IDs while mPicks is on. Clicks and equipment events change this state or the storage and then
 * call ReloadDatas, which redraws from both. OnDecompose hands the picked records to the next
 * screen, whose OnBroken callback ends the picking.
 */
#include "garage/equipment/storage/EquipSubUI.h"

#include "base/Format.h"
#include "garage/equipment/storage/EquipBatchDecomposeUILogic.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/StorageRoom.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "tables/rows_equip.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

// These screens serve only as template arguments for PushUIPlugin. They must be declared outside
// the unnamed namespace, or they would name other classes.
class AdPartEquipInfoUILogic;
class EquipInfoUILogic;

namespace {

using enum EVehicleEquipmentType;

// mType and the type buttons hold positions in this table, not enum values. Entry 0 has to stay
// Equipment_None, because ShowUI resets mType to 0 to list every type.
constexpr EVehicleEquipmentType kTypes[] = {Equipment_None,
                                            Equipment_MainCannon,
                                            Equipment_CassetteCannon,
                                            Equipment_CassetteGun,
                                            Equipment_Missile,
                                            Equipment_Rocket,
                                            Equipment_Mine,
                                            Equipment_CassetteArtillery,
                                            Equipment_Artillery,
                                            Equipment_ExtraArmour,
                                            Equipment_Bullet,
                                            Equipment_FireControlSystem,
                                            Equipment_TrackTransducer,
                                            Equipment_ExtraPart1,
                                            Equipment_ExtraPart2,
                                            Equipment_ExtraPart3,
                                            Equipment_ExtraPart4};

bool IsOfType(int equipType, EVehicleEquipmentType type) {
  // Choosing Equipment_ExtraArmour also lets through the types that IsPlate accepts, even if their
  // number differs.
  return type == Equipment_None || equipType == int(type) || (type == Equipment_ExtraArmour && IsPlate(equipType));
}
std::string NameOf(int type) { return UICommonUtil::GetEquipTypeDesc(int(kTypes[type])); }

constexpr std::pair<const char*, EVehicleType> kClasses[] = {
    {"FilterAllButton", EVehicleType::Vehicle_Depot},
    {"FilterRaziButton", EVehicleType::Vehicle_Razi},
    {"FilterHelicopterButton", EVehicleType::Vehicle_Helicopter},
    {"FilterVavovaButton", EVehicleType::Vehicle_Vavova},
    {"FilterArtillerynButton", EVehicleType::Vehicle_Artillery}};

constexpr int kMostStars = 5;

// A row with 0 stars counts as one star, so the one-star button reaches it too.
int StarsOf(const StoredEquip& equip) { return std::max(equip.Row().equip_star, 1); }

}  // namespace

class EquipSubUI::TypeButton : public LooseCell<int> {
public:
  using LooseCell<int>::LooseCell;
  TFunctionCallback<int> OnChoose;
  void LoadUI() override {
    // mTData is read at the click, so a cell that has been given another type reports the one it
    // shows now.
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnChoose(mTData); }});
  }
  void Show(int type) {
    mTData = type;
    UpdateLabel("Caption", NameOf(type));
  }
};

void EquipSubUI::LoadResource() {
  StoragePage::LoadResource();
  // The lambda calls Filtered when the filter runs, and Filtered reads mType then, so class and
  // type always apply together.
  for (const auto& [name, type] : kClasses)
    AddFilter(Find<engine::Button>(name), [this, type] { return Filtered(int(type)); });
  need("TypeGrid", mTypes);
  mTypes.OnNew([this](TypeButton& cell) { cell.OnChoose = {this, &EquipSubUI::ChooseType}; });
  need("EquipTypeSelectBtn").click({*this, [this](const Ref<engine::Node>&) {
                                      ShowTypes(!Find<engine::Node>("EquipTypeList")->ActiveSelf());
                                    }});
  need("BatchDecomposeButton").click({*this, [this](const Ref<engine::Node>&) { SetPicking(true); }});
  need("CancelDecomposeButton").click({*this, [this](const Ref<engine::Node>&) { SetPicking(false); }});
  need("DecomposeButton").click(this, &EquipSubUI::OnDecompose);
  // Button 0 stands for all stars and buttons 1 to 5 for one star count each. PickStars takes the
  // same numbers.
  for (int stars = 0; stars <= kMostStars; ++stars) {
    std::shared_ptr<SelectBtn> button;
    need(Format("SelectStar{0}", stars), button, stars,
         SelectBtn::DelegateClickSelectBtn(this, &EquipSubUI::PickStars));
    button->SetText(stars ? "{0}★" : L("ID_ALL"));
    button->SetActive(true);
    mStars.emplace_back(stars, button);
  }
}

void EquipSubUI::ShowUI(const Param& param) {
  // Each visit starts with all types and no picks. This comes before StoragePage::ShowUI, so
  // nothing drawn there can use the state of the last visit.
  mType = 0;
  mPicks = false;
  mPicked.clear();
  ShowTypes(false);
  StoragePage::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &EquipSubUI::Changed);
  Listen(EquipEvents::Ins().OnReceiveDelEquip, &EquipSubUI::Changed);
  Listen(AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip, &EquipSubUI::Changed);
}

void EquipSubUI::ReloadDatas() {
  StoragePage::ReloadDatas();
  UpdateLabel("EquipTypeSelectBtn", Format(L("ID_EquipTypeIs"), NameOf(mType)));
  UpdateActive("VehicleTypeScreen", !mPicks);
  UpdateActive("Normal", !mPicks);
  UpdateActive("StarSelect", mPicks);
  const auto all = StoredEquip::All();
  UpdateActive("BatchDecomposeButton", !all.empty());
  const auto weapons = std::ranges::count_if(
      all, [](const StoredEquip& equip) { return std::holds_alternative<PROTO_VEHICLE::stEquip>(equip.record); });
  // Weapons and parts are counted apart and the larger number is measured against kMostStored: 30
  // weapons and 12 parts count as 30. Below the limit the label stays blank.
  const std::int64_t most = std::max<std::int64_t>(weapons, std::ssize(all) - weapons);
  UpdateLabel("Stored", most < kMostStored ? "" : Format("{0}/{1}", most, kMostStored));
  if (!mPicks) return;
  const auto listed = Listed();
  std::size_t count = 0;
  // IDs stay in mPicked when their equipment leaves the storage, so the picks are counted against
  // what is stored now instead of by the size of the set.
  for (const StoredEquip& equip : StoredEquip::All()) count += mPicked.contains(equip.Id());
  UpdateLabel("EquipCount", Format(L("ID_Tip_Value"), L("ID_AlreadyChosen"), count));
  for (const auto& [stars, button] : mStars) {
    const auto counts = [stars](const StoredEquip& equip) { return !stars || StarsOf(equip) == stars; };
    // A star button looks selected when the list has at least one such item and all of them are
    // picked. With two of three picked it is off. any_of is needed because all_of is true when
    // nothing matches.
    button->SetSelect(std::ranges::any_of(listed, counts) && std::ranges::all_of(listed, [&](const StoredEquip& equip) {
                        return !counts(equip) || mPicked.contains(equip.Id());
                      }));
  }
}

// Advance parts have no vehicle type, since they fit all vehicles.
std::vector<StoredEquip> EquipSubUI::Filtered(int vehicleType) const {
  auto all = StoredEquip::All();
  // A class of 0 on either side matches. With vehicleType 3, rows with VehicleType1 0 or 3 stay
  // and a row with 2 goes. The type has to fit as well.
  std::erase_if(all, [&](const StoredEquip& equip) {
    const StdEquip& row = equip.Row();
    return !IsOfType(row.Type, kTypes[mType]) || (vehicleType && row.VehicleType1 && row.VehicleType1 != vehicleType);
  });
  return all;
}

void EquipSubUI::ShowTypes(bool shown) {
  UpdateActive("EquipTypeList", shown);
  if (!shown) return;
  // The cells get the positions 0 to 16 in kTypes, as NameOf and ChooseType expect.
  std::vector<int> types(std::size(kTypes));
  for (std::size_t i = 0; i < types.size(); ++i) types[i] = int(i);
  mTypes.Show(types, &TypeButton::Show);
}

void EquipSubUI::ChooseType(int type) {
  mType = type;
  ShowTypes(false);
  ReloadDatas();
  UpdateScrollViewReposition("ScrollView");
}

// ---- tiles

void EquipSubUI::OnNewTile(EquipItem& tile) {
  // The tile asks the page each time it is drawn, and outside picking mode nothing is selected.
  tile.IsSelect = {*this, [this](const StoredEquip& equip) { return mPicks && mPicked.contains(equip.Id()); }};
}

void EquipSubUI::OnClickItem(const StoredEquip& equip) {
  if (mPicks) {
    // erase returns 0 if the ID wasn't in the set, so one click picks the item and the next drops
    // it.
    if (!mPicked.erase(equip.Id())) mPicked.insert(equip.Id());
    return ReloadDatas();
  }
  SoundReplace::PlayUISound("打开物品信息");
  if (const auto* weapon = std::get_if<PROTO_VEHICLE::stEquip>(&equip.record))
    UISubsystem::PushUIPlugin<EquipInfoUILogic>(nullptr, VehicleEquipParam::OfSpare(*weapon));
  else
    UISubsystem::PushUIPlugin<AdPartEquipInfoUILogic>(nullptr, std::get<AdvanceParts::Part>(equip.record));
}

// ---- breaking down several at once

void EquipSubUI::SetPicking(bool picks) {
  mPicks = picks;
  // The picks are cleared on entering and on leaving, so none carries over into the next round.
  mPicked.clear();
  ShowTypes(false);
  ReloadDatas();
  if (picks) UpdateScrollViewReposition("ScrollView");
}

void EquipSubUI::PickStars(int stars, bool picked) {
  // Only what Listed() returns is changed. Picks outside that list stay as they were.
  for (const StoredEquip& equip : Listed()) {
    if (stars && StarsOf(equip) != stars) continue;
    if (picked)
      mPicked.insert(equip.Id());
    else
      mPicked.erase(equip.Id());
  }
  ReloadDatas();
}

void EquipSubUI::OnDecompose() {
  EquipBreakParam param{.OnBroken = {*this, [this] { SetPicking(false); }}};
  // The records are collected afresh from the whole storage. IDs that are gone drop out, while
  // picks that the current filter hides are still included. If nothing remains, a toast appears
  // and no screen opens.
  for (const StoredEquip& equip : StoredEquip::All())
    if (mPicked.contains(equip.Id())) param.picked.push_back(equip);
  if (param.picked.empty()) return UIHelper::ShowToast({.mDesc = L("ID_ChoiceNoItem")});
  UISubsystem::PushUIPlugin<EquipBatchDecomposeUILogic>(nullptr, param);
}
