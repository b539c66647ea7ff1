#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "rules/economy/BlueVip.h"

#include <vector>

// The player's membership of the game hall that this edition comes from.
struct BlueVipDatas : LoginDatas<BlueVipDatas> {
  BlueVip::State state;
  PROTO_TENCENTBLUEVIP::TSM_TENCENTBLUEVIP_RENEWALSREMIND reminder;
  VoidFunctionCallback changed;

  static bool HasEdition();                   // other editions don't have this game hall
  std::vector<std::uint32_t> CanGet() const;  // rows of StdBlueDiamond

  void Ask();         // requests the membership's state
  void OpenScreen();  // opens the screen once the state has arrived
  void Receive(const BlueVip::State& message);

private:
  bool mIsOpenBlueFrame = false;
};
