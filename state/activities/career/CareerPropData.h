#pragma once

#include "protocol/PROTO_CAREER.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>

// The ladders have separate scores for single players and teams.
enum class HighLadderRankType : std::int32_t { SINGLE, TEAM };

// The player's results in the ranked battles of one season.
struct CareerPropData {
  std::map<std::uint32_t, std::uint32_t> props;  // by emCareerProp
  std::uint32_t VehicleId = 0;                   // the vehicle with the most battles

  std::uint32_t Of(PROTO_CAREER::emCareerProp prop) const;
  static std::uint32_t FewestBattles();  // for grades
  bool Mark() const;                     // whether there were enough

  // ---- ratios, from 0 to 1
  float Rate() const;  // win rate
  float AtkRate() const;
  float SurvivalRate() const;
  std::uint32_t FlagCount() const;

  // ---- grades from 0 to 100: survival, flags, attack, victories, damage
  std::array<float, 5> Scores() const;
  std::string GetRate() const;  // sprite of the overall grade; empty without enough battles
};

namespace CareerRanks {
// Icon and name of the ladder's grade for a score.
std::string IconOf(HighLadderRankType type, std::uint32_t score);
std::string NameOf(HighLadderRankType type, std::uint32_t score);  // localised
}  // namespace CareerRanks
