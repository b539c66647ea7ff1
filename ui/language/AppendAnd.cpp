/*
 * Builds a list text step by step; the first entry needs no separator.
 */
#include "ui/language/AppendAnd.h"

#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

void AppendAnd(std::string& list, const std::string& one) {
  list = list.empty() ? one : Format(L("ID_Tip_And"), list, one);
}
