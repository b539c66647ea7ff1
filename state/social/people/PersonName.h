#pragma once

#include "state/social/people/OtherRoleInfo.h"
#include "ui/language/StringMessageLoc.h"

// The player's name as screens write it. Empty until the server has sent it: a line that needs it waits for that.
inline std::string PersonName(const OtherRoleInfo& who) {
  return who.IsUnknown() ? L("ID_PersonGone") : std::string(who.about.RoleName);
}
