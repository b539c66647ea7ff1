#pragma once

#include "base/Callback.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/enums.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

struct StdVehicle;
class VehicleBase;

namespace engine {
class Node;
}

// The data of a vehicle that joins a battle: from a player's record of the server, or created by an offline battle.
struct NewVehicle {
  EVehicleType VType = EVehicleType::Vehicle_None;  // none: that of the row
  int ArenaCamp = 0;
  int VehicleID = 0;      // its number in this battle
  std::string Name = {};  // of the player
  std::int64_t StdVehicleID = 0;
  bool LocalPlayer = false;
  std::vector<PROTO_ARENA_LOGIC::TSkill> Skills = {};
  // Without these two, the vehicle has what its row gives it.
  std::optional<std::vector<PROTO_ARENA_LOGIC::TProp>> VehicleProps = {};
  std::optional<std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO>> EquipInfos = {};
  std::vector<PROTO_ARENA_LOGIC::TPainting> PaintIDs = {};
  bool UsePaintStyle = true,
       UsePaintTheme = true;  // of the player: single weapons show their paints, the vehicle its theme
  Callback<void(Ref<VehicleBase>)> ResFinishedCallback = {};           // its models are loaded; empty: that failed
  std::shared_ptr<const PROTO_ARENA_LOGIC::TVehicleInfo> Player = {};  // the server's record
  int teamId = 0;
  bool bShowBattleUI = true;
  std::string kismitAi = {};  // name of its AI graph; empty: none
  float AIModeScale = 1;

  // The battle world fills these in before it makes the vehicle.
  const StdVehicle* Row = nullptr;
  Ref<engine::Node> Root = {};  // parent of all vehicles
  bool Race = false;
};
