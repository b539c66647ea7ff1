#pragma once

#include <unicode/bytestream.h>
#include <unicode/casemap.h>

#include <cstdint>
#include <string>
#include <string_view>

namespace localserver {

// The same text for capital and small letters of any alphabet, for searches. In SQL it is `folded(name)`, since
// SQLite's own `lower` knows only the letters from A to Z.
inline std::string FoldCase(std::string_view text) {
  std::string folded;
  icu::StringByteSink<std::string> sink(&folded);
  UErrorCode error = U_ZERO_ERROR;
  icu::CaseMap::utf8Fold(0, {text.data(), std::int32_t(text.size())}, sink, nullptr, error);
  return folded;
}

}  // namespace localserver
