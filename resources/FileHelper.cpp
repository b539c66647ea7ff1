/*
 * Writes pictures, reads change times and lists folders with the standard filesystem library.
 * Failures show in the result: false, the present time or a shorter list.
 */
#include "resources/FileHelper.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "engine/image.h"

#include <algorithm>
#include <chrono>

namespace fs = std::filesystem;

bool FileHelper::SaveTextureToFile(const fs::path& file, const engine::Texture& picture, SaveTexture2DType type,
                                   int quality) {
  const Bytes bytes =
      type == SaveTexture2DType::PNG ? engine::EncodePng(picture) : engine::EncodeJpeg(picture, quality);
  GameUtil::CheckFolder(file);
  // Without encoded bytes nothing is written, so a picture that can't be encoded leaves an
  // existing file as it was.
  return !bytes.empty() && GameUtil::SaveByteToFile(file, bytes);
}

std::int64_t FileHelper::GetFileTime(const fs::path& file) {
  std::error_code missing;
  const auto time = fs::last_write_time(file, missing);
  if (missing) return Clock::UnixTime();
  const auto sinceStart = std::chrono::file_clock::to_sys(time).time_since_epoch();
  return std::chrono::duration_cast<std::chrono::seconds>(sinceStart).count();
}

std::vector<fs::path> FileHelper::RecursionDirectory(const fs::path& folder) {
  std::vector<fs::path> all;
  std::error_code ignored;
  for (const auto& entry : fs::directory_iterator(folder, ignored))
    if (entry.is_directory()) all.push_back(entry.path());
  // A directory iterator has no fixed order; sorting makes the result repeatable.
  std::ranges::sort(all);
  // `own` is fixed beforehand because the loop appends to the list: folders a and b holding a/x
  // and b/y give a, b, a/x, b/y.
  for (std::size_t i = 0, own = all.size(); i < own; ++i) {
    const auto below = RecursionDirectory(all[i]);
    all.insert(all.end(), below.begin(), below.end());
  }
  return all;
}
