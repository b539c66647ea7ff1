// GameArenaManager: creating, finding and removing vehicles.
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "battle/vehicle/ServerUpdates.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "scene/camera/CameraFallow.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"

#include <algorithm>

class ArenaBattleUI;

namespace {

constexpr std::int64_t kFallbackVehicle = 110024;  // replaces missing rows

const StdVehicle* RowOf(std::int64_t id) {
  const StdVehicle* row = GetMetaData<StdVehicle>(id);
  return row ? row : GetMetaData<StdVehicle>(kFallbackVehicle);
}

}  // namespace

std::vector<Ref<VehicleBase>> GameArenaManager::Blockhouses() const {
  std::vector<Ref<VehicleBase>> all;
  for (const auto& [id, vehicle] : mVehiclesMapping)
    if (vehicle->GetVehicleType() == EVehicleType::Vehicle_Blockhouse) all.emplace_back(vehicle.get());
  return all;
}

Ref<VehicleBase> GameArenaManager::CreateRemoteVehicle(NewVehicle made) {
  made.Row = RowOf(made.StdVehicleID);
  if (!made.Row) return {};
  if (made.VType == EVehicleType::Vehicle_None) made.VType = EVehicleType(made.Row->type);
  made.Root = vehicleRoot_;
  made.Race = IsPveRaceMode();
  // Opponents may be named by the id of a text, such as "ID_Guard" or "eArmyJob_Master". The computer continues with
  // players' vehicles, too, and their names can look like ids without "_", such as "300" or "April". What is to be
  // defended has no driver, so that other servers needn't say that the computer has it.
  const bool hasTexts = IsPataBattleMode() || IsPVPDefendAthenaMode();
  const bool played = made.Player && !made.Player->isAI && !hasTexts;
  if (!played && made.Name.find('_') != made.Name.npos) made.Name = Services::Ins().L(made.Name);

  const auto& classes = VehicleClasses::Ins().make;
  const auto make = classes.find(made.VType);
  if (make == classes.end()) return {};
  RemoveVehicle(made.VehicleID);  // the server may announce a vehicle twice
  made.ResFinishedCallback = [finished = std::move(made.ResFinishedCallback)](Ref<VehicleBase> vehicle) {
    if (vehicle) {
      vehicle->VehicleResLoadFinished = true;
      vehicle->SendVehicleSizeToServer();
    }
    finished(vehicle);
    if (vehicle) ServerUpdates::OnSetUp(*vehicle);
  };
  const std::shared_ptr<VehicleBase> owned = make->second(made);
  const Ref<VehicleBase> vehicle = owned.get();

  const GlobalDatas& player = GlobalDatas::Datas();
  vehicle->IsLookBattleMode = player.IsLookBattle;
  vehicle->CanLookEnemy = player.CanLookEnemy;
  vehicle->IsFreeView = CameraFallow::IsCameraFreeView();
  vehicle->TeamId = made.teamId;
  vehicle->ArenaCamp = made.ArenaCamp;
  constexpr float kLow = 15;  // metres; lower than usual, so that bases stay within range
  if (IsPVPDefendAthenaMode() && made.VType == EVehicleType::Vehicle_Helicopter)
    vehicle->Data().HelicopterHeight = kLow;
  vehicle->InitAINode(made.kismitAi);
  mVehiclesMapping.insert_or_assign(made.VehicleID, owned);
  mVehicles.push_back(owned.get());
  const bool own = made.LocalPlayer || (player.IsLookBattle && made.VehicleID == player.LookBattleRemote);
  if (own) {
    mLocalVehicle = vehicle;
    LockStepManager::Instance().LocalPlayerGuid = made.VehicleID;
  }
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  if (made.LocalPlayer || (own && !followed)) {
    localPlayer_ = std::make_unique<VehicleLocalPlayer>();
    localPlayer_->InitLocalPlayer(vehicle, made.bShowBattleUI, {});
    if (made.bShowBattleUI) UISubsystem::PushUIPlugin<ArenaBattleUI>();
  } else if (followed && followed->GetVehicleID() == made.VehicleID) {
    VehicleLocalPlayer::LocalPlayer()->Follow(vehicle);  // its driver has changed, or continues in the next vehicle
  }
  return vehicle;
}

void GameArenaManager::RemoveVehicle(int VehicleID) {
  const auto found = mVehiclesMapping.find(VehicleID);
  if (found == mVehiclesMapping.end()) return;
  // Pending actions are found by the vehicle's id, so the mapping is erased last. `removed_` keeps the vehicle alive
  // until the next frame, since this may be called during its own update.
  const std::shared_ptr<VehicleBase>& vehicle = removed_.emplace_back(found->second);
  vehicle->EffectManager().ClearEffects();
  vehicle->DestoryVechicle();
  std::erase(mVehicles, vehicle.get());
  mVehiclesMapping.erase(found);
}

void GameArenaManager::DescribeState(LogicState& state) const {
  const LockStepManager& engine = LockStepManager::Instance();
  state.Begin("battle", 0);
  state("GameTurn", engine.GameTurn());
  state("LockStepTurnID", engine.LockStepTurnID());
  state("FrameLength", engine.FrameLength());
  const RandState& random = LockStepSettings::Ins().random.state;
  for (const int word : {random.x, random.y, random.z, random.w}) state("random", word);
  for (const auto& [id, vehicle] : mVehiclesMapping) {
    state.Begin("vehicle", id);
    vehicle->DescribeState(state);
    for (const std::uint64_t word : FrameLogicManager::Instance().GetLogicLock(*vehicle).GetStateRecord())
      state("LogicLock", word);
  }
  FrameLogicManager::Instance().DescribeState(state);
}
