#pragma once

#include "resources/cdn/VersionList.h"

#include <filesystem>
#include <optional>
#include <string>

// What this device has of the published resources.
namespace CDNHelper {

// The list of installed files; nothing when there is none.
std::optional<VersionBlock> ReadInstalled();
bool IsThere(const VerionInfo& file);  // with its whole length: a crash of the machine may have emptied it
bool SaveInstalled(const VersionBlock& block, const std::filesystem::path& folder);

// "ResourceMD5.txt": which publication the device had last.
struct Publication {
  std::string digest, version;
};
Publication ReadPublication();
bool SavePublication(const Publication& publication);
// The digest; empty when an installed file is missing, so that everything is compared again.
std::string GetGameResourceVersion();

// If tables can't be read: first deletes the downloaded ones, at the second failure everything that was downloaded and
// the installed tables. The next update downloads them again.
void DeleteCDNCacheData();
void DeleteCDNCache();

}  // namespace CDNHelper
