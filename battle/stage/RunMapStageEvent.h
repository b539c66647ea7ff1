#pragma once

#include "battle/stage/BattleStage.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <optional>
#include <vector>

struct StdHelpClientMap;

// The free-run map: the player drives alone over a battle map. No server takes part; the stage does what one would do.
class RunMapStageEvent final : public BattleStage {
public:
  static void RegisteRunMapStageEvent();  // hands this processor to its stage
  static void RegisterCommand();          // "RunMap" of the console enters it
  static RunMapStageEvent& Ins();

  // Goes to a map: by the id of its row or the name of its scene; empty: the first. False when there is none.
  static bool Enter(std::string_view map);

  const StdHelpClientMap* StdHCM = nullptr;  // the selected map; read once its scene is loaded
  std::int64_t StdVehicleID = 0;             // of the next drive; 0: the one that the player has picked
  int CampID = 0;
  std::uint32_t PaintID = 0;  // of another vehicle than the player's own; 0: the one that it was built with
  EBattleMode BattleMode = EBattleMode::EBattleModeNormal;
  EVehicleType VType = EVehicleType::Vehicle_None;
  int VEHICLE_ID = 10000;  // the last id given: each visit has a new one
  Ref<VehicleBase> Vehicler;

private:
  void ReportScene(const std::string& scene, std::string_view what) const override;
  void OnSceneReady() override;
  void SimulateGameStart();
  void CreateLocalVehicle();
  void OnVehicleLoaded(Ref<VehicleBase> vehicle);

  engine::Vec3 mBornPoint;                                           // of the last map that had one
  std::optional<std::vector<PROTO_ARENA_LOGIC::TProp>> mProperties;  // of the player's own vehicle; none: another one
};
