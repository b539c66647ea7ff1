/*
 * Updates the downloaded resources in a chain of callbacks: check file, list of files, one
 * download after the other, installation. Each Fetch names the step that follows it, and the chain
 * ends in CDNHelper with either completion or an error dialog, or stops when space is short. The
 * state between the steps lies in published_, newBlock_, queue_ and finished_. Files that arrive
 * are kept unpacked in a temporary folder, where a later attempt finds them; the installed folder
 * is touched only in Install.
 */
#include "resources/cdn/CDNBundleProvider.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "base/Split.h"
#include "core/Services.h"
#include "core/app/MetaDataSubsystem.h"
#include "engine/assets/files.h"
#include "engine/platform.h"
#include "net/http/UrlHelper.h"
#include "resources/ResourcesPathHelper.h"
#include "resources/cdn/CDNHelper.h"
#include "resources/cdn/CDNRequest.h"
#include "resources/cdn/InstalledResources.h"
#include "ui/language/StringMessageLoc.h"

#include <fcntl.h>
#include <stdio.h>

#include <algorithm>

using CDNHelper::Fetch, CDNHelper::Point, CDNHelper::UpdateEvents;
using ResourcesPathHelper::path;
using Failure = WebReuqestEventArgs<void>;

namespace {

path TemporaryFolder() { return ResourcesPathHelper::PersistentDataPath() / "pvrn"; }
path ReceivedList() { return TemporaryFolder() / "received.txt"; }

// Unique for each version of a file, since two folders may have files of the same name.
std::string TemporaryName(const VerionInfo& file) {
  return GameUtil::GetStringMd5Hash(
      Format("{0}|{1}|{2}|{3}", file.mFilePath, file.mProjectVersion.ToString(), file.mMd5, file.mTimestamp));
}
path TemporaryPath(const VerionInfo& file) { return TemporaryFolder() / TemporaryName(file); }

constexpr std::size_t kLongestList = 64 << 20;  // bytes

// The limit bounds the unpacked size, so that a small download can't fill the memory.
Bytes Unpacked(const Bytes& bytes, std::size_t limit) {
  constexpr std::size_t kShortest = 4;  // bytes; shorter files aren't packed
  return bytes.size() < kShortest ? bytes : GameUtil::GUnzipMemoryEx(bytes, limit);
}

// Lists contain the size and the digest of either the packed or the unpacked file. Only MD5 digests can be compared.
bool IsWhole(const VerionInfo& file, const Bytes& packed, const Bytes& content) {
  // Digests are compared in lower case, since hexadecimal digits may be written either way.
  const auto has = [&](const Bytes& bytes) {
    return engine::LowerCase(GameUtil::GetMd5Hash(bytes)) == engine::LowerCase(file.mMd5);
  };
  constexpr std::size_t kMd5 = 32;  // characters
  const auto size = std::uint64_t(file.Size), original = std::uint64_t(file.mOriginalSize);
  // A size of 0 means unknown and isn't checked. With Size 100 and mOriginalSize 400, a packed
  // file of 100 bytes that unpacks to 400 passes if either form has the digest. A digest that
  // isn't 32 characters long is ignored, which leaves the sizes to decide.
  return (size == 0 || size == packed.size() || size == content.size()) &&
         (original == 0 || original == content.size()) && (file.mMd5.size() != kMd5 || has(packed) || has(content));
}

std::vector<path> FilesBelow(const path& folder) {
  std::vector<path> files;
  // With an error code the iterator of a missing folder equals the end iterator, so the result is
  // empty and nothing is thrown.
  std::error_code none;  // the folder is missing before the first update
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, none))
    if (!entry.is_directory()) files.push_back(entry.path());
  return files;
}

// Creates a second name for a file, which takes no more space.
bool Link(const path& from, const path& to, bool report = true) {
  std::error_code error;
  std::filesystem::create_directories(to.parent_path(), error);
  // Neither the link nor the copy replaces an existing target; both fail then. Install relies on
  // an empty draft folder for this reason.
  if (!error) std::filesystem::create_hard_link(from, to, error);
  if (error) std::filesystem::copy_file(from, to, error);  // not all file systems support links
  if (error && report) ReportException(to.string(), error.message());
  return !error;
}

bool ChangePlaces(const path& draft, const path& folder) {
  // Swaps the two names in one step. Afterwards the former installed files are found under the
  // name of the draft, and Install deletes them with the temporary folder.
  if (renameat2(AT_FDCWD, draft.c_str(), AT_FDCWD, folder.c_str(), RENAME_EXCHANGE) == 0) return true;
  // There is no such folder yet, or the file system can't swap folders.
  GameUtil::CheckFolder(folder);
  // A folder can't be renamed to the name of one that still holds files.
  GameUtil::DeleteDirectory(folder);
  std::error_code error;
  std::filesystem::rename(draft, folder, error);
  if (error) ReportException(folder.string(), error.message());
  return !error;
}

// Data that was read before is read again after the installation.
void ForgetData(const VerionInfo& file) {
  const auto has = [&](std::string_view part) { return file.mFilePath.find(part) != std::string::npos; };
  if (file.mType != DataType) return;
  if (has("TarskWar") || has("metadata"))
    MetaDataSubsystem::Ins().Forget();
  else if (has("Language_"))
    StringMessageLoc::Ins().mIsInitFinished = false;
}

}  // namespace

void CDNBundleProvider::Step(float progress, std::string_view title) const {
  const auto& events = UpdateEvents::Ins();
  events.OnUpdateProgress(progress);
  events.OnUpdateTitleLabel(L(title));
}

// ---- CDNBundleProvider: finding changes

void CDNBundleProvider::StartDownload() {
  Step(0, "ID_CDN_CheckResUpdate");
  Fetch({.path = HttpUrl,
         .take = {*this,
                  [this](const Bytes& bytes) {
                    // Any answer is accepted here. Text without the expected keys leaves
                    // published_ empty, and FetchList then reports the error.
                    published_ = GetConfigValue(AsText(bytes));
                    return true;
                  }},
         .done = {this, &CDNBundleProvider::FetchList},
         .failed = {*this, [](const Failure& error) {
                      Point("CDN_检查更新失败", "检查更新失败",
                            Format("url:{0} ErrorMsg:{1}", error.HttpUrl, error.ErrorMsg));
                      CDNHelper::DownloadError(std::to_string(error.ErrorCode), "");
                    }}});
}

void CDNBundleProvider::FetchList() {
  // The installed digest is empty when a file is missing, so an empty published digest must not
  // count as equal to it.
  if (!published_.md5Hash.empty() && published_.md5Hash == CDNHelper::GetGameResourceVersion())
    return CDNHelper::CNDProviderComplete();
  if (published_.md5Hash.empty() || published_.dataFileName.empty() || HttpUrl.find('/') == HttpUrl.npos)
    return CDNHelper::DownloadError("0", published_.md5Hash);
  Step(0, "ID_CDN_ResourcesUpdate");
  // The list and the files lie beside the check file: for "res/check.txt" Folder() gives "res/".
  // The test for a slash above makes sure that there is such a folder.
  Fetch({.path = Folder() + published_.dataFileName,
         .take = {this, &CDNBundleProvider::TakeList},
         .done = {this, &CDNBundleProvider::ProcessNewVersionList},
         .failed = {*this,
                    [this](const Failure& error) {
                      Point("CDN_获取清单文件失败", "获取清单文件失败",
                            Format("url:{0} errorCode:{1}", error.HttpUrl, error.ErrorCode));
                      CDNHelper::DownloadError(std::to_string(error.ErrorCode), published_.md5Hash);
                    }},
         .progress = UpdateEvents::Ins().OnUpdateProgress});
}

bool CDNBundleProvider::TakeList(const Bytes& bytes) {
  const Bytes list = Unpacked(bytes, kLongestList);
  const auto blocks = LoadVerionList(AsText(list));
  if (!blocks || blocks->empty()) return false;  // such as the login page of a public network
  const auto version = VersionNumInfo::Read(ResourcesPathHelper::GetLocalPackageVersion());
  const auto found = std::ranges::find(*blocks, version, &VersionBlock::mPkgVersion);
  // Half a list may lack the files for this version. What follows a complete list doesn't matter.
  if (found == blocks->end() && !Trimmed(AsText(list)).ends_with('@')) return false;
  // A complete list without a block for this package version is valid. newBlock_ stays empty then,
  // nothing is downloaded, and Install merely records the publication.
  newBlock_ = found == blocks->end() ? std::nullopt : std::optional(*found);
  return true;
}

void CDNBundleProvider::ProcessNewVersionList() {
  // A retry runs through the same object, so the results of the last attempt must go first. What
  // had arrived by then comes back through the list of received files.
  queue_.clear();
  finished_.clear();
  old_ = CDNHelper::ReadInstalled().value_or(VersionBlock());
  received_ = ReadConfigs(GameUtil::GetStringFromFile(ReceivedList()));
  // Sorts the published files three ways: installed ones go into neither list and are carried over
  // by Install, received ones wait in finished_, and the rest is queued.
  if (newBlock_)
    for (const auto& [path, file] : newBlock_->mVerList)
      if (!IsInstalled(file)) (IsReceived(file) ? finished_ : queue_).push_back(file);
  if (queue_.empty()) return EndResourceFileProcess();

  std::int64_t total = 0;
  for (const VerionInfo& file : queue_) total += file.Size;
  UpdateEvents::Ins().OnUpdateDownTotalSize(total);
  // HasSpace has already asked the player for space when it returns false, and the run stops here
  // without completion or error.
  if (!HasSpace()) return;
  Point("CDN_下载开始", "下载开始", Format("[url:{0}]", HttpUrl));
  Services::Ins().MarketEvent("CDN下载请求");
  Step(0, "ID_CDN_ResourcesUpdate");
  RequestFile();
}

bool CDNBundleProvider::IsInstalled(const VerionInfo& file) const {
  const auto found = old_.mVerList.find(file.mFilePath);
  if (found == old_.mVerList.end()) return false;
  const VerionInfo& old = found->second;
  // A project version no higher than the installed one needs no download if digest and timestamp
  // agree and the file is still there with its length.
  return file.mProjectVersion <= old.mProjectVersion && file.mMd5 == old.mMd5 && file.mTimestamp == old.mTimestamp &&
         CDNHelper::IsThere(old);
}

// Compares with the digest noted on arrival, not with that of the list: the temporary file is
// unpacked, while the list may hold the digest of the packed one.
bool CDNBundleProvider::IsReceived(const VerionInfo& file) const {
  const auto digest = received_.find(TemporaryName(file));
  const path place = TemporaryPath(file);
  return digest != received_.end() && GameUtil::FileExsit(place) && GameUtil::GetMd5Hash(place) == digest->second;
}

// Counts files twice: the old ones remain until all new ones are in the temporary folder.
bool CDNBundleProvider::HasSpace() {
  // Starts with a reserve of 20 MiB, 20971520 bytes. One queued file of 1000000 unpacked bytes
  // raises the need to 22971520. If the free space can't be found out, it counts as enough.
  std::uint64_t needed = 20 << 20;
  for (const VerionInfo& file : queue_)
    needed += 2 * std::uint64_t(file.mOriginalSize > 0 ? file.mOriginalSize : file.Size);
  if (engine::FreeSpace(ResourcesPathHelper::PersistentDataPath()).value_or(UINT64_MAX) >= needed) return true;
  AskForSpace(needed);
  return false;
}

// ---- CDNBundleProvider: downloading

void CDNBundleProvider::RequestFile() {
  // Downloads run one at a time: DownloadFileSuccess removes the last entry and calls this again,
  // until the empty queue leads to the installation.
  if (queue_.empty()) return EndResourceFileProcess();
  const VerionInfo& file = queue_.back();
  UpdateEvents::Ins().OnStartNewDown(file.Size);
  std::string name;
  // A plus sign means a blank in a query but stands for itself in a path, so it is replaced with
  // "%20".
  for (const char c : UrlHelper::UrlEncode(file.GetZipFileName())) name += c == '+' ? "%20" : std::string(1, c);
  Fetch({.path = Folder() + file.mProjectVersion.ToShortString() + "/" + name,
         .query = "m=" + file.mMd5,
         .take = {this, &CDNBundleProvider::ProcessResourceFile},
         .done = {this, &CDNBundleProvider::DownloadFileSuccess},
         .failed = {*this, [this](const Failure&) { DownloadFailed(); }},
         .progress = UpdateEvents::Ins().OnUpdateProgress});
}

bool CDNBundleProvider::ProcessResourceFile(const Bytes& bytes) {
  const VerionInfo& file = queue_.back();
  // The size from the list, where known, is the limit for unpacking.
  const Bytes content =
      Unpacked(bytes, file.mOriginalSize > 0 ? std::size_t(file.mOriginalSize) : GameUtil::kMostUnpacked);
  GameUtil::CreateFolder(TemporaryFolder());
  if (!IsWhole(file, bytes, content) || !GameUtil::SaveByteToFile(TemporaryPath(file), content)) return false;
  // Noted only after the content has been saved, so that an interruption between the two leaves a
  // file without a record, which is downloaded again. False from this method makes the request try
  // another time.
  GameUtil::SaveStringToFile(ReceivedList(), WriteConfigs({{TemporaryName(file), GameUtil::GetMd5Hash(content)}}),
                             true);
  return true;
}

void CDNBundleProvider::DownloadFileSuccess() {
  finished_.push_back(queue_.back());
  queue_.pop_back();
  UpdateEvents::Ins().OnEndDownload();
  RequestFile();
}

void CDNBundleProvider::DownloadFailed() {
  // Reports every file still waiting, beginning with the one that failed. The queue can't be empty
  // here, because RequestFile asks for nothing without an entry.
  for (auto file = queue_.rbegin(); file != queue_.rend(); ++file)
    Services::Ins().PointEvent("CDN_下载失败",
                               Format("下载失败 fileName:{0} errorCode:{1}", file->GetFileName(), file->mMd5));
  Services::Ins().MarketEvent("CDN下载失败");
  CDNHelper::DownloadError("", queue_.back().mMd5);
}

// ---- CDNBundleProvider: installing

void CDNBundleProvider::EndResourceFileProcess() {
  // Until Install has succeeded the temporary folder remains, so a retry needn't download the
  // received files again.
  if (!Install()) return CDNHelper::DownloadError("", published_.md5Hash);
  std::ranges::for_each(finished_, ForgetData);
  if (newBlock_)  // what was withdrawn counts no longer, either
    for (const auto& [path, file] : old_.mVerList)
      if (!newBlock_->mVerList.contains(path)) ForgetData(file);
  Services::Ins().MarketEvent("CDN下载完成");
  Services::Ins().PointEvent("CDN_下载完成", "下载完成 end");
  // A new file of ScriptType asks for a restart instead of continuing.
  CDNHelper::CNDProviderComplete(std::ranges::find(finished_, ScriptType, &VerionInfo::mType) != finished_.end());
}

// Fills a second folder beside the installed one, then swaps the two at once. So all installed files belong to the same
// publication, even if the program is killed.
bool CDNBundleProvider::Install() {
  if (newBlock_) {
    const path installed = ResourcesPathHelper::GetCDNBundleCachePath(), next = TemporaryFolder() / "next";
    // Remains of an interrupted installation would make Link fail, since their names are taken.
    GameUtil::DeleteDirectory(next);
    // New files come first. The loop over the installed ones then skips each name that is already
    // in the draft, which keeps an old version from taking the place of a new one.
    for (const VerionInfo& file : finished_)
      if (!Link(TemporaryPath(file), next / file.mFilePath)) return false;
    for (const path& file : FilesBelow(installed)) {
      const std::string name = file.lexically_relative(installed).generic_string();
      const bool listed = newBlock_->mVerList.contains(name);
      // A file that the old list has and the new one lacks was withdrawn and is left behind. One
      // that is in neither list is carried over if possible, and its failure doesn't stop the
      // installation.
      if (GameUtil::FileExsit(next / name) || (!listed && old_.mVerList.contains(name))) continue;
      // Other features store their own files here. These are dropped if a new file has the name of their folder.
      if (!Link(file, next / name, listed) && listed) return false;
    }
    // The list is written into the draft before the swap, so that files and list change places
    // together.
    if (!CDNHelper::SaveInstalled(*newBlock_, next) || !ChangePlaces(next, installed)) return false;
  }
  // The digest comes after the files. If the program ends between the two, the next start sees
  // another publication, compares the lists, finds nothing to download and records it then.
  if (!CDNHelper::SavePublication({published_.md5Hash, published_.resVersion})) return false;
  GameUtil::DeleteDirectory(TemporaryFolder());
  return true;
}
