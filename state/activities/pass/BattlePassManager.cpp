/*
 * Answers what screens ask about one pass: which rewards wait, how far the level has come, what
 * the season is called and whether a red dot is due. Init and Update in the header fill the state,
 * then call GetBattlePassAwardDataByLev to reload the two reward lists that the level queries
 * read; the lists belong to CurAcivityid and must be reloaded when it changes. News of a rise or
 * an unlock is kept in GamePrefs instead: NoteNews sets a flag, and a Take method reports and
 * clears it, possibly in a later session.
 */
#include "state/activities/pass/BattlePassManager.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "core/util/ItemType.h"
#include "state/lobby/GuideDatas.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/HasText.h"

#include <algorithm>
#include <iterator>

namespace {

struct BattlePasses : LoginDatas<BattlePasses> {
  BattlePassManager battle{PassKind::Battle}, career{PassKind::Career};
};

const char* DayKey(PassKind kind) { return kind == PassKind::Career ? "PrefsType_CareerBP" : "PrefsType_BattlePass"; }

// The Uid keeps the accounts on one device apart. For the career and Uid 7, the level key is
// PrefsType_BattlePassPlayAddlevEffect_Career_7.
std::string NewsKey(const char* name, PassKind kind) {
  return Format(kind == PassKind::Career ? "{0}_Career_{1}" : "{0}_{1}", name, GlobalDatas::Datas().Uid);
}
constexpr const char* kUnlockNews = "PrefsType_BattlePassPlayUnlockEffect";
constexpr const char* kLevelNews = "PrefsType_BattlePassPlayAddlevEffect";
bool TakeNews(const char* name, PassKind kind) {
  const std::string key = NewsKey(name, kind);
  if (!GamePrefs::GetBoolValue(key)) return false;
  GamePrefs::SetBoolValue(key, false);
  return true;
}

}  // namespace

BattlePassManager& BattlePassManager::Of(PassKind kind) {
  BattlePasses& both = BattlePasses::Ins();
  return kind == PassKind::Career ? both.career : both.battle;
}

// ---- levels

void BattlePassManager::GetBattlePassAwardDataByLev() {
  mNormalStdBpaList = PassLevels::RewardsOf(CurAcivityid, PassLevels::kFree);
  mHonorStdBpaList = PassLevels::RewardsOf(CurAcivityid, PassLevels::kHonour);
  mMaxBattlePassLevel = std::uint32_t(PassLevels::Highest(CurAcivityid));
}

const StdBattlepassAward* BattlePassManager::GetStdBPAByTypeAndLev(PassLevels::Track track, std::uint32_t level) const {
  const auto& rewards = Rewards(track);
  const auto found = std::ranges::find(rewards, std::int64_t(level), &StdBattlepassAward::Level);
  return found == rewards.end() ? nullptr : *found;
}

bool BattlePassManager::IsClaimed(const StdBattlepassAward& reward) const {
  return std::ranges::count(BPRewardList, std::uint32_t(reward.id)) > 0;
}

bool BattlePassManager::CanClaim(const StdBattlepassAward& reward) const {
  // A row without items doesn't count, or it would keep IsCanGetRewardOfOnekey true with nothing
  // to give.
  return reward.Level <= std::int64_t(BattlePassLevel) && !IsClaimed(reward) &&
         (reward.Type != PassLevels::kHonour || BattlePassHonorUnlock) && !PassLevels::ItemsOf(reward).empty();
}

std::vector<std::uint32_t> BattlePassManager::GetCanRewardListID() const {
  std::vector<std::uint32_t> waiting;
  for (const auto* rewards : {&mNormalStdBpaList, &mHonorStdBpaList})
    for (const StdBattlepassAward* one : *rewards)
      if (CanClaim(*one)) waiting.push_back(std::uint32_t(one->id));
  return waiting;
}

Items BattlePassManager::GetLevRewardList(std::uint32_t levels, bool honour) const {
  Items items;
  // The range leaves out the current level and includes the last: at level 5, three more levels
  // cover 6 to 8.
  const std::int64_t from = BattlePassLevel, to = from + levels;
  const auto add = [&items](const StdBattlepassAward& reward) {
    std::ranges::copy(PassLevels::ItemsOf(reward), std::back_inserter(items));
  };
  for (const StdBattlepassAward* one : mNormalStdBpaList)
    if (one->Level > from && one->Level <= to) add(*one);
  // With `honour`, rows from the start of the track count too: at level 5 with three more levels,
  // honour rewards up to level 8 are added, but free ones just for 6 to 8. Claimed rewards aren't
  // filtered out.
  if (honour || BattlePassHonorUnlock)
    for (const StdBattlepassAward* one : mHonorStdBpaList)
      if ((honour || one->Level > from) && one->Level <= to) add(*one);
  return Summed(items);
}

Items BattlePassManager::BestHonourRewards(std::uint32_t beyond) const {
  Items best;
  // Takes the first item of each row marked by DisplayKey, once it is known that the row has
  // items.
  for (const StdBattlepassAward* one : mHonorStdBpaList)
    if (const Items items = PassLevels::ItemsOf(*one);
        one->DisplayKey && one->Level > std::int64_t(beyond) && !items.empty())
      best.push_back(items[0]);
  return best;
}

std::string BattlePassManager::GetCurExpAndNextExp() const {
  const std::int64_t needs = PassLevels::ExperienceOf(Kind, BattlePassLevel);
  return IsHighest() ? "MAX" : needs ? Format("{0}/{1}", BattlePassExp, needs) : "";
}
float BattlePassManager::GetExpProgress() const {
  // If the requirement is 0, the bar stays empty instead of dividing by it. 60 of 100 experience
  // gives 0.6.
  const std::int64_t needs = PassLevels::ExperienceOf(Kind, BattlePassLevel);
  return IsHighest() ? 1 : needs ? float(BattlePassExp) / float(needs) : 0;
}

// ---- the season's texts and special rewards

static std::string SeasonText(const std::vector<std::string>& sent, std::size_t number, const char* part) {
  // The server's entry must exist even where the language has its own text; with an empty list,
  // title and name stay empty.
  if (number >= sent.size()) return {};
  const std::string own = Format("ID_BattlePassSeason{0}", part);
  return L(HasText(own) ? own : sent[number]);
}
std::string BattlePassManager::SeasonTitle() const { return SeasonText(Bpcumtom_param_list, 0, "Title"); }
std::string BattlePassManager::SeasonName() const { return SeasonText(Bpcumtom_param_list, 1, "Name"); }

std::vector<const StdItem*> BattlePassManager::AdvertItems() const {
  constexpr int kShown = 4;
  std::vector<const StdItem*> items;
  // Numbers without a row, or whose Content isn't an item's ID, are skipped. Later items then move
  // up, so items[0] in GetCurBattlePassVehicleID is the first one found, not necessarily number 1.
  for (int number = 1; number <= kShown; ++number)
    if (const auto* row = GetMetaData<StdBattlepassParams>(BattlePassParamKey(int(CurAcivityid), number)))
      if (const auto* item = GetMetaData<StdItem>(ReadNumber<std::int64_t>(row->Content).value_or(0)))
        items.push_back(item);
  return items;
}

std::vector<std::uint32_t> BattlePassManager::GetCurBattlePassPaints() const {
  std::vector<std::uint32_t> paints;
  for (const StdItem* item : AdvertItems())
    if (GameUtil::IsPaintType(item)) paints.push_back(std::uint32_t(item->item_to_param2));
  return paints;
}
std::uint32_t BattlePassManager::GetCurBattlePassVehicleID() const {
  const std::vector<const StdItem*> items = AdvertItems();
  return !items.empty() && GameUtil::IsVehicleType(items[0]) ? std::uint32_t(items[0]->item_to_param2) : 0;
}

// ---- red dots

// Players without the honour track are reminded of it once a day, at the weekly tasks.
bool BattlePassManager::IsHaveTaskReward(EBattlePassTaskType type) const {
  if (!GuideDatas::IsFinished()) return false;
  const bool reminds =
      type == EBattlePassTaskType::DDaily && !BattlePassHonorUnlock && !GamePrefs::GetBoolValue(TodayKey(DayKey(Kind)));
  return reminds || Tasks.IsHaveRewardByType(Kind, type, BattlePassHonorUnlock);
}
// Sets the key that IsHaveTaskReward reads, which ends today's reminder for this pass; the other
// pass has its own key.
void BattlePassManager::MarkPassDay() const { GamePrefs::SetBoolValue(TodayKey(DayKey(Kind)), true); }

bool BattlePassManager::CheckRedBattlePass() const {
  if (!HasSeason()) return false;
  // Tasks count until the end time and below the highest level; unclaimed level rewards light the
  // dot beyond both.
  const bool runs = GlobalDatas::Datas().CurServerTime() <= BPendTime && !IsHighest();
  return IsCanGetRewardOfOnekey() ||
         (runs && (IsHaveTaskReward(EBattlePassTaskType::NDaily) || IsHaveTaskReward(EBattlePassTaskType::DDaily)));
}

// ---- animations that are still to be played

void BattlePassManager::NoteNews(std::uint32_t level, bool honour) const {
  // Both tests need the old state, so Update calls this before Init overwrites it. An equal or
  // lower level leaves the flag as it was.
  if (honour && !BattlePassHonorUnlock) GamePrefs::SetBoolValue(NewsKey(kUnlockNews, Kind), true);
  if (level > BattlePassLevel) GamePrefs::SetBoolValue(NewsKey(kLevelNews, Kind), true);
}
// Those of the last season, if the player never saw them, are dropped.
bool BattlePassManager::TakeUnlockNews() const { return TakeNews(kUnlockNews, Kind) && BattlePassHonorUnlock; }
// TakeNews comes first so that the flag is cleared even at level 1; in the other order && would
// skip it and the old news would stay.
bool BattlePassManager::TakeLevelNews() const { return TakeNews(kLevelNews, Kind) && BattlePassLevel > 1; }
