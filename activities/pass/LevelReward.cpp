/*
 * Draws a row of the pass's level list: the free reward, the honour reward and the player's
 * progress. LevelReward gets the free track's table row and looks up the honour row of the same
 * level, then hands each to a PassReward. Clicks travel the other way, from the item through
 * PassReward to LevelReward's own OnSelect.
 */
#include "activities/pass/LevelReward.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "state/garage/items/ItemPicture.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/motion/Effects.h"

#include <utility>

// ---- PassReward

void PassReward::LoadUI() {
  mItem = MakeCell<PublicRewardItem>(0, Part<engine::Node>("Item"));
  // The row is read at the time of the click, so a cell that has been filled again reports its
  // current reward.
  mItem->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>&) {
                                 if (mTData) OnSelect(*mTData);
                               }});
}

void PassReward::Show(const BattlePassManager& pass, const StdBattlepassAward* reward) {
  mTData = reward;
  const Items items = reward ? PassLevels::ItemsOf(*reward) : Items();
  UpdateActive(RootObj, !items.empty());
  // Also covers a null reward, whose list is empty; the lines below dereference the pointer and
  // need a first item.
  if (items.empty()) return;
  mItem->ShowReward(items[0]);
  mItem->SetIsGet(pass.IsClaimed(*reward));
  UpdateActive("Ready", pass.CanClaim(*reward));
  UpdateActive("HonorLockObj", reward->Type == PassLevels::kHonour && !pass.BattlePassHonorUnlock);
  UpdateActive("More", items.size() > 1);
  if (items.size() <= 1) return;
  if (const auto* more = GetMetaData<StdItem>(items[1].id)) UpdateTexture("MoreIcon", PictureOfItem(*more));
  UpdateLabel("MoreCount", Format("+{0}", items[1].count));
  constexpr float kHad = 0.45f;
  UpdateAlpha(Part<engine::Widget>("More"), pass.IsClaimed(*reward) ? kHad : 1);
}

// ---- LevelReward: both rewards of a level

void LevelReward::LoadUI() {
  need("NRewardScrollView", mNormal);
  need("SRewardScrollView", mHonour);
  for (PassReward* reward : {mNormal.get(), mHonour.get()})
    reward->OnSelect = {*this, [this](const StdBattlepassAward& chosen) { OnSelect(chosen); }};
}

void LevelReward::Show(const BattlePassManager& pass, const StdBattlepassAward& normal) {
  // A reload with the same row leaves a running effect alone; only a change of row stops it.
  if (std::exchange(mTData, &normal) != &normal)  // the list has moved on during another level's effect
    UIHelper::PlayParitcle(Part<engine::Node>("razi_ui_BattlePassFrame_jiesuo2"), false);
  UpdateLabel("levelLabel", Format("{0}", normal.Level));
  mNormal->Show(pass, &normal);
  mHonour->Show(pass, pass.GetStdBPAByTypeAndLev(PassLevels::kHonour, std::uint32_t(normal.Level)));
  // With the player at level 5, rows 1 to 5 are at full strength, row 5 is also marked as the
  // current one, and row 6 is dimmed to 0.55.
  const bool reached = std::int64_t(pass.BattlePassLevel) >= normal.Level;
  constexpr float kDim = 0.55f;
  UpdateAlpha(Part<engine::Widget>("Body"), reached ? 1 : kDim);
  UpdateActive("Now", std::int64_t(pass.BattlePassLevel) == normal.Level);
  if (reached && pass.BattlePassHonorUnlock) PlayUnlock(pass, normal.Level);
}

// The effect is played once for each player and level.
void LevelReward::PlayUnlock(const BattlePassManager& pass, int level) {
  // Level 3 for player 42 in activity 7 ends in _3_42_7, so another activity ID lets the effect
  // play again.
  const std::string key =
      Format("PrefsType_BattlePassUnlockAward_{0}_{1}_{2}", level, GlobalDatas::Datas().Uid, pass.CurAcivityid);
  if (GamePrefs::GetBoolValue(key)) return;
  GamePrefs::SetBoolValue(key, true);
  UIHelper::PlayParitcle(Part<engine::Node>("razi_ui_BattlePassFrame_jiesuo2"), true);
}
