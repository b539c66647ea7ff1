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
  mListMapItem.OnNew([this](CreateMapItem& map) { map.OnSelect = {this, &FreedomCreateRoomUILogic::onSelectMap}; });
  need("MiniMapGrid", mListMapItem);
  mRulesItems.OnNew([this](CreateRulesItem& rules) { rules.OnSelect = {this, &FreedomCreateRoomUILogic::OnRules}; });
  need("RulesGrid", mRulesItems);
  need("PlayerNumber", mPlayers);
  need("PasInput", mPassword);
  need("WatchRadionBtn", mWatch);
  need("CreateButton").click(this, &FreedomCreateRoomUILogic::OnCreateRoom);
  for (std::size_t i = 0; i < std::size(kSizes); ++i)
    need(kSizes[i].first).click({*this, [this, i](const Ref<engine::Node>&) { ShowMaps(int(i)); }});
}

// Shows the room's settings, or those that most players use for a new room.
void FreedomCreateRoomUILogic::ShowUI(const Param& param) {
  if (IsCovered() && !IsClearData) return Screen::ShowUI(param);  // back from another team: to what they had chosen
  if (param) IsClearData = param.Int().value_or(0) != 0;
  const FreedomModeDataManager& rooms = FreedomModeDataManager::Ins();
  IsClearData = IsClearData && rooms.team;
  Listen(FreedomModeDataManager::Ins().team.changed, &FreedomCreateRoomUILogic::OnTeam);
  const auto all = MapsOfSize(0);
  const FreedomRoom& room = rooms.CurRoomInfo;
  mCurSelectCustomMatchConfig = IsClearData && room.Map() ? room.Map() : all.empty() ? nullptr : all.front();
  mRules = IsClearData ? std::uint32_t(room->BattleMode) : 1;
  Screen::ShowUI(param);
  mPassword->SetValue(IsClearData ? std::string(room->Password) : "");
  mWatch->SetValue(!IsClearData || room->bWarchWar);
  mPlayers.ReloadDatas(mCurSelectCustomMatchConfig ? std::uint32_t(mCurSelectCustomMatchConfig->Teamsize) : 1,
                       IsClearData ? room->TeamFightRoleCountMax : kDefaultPlayers);
  ShowMaps(0);
}

bool FreedomCreateRoomUILogic::IsOutdated() const { return !IsClearData && OwnTeamRoom(); }

// Only the owner may change a room.
void FreedomCreateRoomUILogic::OnTeam() {
  if (IsClearData && !FreedomModeDataManager::Ins().team.OwnerisCaptain()) UISubsystem::CloseUI(this);
}

void FreedomCreateRoomUILogic::ReloadDatas() {
  UpdateLabel("TitleLabel", L(IsClearData ? "ID_FreedomModeRoomSeting" : "ID_FreedomModeCreateRoom"));
  UpdateLabel("CreateButton", L(IsClearData ? "ID_FreedomModeModify" : "ID_FreedomModeCreate"));
  UpdateLabel("RoomInput", Format(L("ID_FreedomModewhosRoom"), GlobalDatas::Datas().Name));
  if (!mCurSelectCustomMatchConfig) return;
  mListMapItem.Each([this](CreateMapItem& map, int) { map.MapSelect(mCurSelectCustomMatchConfig); });
  std::vector<std::uint32_t> rules;
  for (const ItemCount& one : RulesOf(*mCurSelectCustomMatchConfig)) rules.push_back(std::uint32_t(one.id));
  if (!rules.empty() && std::ranges::find(rules, mRules) == rules.end()) mRules = rules.front();
  mRulesItems.Show(std::move(rules), [this](CreateRulesItem& item, std::uint32_t one) {
    item.ReloadDatas(one);
    item.Select(mRules);
  });
}

// The selected map stays selected, even if the list doesn't contain it; if it does, it is in view.
void FreedomCreateRoomUILogic::ShowMaps(int select) {
  for (int i = 0; i < int(std::size(kSizes)); ++i) UpdateEnabled(Find<engine::Button>(kSizes[i].first), i != select);
  auto maps = MapsOfSize(kSizes[select].second);
  const WrapReload place = InSight(mListMapItem.List(), maps, mCurSelectCustomMatchConfig);
  mListMapItem.Show(
      std::move(maps),
      [this](CreateMapItem& map, const StdCustomMatchConfig* row) {
        map.ReloadDatas(row);
        map.MapSelect(mCurSelectCustomMatchConfig);
      },
      place);
  ReloadDatas();
}

void FreedomCreateRoomUILogic::onSelectMap(const StdCustomMatchConfig* row) {
  mCurSelectCustomMatchConfig = row;
  mPlayers.ReloadDatas(std::uint32_t(row->Teamsize), std::min(mPlayers.GetItemCount(), std::uint32_t(row->Teamsize)));
  ReloadDatas();
}
void FreedomCreateRoomUILogic::OnRules(std::uint32_t rules) {
  mRules = rules;
  ReloadDatas();
}

template <class Request> Request FreedomCreateRoomUILogic::Settings() const {
  const StdCustomMatchConfig& map = *mCurSelectCustomMatchConfig;
  return {.RoomName = Format(L("ID_FreedomModewhosRoom"), GlobalDatas::Datas().Name),
          .Password = mPassword->Value(),
          .TeamModeID = std::uint32_t(map.StdTeamModeid),
          .RoleNum = mPlayers.GetItemCount(),
          .MatchModeID = std::uint32_t(map.ID),
          .MapID = LogicMapOf(map, mRules),
          .BattleMode = mRules,
          .bWarchWar = mWatch->Value()};
}

// The screen stays open until the server has accepted the room.
void FreedomCreateRoomUILogic::OnCreateRoom() {
  if (!mCurSelectCustomMatchConfig) return;
  if (IsClearData) {
    const std::size_t places = 2 * mPlayers.GetItemCount() + (mWatch->Value() ? kRoomGuests : 0);
    if (FreedomModeDataManager::Ins().team->Members.size() > places) return UIHelper::ShowToast({L("ID_RoomTooSmall")});
    return void(NetSubsystem::Send(Settings<TCM_TEAM_CHANGE_CUSTOM>()));
  }
  if (!mPassword->Value().empty()) return CreateRoom();
  UIHelper::PushDialog({.Desc = L("ID_FreedomModeNoPaswordTip"),
                        .OKStr = L("ID_FreedomModeCreate"),
                        .OKCallback = {*this, [this] { CreateRoom(); }},
                        .CancelStr = L("ID_Cancel")});
}
void FreedomCreateRoomUILogic::CreateRoom() { NetSubsystem::Send(Settings<TCM_TEAM_CREATE_CUSTOM>()); }
