#include "core/util/BadWords.h"

#include "base/Guard.h"
#include "base/Utf16.h"
#include "core/util/AssetLoads.h"

#include <algorithm>

namespace {

bool IsChinese(char16_t c) { return c >= 0x4E00 && c <= 0x9FBB; }

}  // namespace

BadWordsCheck::BadWordsCheck() {
  if (const auto file = AssetLoads::Load<engine::TextAsset>("Datas/mask_word_content_tree"))
    Guard("mask_word_content_tree", [&] { Read(AsBytes(file->text)); });
}

// The file has two blocks, each after its length. The first has a number for each node: its number of children, and in
// the highest bit whether a word ends there. The second has the characters of all nodes except the root.
void BadWordsCheck::Read(ByteView tree) {
  std::size_t offset = 0;
  const auto block = [&] { return ByteUtil::Take(tree, offset, ByteUtil::Read<std::uint32_t>(tree, offset)); };
  const ByteView shape = block();
  const std::u16string characters = Utf16(AsText(block()));

  struct Open {
    std::uint32_t node, missing;  // children that are still to be read
  };
  std::vector<Open> open;
  std::vector<WordInfo> infos;
  for (std::size_t at = 0; at + 4 <= shape.size() && (infos.empty() || !open.empty());) {
    const auto record = ByteUtil::Read<std::uint32_t>(shape, at);
    const auto node = std::uint32_t(infos.size());
    infos.push_back({node > 0 && node <= characters.size() ? characters[node - 1] : u'\0', record >> 31 != 0, 0});
    open.push_back({node, record & 0x7FFFFFFF});
    while (!open.empty() && open.back().missing == 0) {
      infos[open.back().node].end = std::uint32_t(infos.size());
      open.pop_back();
      if (!open.empty()) --open.back().missing;
    }
  }
  for (const Open& cut : open) infos[cut.node].end = std::uint32_t(infos.size());  // the data ended too early
  infos_ = std::move(infos);
}

std::uint32_t BadWordsCheck::MatchWord(char16_t character, std::uint32_t parent) const {
  if (infos_.empty()) return 0;
  for (std::uint32_t child = parent + 1; child < infos_[parent].end; child = infos_[child].end)
    if (infos_[child].character == character) return child;
  return 0;
}

bool BadWordsCheck::CheckHasBadWords(std::string_view msg) const {
  const std::u16string text = Utf16(msg);
  for (std::size_t begin = 0; begin < text.size(); ++begin) {
    std::uint32_t node = MatchWord(text[begin], 0);
    if (!node) continue;
    if (IsLeaf(node)) return true;
    for (std::size_t i = begin + 1; i < text.size(); ++i) {
      const std::uint32_t next = MatchWord(text[i], node);
      if (!next) break;
      node = next;
    }
    if (infos_[node].endsWord) return true;
  }
  return false;
}

BadWordsCheck::Match BadWordsCheck::Follow(std::u16string_view text, std::size_t begin, std::uint32_t node) const {
  bool chinese = IsChinese(text[begin]);  // all characters that matched so far
  std::size_t end = begin + 1;
  for (; end < text.size(); ++end) {
    const char16_t c = text[end];
    if (const std::uint32_t next = MatchWord(c, node)) {
      node = next;
      chinese = chinese && IsChinese(c);
    } else if (IsChinese(c) || !chinese) {
      break;
    }
  }
  return {end, infos_[node].endsWord};
}

std::string BadWordsCheck::CheckAndReplaceBadWords(std::string_view msg) const {
  std::u16string text = Utf16(msg);
  bool changed = false;
  constexpr int kDeepest = 8;  // passes for words within words; texts with more of them are only meant to waste time
  bool again = true;           // masking a word may complete another one around it
  for (int pass = 0; again && pass < kDeepest; ++pass) {
    again = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
      const std::uint32_t node = text[i] == u'*' ? 0 : MatchWord(text[i], 0);
      if (!node) continue;
      if (IsLeaf(node)) {
        std::ranges::replace(text, char16_t(text[i]), u'*');
        changed = true;
      } else if (const Match match = Follow(text, i, node); match.word) {
        std::fill(text.begin() + std::ptrdiff_t(i), text.begin() + std::ptrdiff_t(match.end), u'*');
        i = match.end - 1;
        changed = again = true;
      }
    }
  }
  return changed ? Utf8(text) : std::string(msg);
}
