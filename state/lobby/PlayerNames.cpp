/*
 * Checks a new name and words the length limit.
 */
#include "state/lobby/PlayerNames.h"

#include "base/Format.h"
#include "core/util/BadWords.h"
#include "rules/lobby/NameLength.h"
#include "ui/language/IsChinese.h"
#include "ui/language/StringMessageLoc.h"

// The first problem found wins: empty, then bad words, then length.
std::string PlayerNames::Problem(std::string_view name) {
  if (name.empty()) return "ID_Guide_Creat_Sign";
  if (BadWordsCheck::Ins().CheckHasBadWords(name)) return "ID_Guide_Creat_Tip2";
  return NameLength(name) > kLongestName ? "ID_NewRoleError" : "";
}

std::string PlayerNames::LengthLimit() {
  // Chinese texts name half the limit: 7 for a limit of 14.
  return IsChinese() ? Format(L("ID_LimitCharNum2"), kLongestName / 2) : Format(L("ID_LimitCharNum"), kLongestName);
}
