/*
 * Reads and writes what the device knows about its downloaded resources: the list of files inside
 * their folder, and the digest and version of the publication in a separate file outside it. The
 * digest is given out only if the listed files are present, which lets a damaged installation be
 * compared again. Deleting either part of the cache also deletes the publication.
 */
#include "resources/cdn/InstalledResources.h"

#include "base/Files.h"
#include "core/app/GameManager.h"
#include "core/app/MetaDataSubsystem.h"
#include "resources/ResourcesPathHelper.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

using ResourcesPathHelper::path;

path ListFile(const path& folder = ResourcesPathHelper::GetCDNBundleCachePath()) { return folder / "Version.txt"; }
path PublicationFile() { return ResourcesPathHelper::PersistentDataPath() / "ResourceMD5.txt"; }

bool IsWhole(const VersionBlock& block) {
  return std::ranges::all_of(block.mVerList, [](const auto& file) { return CDNHelper::IsThere(file.second); });
}

}  // namespace

std::optional<VersionBlock> CDNHelper::ReadInstalled() {
  auto blocks = LoadVerionList(GameUtil::GetStringFromFile(ListFile()));
  // An unreadable list counts like a missing one; of several blocks the first is used.
  return blocks && !blocks->empty() ? std::optional(std::move(blocks->front())) : std::nullopt;
}

bool CDNHelper::IsThere(const VerionInfo& file) {
  std::error_code none;
  const auto size = std::filesystem::file_size(ResourcesPathHelper::GetCDNBundleCachePath() / file.mFilePath, none);
  // Without a known original size, existing is enough. A file listed with 500 bytes and found with
  // 0 counts as missing.
  return !none && (file.mOriginalSize == 0 || std::int64_t(size) == file.mOriginalSize);
}

bool CDNHelper::SaveInstalled(const VersionBlock& block, const path& folder) {
  GameUtil::CreateFolder(folder);
  // The list goes into the given folder, which during an installation is the draft and not yet the
  // installed one.
  return GameUtil::SaveStringToFile(ListFile(folder), WriteVersionBlock(block));
}

CDNHelper::Publication CDNHelper::ReadPublication() {
  ConfigMap configs = ReadConfigs(GameUtil::GetStringFromFile(PublicationFile()));
  // Missing keys give empty strings, as operator[] adds them to the map.
  return {configs["resource"], configs["resVersion"]};
}

bool CDNHelper::SavePublication(const Publication& publication) {
  return GameUtil::SaveStringToFile(
      PublicationFile(), WriteConfigs({{"resource", publication.digest}, {"resVersion", publication.version}}));
}

std::string CDNHelper::GetGameResourceVersion() {
  const auto installed = ReadInstalled();
  return installed && IsWhole(*installed) ? ReadPublication().digest : "";
}

void CDNHelper::DeleteCDNCacheData() {
  // The list of files stays. Those below "Datas" now count as missing, while the others needn't be
  // downloaded again.
  GameUtil::DeleteDirectory(ResourcesPathHelper::GetCDNBundleCachePath() / "Datas");
  GameUtil::DeleteFile(PublicationFile());
}

void CDNHelper::DeleteCDNCache() {
  GameUtil::DeleteDirectory(ResourcesPathHelper::GetResourceCacheRootPath());
  GameUtil::DeleteDirectory(ResourcesPathHelper::PersistentDataPath() / GameManager::RESOURCE_VERSION);
  GameUtil::DeleteFile(PublicationFile());
  MetaDataSubsystem::Ins().Forget();  // both may have been read from there
  StringMessageLoc::Ins().mIsInitFinished = false;
}
