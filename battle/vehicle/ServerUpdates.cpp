/*
 * Applies changes of flags, properties and weapon states to the vehicles of the running battle. A
 * change for a vehicle whose models are still loading is stored as a function in EarlyChanges, and
 * OnSetUp() calls it later, in the order of arrival. Flags go through the table kFlags, while
 * properties go to the vehicle, its parts and then the weapon groups. Changes for a vehicle that
 * the battle doesn't know are dropped.
 */
#include "battle/vehicle/ServerUpdates.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/LeaveScope.h"
#include "battle/vehicle/VehicleBase.h"
#include "protocol/BATTLEPROP.h"

#include <algorithm>
#include <utility>

using PROTO_ARENA_LOGIC::TFlag, PROTO_ARENA_LOGIC::TSM_UPDATE_PROP, PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE;

namespace {

using namespace BATTLEPROP;

// What the server can set on vehicles.
struct Flag {
  EFlagType id;
  void (*set)(VehicleBase& vehicle, bool on);
};
// Flags that forbid something are stored inverted: eFlag_Cannt_Fire with value 1 sets CanFire to
// false, and with 0 sets it to true again. The others are stored as they come.
constexpr Flag kFlags[] = {
    {eFlag_Cannt_Move, [](VehicleBase& v, bool on) { v.SetCanMove(!on); }},
    {eFlag_Cannt_Rotate, [](VehicleBase& v, bool on) { v.CanRotate = !on; }},
    {eFlag_Cannt_Fire, [](VehicleBase& v, bool on) { v.CanFire = !on; }},
    {eFlag_Cannt_Fire_Rotate, [](VehicleBase& v, bool on) { v.CanFireRotate = !on; }},
    {eFlag_AntiDaoDan, [](VehicleBase& v, bool on) { v.AntiDaoDan = on; }},
    {eFlag_AntiLight, [](VehicleBase& v, bool on) { v.AntiLight = on; }},
    {eFlag_HelicopterHigh, [](VehicleBase& v, bool on) { v.SetHelicopterHigh(0, on); }},
    {eFlag_OnlyHuoJianDan, [](VehicleBase& v, bool on) { v.SetOnlyRocketsFire(on); }},
    {eFlag_AllWeaponDamage, [](VehicleBase& v, bool on) { v.SetPartsCanFire(!on); }},
    {eFlag_RadarDamage, [](VehicleBase& v, bool on) { v.RadarDamage = on; }},
    {eFlag_Blitzkrieg, [](VehicleBase& v, bool on) { v.TraceTarget = on; }},
    {eFlag_confusion, [](VehicleBase& v, bool on) { v.Confusion = on; }},
    {eFlag_Repair, [](VehicleBase& v, bool on) { v.Repairing = on; }},
    {eFlag_HelicopterHigh2, [](VehicleBase& v, bool on) { v.SetHelicopterHigh(1, on); }},
    {eFlag_HelicopterHeightChange1, [](VehicleBase& v, bool on) { v.SetHelicopterHigh(2, on); }},
    {eFlag_HelicopterHeightChange2, [](VehicleBase& v, bool on) { v.SetHelicopterHigh(3, on); }},
    {eFlag_DisableTelescope,
     [](VehicleBase& v, bool on) {
       // Concerns only the scope of this client's player, so other vehicles and a player who only
       // watches are skipped.
       if (!v.IsLocalVehicle() || v.IsLookBattleMode) return;
       v.SetDisableKickOff(on);
       if (on) LeaveScope();
     }},
    {eFlag_LostControl, [](VehicleBase& v, bool on) { v.VehicleLostControl = on; }},
};

// Of vehicles that are still loading, or their weapons.
struct EarlyChanges : RunDatas<EarlyChanges> {
  std::vector<std::pair<Ref<VehicleBase>, std::function<void()>>> all;
};

// The weapon takes the values first, because the group is then updated from it.
void ChangeWeapons(const VehicleBase& vehicle, const std::vector<PROTO_ARENA_LOGIC::TProp>& props) {
  for (const auto& group : vehicle.GetVehicleWeapons())
    for (const auto& weapon : group->GetWeapons()) {
      weapon->UpdateServerProps(props);
      group->UpdatePropertys(*weapon);
    }
}

}  // namespace

bool ServerUpdates::Waits(VehicleBase& vehicle, std::function<void()> again) {
  if (vehicle.VehicleResLoadFinished) return false;
  // The function outlives the caller, so it must own copies of what it uses and not refer to a
  // message.
  EarlyChanges::Ins().all.emplace_back(&vehicle, std::move(again));
  return true;
}

void ServerUpdates::OnSetUp(const VehicleBase& vehicle) {
  // The list is emptied before the loop, because a called function may add to it again, as Apply()
  // does while weapons have no skills. VehicleResLoadFinished must already be true here, or
  // Waits() would store the same change once more. Entries of other vehicles are put back in their
  // order; those whose vehicle is null are dropped.
  for (const auto& [of, again] : std::exchange(EarlyChanges::Ins().all, {}))
    if (of.get() == &vehicle)
      again();
    else if (of)
      EarlyChanges::Ins().all.emplace_back(of, again);
}

void ServerUpdates::ApplyFlags(VehicleBase& vehicle, const std::vector<TFlag>& flags) {
  // An id that is not in the table is ignored.
  for (const TFlag& flag : flags)
    if (const auto found = std::ranges::find(kFlags, EFlagType(flag.flagID), &Flag::id); found != std::end(kFlags))
      found->set(vehicle, flag.value);
}

void ServerUpdates::Apply(const TSM_UPDATE_PROP& change) {
  const Battlefield* arena = Battlefield::Now();
  const Ref<VehicleBase> vehicle = arena ? arena->GetVehicle(int(change.RemoteID)) : nullptr;
  if (!vehicle || Waits(*vehicle, [change] { Apply(change); })) return;
  // Slot -1 stands for the vehicle itself, any other for one of its parts.
  if (change.slotID == -1) {
    ApplyFlags(*vehicle, change.flags);
    vehicle->UpdateServerProps(change.props);  // includes changes of the maximum hit points
    // Weapons get their skills once all of them are loaded.
    if (std::ranges::any_of(vehicle->GetVehicleWeapons(), [](const auto& group) { return !group->MainWeaponSkill(); }))
      EarlyChanges::Ins().all.emplace_back(vehicle, [vehicle, change] { ChangeWeapons(*vehicle, change.props); });
    return;
  }
  const auto part = vehicle->GetVehicleEquipmentBySlotID(change.slotID);
  if (!part) return;
  constexpr std::uint32_t kCannotFire = 3;
  // Of a part's flags only this one counts: value 1 stops it from firing, 0 allows it again.
  for (const TFlag& flag : change.flags)
    if (flag.flagID == kCannotFire) part->bCanFire = !flag.value;
  part->UpdateServerProps(change.props);
  // The group that holds this weapon must be updated after it. A part that is in no group, such as
  // an armour plate, needs nothing more.
  for (const auto& group : vehicle->GetVehicleWeapons())
    for (const auto& weapon : group->GetWeapons())
      if (weapon == part) group->UpdatePropertys(*weapon);
}

void ServerUpdates::Apply(const TSM_WEAPON_ENABLE& change) {
  const Battlefield* arena = Battlefield::Now();
  if (const Ref<VehicleBase> vehicle = arena ? arena->GetVehicle(int(change.RemoteID)) : nullptr)
    vehicle->AddEquipmentFireState(change);
}
