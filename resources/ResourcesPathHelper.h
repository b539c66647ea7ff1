#pragma once

#include "engine/assets/asset.h"

#include <filesystem>
#include <string>
#include <string_view>

// Locations of the program's files, and the bundle file that contains an asset:
//
//   PersistentDataPath()      all that the program writes: downloads, installed tables, logs
//     Resources/3.0.0.0/      downloads for this version of the package: GetCDNBundleCachePath()
//       GUI/Icons/star.tex.asset
//   GetStreamingAssetsPath()  bundles that came with the program, under the same names
namespace ResourcesPathHelper {

using std::filesystem::path;

inline constexpr std::string_view RichManFilePath = "RichMan/", KismitResourcePath = "LevelKismit/",
                                  AIResourcePath = "AI/";  // of assets

path PersistentDataPath();
path GetResourceCacheRootPath();
path GetCDNBundleCachePath();
path GetAIPath();      // downloaded node graphs of computer players,
path GetKismitPath();  // and of levels
path GetStreamingAssetsPath();

std::string GetLocalPackageVersion();  // four numbers with points

// "tex", "pfb", …: distinguishes bundles of assets of different kinds with the same path.
std::string_view GetObjectPostfix(const engine::AssetKind& kind);

// How lists of bundles name an asset's: "GUI/Icons/star.tex".
std::string GetStreamingPath(std::string_view resourcePath, const engine::AssetKind& kind);
// The bundle's file, by default the downloaded one. Empty when the path leads out of the folder: names come from
// servers.
path GetBundlePath(std::string_view resourcePath, const engine::AssetKind& kind,
                   const path& folder = GetCDNBundleCachePath());

}  // namespace ResourcesPathHelper
