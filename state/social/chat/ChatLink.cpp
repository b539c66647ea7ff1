#include "state/social/chat/ChatLink.h"

#include "base/BBCodeHelper.h"
#include "base/Format.h"
#include "base/Number.h"
#include "ui/language/StringMessageLoc.h"

#include <utility>

namespace {

const ChatLink* FindLink(const ChatLink::Fields& fields) {
  for (ChatLinkRows* rows : AllChatLinks())
    for (const ChatLink& one : rows())
      if (!fields.empty() && one.kind == fields[0] && fields.size() >= one.fields) return &one;
  return nullptr;
}

// Other games write these ids, with "ID_" before them. Here they have other names, or are plain text.
constexpr std::pair<std::string_view, std::string_view> kOfOthers[] = {{"NormalMode", "ID_TeamMode_101"},
                                                                       {"RankMode", "ID_TeamMode_201"},
                                                                       {"AddFreedomRoom", "ID_AddTeam"},
                                                                       {"FreedomModeInviteTip", ""},
                                                                       {"UsableScore", ""},
                                                                       {"NullScore", ""},
                                                                       {"60A73", "60–73"},
                                                                       {"73A86", "73–86"},
                                                                       {"86A100", "86–100"},
                                                                       {"73A100", "73–100"}};

std::string TextOf(std::string_view id) {
  constexpr std::string_view kVehicle = "ID_VehicleName_";
  if (id.starts_with(kVehicle)) return L(Format("ID_Vehicle_{0}", id.substr(kVehicle.size())));
  for (const auto& [other, own] : kOfOthers)
    if (id.substr(3) == other) return own.starts_with("ID_") ? L(own) : std::string(own);
  return L(id);
}

std::string WithTexts(std::string_view line) {
  constexpr std::string_view kId = "ID_", kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_";
  std::string read;
  while (true) {
    const std::size_t at = line.find(kId);
    read += line.substr(0, at);
    if (at == line.npos) return read;
    line.remove_prefix(at);
    const std::size_t end = std::min(line.find_first_not_of(kLetters), line.size());
    read += TextOf(line.substr(0, end));
    line.remove_prefix(end);
  }
}

}  // namespace

std::uint32_t ChatLink::Click::Number(std::size_t field) const {
  return ReadNumber<std::uint32_t>(fields[field]).value_or(0);
}

std::string ChatLink::Write(std::string before, std::string text, Fields fields) {
  return BBCodeHelper::Write({std::move(before), std::move(text), "", std::move(fields)});
}

ChatLink::Fields ChatLink::Read(std::string& line) {
  const auto linked = BBCodeHelper::Read(line);
  if (!linked) return {};
  const ChatLink* link = FindLink(linked->link);
  const std::string text = link ? Format("[{0}]{1}[-]", link->color(linked->link), linked->text) : linked->text;
  line = WithTexts(linked->before + text + linked->after);
  return link ? linked->link : Fields{};
}

void ChatLink::Follow(const Fields& fields) {
  if (const ChatLink* link = FindLink(fields)) link->follow({fields});
}
