#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "state/activities/pass/BattlePassTaskManager.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

struct StdItem;

// One of the two passes of the season, from the server (localserver/activities/Passes.h).
class BattlePassManager {
public:
  explicit BattlePassManager(PassKind kind) : Kind(kind) {}
  static BattlePassManager& Of(PassKind kind);

  const PassKind Kind;
  std::uint32_t BattlePassLevel = 1, BattlePassExp = 0;
  bool BattlePassHonorUnlock = false;
  std::vector<std::uint32_t> BPRewardList;         // IDs of claimed rewards
  std::map<std::uint32_t, std::uint32_t> BuyList;  // how often each offer was bought (StdBattlepassBuy)
  std::int64_t BPstarTime = 0, BPendTime = 0;      // Unix seconds; 0: there is no season
  bool HasSeason() const { return BPstarTime && BPendTime; }
  std::int64_t BpbuyendTime = 0;   // end of the pass's sale
  std::uint32_t CurAcivityid = 0;  // ID of the season's set of rewards
  // The season's title and its name: text ids, or the words themselves.
  std::vector<std::string> Bpcumtom_param_list;
  BattlePassTaskManager Tasks;

  // A record of either pass, or what has changed in it. Animations are only played for changes that happen while the
  // player is logged in.
  template <class Record> void Init(const Record& message) {
    BattlePassLevel = message.level;
    BattlePassExp = message.exp;
    BattlePassHonorUnlock = message.honor_unlock == 1;
    BPRewardList = message.reward_list;
    BuyList.clear();
    for (const auto& one : message.buy_list) BuyList[one.stdID] = one.count;
    BPstarTime = std::int64_t(message.begin_time);
    BPendTime = std::int64_t(message.end_time);
    BpbuyendTime = std::int64_t(message.buy_end_time ? message.buy_end_time : message.end_time);
    CurAcivityid = message.activity_id;
    Bpcumtom_param_list = message.cumtom_param_list;
    GetBattlePassAwardDataByLev();
  }
  template <class Record> void Update(const Record& message) {
    NoteNews(message.level, message.honor_unlock == 1);
    const std::vector<std::uint32_t> rewards = std::move(BPRewardList);
    const std::map<std::uint32_t, std::uint32_t> bought = std::move(BuyList);
    const std::vector<std::string> texts = std::move(Bpcumtom_param_list);
    const bool same = CurAcivityid == message.activity_id;
    Init(message);
    if (!same) return;  // a new season
    for (const std::uint32_t id : rewards)
      if (std::ranges::find(BPRewardList, id) == BPRewardList.end()) BPRewardList.push_back(id);
    for (const auto& [offer, count] : bought) BuyList[offer] = std::max(BuyList[offer], count);
    if (Bpcumtom_param_list.empty()) Bpcumtom_param_list = texts;
  }

  // ---- levels
  const std::vector<const StdBattlepassAward*>& Rewards(PassLevels::Track track) const {
    return track == PassLevels::kHonour ? mHonorStdBpaList : mNormalStdBpaList;
  }
  std::uint32_t MaxBattlePassLevel() const { return mMaxBattlePassLevel; }
  bool IsHighest() const { return BattlePassLevel >= mMaxBattlePassLevel; }
  const StdBattlepassAward* GetStdBPAByTypeAndLev(PassLevels::Track track, std::uint32_t level) const;  // null: none
  bool IsClaimed(const StdBattlepassAward& reward) const;
  bool CanClaim(const StdBattlepassAward& reward) const;
  std::vector<std::uint32_t> GetCanRewardListID() const;  // rewards that can be claimed now
  bool IsCanGetRewardOfOnekey() const { return !GetCanRewardListID().empty(); }
  // The rewards of this many more levels. With `honour` it includes the honour track, also for levels that are already
  // reached.
  Items GetLevRewardList(std::uint32_t levels, bool honour) const;
  Items BestHonourRewards(std::uint32_t beyond) const;  // the honour track's best rewards after this level

  std::string GetCurExpAndNextExp() const;  // "60/100"
  float GetExpProgress() const;

  // ---- what it is called, and its special rewards
  // A language can have its own texts for the current season; they replace those of the server.
  std::string SeasonTitle() const;
  std::string SeasonName() const;
  std::vector<const StdItem*> AdvertItems() const;
  std::vector<std::uint32_t> GetCurBattlePassPaints() const;  // StdPaint
  std::uint32_t GetCurBattlePassVehicleID() const;            // 0: none

  // ---- red dots
  bool CheckRedBattlePass() const;
  bool IsHaveTaskReward(EBattlePassTaskType type) const;
  void MarkPassDay() const;  // the player has seen the tasks of the weeks today

  // ---- what has changed since the player last saw the pass, also in earlier sessions
  bool TakeUnlockNews() const;  // the honour track was bought
  bool TakeLevelNews() const;

private:
  void GetBattlePassAwardDataByLev();
  void NoteNews(std::uint32_t level, bool honour) const;

  std::vector<const StdBattlepassAward*> mNormalStdBpaList, mHonorStdBpaList;
  std::uint32_t mMaxBattlePassLevel = 0;
};

struct BattlePassEvents : RunDatas<BattlePassEvents> {
  VoidFunctionCallback OnReceiveBPRewardUpdate;                 // either pass has changed, except for its tasks
  Callback<void(std::uint32_t levels)> OnReceiveBPLevelUpdate;  // either has risen by so many
};
