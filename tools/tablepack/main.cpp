// tablepack SHEETS TEXTS PACKAGE TABLES [SHEET…]: packs the sheets SHEETS/<RowClass>[.<feature>].tsv, and the generated
// sheets that are listed. Texts that they name must exist in the folder TEXTS. PACKAGE gets the package and its version
// file as shipped with the game, TABLES the same tables unpacked, for tools, tests and the server.
#include "base/Files.h"
#include "tables/sheet.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

namespace fs = std::filesystem;

namespace {

// Doesn't rewrite unchanged files, so that the build doesn't repeat the steps that depend on them.
bool Save(const fs::path& path, ByteView bytes) {
  const auto old = GameUtil::GetByteFromFile(path);
  return (old && std::ranges::equal(*old, bytes)) || GameUtil::SaveByteToFile(path, bytes);
}

// The ids of all texts: the first cell of each line.
TextIds ReadTextIds(const fs::path& folder) {
  TextIds ids;
  for (const auto& entry : fs::directory_iterator(folder)) {
    if (entry.path().extension() != ".tsv") continue;
    std::ifstream sheet(entry.path());
    for (std::string line; std::getline(sheet, line);) ids.insert(line.substr(0, line.find('\t')));
  }
  return ids;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 5) {
    std::fputs("Usage: tablepack SHEETS TEXTS PACKAGE TABLES [SHEET…]\n", stderr);
    return 2;
  }
  const fs::path sheets = arguments[1], package = arguments[3], unpacked = arguments[4];
  std::vector<fs::path> paths(arguments + 5, arguments + count);
  for (const auto& entry : fs::directory_iterator(sheets))
    if (entry.path().extension() == ".tsv") paths.push_back(entry.path());
  std::ranges::sort(paths);

  std::vector<std::string> faults;
  const TextIds texts = ReadTextIds(arguments[2]);
  const std::vector<TableRows> tables = ReadSheets(paths, faults, &texts);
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
