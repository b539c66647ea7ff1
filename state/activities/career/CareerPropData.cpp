/*
 * Turns the player's counters for a season into rates, five scores from 0 to 100 and the sprite of
 * a grade. The counters are filled by CareerManager::AddCareerData, and a missing one reads as 0.
 * GetRate first asks Mark whether there are enough battles, then averages Scores, which combines
 * results per battle with the step tables below. CareerRanks is separate from this and finds the
 * icon and name of a ladder rank by its score.
 */
#include "state/activities/career/CareerPropData.h"

#include "resources/looks/Players.h"
#include "tables/constants.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <span>

using namespace PROTO_CAREER;

namespace {

// The score of values up to a bound.
struct ScoreStep {
  float score, upTo;
};
// The first bound that the value doesn't exceed decides, so a table must not be empty and its
// bounds must rise. A value beyond the last bound gets the last score.
float Lookup(std::span<const ScoreStep> table, float value) {
  const auto found = std::ranges::find_if(table, [value](const ScoreStep& one) { return value <= one.upTo; });
  return found == table.end() ? table.back().score : found->score;
}
// An average of 4.5 minutes falls under the bound 5 and scores 50. From just above 8 minutes on,
// the score is 100.
constexpr ScoreStep kMinutes[] = {{0, 1}, {10, 2}, {20, 3}, {35, 4}, {50, 5}, {65, 6}, {80, 7}, {95, 8}, {100, 9}};
constexpr ScoreStep kHits[] = {{10, 0.1f}, {20, 0.2f}, {30, 0.3f}, {40, 0.4f}, {50, 0.5f}};
// Half of the battles won scores 80, and a rate of 0.52 already reaches the next step with 90.
constexpr ScoreStep kVictories[] = {{0, 0.1f},  {10, 0.15f}, {30, 0.2f}, {40, 0.25f}, {50, 0.3f}, {60, 0.35f},
                                    {70, 0.4f}, {75, 0.45f}, {80, 0.5f}, {90, 0.55f}, {100, 0.6f}};

// With nothing to divide by, the share is 0. The cap holds even if the counters disagree and the
// part exceeds the whole.
float ShareOf(std::uint32_t part, std::uint32_t all) { return all ? std::min(1.0f, float(part) / float(all)) : 0; }

}  // namespace

std::uint32_t CareerPropData::Of(emCareerProp prop) const {
  const auto found = props.find(std::uint32_t(prop));
  return found == props.end() ? 0 : found->second;
}

std::uint32_t CareerPropData::FewestBattles() {
  // A negative constant would become a huge unsigned number, and no player would ever reach it.
  return std::uint32_t(std::max(0, Constant(OtherRow::CareerFewestBattles, 10)));
}
bool CareerPropData::Mark() const { return Of(emCareerProp_RankCount) >= FewestBattles(); }

float CareerPropData::Rate() const { return ShareOf(Of(emCareerProp_WinCount), Of(emCareerProp_RankCount)); }
float CareerPropData::AtkRate() const { return ShareOf(Of(emCareerProp_AtkHit), Of(emCareerProp_AtkCount)); }
float CareerPropData::SurvivalRate() const {
  const std::uint32_t battles = Of(emCareerProp_RankCount), deaths = Of(emCareerProp_Die);
  // The numbers are unsigned, so with more deaths than battles the subtraction would wrap around
  // to a huge value.
  return deaths > battles ? 0 : ShareOf(battles - deaths, battles);
}
std::uint32_t CareerPropData::FlagCount() const {
  return Of(emCareerProp_OccupyFlag) + Of(emCareerProp_DefenceFlag) + Of(emCareerProp_AssistFlag);
}

std::array<float, 5> CareerPropData::Scores() const {
  const std::uint32_t battles = Of(emCareerProp_RankCount);
  // Callers apply their weights before this division, so that less is lost by rounding: 3 flags in
  // 2 battles at 20 points give 30, while rounding first would give 20.
  const auto each = [battles](std::uint32_t sum) { return battles ? sum / battles : 0; };  // rounded down
  constexpr std::uint32_t kUnit = 10'000;  // damage per battle that counts as one
  // This is rounded down twice: 25,000 damage per battle counts as 2, which adds 30 points to the
  // second score and 16 to the last.
  const std::uint32_t damage = each(Of(emCareerProp_AtkOut)) / kUnit;
  const float minutes = battles ? float(Of(emCareerProp_SurvivalTime) / 60) / float(battles) : kMinutes[8].upTo;
  // In the first score, 5 deaths in 20 battles give 75 points before the minutes are added. The
  // min keeps the unsigned subtraction from wrapping when there are more deaths than battles.
  std::array<float, 5> scores{
      float(each((battles - std::min(battles, Of(emCareerProp_Die))) * 100)) + Lookup(kMinutes, minutes),
      float(each((Of(emCareerProp_FirstOccupy) + Of(emCareerProp_OccupyFlag) + Of(emCareerProp_DefenceFlag)) * 20) +
            damage * 15),
      float(each(15 * Of(emCareerProp_Lighter) + 20 * Of(emCareerProp_FirstLight)) +
            each(20 * (Of(emCareerProp_KillFirst) + Of(emCareerProp_KillDouble)) + 30 * Of(emCareerProp_KillThird))) +
          Lookup(kHits, AtkRate()),
      Lookup(kVictories, Rate()),
      float(each(20 * Of(emCareerProp_AtkKill) + 10 * Of(emCareerProp_AssistAtk)) + damage * 8)};
  // The parts are added without a limit, so 75 points for survival and 50 for minutes would make
  // 125. Clamping keeps one strong score from outweighing the others in the average.
  for (float& score : scores) score = std::clamp(score, 0.0f, 100.0f);
  return scores;
}

std::string CareerPropData::GetRate() const {
  if (!Mark()) return {};
  const std::array<float, 5> scores = Scores();
  const float average = std::accumulate(scores.begin(), scores.end(), 0.0f) / float(scores.size());
  // The bounds are inclusive and must rise. An average of 50 is still a B, 50.5 is an A, and
  // anything above 80 passes all the entries and gets the sprite after the loop.
  constexpr struct {
    const char* sprite;
    float upTo;
  } kGrades[] = {{"tp_zcrj_C", 0}, {"tp_zcrj_B", 50}, {"tp_zcrj_A", 65}, {"tp_zcrj_S", 80}};
  for (const auto& [sprite, upTo] : kGrades)
    if (average <= upTo) return sprite;
  return "tp_zcrj_SS";
}

std::string CareerRanks::IconOf(HighLadderRankType type, std::uint32_t score) {
  // The generic parameter lets one function serve the rows of both ladders. A score without a row
  // gets the default icon.
  const auto icon = [](const auto* row) { return row ? std::string(row->icon) : "Icon_Sports0"; };
  return type == HighLadderRankType::TEAM ? icon(UICommonUtil::GetTeamRank(score)) : icon(UICommonUtil::GetRank(score));
}
std::string CareerRanks::NameOf(HighLadderRankType type, std::uint32_t score) {
  // Here a missing row gives an empty name, without a default text.
  const auto name = [](const auto* row) { return row ? L(row->name) : std::string(); };
  return type == HighLadderRankType::TEAM ? name(UICommonUtil::GetTeamRank(score)) : name(UICommonUtil::GetRank(score));
}
