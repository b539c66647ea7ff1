#pragma once

#include "base/Bytes.h"
#include "engine/assets/asset.h"

#include <cstdint>
#include <filesystem>
#include <vector>

// What base/Files.h lacks: pictures, times, folders within folders.
// Nothing in the game uses this.
namespace FileHelper {

enum class SaveTexture2DType : std::int32_t { JPG, PNG };
bool SaveTextureToFile(const std::filesystem::path& file, const engine::Texture& picture, SaveTexture2DType type,
                       int quality = 75);  // of a JPG, 1 … 100
// When it was last changed, in Unix seconds; now, without a file.
std::int64_t GetFileTime(const std::filesystem::path& file);
// All folders below one, those of one level before what they hold.
std::vector<std::filesystem::path> RecursionDirectory(const std::filesystem::path& folder);

}  // namespace FileHelper
