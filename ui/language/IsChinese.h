#pragma once

#include "ui/language/StringMessageLoc.h"

// Pictures with words and spoken lines come in Chinese, and in English for all others.
inline bool IsChinese() {
  const SystemLanguage language = StringMessageLoc::GameLanguage();
  return language == SystemLanguage::ChineseSimplified || language == SystemLanguage::ChineseTraditional;
}
