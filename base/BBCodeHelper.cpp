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
// These go with everything up to their end.
struct Block {
  string_view begin, end;
};
constexpr Block kBlocks[] = {
    {"[url=", "]"}, {"[color=", "]"}, {"[size=", "]"}, {"[url]", "[/url]"}, {"[img]", "[/img]"}};

constexpr string_view kInkEnd = "[-]", kUrl = "[url=", kUrlEnd = "[/url]";  // for writing links

char Lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
bool Ends(string_view text, string_view with) {
  return text.size() >= with.size() && std::ranges::equal(text.substr(text.size() - with.size()), with, {}, Lower);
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

// The length of the tag that ends the text; 0 if there is none.
std::size_t TagAtEnd(string_view text) {
  for (const string_view tag : kTags)
    if (Ends(text, tag)) return tag.size();
  constexpr std::size_t kLongestColour = 34;  // bytes: brackets and eight letters
  const string_view last = text.substr(text.size() - std::min(text.size(), kLongestColour));
  const std::size_t begin = last.rfind('[');
  if (begin == last.npos || Colour(last.substr(begin)) != last.size() - begin) return 0;
  return last.size() - begin;
}

}  // namespace

// A tag is removed as soon as it is whole, so that the texts around it can't form another one unseen. Each letter is
// looked at once: texts can be long.
std::string BBCodeHelper::Format(string_view text) {
  constexpr std::size_t kNowhere = string_view::npos;
  std::array<std::size_t, std::size(kBlocks)> begun;  // where the first block of each kind has begun
  begun.fill(kNowhere);
  std::string rest;
  const std::size_t lastBracket = text.rfind(']');
  for (std::size_t at = 0; at < text.size(); ++at) {
    rest += text[at];
    std::size_t keep = rest.size() - TagAtEnd(rest);
    for (std::size_t i = 0; i < begun.size(); ++i) {
      const auto& [begin, end] = kBlocks[i];
      if (begun[i] != kNowhere && Ends(rest, end)) keep = std::min(keep, begun[i]);
      if (begun[i] == kNowhere && Ends(rest, begin)) begun[i] = rest.size() - begin.size();
    }
    // Labels show nothing of a link without a bracket up to the next tag.
    if (lastBracket == kNowhere || at > lastBracket) keep = std::min(keep, begun[0]);
    rest.resize(keep);
    for (std::size_t& begin : begun)
      if (begin >= keep) begin = kNowhere;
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
