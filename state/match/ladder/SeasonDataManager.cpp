/*
 * Turns the season's records from the server into what screens show of the ranked ladders: grades
 * with rewards, the red dot, the next grade to reach, and a question near the season's end.
 * GetAwardDataList joins the table's grades with the claims and the score; HasReward, IsShowRed
 * and NextLadderGradeSportData build on the statuses that it gives. Both records are empty until
 * their messages arrive, and the readers have an answer for that case.
 */
#include "state/match/ladder/SeasonDataManager.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "net/session/NetSubsystem.h"
#include "state/social/people/OtherRoles.h"
#include "tables/enums.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

using namespace PROTO_SEASON;

namespace {

// With a score of 1200, a grade from 1000 waits to be claimed and one from 1300 still runs. A
// grade marked as Getted is claimed, whatever the score.
template <class Row> std::vector<TaskData> GradesOf(const std::vector<TGradeAward>& awards, std::uint32_t score) {
  std::vector<TaskData> grades;
  for (const Row& row : GetMetaDataMap<Row>()) {
    // The server names a grade by its lowest score, not by the id of its row.
    const auto award = std::ranges::find(awards, std::uint32_t(row.min), &TGradeAward::Grade);
    TaskData grade{.id = std::uint32_t(row.id),
                   .name = L(row.name),
                   .text = Format(L(row.Paragraphdescription), row.min),
                   .icon = row.icon,
                   .rewards = ReadPairs(row, "rewardid{}", "rewardnum{}", PairRule::SkipEmptyIds)};
    if (grade.rewards.empty()) continue;
    // A server may list only those that have been claimed.
    grade.status = award != awards.end() && award->Getted ? kTaskClaimed
                   : score >= std::uint32_t(row.min)      ? kTaskWaits
                                                          : kTaskRuns;
    grades.push_back(std::move(grade));
  }
  // NextLadderGradeSportData takes the first grade that fits, so the ids must ascend.
  std::ranges::sort(grades, {}, &TaskData::id);
  return grades;
}

}  // namespace

void SeasonDataManager::SplitLadder(std::uint32_t rank_switch) {
  // The new value is stored before listeners run, and they run only if it differs. Numbers other
  // than 1 mean one common ladder.
  const bool was = std::exchange(IsSingleOrTeam, rank_switch == 1);
  if (was != IsSingleOrTeam) changed();
}

std::uint32_t SeasonDataManager::CurrentGradeScore(Ladder ladder) const {
  if (!SeasonGradeAward) return 0;
  return ladder == Alone ? SeasonGradeAward->GradeScore : SeasonGradeAward->GradeScoreTeam;
}

// The season's score can't tell: it is the best one, which defeats don't lower, and 0 until the first battle, although
// the player still has the grade for half of the last one.
std::int64_t SeasonDataManager::HeldGrade(Ladder ladder) {
  const auto own = OtherRoles::Ins().Follow(GlobalDatas::Datas().Uid);
  // 0 stands for no grade, so NextLadderGradeSportData then accepts each positive id.
  if (ladder == Team) return own->TeamSports() ? own->TeamSports()->id : 0;
  return own->Sports() ? own->Sports()->id : 0;
}

// Not by the server's list alone: it may contain grades without a reward, which can't be claimed.
bool SeasonDataManager::HasReward(Ladder ladder) const {
  return SeasonGradeAward &&
         std::ranges::count(GetAwardDataList(ladder), std::uint32_t(kTaskWaits), &TaskData::status) > 0;
}
// Rewards of teams count only while the ladders are separate.
bool SeasonDataManager::IsShowRed() const { return HasReward(Alone) || (IsSingleOrTeam && HasReward(Team)); }

std::vector<TaskData> SeasonDataManager::GetAwardDataList(Ladder ladder) const {
  // Before the record has come, the grades are still listed, without claims and with a score of 0.
  static const std::vector<TGradeAward> kNone;
  if (ladder == Alone)
    return GradesOf<StdSports>(SeasonGradeAward ? SeasonGradeAward->Award : kNone, CurrentGradeScore(ladder));
  return GradesOf<StdTeamSports>(SeasonGradeAward ? SeasonGradeAward->AwardTeam : kNone, CurrentGradeScore(ladder));
}

void SeasonDataManager::SendSeasonGetGradeAward(std::uint32_t id, Ladder ladder) {
  const auto* alone = GetMetaData<StdSports>(id);
  const auto* team = GetMetaData<StdTeamSports>(id);
  // The message wants the grade's lowest score, so the row's id is looked up in the table of that
  // ladder; an unknown id sends 0.
  const std::int32_t min = ladder == Alone ? (alone ? alone->min : 0) : team ? team->min : 0;
  NetSubsystem::Send(TCM_GET_GRADE_AWARD{.Grade = std::uint32_t(min), .Single = ladder});
}

bool SeasonDataManager::IsSettling() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // Both ends are excluded: with a settlement at 1000 and an end at 1600, this holds from 1001 to
  // 1599.
  return SeasionInfo && std::int64_t(SeasionInfo->SettlementTime) < now && now < std::int64_t(SeasionInfo->EndTime);
}

void SeasonDataManager::CheckRankSeasonIsEnd(std::int64_t matchMode, VoidFunctionCallback go,
                                             VoidFunctionCallback cancel) {
  // Here go runs before the function returns; otherwise it is handed to the dialog and waits for
  // the player's OK.
  if (EMatchMode(matchMode) != EMatchMode::EMatchModeLadder || !Ins().IsSettling()) return go();
  Services::Ins().PushDialog({.text = L("ID_RankSeasonCloseTip"),
                              .ok = L("ID_OK"),
                              .onOk = std::move(go),
                              .cancel = L("ID_Cancel"),
                              .onCancel = std::move(cancel)});
}

std::optional<TaskData> SeasonDataManager::NextLadderGradeSportData(Ladder ladder) const {
  if (!SeasionInfo || IsSettling()) return std::nullopt;
  // The status isn't enough, since the score starts again at 0 while the player still holds a
  // grade. Someone with grade 5 and a score of 0 is shown grade 6 if it has a reward, not grade 1.
  const std::int64_t held = HeldGrade(ladder);
  for (TaskData& grade : GetAwardDataList(ladder))
    if (grade.status == kTaskRuns && std::int64_t(grade.id) > held) return std::move(grade);
  return std::nullopt;
}
