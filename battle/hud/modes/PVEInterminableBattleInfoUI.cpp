/*
 * Lists the players of the own side by merit, with the buffs that each of them holds, and explains
 * a buff while it is pressed. Data goes down: the screen passes facts to a player's row, which
 * merges equal buffs and passes them on to the small icons. Presses come back up through the
 * `pressed` callbacks of icon and row, until the screen opens or closes the tips.
 */
#include "battle/hud/modes/PVEInterminableBattleInfoUI.h"

#include "ui/UISubsystem.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

// ---- InterminableBattlePlayerBuffItem: a buff

void InterminableBattlePlayerBuffItem::LoadUI() {
  // Both events share this handler. `held` is captured by value, so each registration keeps its
  // own answer: true for down, false for up.
  const auto press = [this](bool held) -> CanvasEventListener::IntDelegate {
    return {*this, [this, held](Ref<engine::Node>, int, engine::Vec2) { pressed(*this, held); }};
  };
  AddCanvasPressDownCallback(RootObj, press(true));
  AddCanvasPressUpCallback(RootObj, press(false));
}

void InterminableBattlePlayerBuffItem::ReloadDatas(InterminableBufferData buffer) {
  mTData = buffer;
  UpdateSprite("BuffIcon", buffer.GetBufferIcon());
  UpdateSprite("BuffQuality", buffer.QualityColorSprite() + "1");
  UpdateLabel("Count", buffer.count > 1 ? std::to_string(buffer.count) : "");
}

// ---- InterminableBattleInfoPlayerItem: a player

void InterminableBattleInfoPlayerItem::LoadUI() {
  need("BuffsGrid", mBuffsGrid);
  // Attached once per new cell. In ReloadDatas, each refill would add a further handler.
  mBuffsGrid.OnNew([this](InterminableBattlePlayerBuffItem& item) {
    item.pressed += {*this, [this](const InterminableBattlePlayerBuffItem& one, bool held) { pressed(one, held); }};
  });
}

void InterminableBattleInfoPlayerItem::ReloadDatas(PlayerFacts facts) {
  // Some can be chosen after each wave. They share an icon, since there wouldn't be room for all.
  std::vector<InterminableBufferData> buffs;
  for (const InterminableBufferData& buffer : InterminableBuffs::Ins().held[int(facts.index)]) {
    // Only the first of equal buffs gets an icon, and each later one raises its count: A, B, A
    // becomes A, B, with one more on A. These are copies, so the counts in `held` don't change.
    const auto same = std::ranges::find(buffs, buffer.mStdScienceBuff, &InterminableBufferData::mStdScienceBuff);
    if (same == buffs.end())
      buffs.push_back(buffer);
    else
      ++same->count;
  }
  mBuffsGrid.Show(std::move(buffs), &InterminableBattlePlayerBuffItem::ReloadDatas);
  // Comes last because it moves `facts` away, whose index the loop above needs.
  RosterRow::ReloadDatas(std::move(facts));
}

// ---- PVEInterminableBattleInfoUI

void PVEInterminableBattleInfoUI::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { UISubsystem::CloseUI(this); }};
  AddWidgetClickCallback(mRoot, OnCloseUI);
  need("Players", mPlayers);
  mPlayers.OnNew([this](InterminableBattleInfoPlayerItem& item) {
    item.pressed += {this, &PVEInterminableBattleInfoUI::ShowBufferInfoTips};
  });
}

void PVEInterminableBattleInfoUI::ShowUI(const Param& param) {
  mCover.emplace(BattleCover::kStopsAndHides);
  Screen::ShowUI(param);
}
void PVEInterminableBattleInfoUI::HideUI() {
  mCover.reset();
  Screen::HideUI();
}

void PVEInterminableBattleInfoUI::ReloadDatas() {
  PlayerCamps camps = PlayerCamps::Of(ArenaRoster::Ins().ArenaLoadingPlayers);
  camps.SortByMerit();
  mPlayers.Show(camps.own, &InterminableBattleInfoPlayerItem::ReloadDatas);
  // A refill can give the pressed icon another buff, so open tips are closed.
  UpdateActive("BufferTipsObj", false);
}

void PVEInterminableBattleInfoUI::ShowBufferInfoTips(const InterminableBattlePlayerBuffItem& item, bool held) {
  UpdateActive("BufferTipsObj", held);
  if (!held) return;
  const InterminableBufferData& buffer = item.ItemDatas();
  UpdateSprite("BufferIcon", buffer.GetBufferIcon());
  UpdateSprite("BufferQuality", buffer.QualityColorSprite() + "1");
  UpdateLabel("BufferName", buffer.GetBufferName());
  UpdateLabel("BufferDesc", buffer.GetBufferDesc());
  const Ref<engine::Node> tips = GetUIGameObject(mRoot, "BufferTipsObj");
  constexpr engine::Vec3 kLeft{-190, 0, 0};  // units; left of the pressed buff
  // Tips and icon can have different parents, so the position goes through world space. An icon at
  // x = 100 in the parent of the tips puts them at -90.
  tips->SetLocalPosition(tips->Parent()->PointToLocal(item.GetItemObj()->Position()) + kLeft);
  UICommonUtil::PlayAnimation(tips);
}
