// tablepack SHEETS PACKAGE TABLES [SHEET…]: packs the sheets SHEETS/<RowClass>[.<feature>].tsv, and the generated
// sheets that are listed. PACKAGE gets the package and its version file as shipped with the game, TABLES the same
// tables unpacked, for tools, tests and the server.
#include "base/Files.h"
#include "tables/sheet.h"

#include <algorithm>
#include <cstdio>

namespace fs = std::filesystem;

namespace {

// Doesn't rewrite unchanged files, so that the build doesn't repeat the steps that depend on them.
bool Save(const fs::path& path, ByteView bytes) {
  const auto old = GameUtil::GetByteFromFile(path);
  return (old && std::ranges::equal(*old, bytes)) || GameUtil::SaveByteToFile(path, bytes);
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 4) {
    std::fputs("Usage: tablepack SHEETS PACKAGE TABLES [SHEET…]\n", stderr);
    return 2;
  }
  const fs::path sheets = arguments[1], package = arguments[2], unpacked = arguments[3];
  std::vector<fs::path> paths(arguments + 4, arguments + count);
  for (const auto& entry : fs::directory_iterator(sheets))
    if (entry.path().extension() == ".tsv") paths.push_back(entry.path());
  std::ranges::sort(paths);

  std::vector<std::string> faults;
  const std::vector<TableRows> tables = ReadSheets(paths, faults);
  for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
  if (!faults.empty()) return 1;

  const auto files = PackTables(tables);
  GameUtil::CreateFolder(package);
  GameUtil::CreateFolder(unpacked);
  bool good = Save(package / "metadata.bytes", WriteZip(files)) &&
              Save(package / "metadata_version.bytes", AsBytes(PackageVersion(files)));
  for (const ZipEntry& file : files) good = good && Save(unpacked / file.name, file.data);
  return good ? 0 : 1;
}
