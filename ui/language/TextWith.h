#pragma once

#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

#include <string>
#include <string_view>

// A text with its values, such as "You have 3". In other publishers' languages some of these texts are a mere caption,
// "Owned": the first value then follows it.
template <class Value, class... More>
std::string TextWith(std::string_view id, const Value& value, const More&... more) {
  const std::string text = L(id);
  return text.find('{') == text.npos ? Format("{0} {1}", text, value) : Format(text, value, more...);
}
