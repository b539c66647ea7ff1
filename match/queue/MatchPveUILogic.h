#pragma once

#include "match/queue/MatchWait.h"
#include "ui/lists/CellList.h"
#include "widgets/rewards/PveRewards.h"

#include <memory>

struct StdPveMode;
struct StdTeamMode;

// Waiting for a battle against the computer, opened with the server's answer (102/7): its difficulty and rewards.
class MatchPveUILogic final : public MatchWait {
public:
  MatchPveUILogic() : MatchWait({"UI_TimeLabel", "CancleMatchButton", "UI_VehicleIcon", "UI_SelectVehicleName"}) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;

private:
  void ShowMode(const StdTeamMode& team);
  std::shared_ptr<PveRewards> rewards_;
};

// A map on which a race may be driven.
struct MatchRaceMapdata {
  std::string RaceMatchPicture, RaceMatchTitle, RaceMatchDes;  // texts by their ids
};

// The same for a race, with its maps to leaf through. The server chooses one.
class MatchPveRaceUILogic final : public MatchWait {
public:
  MatchPveRaceUILogic() : MatchWait({"UI_TimeLabel", "CancleMatchButton", "UI_VehicleIcon", "UI_SelectVehicleName"}) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;

private:
  void TotalRaceMapData(const StdPveMode& mode);
  void CurSelectMapInfo();
  void OnLeftClick() { Turn(-1); }
  void OnRightClick() { Turn(1); }
  void Turn(int pages);

  std::vector<MatchRaceMapdata> listRaceMapdata_;
  int selectIndex_ = 0;
};
