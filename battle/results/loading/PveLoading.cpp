/*
 * Fills the loading screens of convoys and defences, of races, and of the tower. The first two
 * redraw their players on each roster event while visible, and the first also draws its path once
 * more when the scene has finished loading. The tower's screen listens to no events: it describes
 * the selected floor and lists its enemies. What they show comes from shared managers and tables,
 * so those must be filled before ReloadDatas runs.
 */
#include "battle/results/loading/PveLoading.h"

#include "base/Format.h"
#include "battle/results/pve/MissionMarks.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/event/EventSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "core/util/Geometry.h"
#include "resources/GamePathHelper.h"
#include "scene/EnvorimentSetter.h"
#include "state/activities/tower/TowerFloor.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_activity.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

namespace {

// The other side is dropped here, so opponents never appear in the list.
std::vector<PlayerFacts> OwnSide() { return PlayerCamps::Of(ArenaRoster::Ins().ArenaLoadingPlayers).own; }

}  // namespace

// ---- ArenaPveLoadingUI: convoys and defences

void ArenaPveLoadingUI::LoadResource() {
  need("PlayerList", mPlayers);
  need("UIPathObj", mPath);
  BattleEvents::Ins().roster += {*this, [this] {
                                   if (IsVisible()) ShowPlayers();
                                 }};
  // The positions on the map's picture are only known when the map is loaded.
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Finished,
                                    {*this, [this](const MessageObject&) { ShowPath(); }});
}

void ArenaPveLoadingUI::ReloadDatas() {
  ShowPlayers();
  UpdateLabel("UI_BattleTitleLabel", L(ArenaMatch::Ins().ArenaMapName));
  UpdateTexture("UI_MapTexture", GamePathHelper::GetMipMap(ArenaMatch::Ins().ClientSceneName));
  // The match mode is the key of the table's row. Without a row the description is emptied.
  const auto* mode = GetMetaData<StdPveMode>(std::int64_t(ArenaMatch::Ins().MatchMode));
  UpdateLabel("UI_MissionDesLabel", mode ? L(mode->desc) : "");
  ShowConditions();
}

// Again whenever somebody is ready, or has taken the place of a computer player.
void ArenaPveLoadingUI::ShowPlayers() {
  mPlayers.Show(OwnSide());
  // Must follow Show, because ShowVictories reads the player from the row's own data.
  mPlayers.Each([this](const RosterRow& row, int) { ShowVictories(row); });
}

// How often the player has won at each difficulty.
void ArenaPveLoadingUI::ShowVictories(const RosterRow& row) {
  // The answer may come after the list has been redrawn. So the id is copied when asking and
  // compared with the one in the row now; otherwise one player's victories could appear beside
  // another's name.
  const auto show = [&row, asked = row.ItemDatas().roleId](const OtherRoleInfo& role) {
    if (row.ItemDatas().roleId != asked) return;  // somebody else has taken the place
    const Ref<engine::Node> object = row.GetItemObj();
    UISetters::UpdateActive(UIBinding::GetUIGameObject(object, "Victories"), true);
    const std::uint32_t victories[] = {role.about.pve_count_d1, role.about.pve_count_d2, role.about.pve_count_d3};
    for (std::size_t i = 0; i < std::size(victories); ++i)
      UISetters::UpdateLabel(object, "Diff" + std::to_string(i + 1) + "NumLabel", std::to_string(victories[i]));
  };
  // Hidden before asking, not after: an answer that is given at once would otherwise be hidden
  // again. It also removes the numbers of the row's former player.
  UISetters::UpdateActive(UIBinding::GetUIGameObject(row.GetItemObj(), "Victories"), false);  // for computer players
  OtherRoles::Ins().GetOtherRoleInfo(row.ItemDatas().roleId, {row, show});
}

void ArenaPveLoadingUI::ShowConditions() {
  const auto purposes = PVEDataManager::Ins().Purposes();
  // Each id has a fixed label, so a missing condition leaves a gap: with 1 and 3 only, the second
  // label is hidden and the third keeps its place.
  for (const std::uint32_t id : {1u, 2u, 3u}) {
    const std::string label = "UI_PveloadMissCondition" + std::to_string(id);
    const auto found = std::ranges::find(purposes, id, [](const auto& purpose) { return std::uint32_t(purpose.id); });
    UpdateActive(label, found != purposes.end());
    if (found == purposes.end()) continue;
    const auto [text, limit] = PurposeText(id, found->p);
    // The tags around the limit color it alone; the text before it keeps the label's color.
    UpdateLabel(label, Format("{0} [7FFF00]{1}[-]", text, limit));
  }
}

void ArenaPveLoadingUI::ShowPath() {
  std::vector<engine::Vec2> points;
  const auto& escort = PVEDataManager::Ins().SM_escortRule;
  if (const Ref<engine::Widget> map = Find<engine::Widget>("UI_MapTexture"); map && escort)
    for (const auto& point : escort->points) {
      // The normalized position is scaled by the picture's size: 0.25 on a width of 400 becomes x
      // = 100. So the path fits whatever size the picture has.
      const engine::Vec3 at = EnvorimentSetter::GetNormlizedMapPos(GameUtil::ToGamePos(point));
      points.push_back({at.x * map->size.x, at.y * map->size.y});
    }
  // Also called with no points, so that an earlier path disappears.
  mPath.Show(points,
             [](Cell<engine::Vec2>& cell, engine::Vec2 at) { cell.GetItemObj()->SetLocalPosition({at.x, at.y, 0}); });
  const auto mark = [this](const char* flag, engine::Vec2 at) {
    const Ref<engine::Node> node = Find<engine::Node>(flag);
    UpdateActive(node, true);
    if (node) node->SetLocalPosition({at.x, at.y, 0});
  };
  // Without a map or a convoy there are no points, and front() and back() need at least one. With
  // a single point both flags stand on it.
  if (points.empty()) return;
  mark("StartFlag", points.front());
  mark("EndFlag", points.back());
}

// ---- races and the tower

void ArenaPveRaceLoadingUILogic::LoadResource() {
  need("PlayerList", mPlayers);
  BattleEvents::Ins().roster += {*this, [this] {
                                   if (IsVisible()) ShowPlayers();
                                 }};
}

void ArenaPveRaceLoadingUILogic::ShowPlayers() {
  PlayerCamps racers = PlayerCamps::Of(ArenaRoster::Ins().ArenaLoadingPlayers);
  // The list shows one side only, so the others are appended to it, behind the player's own camp.
  std::ranges::move(racers.others, std::back_inserter(racers.own));
  for (PlayerFacts& racer : racers.own) racer.ownCamp = true;  // no sides, so all are ready in the same colour
  mPlayers.Show(std::move(racers.own));
}

void ArenaPveRaceLoadingUILogic::ReloadDatas() {
  ShowPlayers();
  // A map without a row in the race table leaves the labels and the picture as they are, but the
  // racers are already shown.
  if (const auto* map = GetMetaData<StdLogicMapMatchRace>(ArenaMatch::Ins().ClientMapId)) {
    UpdateLabel("UI_MapNameLabel", L(map->mapName));
    UpdateLabel("UI_PveModeNameLabel", L(map->loadingtype));
    UpdateTexture("MapbgTexture", GamePathHelper::GetVehicleTexturePath(map->loading));
  }
}

void ArenaClimbTowerLoadingUILogic::ReloadDatas() {
  const StdClimbingTower* floor = TowerFloor::Selected();
  // Without a selected floor nothing is changed, the list of enemies included.
  if (!floor) return;
  UpdateLabel("TitleLabel", L(floor->CheckpointName));
  UpdateLabel("DesLabel", L(floor->describe));
  UpdateTexture("BattleIconTexture", TowerFloor::Picture(floor->FigureCaptions));
  std::vector<PlayerFacts> enemies;
  // An enemy is a row with nothing but its vehicle. A vehicle that is named twice gets two rows.
  for (const std::uint32_t vehicle : TowerFloor::Enemies(*floor)) enemies.push_back({.vehicle = vehicle});
  mEnemys.Show(std::move(enemies), &PlayerRow::ReloadDatas);
}
