/*
 * Fills two columns of players and the kill list over a running battle. ReloadDatas asks the
 * virtual Players() for the columns, so a mode changes their split and order by overriding that
 * alone. A change of the roster reloads everything, but only while the screen is visible.
 */
#include "battle/results/info/ArenaBattleInfoUI.h"

#include "battle/results/info/BattleRecord.h"
#include "battle/vehicle/BattleEvents.h"
#include "engine/ui/arrange.h"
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
  // The cover lives from here until HideUI. Showing the screen twice still leaves one cover, since
  // emplace destroys the former.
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

// Six lines fit below ten players on a side, fewer below the twelve of a room.
static float RecordHeight(std::size_t lines, std::size_t players) {
  constexpr float kLine = 26, kPlayer = 50, kRoom = 660;  // units
  constexpr std::size_t kMost = 6;
  // Ten players leave 660 - 500 = 160 units, so 6 lines; twelve leave 60, so 2. From thirteen on
  // the max() keeps room for one line.
  const auto fit = std::size_t(std::max(kLine, kRoom - kPlayer * float(players)) / kLine);
  return kLine * float(std::min({lines, fit, kMost}));
}

void ArenaBattleInfoUI::ReloadDatas() {
  const PlayerCamps camps = Players();
  mOwn.Show(camps.own);
  mOthers.Show(camps.others);
  UpdateActive("RTitle", !camps.others.empty());  // in missions there may be no enemies yet

  // The latest lines first. The others can be scrolled to.
  const std::vector<std::string> all = BattleRecord::Ins().Lines();
  UpdateActive("BattleRecord", !all.empty());
  if (const Ref<engine::Place> view = Find<engine::Place>("RecordView")) {
    // The longer column decides how much room is left. The parent is arranged anew because the
    // height has changed.
    view->size.y = RecordHeight(all.size(), std::max(camps.own.size(), camps.others.size()));
    engine::ArrangeSoon(*view->Node().Parent());
  }
  mRecord.Show(std::vector<std::string>(all.rbegin(), all.rend()), &RecordInfoItem::ReloadDatas, kKeepPlace);
}
