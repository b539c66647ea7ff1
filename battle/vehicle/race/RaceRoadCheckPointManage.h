#pragma once

#include "core/state/RunDatas.h"
#include "engine/node.h"
#include "rules/battle/RaceCourse.h"

#include <vector>

class VehicleBase;
struct StdLogicMapMatchRace;

// The course of the race that is driven, as its scene has it: check points below the object "CheckPoints", and below
// "AwardStages" the stage for the best three, the winner's first.
struct RaceRoadCheckPointManage : RunDatas<RaceRoadCheckPointManage> {
  RaceCourse course;

  static const StdLogicMapMatchRace* RaceMapInfo();  // null outside races
  static int RaceTotalCircle();                      // laps to drive

  void InitRaceCheckPointInfo(const Ref<engine::Node>& RacePointObj);
  void InitAwardStages(const Ref<engine::Node>& AwardStages);
  void UpdateRanks();  // of all racers, in each frame

  void ShowAwardStage(bool bShow);
  // The place on the podium for this rank, from 1; empty if there is none.
  Ref<engine::Node> GetAwardStageTransformByRank(int rank) const;
  void AttachVehicleToAwardStage(VehicleBase& vehicle, int Ranking);  // a copy of it

private:
  Ref<engine::Node> awardStagesRoot_;
  std::vector<Ref<engine::Node>> listAwardStage_;
};
