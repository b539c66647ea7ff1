#include "localserver/lobby/NameWords.h"

#include "base/Files.h"
#include "base/Split.h"
#include "localserver/lobby/Names.h"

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
    bool heading = true;
    ForEachPart(GameUtil::GetStringFromFile(folder / "names" / (std::string(name) + ".tsv")), "\r\n",
                [&](std::string_view line) {
                  if (std::exchange(heading, false)) return;
                  const std::size_t tab = line.find('\t');
                  const auto keep = [](std::vector<std::string>& words, std::string_view word) {
                    if (!Trimmed(word).empty()) words.emplace_back(Trimmed(word));
                  };
                  keep(first_, line.substr(0, tab));
                  if (tab != line.npos) keep(second_, line.substr(tab));
                });
  };
  for (const auto& one : kLanguages)
    if (one.language == language) read(one.name);
  if (first_.empty() || second_.empty()) read(kFallback);
}

std::string NameWords::Name(std::uint64_t one, std::uint64_t other) const {
  if (first_.empty() || second_.empty()) return Numbered(one, other);
  for (std::size_t i = 0; i < second_.size(); ++i) {
    std::string name = first_[one % first_.size()] + second_[(other + i) % second_.size()];
    if (HasNameLength(name)) return name;
  }
  return Numbered(one, other);
}

std::string NameWords::Numbered(std::uint64_t one, std::uint64_t other) const {
  const std::string number = std::to_string(other % 10000);
  std::string name = (second_.empty() ? "Player" : second_[one % second_.size()]) + number;
  return HasNameLength(name) ? name : "Player" + number;
}

}  // namespace localserver
