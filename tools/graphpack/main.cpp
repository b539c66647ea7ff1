// graphpack DESIGNS PACKED: generates the AI graphs of computer-controlled vehicles from the texts in DESIGNS. Each
// text gives four files: PACKED/attack.enemy.B.bytes is for an enemy of the player who belongs to camp B.
// graphpack TEXTS PACKED plain: only packs the texts, such as the boards of the dice game.
#include "base/Files.h"
#include "base/Format.h"
#include "resources/CryptoDatas.h"
#include "tools/graphpack/Designer.h"

#include <cstdio>

namespace fs = std::filesystem;

namespace {

bool Pack(std::string text, const fs::path& file) {
  const std::span bytes(reinterpret_cast<std::uint8_t*>(text.data()), text.size());
  CryptoDatas::DoDecryptoDatas(bytes);
  return GameUtil::SaveByteToFile(file, bytes);
}

int PackTexts(const fs::path& texts, const fs::path& packed) {
  for (const fs::directory_entry& text : fs::directory_iterator(texts)) {
    const auto bytes = GameUtil::GetByteFromFile(text.path());
    if (!bytes || !Pack({bytes->begin(), bytes->end()}, packed / (text.path().stem().string() + ".bytes"))) return 1;
  }
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  const bool plain = count == 4 && arguments[3] == std::string_view("plain");
  if (count != 3 && !plain) {
    std::fputs("Usage: graphpack DESIGNS PACKED [plain]\n", stderr);
    return 2;
  }
  const fs::path designs = arguments[1], packed = arguments[2];
  GameUtil::CreateFolder(packed);
  if (plain) return PackTexts(designs, packed);
  int faults = 0;
  for (const std::string& name : FindDesigns(designs)) {
    try {
      for (std::string_view role : {"friend", "enemy"}) {
        for (char camp : {'A', 'B'}) {
          const std::string file = Format("{0}.{1}.{2}.bytes", name, role, std::string(1, camp));
          if (!Pack(PackDesign(designs, name, {role, camp}), packed / file)) return 1;
        }
      }
    } catch (const std::runtime_error& fault) {
      std::fprintf(stderr, "%s\n", fault.what());
      ++faults;
    }
  }
  return faults ? 1 : 0;
}
