// graphpack DESIGNS PACKED: makes the graphs that drive the computer's vehicles from the texts in DESIGNS, four of
// each: PACKED/attack.enemy.B.bytes is for an enemy of the player who belongs to camp B.
#include "base/Files.h"
#include "base/Format.h"
#include "battle/nodegraph/CryptoDatas.h"
#include "tools/graphpack/Designer.h"

#include <cstdio>

namespace fs = std::filesystem;

int main(int count, char** arguments) {
  if (count != 3) {
    std::fputs("Usage: graphpack DESIGNS PACKED\n", stderr);
    return 2;
  }
  const fs::path designs = arguments[1], packed = arguments[2];
  GameUtil::CreateFolder(packed);
  int faults = 0;
  for (const std::string& name : FindDesigns(designs)) {
    try {
      for (std::string_view role : {"friend", "enemy"}) {
        for (char camp : {'A', 'B'}) {
          std::string text = PackDesign(designs, name, {role, camp});
          const std::span bytes(reinterpret_cast<std::uint8_t*>(text.data()), text.size());
          CryptoDatas::DoDecryptoDatas(bytes);
          const std::string file = Format("{0}.{1}.{2}.bytes", name, role, std::string(1, camp));
          if (!GameUtil::SaveByteToFile(packed / file, bytes)) return 1;
        }
      }
    } catch (const std::runtime_error& fault) {
      std::fprintf(stderr, "%s\n", fault.what());
      ++faults;
    }
  }
  return faults ? 1 : 0;
}
