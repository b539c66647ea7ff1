/*
 * Fills placeholders such as "<id=1|type=int>" in a text with parameters. StringParsing copies the
 * plain text and hands the inside of each placeholder to Fill, which picks the parameter by its
 * number and finds the function for its kind in kKinds. A placeholder that can't be resolved
 * vanishes from the text.
 */
#include "core/util/ParamText.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/Services.h"
#include "core/util/ItemType.h"
#include "core/util/Text.h"
#include "core/util/TimeText.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <cstdint>
#include <optional>

namespace GameUtil {
namespace {

std::string L(std::string_view id) { return Services::Ins().L(id); }

std::string Plain(std::string_view value) { return std::string(value); }
std::string Vip(std::string_view value) { return value == "0" ? "" : Plain(value); }

// The text ID_Tip_And joins the list so far with the next entry, so three entries are nested: the
// first two are joined, then that result with the third.
std::string Joined(const std::string& list, const std::string& one) {
  return list.empty() ? one : Format(L("ID_Tip_And"), list, one);
}

// "ID_Vip&ID_Friend": ids of texts.
std::string Texts(std::string_view value) {
  std::string text;
  for (const std::string_view id : StringHelper::StringSplitLitter(value, '&')) text = Joined(text, L(id));
  return text;
}

// "1001,2&1002,5": ids and counts.
std::string Items(std::string_view value) {
  std::string text;
  for (const std::string_view entry : StringHelper::StringSplitLitter(value, '&')) {
    const auto parts = StringHelper::StringSplitLitter(entry, ',');
    const auto id = parts.size() < 2 ? std::nullopt : ReadNumber<std::uint32_t>(parts[0]);
    // An entry without a count or with an unreadable id voids the whole list, whereas an id
    // without a table row only skips that entry.
    if (!id) return {};
    const StdItem* item = GetMetaData<StdItem>(*id);
    if (!item) continue;
    // Quality 2 and a count of 5 give "[00ff00]name × 5[-]"; the count is shown as it was
    // received.
    const std::string one =
        Format("[{0}]{1} × {2}[-]", UICommonUtil::Quality16Color(item->item_quality), L(item->item_name), parts[1]);
    text = Joined(text, one);
  }
  return text;
}

std::string Time(std::string_view value) {
  const auto time = ReadNumber<std::int64_t>(value);
  return time ? HourText(*time) : "";
}

std::string BattleResult(std::string_view value) {
  const auto won = ReadNumber<std::int32_t>(value);
  if (!won) return {};
  // Every number except 0 counts as won.
  return L(*won ? "ID_BattleWinTime" : "ID_BattleFailTime");
}

std::string RankScore(std::string_view value) {
  const auto score = ReadNumber<std::int32_t>(value);
  if (!score) return {};
  // A negative number brings its own sign, so only a positive one gets it from the pattern.
  return Format(*score > 0 ? "[00ff00]+{0}[-]" : *score < 0 ? "[ff0000]{0}[-]" : "0", *score);
}

std::string Tower(std::string_view value) {
  const auto id = ReadNumber<std::uint32_t>(value);
  const StdClimbingTower* tower = id ? GetMetaData<StdClimbingTower>(*id) : nullptr;
  return tower ? L(tower->CheckpointName) : "";
}

// A new kind needs only a row here; names must match exactly, including upper and lower case.
constexpr struct {
  std::string_view name;
  std::string (*show)(std::string_view value);
} kKinds[] = {
    {"char", L},       // id of a text
    {"texts", Texts},  // other games leave it out: the text must make sense without it
    {"int", Plain},    // also names of players and guilds, since a name such as "300" may be the id of a text
    {"uint", Plain},
    {"vip", Vip},
    {"item_name", Items},
    {"time", Time},
    {"battleresult", BattleResult},
    {"RankScore", RankScore},
    {"Climbing", Tower},
};

// The text after "=", if there is one.
std::optional<std::string_view> ValueOf(std::string_view pair) {
  const std::size_t equals = pair.find('=');
  if (equals == pair.npos) return {};
  return pair.substr(equals + 1);
}

// "id=1|type=int"
std::string Fill(std::string_view gap, std::span<const std::string> params) {
  const auto parts = StringHelper::StringSplitLitter(gap, '|');
  if (parts.size() < 2) return {};
  // Only the order of the parts matters: the number first, then the kind. The words before "="
  // aren't checked.
  const auto number = ReadNumber<std::size_t>(ValueOf(parts[0]).value_or(""));
  const auto kind = ValueOf(parts[1]);
  // Numbers start at 1, so 0 must be rejected before the index below subtracts 1 from it.
  if (!number || *number < 1 || *number > params.size() || !kind) return {};
  for (const auto& known : kKinds)
    if (known.name == *kind) return known.show(params[*number - 1]);
  return {};
}

}  // namespace

std::string StringParsing(std::string_view text, std::span<const std::string> params) {
  std::string out;
  while (true) {
    const std::size_t open = text.find('<');
    // Without a "<", `open` is npos and this takes all the rest.
    out += text.substr(0, open);
    if (open == text.npos) return out;
    text.remove_prefix(open + 1);
    const std::size_t close = text.find_first_of("<>");
    // Another "<" before any ">" shows that the first was plain text. It is kept, and the search
    // goes on behind it, so "a < b <id=1|type=int>" still gets its parameter.
    if (close == text.npos || text[close] == '<') {  // not a placeholder
      out += '<';
    } else {
      // The value goes straight to the output and isn't searched again, so a "<" in a player's
      // name can't start a placeholder.
      out += Fill(text.substr(0, close), params);
      text.remove_prefix(close + 1);
    }
  }
}

}  // namespace GameUtil
