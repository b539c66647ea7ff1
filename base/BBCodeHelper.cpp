#include "base/BBCodeHelper.h"

#include "base/Split.h"
#include "base/Utf8.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

using std::string_view;

constexpr string_view kTags[] = {"\n",     "\\n",  "[/url]",   "[b]",    "[/b]",    "[i]",    "[/i]",
                                 "[u]",    "[/u]", "[s]",      "[/s]",   "[sub]",   "[/sub]", "[sup]",
                                 "[/sup]", "[-]",  "[/color]", "[mask]", "[/mask]", "[/size]"};
constexpr std::array<string_view, 3> kWithValue{"[url=", "[color=", "[size="};  // up to the next bracket
constexpr std::array<std::pair<string_view, string_view>, 2> kBlocks{{{"[url]", "[/url]"}, {"[img]", "[/img]"}}};

constexpr string_view kInkEnd = "[-]", kUrl = "[url=", kUrlEnd = "[/url]";  // for writing links

char Lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
bool Begins(string_view text, string_view with) {
  return text.size() >= with.size() && std::ranges::equal(text.substr(0, with.size()), with, {}, Lower);
}
std::size_t Find(string_view text, string_view what, std::size_t from) {
  for (; from + what.size() <= text.size(); ++from)
    if (Begins(text.substr(from), what)) return from;
  return string_view::npos;
}

// Ranges (first, last) of signs that aren't letters: “¡”, “—”, those of Chinese texts, wide ones such as “！”, emojis.
constexpr std::pair<char32_t, char32_t> kSigns[] = {
    {0x80, 0xBF},     {0xD7, 0xD7},     {0xF7, 0xF7},      {0x2000, 0x2BFF}, {0x3000, 0x3004},
    {0x3008, 0x3030}, {0xFE10, 0xFE6F}, {0xFF00, 0xFF0F},  {0xFF1A, 0xFF20}, {0xFF3B, 0xFF40},
    {0xFF5B, 0xFF65}, {0xFFE0, 0xFFFF}, {0x1F000, 0x1FAFF}};

bool IsWord(char32_t c) {
  if (c > 0x7F)
    return std::ranges::none_of(kSigns, [c](const auto& signs) { return c >= signs.first && c <= signs.second; });
  return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

// A colour: six or eight letters in brackets, of any script.
std::size_t Colour(string_view text) {
  if (!text.starts_with('[')) return 0;
  std::size_t at = 1;
  int letters = 0;
  while (at < text.size() && text[at] != ']') {
    if (!IsWord(NextCharacter(text, at)) || ++letters > 8) return 0;
  }
  return at < text.size() && (letters == 6 || letters == 8) ? at + 1 : 0;
}

// Without links and images that have no target of their own; their text goes, too.
std::string WithoutBlocks(string_view text) {
  std::string rest(text);
  for (const auto& [begin, end] : kBlocks)
    for (std::size_t at = 0; (at = Find(rest, begin, at)) != rest.npos;) {
      const std::size_t last = Find(rest, end, at + begin.size() + 1);
      if (last == rest.npos) break;  // the next ones have no end, either
      rest.erase(at, last + end.size() - at);
      at -= std::min(at, begin.size());  // this may have completed another one
    }
  return rest;
}

// The length of the tag at the start of the text; 0 if there is none.
std::size_t MarkUpAt(string_view text) {
  for (const string_view tag : kTags)
    if (Begins(text, tag)) return tag.size();
  for (const string_view tag : kWithValue)
    if (Begins(text, tag))
      if (const std::size_t last = text.find(']', tag.size() + 1); last != string_view::npos) return last + 1;
  return Colour(text);
}

}  // namespace

std::string BBCodeHelper::Format(string_view text) {
  constexpr std::size_t kLongestStart = 33;  // bytes: a bracket and eight letters
  std::string all = WithoutBlocks(text), rest;
  for (std::size_t at = 0; at < all.size();) {
    const std::size_t length = MarkUpAt(string_view(all).substr(at));
    if (!length) {
      rest += all[at++];
      continue;
    }
    at += length;
    // Removing a tag may complete another one around it, whose beginning is looked at again.
    const string_view before = string_view(rest).substr(rest.size() - std::min(rest.size(), kLongestStart));
    const std::size_t again = before.size() - std::min(before.find_last_of("[\\"), before.size());
    at -= again;
    all.replace(at, again, rest, rest.size() - again);
    rest.resize(rest.size() - again);
  }
  return rest;
}

std::string BBCodeHelper::Write(const LinkedLine& line) {
  std::string url;
  for (const std::string& field : line.link) url += (url.empty() ? "" : "|") + field;
  return line.before + "[" + line.color + "]" + std::string(kUrl) + url + "]" + line.text + std::string(kUrlEnd) +
         std::string(kInkEnd) + line.after;
}

std::optional<BBCodeHelper::LinkedLine> BBCodeHelper::Read(string_view line) {
  const std::size_t begin = line.find(kUrl);
  if (begin == line.npos) return {};
  const std::size_t fields = begin + kUrl.size(), close = line.find(']', fields);
  const std::size_t end = close == line.npos ? close : line.find(kUrlEnd, close);
  if (end == line.npos || line.find(kUrl, fields) != line.npos) return {};
  string_view before = line.substr(0, begin), after = line.substr(end + kUrlEnd.size());
  LinkedLine read;
  constexpr std::size_t kInk = 8;  // "[ffc850]"
  if (const string_view ink = before.substr(before.size() - std::min(before.size(), kInk));
      Colour(ink) == kInk && ink.find_first_not_of("0123456789abcdefABCDEF", 1) == kInk - 1) {
    read.color = ink.substr(1, kInk - 2);
    before.remove_suffix(kInk);
  }
  if (after.starts_with(kInkEnd)) after.remove_prefix(kInkEnd.size());
  read.before = before;
  read.text = Format(line.substr(close + 1, end - close - 1));  // some games underline it
  read.after = after;
  ForEachPart(line.substr(fields, close - fields), "|", [&](string_view field) { read.link.emplace_back(field); });
  return read;
}
