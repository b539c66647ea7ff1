/*
 * Shows the reward cards either one at a time or all together, as mAll decides. ReloadDatas does
 * the drawing for a tap, for the timer and for news from DoubleRewards, and starts the countdown
 * anew each time.
 */
#include "activities/double/DoubleRewardTips.h"

#include "base/Format.h"
#include "state/activities/double/DoubleRewards.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

namespace {

constexpr float kSwitchEvery = 5;  // seconds

}  // namespace

void DoubleRewardItem::ReloadDatas(PROTO_DOUBLE_REWARD::stDouble offer) {
  const StdDouble* row = GetMetaData<StdDouble>(offer.card_id);
  // A card without a table row gets an empty description, but its count is still shown.
  UpdateLabel("doubleRewardTipLab", row ? L(row->describe) : std::string());
  UpdateLabel("doubleRewardCount", Format(L("ID_DoublerewardSuffix"), offer.count));
}

void DoubleRewardTips::LoadResource() {
  need("doubleRewardGrid", mItems);
  need("BG").click(this, &DoubleRewardTips::OnDoubleRewardSelectCallBack);
}
void DoubleRewardTips::ShowUI(const Param& param) {
  // Each opening starts with a single card, whatever was chosen before.
  mAll = false;
  Screen::ShowUI(param);
  Listen(DoubleRewards::Ins().OnReceiveDoubleRewardCallBack, &DoubleRewardTips::ReloadDatas);
}

void DoubleRewardTips::ReloadDatas() {
  mDoubleRewardSwitchTime = kSwitchEvery;
  DoubleRewards& rewards = DoubleRewards::Ins();
  const auto* next = rewards.GetNextDoubleReward();
  ActiveRoot(next);
  UpdateActive("Select", rewards.all.size() > 1);
  UpdateSprite("Select", mAll ? "double.less" : "double.more");
  // The single card is wrapped in a vector so that both modes fill the same list. Without a next
  // card the list is left alone, as the root is switched off.
  if (next) mItems.Show(mAll ? rewards.all : std::vector{*next}, &DoubleRewardItem::ReloadDatas);
}

void DoubleRewardTips::OnUpdate(float delta) {
  // The time is subtracted before mAll is tested, so it also runs while all cards are shown; the
  // tap back resets it to the full 5 seconds.
  if ((mDoubleRewardSwitchTime -= delta) <= 0 && !mAll) ReloadDatas();
}

void DoubleRewardTips::OnDoubleRewardSelectCallBack() {
  mAll = !mAll;
  ReloadDatas();
}
