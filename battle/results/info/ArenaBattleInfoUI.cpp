#include "battle/results/info/ArenaBattleInfoUI.h"

#include "battle/results/info/BattleRecord.h"
#include "battle/vehicle/BattleEvents.h"
#include "ui/UISubsystem.h"

#include <algorithm>

void ArenaBattleInfoUI::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { UISubsystem::CloseUI(this); }};
  AddWidgetClickCallback(mRoot, OnCloseUI);
  need("BluePlayers", mOwn);
  need("RedPlayers", mOthers);
  need("RecordGrid", mRecord);
  BattleEvents::Ins().roster += {*this, [this] {
                                   if (IsVisible()) ReloadDatas();
                                 }};
}

void ArenaBattleInfoUI::ShowUI(const Param& param) {
  mCover.emplace(BattleCover::kStopsAndHides);
  Screen::ShowUI(param);
}
void ArenaBattleInfoUI::HideUI() {
  mCover.reset();
  Screen::HideUI();
}

PlayerCamps ArenaBattleInfoUI::Players() const {
  PlayerCamps camps = PlayerCamps::Of(ArenaRoster::Ins().ArenaLoadingPlayers);
  camps.SortByMerit();
  return camps;
}
PlayerCamps ArenaMeleeBattleInfoUI::Players() const {
  return PlayerCamps::SplitInHalves(ArenaRoster::Ins().ArenaLoadingPlayers);  // the roster is already sorted
}

void ArenaBattleInfoUI::ReloadDatas() {
  const PlayerCamps camps = Players();
  mOwn.Show(camps.own);
  mOthers.Show(camps.others);
  UpdateActive("RTitle", !camps.others.empty());  // in missions there may be no enemies yet

  // The latest lines first. The others can be scrolled to.
  const std::vector<std::string>& all = BattleRecord::Ins().Lines();
  UpdateActive("BattleRecord", !all.empty());
  if (const Ref<engine::Widget> view = Find<engine::Widget>("RecordView"))
    view->size.y = kRecordLine * float(std::min(all.size(), kRecordLines));
  mRecord.Show(std::vector<std::string>(all.rbegin(), all.rend()), &RecordInfoItem::ReloadDatas, kKeepPlace);
}
