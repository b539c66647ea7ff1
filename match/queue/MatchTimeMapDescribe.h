#pragma once

#include "ui/Screen.h"

#include <cstdint>
#include <vector>

struct StdRoomMatchDescribe;
struct StdRoomMatchMode;

// Pictures of what awaits the player in a mode. They turn by themselves, or at a click.
class MatchTimeMapDescribe : public Named<CellBase> {
public:
  using Named<CellBase>::Named;
  void LoadUI() override;
  void Refresh(const StdRoomMatchMode& mode);
  void Reset() { UpdateActive(RootObj, false); }
  void Update();

  Callback<void(const StdRoomMatchDescribe&)> RefreshNextDescribeCallBack;

private:
  void Turn(int pages);

  std::vector<std::int32_t> mPages;
  int mCurrent = 0;
  double mLastTurn = 0;
};
