#pragma once

#include "base/Bytes.h"
#include "core/state/RunDatas.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Finds words that players may not write. Other characters between and after those of a Chinese word are ignored, so
// that the filter can't be evaded by inserting some. The word list is data/texts/mask_words.txt.
class BadWordsCheck : public RunDatas<BadWordsCheck> {
public:
  BadWordsCheck();  // with the game's words
  explicit BadWordsCheck(ByteView tree) { Read(tree); }

  std::string CheckAndReplaceBadWords(std::string_view msg) const;  // with "*" in place of each of their characters
  bool CheckHasBadWords(std::string_view msg) const;

private:
  // All words as a tree of their characters. A node's children follow it, each followed by its own.
  struct WordInfo {
    char16_t character = 0;
    bool endsWord = false;
    std::uint32_t end = 0;  // behind its last descendant
  };
  struct Match {
    std::size_t end = 0;  // behind its last character
    bool word = false;
  };

  void Read(ByteView tree);
  std::uint32_t MatchWord(char16_t character, std::uint32_t parent) const;  // the child, or 0
  bool IsLeaf(std::uint32_t node) const { return infos_[node].end == node + 1; }
  Match Follow(std::u16string_view text, std::size_t begin, std::uint32_t node) const;

  std::vector<WordInfo> infos_;  // the root first
};
