#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "state/activities/career/CareerPropData.h"

#include <cstdint>
#include <string>
#include <vector>

// A season of the ladder: a row of StdRecord.
struct Seasons {
  std::uint32_t SeasonID = 0;
  std::string SeasonName, DisplayName;          // text ids
  std::int64_t SeasonBegin = 0, SeasonEnd = 0;  // Unix time
  CareerPropData SingleRankPropData, TeamRankPropData;

  int Year() const;
  int Month() const;
  const CareerPropData& Of(HighLadderRankType type) const {
    return type == HighLadderRankType::TEAM ? TeamRankPropData : SingleRankPropData;
  }
};

// The player's seasons since they joined, with their results.
struct CareerManager : LoginDatas<CareerManager> {
  void RequestData();  // requests the seasons each time, and the career pass with its tasks once per login
  void BeginLogin();
  void AddCareerData(const PROTO_CAREER::TSM_CAREER& message);
  VoidFunctionCallback changed;

  const std::vector<Seasons>& All();  // sorted by time, also of later years, and from before the player joined
  const Seasons* GetCurSeason();      // null between seasons
  bool IsPreSeason(const Seasons& season);
  std::vector<int> ColletionYears();
  std::vector<const Seasons*> GetSeasonsByYear(int year);
  const Seasons* FindSeason(int year, int month);

private:
  std::vector<Seasons> SeasonsList;
  bool IsInitMetaData = false, IsRequest = false;
};
