/*
 * Shows the known custom rooms in pages and lets the player filter, search, join or watch them.
 * Ask requests the list from the server, and OnRooms redraws when it has come. ReloadDatas does
 * the local work in a fixed order: text search, the chosen filter, sorting, then cutting out the
 * current page. Handlers change the search text, the page or a filter first and redraw afterwards.
 * A tap on a row goes to EnterRoom, to the password dialog or to watching the battle.
 */
#include "match/custom_room/FreedomModeRoomListUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Number.h"
#include "lobby/stage/ArenaEntry.h"
#include "net/session/NetSubsystem.h"
#include "state/match/custom_room/CustomRoomRequests.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>
#include <utility>

// A declaration is enough here, as these screens are only named as template arguments when they
// are pushed.
class FreedomCreateRoomUILogic;
class FreedomRoomPaswordUILogic;

using namespace PROTO_TEAM;

namespace {

constexpr int kRoomsOfPage = 8;
constexpr double kRefreshWait = 10;  // s between two refreshes by the player
constexpr double kAsksEvery = 10;    // s; rooms open and battles end while players wait here

// Each battlefield once, although it has a row for each team size. Those rows have its name in common.
std::vector<DropDownData> MapEntries() {
  // The rows are sorted by ID first, so an entry carries the lowest ID among the rows with its
  // name. Keeps turns that ID back into a name, which lets one entry match the map at every team
  // size.
  std::vector<DropDownData> entries{{L("ID_RoomAnyMap"), 0}};
  std::vector<const StdCustomMatchConfig*> rows;
  for (const StdCustomMatchConfig& row : GetMetaDataMap<StdCustomMatchConfig>()) rows.push_back(&row);
  std::ranges::sort(rows, {}, &StdCustomMatchConfig::ID);
  for (const StdCustomMatchConfig* row : rows)
    if (std::string name = L(row->mapName); std::ranges::find(entries, name, &DropDownData::DDText) == entries.end())
      entries.push_back({std::move(name), int(row->ID)});
  return entries;
}

std::vector<DropDownData> Entries(std::initializer_list<const char*> texts) {
  std::vector<DropDownData> entries;
  // The value of an entry is its position, as the size is read before the entry is added. The
  // first is therefore 0, which Keeps takes as no filter, and the order of the texts must agree
  // with the numbers compared there.
  for (const char* text : texts) entries.push_back({L(text), int(entries.size())});
  return entries;
}

std::vector<DropDownData> RulesEntries() {
  std::vector<DropDownData> entries;
  // Rules 0 stands first as the choice that filters nothing; 1 to 4 are compared with the room's
  // BattleMode.
  for (std::uint32_t rules = 0; rules <= 4; ++rules) entries.push_back({RulesName(rules), int(rules)});
  return entries;
}

}  // namespace

// ---- GridRoomItem: one room

void GridRoomItem::LoadUI() {
  need("RIJoinButton").click({*this, [this](const Ref<engine::Node>&) { OnJoin(); }});
  need("RIWatchButton").click({*this, [this](const Ref<engine::Node>&) { OnWatch(); }});
}

void GridRoomItem::ReloadDatas(FreedomRoom room) {
  mTData = std::move(room);
  const FreedomRoom& shown = mTData;
  UpdateActive("LockSprite", shown.IsPassword());
  UpdateLabel("RIIDLabel", std::to_string(shown->TeamID));
  UpdateLabel("RIRoomNameLabel", shown->TeamName);
  UpdateLabel("RIMapNameLabel", shown.GetMapNameByMatchConfigID());
  UpdateLabel("RIFightModeLabel", RulesName(shown->BattleMode));
  UpdateLabel("RIFightStateLabel", L(shown.IsFighting() ? "FMState_Fighting" : "FMState_FightReady"));
  // TeamFightRoleCountMax counts one side, so it is doubled: 3 players in a room for 5 a side show
  // as 3/10.
  UpdateLabel("RIFightNumLabel", Format("{0}/{1}", shown->TeamFightRoleCount, 2 * shown->TeamFightRoleCountMax));
  UpdateLabel("RIViewNumLabel", Format("{0}/{1}", shown->TeamWatchRoleCount, shown.GuestSeats()));
  // Joining disappears once the battle runs, but is merely disabled while the room is full, since
  // a place may become free.
  UpdateActive("RIJoinButton", !shown.IsFighting());
  UpdateEnabled(Find<engine::Button>("RIJoinButton"), !shown.bRoomFull());
  UpdateActive("RIWatchButton", shown.CanWatch() || shown.CanWatchWithPassword());
  UpdateEnabled(Find<engine::Button>("RIWatchButton"), shown->TeamWatchRoleCount < shown.GuestSeats());
}

void GridRoomItem::OnJoin() {
  if (mTData.IsPassword())
    UISubsystem::PushUIPlugin<FreedomRoomPaswordUILogic>(nullptr, RoomDoor{.RoomID = mTData->TeamID});
  else
    EnterRoom({.RoomID = mTData->TeamID}, "");
}

void GridRoomItem::OnWatch() {
  // The button is also shown for rooms that can be watched only with a password. Those take the
  // way of OnJoin, which asks for it.
  if (!mTData.CanWatch()) return OnJoin();
  // The room's data and the watch call use different protocol types, so the fields and gateways
  // are copied one by one. The dialog's callback holds its own copies, so it doesn't depend on
  // what this row shows when the player confirms.
  PROTO_FRIEND::TFightInfo fight{.fighting = mTData->fightInfo->fighting,
                                 .fightBattleID = mTData->fightInfo->fightBattleID,
                                 .fightToken = mTData->fightInfo->fightToken};
  for (const TAreanGateway& one : mTData->fightInfo->gateway)
    fight.gateway.push_back({.unID = one.unID, .szAddress = one.szAddress, .unPort = one.unPort, .unType = one.unType});
  UIHelper::PushDialog(
      {.Desc = Format(L("ID_FreedomRoomLookBattle"), mTData->TeamName),
       .OKStr = L("ID_LookBattle"),
       .OKCallback = [owner = std::string(mTData->CaptainID), fight] { ArenaEntry::Watch(owner, fight); },
       .CancelStr = L("ID_Cancel")});
}

// ---- FreedomModeRoomListUILogic: the list of rooms

void FreedomModeRoomListUILogic::LoadResource() {
  ClosesWith("CloseButton");
  // In the order of Column, because titles_ is indexed with it elsewhere.
  constexpr const char* kTitles[] = {"GTID", "GTMapName", "GTMode", "GTStatue"};
  for (std::size_t i = 0; i < titles_.size(); ++i) {
    titles_[i] = AddSubUI<GridTitle>(kTitles[i]);
    titles_[i]->OnSelectDropDown = {this, &FreedomModeRoomListUILogic::OnFilter};
    titles_[i]->OnPop = {this, &FreedomModeRoomListUILogic::OnPop};
  }
  need("DataGrid", listRoomItem_);
  need("mNameInput", nameInput_);
  need("CDBackground", grid_);
  need("FindButton").click(this, &FreedomModeRoomListUILogic::onClickFindRoom);
  need("RefreshButton").click(this, &FreedomModeRoomListUILogic::OnClickRefreshRoomList);
  need("FastJoinButton").click(this, &FreedomModeRoomListUILogic::OnFastJoin);
  need("CreateButton").click(this, &FreedomModeRoomListUILogic::OnClickCreateRoom);
  need("LeftSprite").click({*this, [this](const Ref<engine::Node>&) { Turn(-1); }});
  need("RightSprite").click({*this, [this](const Ref<engine::Node>&) { Turn(1); }});
}

void FreedomModeRoomListUILogic::ShowUI(const Param& param) {
  Listen(FreedomModeDataManager::Ins().OnRoomList, &FreedomModeRoomListUILogic::OnRooms);
  Listen(FreedomModeDataManager::Ins().OnMissed, &FreedomModeRoomListUILogic::Ask);
  titles_[kLock]->SetSortDownListData(Entries({"ID_ALL", "RMRoomSet_Encrypt", "RMRoomSet_NoEncrypt"}));
  titles_[kMap]->SetSortDownListData(MapEntries());
  titles_[kRules]->SetSortDownListData(RulesEntries());
  titles_[kState]->SetSortDownListData(Entries({"ID_ALL", "FMState_FightReady", "FMState_Fighting"}));
  // On returning from a covering screen the filters, the search text and the page are kept.
  // Otherwise all are reset, but the list is requested in both cases.
  const bool returns = IsCovered();  // from a room: to the same ones
  for (const Ref<GridTitle>& title : titles_) {
    if (!returns) title->Choose(0);
    title->ShowUI({});
  }
  if (!returns) {
    nameInput_->SetValue("");
    typed_.clear();
    page_ = 0;
  }
  Screen::ShowUI(param);
  Ask();
}
void FreedomModeRoomListUILogic::HideUI() {
  for (const Ref<GridTitle>& title : titles_) title->HideUI();
  Screen::HideUI();
}

bool FreedomModeRoomListUILogic::IsOutdated() const { return OwnTeamRoom() != nullptr; }

// The first filter with a choice decides and later ones aren't looked at. This works because
// OnFilter resets the others. A map value without a row in the table counts as no map filter.
bool FreedomModeRoomListUILogic::Keeps(const FreedomRoom& room) const {
  const auto chosen = [this](Column column) { return titles_[column]->SelectVal; };
  if (const int lock = chosen(kLock)) return room.IsPassword() == (lock == 1);
  if (const auto* map = GetMetaData<StdCustomMatchConfig>(chosen(kMap)))
    return room.GetMapNameByMatchConfigID() == L(map->mapName);
  if (const int rules = chosen(kRules)) return int(room->BattleMode) == rules;
  if (const int state = chosen(kState)) return room.IsFighting() == (state == 2);
  return true;
}

void FreedomModeRoomListUILogic::ReloadDatas() {
  std::vector<FreedomRoom> rooms = FreedomModeDataManager::Ins().GetFuzzySearchList(typed_);
  std::erase_if(rooms, [this](const FreedomRoom& room) { return !Keeps(room); });
  // A fixed order by ID keeps rooms from changing places between refreshes.
  std::ranges::sort(rooms, {}, [](const FreedomRoom& room) { return room->TeamID; });
  const int count = int(rooms.size());
  // Rounds up: 17 rooms give (17 + 7) / 8 = 3 pages. An empty list still counts as one page, so
  // the label reads 1/1.
  pages_ = std::max(1, (count + kRoomsOfPage - 1) / kRoomsOfPage);
  // The list may have shrunk since the last time. This also keeps the erase below in range: on the
  // last page of 17 rooms, page_ is 2, 16 rooms are dropped and one remains.
  if (page_ >= pages_) page_ = 0;
  UpdateLabel("PageLabel", Format("{0}/{1}", page_ + 1, pages_));
  UIHelper::SetButtonEnabled(Find<engine::Button>("LeftSprite"), page_ > 0);
  UIHelper::SetButtonEnabled(Find<engine::Button>("RightSprite"), page_ + 1 < pages_);
  // Before the first answer an empty list means nothing yet, so the notice waits for came_.
  UpdateActive("NoRooms", came_ && rooms.empty());
  rooms.erase(rooms.begin(), rooms.begin() + page_ * kRoomsOfPage);
  rooms.resize(std::min(rooms.size(), std::size_t(kRoomsOfPage)));
  listRoomItem_.Show(std::move(rooms), &GridRoomItem::ReloadDatas);
}

void FreedomModeRoomListUILogic::OnRooms() {
  came_ = true;
  ReloadDatas();
}

// Steps outside the range are ignored. pages_ comes from the last ReloadDatas, so it belongs to
// the list on screen.
void FreedomModeRoomListUILogic::Turn(int pages) {
  if (page_ + pages < 0 || page_ + pages >= pages_) return;
  page_ += pages;
  ReloadDatas();
}

// Only one filter is active at a time.
void FreedomModeRoomListUILogic::OnFilter(GridTitle& chosen) {
  for (const Ref<GridTitle>& title : titles_)
    if (&*title != &chosen) title->Choose(0);
  page_ = 0;
  ReloadDatas();
}
void FreedomModeRoomListUILogic::OnPop(GridTitle& opened) {
  for (const Ref<GridTitle>& title : titles_)
    if (&*title != &opened) title->Close();
}

// ---- searching and refreshing

void FreedomModeRoomListUILogic::Search() {
  typed_ = nameInput_->Value();
  ReloadDatas();
}

// A number may be the id of a room that isn't in the list, so the server looks for it.
void FreedomModeRoomListUILogic::onClickFindRoom() {
  // An empty input is refused only if no search is active; otherwise it clears the search and
  // brings back the full list.
  if (nameInput_->Value().empty() && typed_.empty())
    return UIHelper::ShowToast({L("ID_FreedomModeDefaltInputtexname")});
  page_ = 0;
  if (const auto number = ReadNumber<std::uint32_t>(nameInput_->Value()))
    NetSubsystem::Send(TCM_TEAM_FIND_ROOM{.RoomID = *number, .RoomName = ""});
  Search();
}

void FreedomModeRoomListUILogic::Ask() {
  // Set with every request, whatever caused it, so the automatic one comes ten seconds after the
  // latest.
  askAgain_ = Clock::Now() + kAsksEvery;
  NetSubsystem::Send(TCM_TEAM_CUSTOM_LIST{.TeamNumBegin = 0, .TeamNumEnd = requestNumber_});
  // The new list may be too short for a room that was found by its number.
  const auto& rooms = FreedomModeDataManager::Ins().ListFreeRoomData;
  const auto number = ReadNumber<std::uint32_t>(typed_);
  // Looks at the list as it is before the answer arrives. A room that isn't there now isn't asked
  // for again.
  if (number && std::ranges::any_of(rooms, [&](const FreedomRoom& room) { return room->TeamID == *number; }))
    NetSubsystem::Send(TCM_TEAM_FIND_ROOM{.RoomID = *number, .RoomName = ""});
}

void FreedomModeRoomListUILogic::OnClickRefreshRoomList() {
  if (Clock::Now() < refreshAgain_) return;
  // A list shorter than requested sets the number to 40, a filled one to 50. With 40 rooms for 40
  // requested, the next request is for 50; if 45 come, the one after is for 40 again.
  requestNumber_ = FreedomModeDataManager::Ins().ListFreeRoomData.size() < requestNumber_ ? 40 : 50;
  refreshAgain_ = Clock::Now() + kRefreshWait;
  // Search has to come first, since Ask reads the typed_ that it sets.
  Search();
  Ask();
}
void FreedomModeRoomListUILogic::OnUpdate(float) {
  // While another screen is on top nothing is sent, but the time still runs out, so a request can
  // follow at once when this screen is on top again.
  if (Clock::Now() >= askAgain_ && UISubsystem::IsTop<FreedomModeRoomListUILogic>()) Ask();
  // The part of the wait that is left: 4 seconds after a refresh it is 6 / 10, or 0.6. The clamp
  // holds it at 0 once the wait is over.
  UpdateFillAmount(grid_, float(std::clamp((refreshAgain_ - Clock::Now()) / kRefreshWait, 0.0, 1.0)));
}

void FreedomModeRoomListUILogic::OnFastJoin() { EnterRoom({.RoomID = 0}, ""); }
void FreedomModeRoomListUILogic::OnClickCreateRoom() {
  // False asks for a new room; the room's own screen passes true to change its settings.
  UISubsystem::PushUIPlugin<FreedomCreateRoomUILogic>(nullptr, false);
}
