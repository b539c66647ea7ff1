/*
 * Reads lists of first and second words for a language and combines them into names that are short
 * enough. The constructor fills both lists once; afterwards the same two numbers bring the same
 * name, so callers vary the numbers to get another one. Name falls back to Numbered when no
 * combination fits.
 */
#include "localserver/lobby/NameWords.h"

#include "base/Format.h"
#include "localserver/lobby/Names.h"
#include "localserver/lobby/ServerData.h"

#include <string_view>
#include <utility>

namespace localserver {
namespace {

constexpr std::string_view kFallback = "English";
constexpr struct {
  std::uint32_t language;
  std::string_view name;
} kLanguages[] = {{10, kFallback}, {20, "Indonesian"}, {30, "Russian"},           {34, "Spanish"},
                  {36, "Thai"},    {39, "Vietnamese"}, {40, "ChineseSimplified"}, {41, "ChineseTraditional"}};

}  // namespace

NameWords::NameWords(const std::filesystem::path& folder, std::uint32_t language) {
  const auto read = [&](std::string_view name) {
    for (const DataRow& row : CheckedRows(folder / "names" / Format("{0}.tsv", name)))
      for (const auto& [words, column] : {std::pair(&first_, "first"), std::pair(&second_, "second")})
        if (const std::string word = row.Text(column); !word.empty()) words->push_back(word);
  };
  // An unknown language number reads nothing here and so ends at the fallback below.
  for (const auto& one : kLanguages)
    if (one.language == language) read(one.name);
  // If just one list is empty, the English words are added to both, and the other list keeps its
  // own words too.
  if (first_.empty() || second_.empty()) read(kFallback);
}

std::string NameWords::Name(std::uint64_t one, std::uint64_t other) const {
  if (first_.empty() || second_.empty()) return Numbered(one, other);
  // The first word stays and the second moves on until the name fits. With 3 first and 4 second
  // words, Name(5, 7) takes first word 2 and tries the second words 3, 0, 1, 2.
  for (std::size_t i = 0; i < second_.size(); ++i) {
    std::string name = first_[one % first_.size()] + second_[(other + i) % second_.size()];
    if (HasNameLength(name)) return name;
  }
  return Numbered(one, other);
}

std::string NameWords::Numbered(std::uint64_t one, std::uint64_t other) const {
  // 120417 becomes "417": leading zeros are dropped, and the number has at most four digits.
  const std::string number = std::to_string(other % 10000);
  std::string name = (second_.empty() ? "Player" : second_[one % second_.size()]) + number;
  return HasNameLength(name) ? name : "Player" + number;
}

}  // namespace localserver
