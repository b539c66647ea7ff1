#pragma once

#include "core/state/LoginDatas.h"

// What is known of the player since their login, besides their role.
struct LoginFlagDatas : LoginDatas<LoginFlagDatas> {
  bool IsAuthentication = false;  // the platform has verified their real name
  int AuthenticationAge = 0;
  bool IsSendAuthentication = false;  // and our server has been informed
};
