/*
 * Fills a panel with the spectator seats of the current custom room and passes a tap on a seat to
 * OnSeat. A change of the team, or of the data of one of its members, leads to ReloadDatas, which
 * builds the seats anew or closes the panel.
 */
#include "match/custom_room/FreedomRoomWatchUILogic.h"

#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/social/people/OtherRoles.h"

void FreedomRoomWatchUILogic::LoadResource() {
  ClosesWith("CloseButton");
  mSeats.OnNew(
      [this](CustomTeamItem& seat) { seat.OnTap = {*this, [this](const CustomTeamItem& tapped) { OnSeat(tapped); }}; });
  need("WatchGrid", mSeats);
}

void FreedomRoomWatchUILogic::ShowUI(const Param& param) {
  Listen(FreedomModeDataManager::Ins().team.changed, &FreedomRoomWatchUILogic::ReloadDatas);
  Listen(OtherRoles::Ins().changed, &FreedomRoomWatchUILogic::OnPerson);
  Screen::ShowUI(param);
}

// A spectator has lost the connection, or is back.
void FreedomRoomWatchUILogic::OnPerson(const std::string& role) {
  // Changes of people outside the room's team don't touch the seats.
  if (FreedomModeDataManager::Ins().team.Member(role)) ReloadDatas();
}

void FreedomRoomWatchUILogic::ReloadDatas() {
  const FreedomModeDataManager& rooms = FreedomModeDataManager::Ins();
  // Without a team there is no room to draw.
  if (!rooms.team) return;
  const std::uint32_t places = rooms.CurRoomInfo.GuestSeats();
  if (places == 0) return OnCloseUI({});  // the owner has just excluded spectators
  mSeats.Show(RoomSeats(CAMP_WATCH, places, places), &CustomTeamItem::ReloadDatas, kKeepPlace);
}
