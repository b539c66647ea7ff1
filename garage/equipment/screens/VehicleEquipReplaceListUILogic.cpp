/*
 * Lists the stored weapons for one slot and asks the server to mount the one chosen. ShowList
 * merges equal weapons into rows, and each row's cell compares its weapon with the mounted one. A
 * click passes the cell's weapon to OnReplace, which only sends a request. The list itself changes
 * when OnReceiveUpdateEquip fires and ShowList runs again.
 */
#include "garage/equipment/screens/VehicleEquipReplaceListUILogic.h"

#include "base/Format.h"
#include "engine/ui/controls/button.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Ink.h"
#include "rules/garage/EquipRules.h"
#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using PROTO_VEHICLE::stEquip;

namespace {

// Long-time players have many weapons without skills and forging. Equal ones share one row.
struct Spare {
  stEquip equip;
  int count = 1;
  bool Covers(const stEquip& other) const {
    const auto untouched = [](const stEquip& one) { return one.Equipskill.empty() && one.EquipForge.empty(); };
    // Both weapons must be untouched, so one with a skill or forging keeps a row of its own even
    // beside an exact twin.
    return untouched(equip) && untouched(other) && equip.EquipStdID == other.EquipStdID && equip.Rank == other.Rank &&
           equip.Level == other.Level;
  }
};

}  // namespace

void ReplaceEquipItemUI::LoadUI() {
  LoadRows();
  need("ChangeButton").click(this, &ReplaceEquipItemUI::OnReplaceEquip);
}

void ReplaceEquipItemUI::Compare(const stEquip& equip, const VehicleEquipParam& place) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  const auto mounted = place.Mounted();
  if (!row || !mounted) return;
  ShowEquip(equip);
  auto changes = OnlyChanged(place.Changes(*mounted, equip));
  constexpr std::size_t kRows = 3;  // fit on a card; the most important ones come first
  if (changes.size() > kRows) changes.erase(changes.begin() + kRows, changes.end());
  for (PropertyChange& change : changes) {  // its own values, and what they add to those of the mounted weapon
    // With 100 mounted and 130 here, `more` is 30, so the row becomes 130 and 160. Take the
    // difference before overwriting `now`, or it is lost.
    const float more = change.next - change.now;
    change.now = change.next;
    change.next += more;
  }
  mEquipPropertyItemList.Show(std::move(changes));
}

void ReplaceEquipItemUI::Init(const stEquip& equip, const VehicleEquipParam& place, int count) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  if (!row) return;
  mEquipData = equip;
  Compare(equip, place);
  if (count > 1) UpdateLabel("EquipName", Format("{0} × {1}", LParsed(row->name), count));
  const bool fits = EquipFits(*row, *place.slot, place.vehicle->CurRank);
  const auto mounted = place.Mounted();
  // A weapon that the vehicle's rank rules out never counts as better: it gets no icon, and a
  // reason instead of the button.
  const bool better = fits && mounted && EquipManager::IsBetter(equip, *mounted);
  UpdateActive("UpgradeIcon", better);
  UpdateNormalSprite(Part<engine::Button>("ChangeButton"), better ? "button.main" : "button.quiet");
  UpdateLabel("Caption", L("ID_Replace_Equip"), UICommonUtil::Ink(better ? "onmain" : "text"));
  UpdateActive("ChangeButton", fits);
  UpdateActive("WhyLabel", !fits);
  UpdateLabel("WhyLabel", Format(L("ID_OpensAtVehicleRank"), row->vehicle_rank));
}

void VehicleEquipReplaceListUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("EquipReGrid", mReplaceEquipItemList);
  mReplaceEquipItemList.OnNew([this](ReplaceEquipItemUI& cell) {
    cell.OnEquipItemUIClick = {this, &VehicleEquipReplaceListUILogic::OnReplace};
  });
}

void VehicleEquipReplaceListUILogic::ShowUI(const Param& param) {
  // Without a new parameter, the slot shown before stays.
  if (const auto shown = param.As<VehicleEquipParam>()) mShown = *shown;
  Screen::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &VehicleEquipReplaceListUILogic::OnChange);
}

void VehicleEquipReplaceListUILogic::ReloadDatas() { ShowList({}); }

void VehicleEquipReplaceListUILogic::ShowList(const WrapReload& options) {
  // There is no slot until ShowUI has received a parameter.
  if (!mShown.slot) return;
  std::vector<Spare> spares;
  for (const stEquip& equip : EquipManager::Ins().GetEquipList(*mShown.slot)) {
    // Three equal untouched weapons give one row with a count of 3. The row holds the first of
    // them, so its ID is the one sent.
    const auto same = std::ranges::find_if(spares, [&equip](const Spare& one) { return one.Covers(equip); });
    if (same == spares.end())
      spares.push_back({equip});
    else
      ++same->count;
  }
  mReplaceEquipItemList.Show(
      std::move(spares),
      [this](ReplaceEquipItemUI& cell, const Spare& one) { cell.Init(one.equip, mShown, one.count); }, options);
}

void VehicleEquipReplaceListUILogic::OnReplace(const stEquip& equip) {
  NetSubsystem::Send(PROTO_VEHICLE::TCM_REPLACE_EQUIP{.VehicleStdID = std::uint32_t(mShown.vehicle->Id()),
                                                      .EquipSlotStdID = std::uint32_t(mShown.slot->id),
                                                      .EquipID = equip.EquipID});
}
