#pragma once

#include "battle/results/GradeBar.h"
#include "battle/results/PlayerRow.h"
#include "battle/results/RewardReveal.h"

#include <optional>
#include <string>

// A bonus that has increased a reward.
class BonusLine : public Cell<PROTO_ARENA_LOGIC::TBonus> {
public:
  using Cell<PROTO_ARENA_LOGIC::TBonus>::Cell;
  void ReloadDatas(PROTO_ARENA_LOGIC::TBonus bonus) override;
};

// One currency that a battle has given, with its sources.
class BattleOtherAward : public Cell<PROTO_ARENA_LOGIC::TCurrencyReward> {
public:
  using Reward = PROTO_ARENA_LOGIC::TCurrencyReward;
  using Cell<Reward>::Cell;
  void LoadUI() override { need("Bonuses", mBonuses); }
  void ReloadDatas(Reward reward) override;
  bool isMultiplied = false;  // the amounts include the multiplier, which may have a fraction

private:
  CellList<BonusLine> mBonuses;
  void Line(std::string_view name, std::uint32_t amount);
};

// The player's statistics and rewards: numbers and money are shown at once, then the bar of their rank fills, then the
// items appear one by one.
class BattleNormalModeBattleLogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  void HideUI() override;

protected:
  using Report = PROTO_ARENA_LOGIC::TRoleReport;
  void OnUpdate(float seconds) override;

  // What fills the bar, and by how much.
  struct Gain {
    std::vector<ExpAniEvent> runs;
    std::int64_t amount;
  };
  virtual Gain GainOf(const Report& own) const;
  void ShowGain(const Gain& gain,
                VoidFunctionCallback finished = {});  // moves the bar when it is seen for the first time
  std::shared_ptr<BattleOtherAward> mMoney, mExp;

private:
  std::shared_ptr<GradeBar> mExpBar;
  std::shared_ptr<PlayerRow> mVehicle;
  RewardReveal mItems{"结算中奖励物品出现"};
  std::optional<std::string> mSeen;  // battle whose rewards have been revealed
  bool mFirst = true;                // they are being revealed now
};

// The same after a battle for the ladder: the bar is that of its grades.
class BattleRankModeAwardLogic final : public BattleNormalModeBattleLogic {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  Gain GainOf(const Report& own) const override;
};
