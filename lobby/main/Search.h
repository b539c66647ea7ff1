#pragma once

#include "core/state/LoginDatas.h"

// The player waits for opponents. The server tells when he does, and when there is a battle.
struct Search : LoginDatas<Search> {
  bool on = false;
  VoidFunctionCallback OnChange;
  void Set(bool now) {
    on = now;
    OnChange();
  }
};

void SearchOpponents();  // or no longer
