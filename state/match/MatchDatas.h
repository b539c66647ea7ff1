#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_FUEL.h"
#include "state/match/team/TeamRecord.h"

#include <cstdint>
#include <optional>
#include <string>

// What the player needs for battles.
struct MatchDatas : LoginDatas<MatchDatas> {
  std::optional<PROTO_FUEL::TSM_FUEL_INFO> fuelInfo;  // empty until the server has sent it
  VoidFunctionCallback onFuelInfoUpdate;
  TeamRecord mTeamInfodata;            // false: in no team
  std::uint32_t SingleModeSelect = 1;  // the EMatchMode that they last chose for themselves
  std::uint32_t SingleVehicle = 0;     // and with which vehicle they then asked
  std::string MatchTeamMatchUnitID;    // as what they wait, or last waited, for a battle
  bool MatchTeamCancel = false;        // and whether they may stop that
  bool Waits = false;                  // they wait now, or did so when the connection was lost

  void UpdateFuelInfo(const PROTO_FUEL::TSM_FUEL_INFO& data) {
    fuelInfo = data;
    onFuelInfoUpdate();
  }
  bool FuelIsFull() const { return fuelInfo && GlobalDatas::Datas().Medals >= fuelInfo->FuelMax; }
};
