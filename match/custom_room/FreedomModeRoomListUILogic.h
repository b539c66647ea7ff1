#pragma once

#include "match/custom_room/GridTitle.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <array>
#include <string>
#include <vector>

// A row of the list: join it, or watch its battle.
class GridRoomItem : public Cell<FreedomRoom> {
public:
  using Cell<FreedomRoom>::Cell;
  void LoadUI() override;
  void ReloadDatas(FreedomRoom room) override;

private:
  void OnJoin();
  void OnWatch();
};

// The rooms that players have made, eight a page.
class FreedomModeRoomListUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsOutdated() const override;  // they have found a team, here or by an invitation

protected:
  void OnUpdate(float) override;

private:
  enum Column { kLock, kMap, kRules, kState, kColumns };
  bool Keeps(const FreedomRoom& room) const;  // the one filter that is chosen
  void OnFilter(GridTitle& title);
  void OnPop(GridTitle& title);
  void Search();  // for what was typed
  void onClickFindRoom();
  void OnClickRefreshRoomList();
  void OnFastJoin();
  void OnClickCreateRoom();
  void Ask();
  void OnRooms();
  void Turn(int pages);

  std::array<Ref<GridTitle>, kColumns> titles_;
  CellList<GridRoomItem> listRoomItem_;
  Ref<engine::InputField> nameInput_;
  Ref<engine::Sprite> grid_;
  std::string typed_;  // what the list is searched for
  int page_ = 0, pages_ = 1;
  bool came_ = false;  // the server's list
  std::uint32_t requestNumber_ = 40;
  double refreshAgain_ = 0, askAgain_ = 0;  // Clock::Now
};
