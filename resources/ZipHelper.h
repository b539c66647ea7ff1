#pragma once

#include "base/Bytes.h"

#include <filesystem>

// Zip archives of files. A failure is reported and gives false.
// Nothing in the game uses this.
namespace ZipHelper {

// Packs a file, or the files of a folder under their names below it; those ending in ".meta" stay out.
bool CreateZip(const std::filesystem::path& source, const std::filesystem::path& archive, bool includeDir = true);
// An archive with a name that leads out of the folder is refused whole.
bool Decompress(const std::filesystem::path& archive, const std::filesystem::path& folder);
bool Decompress(ByteView archive, const std::filesystem::path& folder);

}  // namespace ZipHelper
