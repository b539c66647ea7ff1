#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_FUEL.h"

#include <memory>
#include <optional>

namespace PROTO_TEAM {
struct TSM_TEAM_INFO;
}

// What the player needs for battles.
struct MatchDatas : LoginDatas<MatchDatas> {
  std::optional<PROTO_FUEL::TSM_FUEL_INFO> fuelInfo;  // nothing until the server has told
  VoidFunctionCallback onFuelInfoUpdate;
  std::shared_ptr<const PROTO_TEAM::TSM_TEAM_INFO> mTeamInfodata;  // null: in no team

  void UpdateFuelInfo(const PROTO_FUEL::TSM_FUEL_INFO& data) {
    fuelInfo = data;
    onFuelInfoUpdate();
  }
  bool FuelIsFull() const { return fuelInfo && GlobalDatas::Datas().Medals >= fuelInfo->FuelMax; }
};
