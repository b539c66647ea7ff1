/*
 * Reads a named file from the downloads or else from the game's resources, and unscrambles it. The
 * name is cut and checked before either path is built; a refused name or a failed read gives an
 * empty string.
 */
#include "resources/FileExplaner.h"

#include "base/Files.h"
#include "base/Split.h"
#include "resources/CryptoDatas.h"
#include "resources/ResourceSubsystem.h"

namespace {

// Whether the file is in the folder or one below it.
bool StaysInside(std::string_view name) {
  // The explicit length 3 keeps the zero character in the set; it would otherwise end the literal.
  bool inside = name.find_first_of(std::string_view("\\:\0", 3)) == name.npos;
  // A leading dot refuses "a/../b" as well as ".hidden".
  ForEachPart(name, "/", [&](std::string_view part) { inside &= !part.empty() && part[0] != '.'; });
  return inside;
}

std::string Decode(std::string content) {
  CryptoDatas::DoEncryptoDatas({reinterpret_cast<std::uint8_t*>(content.data()), content.size()});
  return content;
}

}  // namespace

std::string FileExplaner::LoadContent(const std::filesystem::path& downloads, std::string_view resources,
                                      std::string_view name) {
  name = name.substr(0, name.find(".bytes"));
  if (!StaysInside(name)) return {};
  const auto downloaded = downloads / (std::string(name) + ".bytes");
  if (GameUtil::FileExsit(downloaded)) {
    const auto bytes = GameUtil::GetByteFromFile(downloaded);
    // A downloaded file that can't be read gives empty text, without falling back to the
    // resources.
    return bytes ? Decode(std::string(bytes->begin(), bytes->end())) : std::string();
  }
  const std::string path = std::string(resources).append(name);
  const auto text = ResourceSubsystem::LoadResourceSync<engine::TextAsset>(path);
  ResourceSubsystem::ClearResourceFromCache(path);
  return text ? Decode(text->text) : std::string();
}
