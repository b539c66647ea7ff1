#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace localserver {

// Suggested names for new players, which combine a first and a second word: "RustyFox". Each language has its own words
// in names/<language>.tsv of the server's folder.
struct NameWords {
  // `language`: the game's number. A language without words uses the English ones.
  explicit NameWords(const std::filesystem::path& folder, std::uint32_t language = 10);

  // All combinations pass CheckPublicName.
  std::string Name(std::uint64_t one, std::uint64_t other) const;
  std::string Numbered(std::uint64_t one, std::uint64_t other) const;  // "Fox417", since there are more of these

private:
  std::vector<std::string> first_, second_;
};

}  // namespace localserver
