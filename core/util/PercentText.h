#pragma once

#include "base/Format.h"
#include "core/util/Text.h"

#include <string>

namespace GameUtil {

// "52.3%", or "52%" if there are no tenths.
inline std::string PercentText(int tenths) {
  return tenths % 10 ? Localized(Format("{0}.{1}%", tenths / 10, tenths % 10)) : Format("{0}%", tenths / 10);
}

}  // namespace GameUtil
