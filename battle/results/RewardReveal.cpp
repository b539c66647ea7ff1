#include "battle/results/RewardReveal.h"

#include "ui/UISoundPlayer.h"

namespace {
constexpr float kTickTime = 0.25f;  // s from one item to the next
}

void RewardReveal::Show(const std::vector<std::shared_ptr<ItemData>>& items, bool atOnce) {
  mPlayin = false;
  mPlayIndex = 0;
  mItems.Show(items, [atOnce](PublicBattleResultItemUI& cell, const std::shared_ptr<ItemData>& item) {
    cell.Init(item, PublicItemUI::kPlainCount, {1, 1, 1, 1});
    cell.SetActive(atOnce);
  });
}

void RewardReveal::Begin() {
  mPlayin = true;
  mTickPlay = 0;
}

void RewardReveal::Update(float seconds) {
  if (!mPlayin || (mTickPlay -= seconds) > 0) return;
  mTickPlay = kTickTime;
  PlayNext();
}

void RewardReveal::PlayNext() {
  if (mPlayIndex >= mItems.Count()) {
    mPlayin = false;
    return;
  }
  mItems.Each([next = mPlayIndex](PublicBattleResultItemUI& cell, int index) {
    if (index == next) cell.Play();
  });
  ++mPlayIndex;
  SoundReplace::PlayUISound("结算中奖励物品出现");
}

void RewardReveal::Hide() {
  mPlayin = false;
  mItems.Each([](PublicBattleResultItemUI& cell, int) { cell.HideParticleobj(); });
}
