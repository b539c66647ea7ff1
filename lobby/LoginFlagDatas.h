#pragma once

#include "core/state/LoginDatas.h"

// What is known of the player since his login, besides his role.
struct LoginFlagDatas : LoginDatas<LoginFlagDatas> {
  bool isFirstLogin = true;       // the lobby hasn't greeted him yet
  bool IsAuthentication = false;  // the platform knows his real name
  int AuthenticationAge = 0;
  bool IsSendAuthentication = false;  // and our server knows that
};
