#pragma once

#include "base/Bytes.h"
#include "base/Number.h"
#include "base/Split.h"

#include <map>
#include <optional>
#include <string_view>

// An action that has no record of its own travels as the name of its class, then its fields by name:
//
//   NoAction GameTurn=0 RuntimeAverage=20
//
// The name only chooses from those that the reader knows.
struct WholeAction {
  std::string_view name;
  std::map<std::string_view, int> fields;

  // Nothing for data of another form. Lives as long as the data.
  static std::optional<WholeAction> Read(ByteView data) {
    WholeAction action;
    bool good = true;
    ForEachPart(AsText(data), " ", [&](std::string_view word) {
      if (action.name.empty()) return void(action.name = word);
      const std::size_t sign = word.find('=');
      const auto value = sign == word.npos ? std::nullopt : ReadNumber<int>(word.substr(sign + 1));
      good = good && value && action.fields.emplace(word.substr(0, sign), *value).second;
    });
    return good && !action.name.empty() ? std::optional(action) : std::nullopt;
  }
};
