/*
 * Lets a player pick a map, rules, players per side, a password and whether spectators may watch,
 * then sends these as a request to create a room or to change the current one. isClearData_
 * decides which: ShowUI settles it and loads the starting values, and the texts, the closing
 * conditions and the request follow it. The map drives the other choices: onSelectMap limits the
 * player count, and ReloadDatas rebuilds the list of rules. Settings reads the selection and the
 * controls at the moment of sending.
 */
#include "match/custom_room/FreedomCreateRoomUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "rules/battle/RoomRules.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>

using namespace PROTO_TEAM;

namespace {

constexpr std::uint32_t kDefaultPlayers = 5;  // players on each side
constexpr std::pair<const char*, std::int64_t> kSizes[] = {
    {"SmallButton", 0}, {"MiddleButton", 8}, {"BigButton", 12}};  // team sizes; 0: all

// Sorted by team size, then by ID, so neither the list nor the default map, which is the first
// row, depends on the table's own order. The pointers refer to rows of the table and own nothing.
std::vector<const StdCustomMatchConfig*> MapsOfSize(std::int64_t size) {
  std::vector<const StdCustomMatchConfig*> rows;
  for (const StdCustomMatchConfig& row : GetMetaDataMap<StdCustomMatchConfig>())
    if (size == 0 || row.Teamsize == size) rows.push_back(&row);
  std::ranges::sort(rows, {}, [](const StdCustomMatchConfig* row) { return std::pair(row->Teamsize, row->ID); });
  return rows;
}

}  // namespace

void CreateMapItem::ReloadDatas(const StdCustomMatchConfig* row) {
  mTData = row;
  UpdateLabel("MapNameLabel", L(row->mapName));
  UpdateLabel("FightModeLabel", Format(L("ID_FreedomRoomTeamPersonLimit"), row->Teamsize));
  UpdateTexture("MiniMapTexture", GamePathHelper::GetSceneScaleMapByName(row->clientFile));
}

void CreateRulesItem::ReloadDatas(std::uint32_t rules) {
  mTData = rules;
  UpdateLabel("RulesLabel", RulesName(rules));
}

void FreedomCreateRoomUILogic::LoadResource() {
  ClosesWith("CloseButton");
  listMapItem_.OnNew([this](CreateMapItem& map) { map.OnSelect = {this, &FreedomCreateRoomUILogic::onSelectMap}; });
  need("MiniMapGrid", listMapItem_);
  rulesItems_.OnNew([this](CreateRulesItem& rules) { rules.OnSelect = {this, &FreedomCreateRoomUILogic::OnRules}; });
  need("RulesGrid", rulesItems_);
  need("PlayerNumber", players_);
  need("PasInput", password_);
  need("WatchRadionBtn", watch_);
  need("CreateButton").click(this, &FreedomCreateRoomUILogic::OnCreateRoom);
  for (std::size_t i = 0; i < std::size(kSizes); ++i)
    need(kSizes[i].first).click({*this, [this, i](const Ref<engine::Node>&) { ShowMaps(int(i)); }});
}

// Shows the room's settings, or those that most players use for a new room.
void FreedomCreateRoomUILogic::ShowUI(const Param& param) {
  if (IsCovered() && !isClearData_) return Screen::ShowUI(param);  // back from another team: to what they had chosen
  // Without a parameter the mode of the previous showing stays. Changing a room needs a team, so
  // if there is none the screen falls back to creating one.
  if (param) isClearData_ = param.Int().value_or(0) != 0;
  const FreedomModeDataManager& rooms = FreedomModeDataManager::Ins();
  isClearData_ = isClearData_ && rooms.team;
  Listen(FreedomModeDataManager::Ins().team.changed, &FreedomCreateRoomUILogic::OnTeam);
  const auto all = MapsOfSize(0);
  const FreedomRoom& room = rooms.CurRoomInfo;
  // A room whose map can't be found gets the first row instead. With an empty table the selection
  // is null, which ReloadDatas and OnCreateRoom both check before they use it.
  curSelectCustomMatchConfig_ = isClearData_ && room.Map() ? room.Map() : all.empty() ? nullptr : all.front();
  rules_ = isClearData_ ? std::uint32_t(room->BattleMode) : 1;
  Screen::ShowUI(param);
  password_->SetValue(isClearData_ ? std::string(room->Password) : "");
  watch_->SetValue(!isClearData_ || room->bWarchWar);
  players_.ReloadDatas(curSelectCustomMatchConfig_ ? std::uint32_t(curSelectCustomMatchConfig_->Teamsize) : 1,
                       isClearData_ ? room->TeamFightRoleCountMax : kDefaultPlayers);
  ShowMaps(0);
}

// Being in a room is expected while changing it, so that alone doesn't outdate the screen; only
// the creating mode ends when the player gets a room.
bool FreedomCreateRoomUILogic::IsOutdated() const { return !isClearData_ && OwnTeamRoom(); }

// Only the owner may change a room.
void FreedomCreateRoomUILogic::OnTeam() {
  if (isClearData_ && !FreedomModeDataManager::Ins().team.OwnerisCaptain()) UISubsystem::CloseUI(this);
}

void FreedomCreateRoomUILogic::ReloadDatas() {
  UpdateLabel("TitleLabel", L(isClearData_ ? "ID_FreedomModeRoomSeting" : "ID_FreedomModeCreateRoom"));
  UpdateLabel("CreateButton", L(isClearData_ ? "ID_FreedomModeModify" : "ID_FreedomModeCreate"));
  UpdateLabel("RoomInput", Format(L("ID_FreedomModewhosRoom"), GlobalDatas::Datas().Name));
  if (!curSelectCustomMatchConfig_) return;
  listMapItem_.Each([this](CreateMapItem& map, int) { map.MapSelect(curSelectCustomMatchConfig_); });
  std::vector<std::uint32_t> rules;
  for (const ItemCount& one : RulesOf(*curSelectCustomMatchConfig_)) rules.push_back(std::uint32_t(one.id));
  // Rules chosen for one map may not exist on the next. With rules 3 chosen and a map that offers
  // 1 and 2, the choice becomes 1; rules that the new map also offers stay chosen.
  if (!rules.empty() && std::ranges::find(rules, rules_) == rules.end()) rules_ = rules.front();
  rulesItems_.Show(std::move(rules), [this](CreateRulesItem& item, std::uint32_t one) {
    item.ReloadDatas(one);
    item.Select(rules_);
  });
}

// The selected map stays selected, even if the list doesn't contain it; if it does, it is in view.
void FreedomCreateRoomUILogic::ShowMaps(int select) {
  for (int i = 0; i < int(std::size(kSizes)); ++i) UpdateEnabled(Find<engine::Button>(kSizes[i].first), i != select);
  auto maps = MapsOfSize(kSizes[select].second);
  // The place is worked out before the call below, because that call moves the rows out of maps.
  const WrapReload place = InSight(listMapItem_.List(), maps, curSelectCustomMatchConfig_);
  listMapItem_.Show(
      std::move(maps),
      [this](CreateMapItem& map, const StdCustomMatchConfig* row) {
        map.ReloadDatas(row);
        map.MapSelect(curSelectCustomMatchConfig_);
      },
      place);
  ReloadDatas();
}

void FreedomCreateRoomUILogic::onSelectMap(const StdCustomMatchConfig* row) {
  curSelectCustomMatchConfig_ = row;
  // The count is lowered to the new team size but not raised: 10 players become 8 on a map for 8,
  // and stay 8 on going back to a map for 12.
  players_.ReloadDatas(std::uint32_t(row->Teamsize), std::min(players_.GetItemCount(), std::uint32_t(row->Teamsize)));
  ReloadDatas();
}
void FreedomCreateRoomUILogic::OnRules(std::uint32_t rules) {
  rules_ = rules;
  ReloadDatas();
}

// Both requests share these fields, so one template fills either. The selected map is dereferenced
// unchecked; OnCreateRoom returns early without one. MapID depends on the map and the rules
// together, so it is derived here instead of being stored.
template <class Request> Request FreedomCreateRoomUILogic::Settings() const {
  const StdCustomMatchConfig& map = *curSelectCustomMatchConfig_;
  return {.RoomName = Format(L("ID_FreedomModewhosRoom"), GlobalDatas::Datas().Name),
          .Password = password_->Value(),
          .TeamModeID = std::uint32_t(map.StdTeamModeid),
          .RoleNum = players_.GetItemCount(),
          .MatchModeID = std::uint32_t(map.ID),
          .MapID = LogicMapOf(map, rules_),
          .BattleMode = rules_,
          .bWarchWar = watch_->Value()};
}

// The screen stays open until the server has accepted the room.
void FreedomCreateRoomUILogic::OnCreateRoom() {
  if (!curSelectCustomMatchConfig_) return;
  if (isClearData_) {
    const FreedomModeDataManager& rooms = FreedomModeDataManager::Ins();
    // A smaller room must still hold everyone in it. With 4 players a side and spectators off
    // there are 8 places, so a team of 9 gets the toast and no request is sent.
    const std::size_t places = 2 * players_.GetItemCount() + (watch_->Value() ? rooms.CurRoomInfo.MostGuests() : 0);
    if (rooms.team->Members.size() > places) return UIHelper::ShowToast({L("ID_RoomTooSmall")});
    return void(NetSubsystem::Send(Settings<TCM_TEAM_CHANGE_CUSTOM>()));
  }
  if (!password_->Value().empty()) return CreateRoom();
  UIHelper::PushDialog({.Desc = L("ID_FreedomModeNoPaswordTip"),
                        .OKStr = L("ID_FreedomModeCreate"),
                        .OKCallback = {*this, [this] { CreateRoom(); }},
                        .CancelStr = L("ID_Cancel")});
}
void FreedomCreateRoomUILogic::CreateRoom() { NetSubsystem::Send(Settings<TCM_TEAM_CREATE_CUSTOM>()); }
