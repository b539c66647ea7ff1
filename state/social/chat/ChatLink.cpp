/*
 * Converts chat lines between the form that is sent and the form that is read. Write replaces text
 * ids and puts the link into BBCode; Read takes it apart, fills in this player's texts and returns
 * the link's fields. Those fields go to Follow later, which looks up the kind again and calls its
 * function.
 */
#include "state/social/chat/ChatLink.h"

#include "base/BBCodeHelper.h"
#include "base/Format.h"
#include "base/Number.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/HasText.h"

#include <algorithm>
#include <utility>

namespace {

// A link with fewer fields than its kind needs counts as unknown. This is what lets a follow
// function use its fields by number without checking; additional fields do no harm.
const ChatLink* FindLink(const ChatLink::Fields& fields) {
  for (ChatLinkRows* rows : AllChatLinks())
    for (const ChatLink& one : rows())
      if (!fields.empty() && one.kind == fields[0] && fields.size() >= one.fields) return &one;
  return nullptr;
}

// What every game replaces in chat lines, if "ID_" stands before it, and the texts that this is here.
struct SharedId {
  // `name` is what follows "ID_" in the sent line; `own` is a whole text id, or the finished text
  // itself, where an empty one removes the id from the line.
  std::string_view name, own;
};
constexpr std::string_view kVehicle = "ID_VehicleName_";  // and its row in StdVehicle
constexpr SharedId kShared[] = {{"NormalMode", "ID_TeamMode_101"},
                                {"RankMode", "ID_TeamMode_201"},
                                {"CHAT_Team", "ID_CHAT_Team"},
                                {"Vehicle", "ID_Vehicle"},
                                {"AddTeam", "ID_AddTeam"},
                                {"AddFreedomRoom", "ID_AddFreedomRoom"},
                                {"FreedomModeTitle", "ID_FreedomModeTitle"},
                                {"Diff_Easy", "ID_Diff_Easy"},
                                {"Diff_Normal", "ID_Diff_Normal"},
                                {"Diff_Difficult", "ID_Diff_Difficult"},
                                {"FreedomModeInviteTip", ""},
                                {"UsableScore", ""},
                                {"NullScore", ""},
                                {"60A73", "60–73"},
                                {"73A86", "73–86"},
                                {"86A100", "86–100"},
                                {"73A100", "73–100"}};

std::string ReadId(std::string_view id) {
  if (id.starts_with(kVehicle)) {
    // "ID_VehicleName_12" reads row 12. A number that can't be read becomes 0, and without a row
    // the id itself is looked up.
    const auto* vehicle = GetMetaData<StdVehicle>(ReadNumber<int>(id.substr(kVehicle.size())).value_or(0));
    return LParsed(vehicle ? std::string_view(vehicle->name) : id);
  }
  const auto shared = std::ranges::find(kShared, id.substr(3), &SharedId::name);
  if (shared == std::end(kShared)) return L(id);
  return shared->own.starts_with("ID_") ? L(shared->own) : std::string(shared->own);
}

// Other games would show an id that they don't know, so all other texts are in the writer's language.
std::string WriteId(std::string_view id) {
  // Sent as it is, since ReadId finds the name in the reader's own table.
  if (id.starts_with(kVehicle)) return std::string(id);
  // Ids that come here begin with "ID_", so entries whose `own` is plain text or empty matter only
  // for reading.
  const auto shared = std::ranges::find(kShared, id, &SharedId::own);
  return shared == std::end(kShared) ? L(id) : Format("ID_{0}", shared->name);
}

// The id at the start of a word. Languages without spaces have numbers and other ids right behind it.
std::string_view FirstId(std::string_view word) {
  // For "ID_60A7312" the name is "60A7312", which starts with "60A73", so "ID_60A73" is returned
  // and "12" stays in the line as text.
  const std::string_view name = word.substr(3);
  const auto shared = std::ranges::find_if(kShared, [name](const SharedId& one) { return name.starts_with(one.name); });
  if (shared == std::end(kShared) || name == shared->name || word.starts_with(kVehicle) || HasText(word)) return word;
  return word.substr(0, 3 + shared->name.size());
}

// Goes through the line once from left to right. Replacements are not searched again, so a text
// that contains "ID_" itself can't cause an endless loop.
std::string ReplaceIds(std::string_view line, std::string (*replace)(std::string_view id)) {
  constexpr std::string_view kId = "ID_", kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_";
  std::string replaced;
  while (true) {
    const std::size_t at = line.find(kId);
    replaced += line.substr(0, at);
    if (at == line.npos) return replaced;
    line.remove_prefix(at);
    const std::string_view id = FirstId(line.substr(0, line.find_first_not_of(kLetters)));
    replaced += replace(id);
    line.remove_prefix(id.size());
  }
}

}  // namespace

std::uint32_t ChatLink::Click::Number(std::size_t field) const {
  return ReadNumber<std::uint32_t>(fields[field]).value_or(0);
}

std::string ChatLink::Write(std::string_view before, std::string_view text, Fields fields, std::string_view color) {
  return BBCodeHelper::Write({.before = ReplaceIds(before, WriteId),
                              .text = ReplaceIds(text, WriteId),
                              .link = std::move(fields),
                              .color = std::string(color)});
}

ChatLink::Fields ChatLink::Read(std::string& line) {
  auto linked = BBCodeHelper::Read(line);
  // A line without a link ends here, before ReplaceIds, so ids in it are not replaced.
  if (!linked) return {};
  const ChatLink* link = FindLink(linked->link);
  // Intro and text are put in before ReplaceIds runs below, so a row can give them as ids.
  if (link && !link->intro.empty() && linked->before.empty()) linked->before = Format("{0} ", link->intro);
  if (link && !link->text.empty()) linked->text = link->text;
  const std::string text =
      link ? Format("[{0}]{1}[-]", link->colored ? linked->color : kGold, linked->text) : linked->text;
  line = ReplaceIds(linked->before + text + linked->after, ReadId);
  return link ? linked->link : Fields{};
}

// Does nothing for empty fields or an unknown kind.
void ChatLink::Follow(const Fields& fields) {
  if (const ChatLink* link = FindLink(fields)) link->follow({fields});
}
