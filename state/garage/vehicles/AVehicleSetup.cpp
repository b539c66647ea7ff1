/*
 * Gathers everything that affects a vehicle's strength into one VehicleSetup. It starts from the
 * factory's setup and widens the scope in three steps: the vehicle, its class, then the player.
 * The first step has to follow the factory's setup, because it overwrites the parts and equipment
 * listed there. Most of the data comes from the player's managers, so another player's vehicle
 * brings its finished setup in SharedSetup instead.
 */
#include "protocol/PROTO_PAINTING.h"
#include "rules/garage/Collections.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "state/crew/commanders/CommanderDataManager.h"
#include "state/crew/commanders/StrategyDatas.h"
#include "state/crew/members/MemberDataManager.h"
#include "state/crew/science/SkillDatas.h"
#include "state/crew/science/SkillPageManager.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/blueprints/BluePrintDataManager.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleRemouldData.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

namespace {

// What belongs to this vehicle. The player may not own it yet.
void AddOfVehicle(const AVehicle& vehicle, VehicleSetup& setup) {
  // Before research, parts are as from the factory.
  for (PROTO_VEHICLE::stBasePart& part : setup.All<PROTO_VEHICLE::stBasePart>())
    for (const VehicleBasePart& own : vehicle.BasePartList)
      if (own.ProtoBasePart && std::uint32_t(own.ProtoBasePart->id) == part.PartStdID &&
          (vehicle.IsOwn() || own.CurPartRank > 0))
        part.Rank = std::uint32_t(std::max(own.CurPartRank, 1));
  // The slots come from the factory's setup. One for which EquipManager has nothing keeps the
  // factory's weapon or armour.
  for (PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>())
    if (const auto* own = EquipManager::Ins().GetEquipDataByEquipSlotId(equip.EquipSlotStdID)) equip = *own;
  // The last two digits of a slot's ID number the slot, and the rest is the vehicle: slot 120304
  // belongs to vehicle 1203.
  for (const AdvanceParts::Part& part : AdvencePartManager::Ins().mAdPartList)
    if (part.AdvencePartSlotStdID / 100 == setup.vehicle) setup.All<AdvanceParts::Part>().push_back(part);
  setup.All<VehicleRemouldData::Skill>() = VehicleRemouldData::Ins().GetVsRemouldSkillList(setup.vehicle);
  setup.All<VehicleStudy::Record>() = {VehicleStudyModuleManager::Ins().GetVehicleStudyData(setup.vehicle)};
  // All paints go into a single entry for this vehicle, not one entry per paint.
  setup.All<PROTO_PAINTING::TUsingPaintingInfo>().push_back(
      {.vehicle_id = setup.vehicle, .painting_id = vehicle.PaintIds});
}

// What applies to all vehicles of its class.
void AddOfClass(const AVehicle& vehicle, VehicleSetup& setup) {
  const int type = int(vehicle.VehicleType());
  for (const auto& member :
       MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(MemberVehicleTypeEnum(vehicle.VehicleType())))
    setup.All<PROTO_MEMBER::TMember>().push_back(member->serverMember);
  // Skills are taken from the page that is selected for this class. Research below has no pages
  // and depends on the class alone.
  setup.All<PROTO_SCIENCE::TSCIENCE>() =
      SkillDatas::Ins().SkillsOn(SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(type));
  setup.All<PROTO_SCIENCE::TRESEARCH>() = SkillDatas::Ins().GetSkillResearchDatas(type);
  const CommandRoomManager& room = CommandRoomManager::Ins();
  // The kind is derived from the vehicle's ID, not from `type`. Pieces and suits must both use it,
  // or bonuses of another kind would get in.
  const CommandRoomRules::Kind kind = CommandRoomRules::KindOf(setup.vehicle);
  for (const CommandRoomManager::Equip& piece : room.GetCommandRoomEquipped(kind))
    setup.All<CommandRoomRules::Piece>().push_back(*piece);
  // The list of active suits covers more than one kind, so it is filtered here, unlike the pieces,
  // which are requested by kind.
  std::ranges::copy_if(room.mAllActiveEquipProps, std::back_inserter(setup.All<CommandRoomRules::Suit>()),
                       [kind](const CommandRoomRules::Suit& suit) { return suit.vehicle_type == kind; });
}

// What applies to all vehicles.
void AddOfPlayer(VehicleSetup& setup) {
  setup.All<PROTO_COMMANDER::TCommander>() = CommanderDataManager::Ins().Serving();
  const StrategyDatas& strategy = StrategyDatas::Ins();
  // Only the selected strategy page counts. What was learned on other pages has no effect.
  setup.All<StrategyDatas::Learned>() = strategy.SkillsOn(strategy.CurSelectStrategyPage_Index);
  setup.All<BluePrints::Print>() = BluePrintDataManager::Ins().BluePrintData;
  setup.All<BluePrints::ClassSkill>() = BluePrintDataManager::Ins().BluePrintSkillData;
  setup.All<LegionSkillDatas::Skill>() = LegionSkillDatas::Ins().All();
  // The list can also hold vehicles whose record says that the player doesn't have them yet. These
  // must not complete a collection, hence the test of IsOwn.
  std::vector<std::int32_t> vehicles;
  for (const auto& one : VehicleDatas::Ins().CurVehiclesHaveList)
    if (one->IsOwn()) vehicles.push_back(one->Id());
  setup.All<Collections::Complete>() = Collections::CompleteWith(vehicles);
  using namespace PROTO_TITLE;
  // Worn returns 0 if nothing of this kind is worn. Such a kind adds no entry.
  for (const auto kind : {eTitleType_Title, eTitleType_HeadPic, eTitleType_HeadFrame})
    if (const std::uint32_t worn = TitleNameManager::Ins().Worn(kind))
      setup.All<TTitleData>().push_back({.title_id = worn});
}

}  // namespace

// The same as on the server, where each feature adds its part with Lobby::AddFitting.
VehicleSetup AVehicle::Setup(int rank) const {
  // Here `rank` is ignored: the shared setup is returned as it is.
  if (SharedSetup) return *SharedSetup;
  // Rank 0 stands for the current rank, but at least 1, so a vehicle that isn't owned is set up at
  // rank 1. Another rank doesn't raise an owned vehicle's parts: with parts at rank 3, Setup(5)
  // still has them at 3, because AddOfVehicle writes their real ranks afterwards.
  VehicleSetup setup = FactorySetup(std::uint32_t(Id()), rank ? rank : std::max(CurRank, 1));
  AddOfVehicle(*this, setup);
  AddOfClass(*this, setup);
  AddOfPlayer(setup);
  return setup;
}
