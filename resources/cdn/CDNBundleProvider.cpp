#include "resources/cdn/CDNBundleProvider.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "base/Format.h"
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

#include <algorithm>

using CDNHelper::Fetch, CDNHelper::Point, CDNHelper::UpdateEvents;
using ResourcesPathHelper::path;
using Failure = WebReuqestEventArgs<void>;

namespace {

path TemporaryFolder() { return ResourcesPathHelper::PersistentDataPath() / "pvrn"; }
path ReceivedList() { return TemporaryFolder() / "received.txt"; }

// Of one state of one file: two folders may have files of the same name.
std::string TemporaryName(const VerionInfo& file) {
  return GameUtil::GetStringMd5Hash(
      Format("{0}|{1}|{2}|{3}", file.mFilePath, file.mProjectVersion.ToString(), file.mMd5, file.mTimestamp));
}
path TemporaryPath(const VerionInfo& file) { return TemporaryFolder() / TemporaryName(file); }
path InstalledPath(const VerionInfo& file) { return ResourcesPathHelper::GetCDNBundleCachePath() / file.mFilePath; }

Bytes Unpacked(const Bytes& bytes) {
  constexpr std::size_t kShortest = 4;  // of what may be packed
  return bytes.size() < kShortest ? bytes : GameUtil::GUnzipMemoryEx(bytes);
}

// Lists tell size and digest of the packed or of the unpacked file.
bool IsWhole(const VerionInfo& file, const Bytes& packed, const Bytes& content) {
  const auto has = [&](const Bytes& bytes) {
    return engine::LowerCase(GameUtil::GetMd5Hash(bytes)) == engine::LowerCase(file.mMd5);
  };
  const auto size = std::uint64_t(file.Size), original = std::uint64_t(file.mOriginalSize);
  return (size == 0 || size == packed.size() || size == content.size()) &&
         (original == 0 || original == content.size()) && (file.mMd5.empty() || has(packed) || has(content));
}

// These are read anew once they are installed.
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

// ---- what is new

void CDNBundleProvider::StartDownload() {
  Step(0, "ID_CDN_CheckResUpdate");
  Fetch({.path = HttpUrl,
         .take = {*this,
                  [this](const Bytes& bytes) {
                    published_ = GetConfigValue(AsText(bytes));
                    return true;
                  }},
         .done = {this, &CDNBundleProvider::FetchList},
         .failed = {*this, [this](const Failure& error) {
                      Point("CDN_检查更新失败", "检查更新失败",
                            Format("url:{0} ErrorMsg:{1}", error.HttpUrl, error.ErrorMsg));
                      CDNHelper::DownloadError(std::to_string(error.ErrorCode), "");
                    }}});
}

void CDNBundleProvider::FetchList() {
  if (!published_.md5Hash.empty() && published_.md5Hash == CDNHelper::GetGameResourceVersion())
    return CDNHelper::CNDProviderComplete();
  if (published_.md5Hash.empty() || published_.dataFileName.empty() || HttpUrl.find('/') == HttpUrl.npos)
    return CDNHelper::DownloadError("无效的CDN", published_.md5Hash);
  Step(0, "ID_CDN_ResourcesUpdate");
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
  const auto blocks = LoadVerionList(AsText(Unpacked(bytes)));
  if (!blocks) return false;
  const auto version = VersionNumInfo::Read(ResourcesPathHelper::GetLocalPackageVersion());
  const auto found = std::ranges::find(*blocks, version, &VersionBlock::mPkgVersion);
  newBlock_ = found == blocks->end() ? std::nullopt : std::optional(*found);
  return true;
}

void CDNBundleProvider::ProcessNewVersionList() {
  queue_.clear(), finished_.clear();
  old_ = CDNHelper::ReadInstalled().value_or(VersionBlock());
  received_ = ReadConfigs(GameUtil::GetStringFromFile(ReceivedList()));
  if (newBlock_)
    for (const auto& [path, file] : newBlock_->mVerList)
      if (!IsInstalled(file)) (IsReceived(file) ? finished_ : queue_).push_back(file);
  if (queue_.empty()) return EndResourceFileProcess();

  std::int64_t total = 0;
  for (const VerionInfo& file : queue_) total += file.Size;
  UpdateEvents::Ins().OnUpdateDownTotalSize(total);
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
  return file.mProjectVersion <= old.mProjectVersion && file.mMd5 == old.mMd5 && file.mTimestamp == old.mTimestamp &&
         GameUtil::FileExsit(InstalledPath(file));
}

// An install that was cut may have put it into its place already.
bool CDNBundleProvider::IsReceived(const VerionInfo& file) const {
  const auto digest = received_.find(TemporaryName(file));
  return digest != received_.end() &&
         std::ranges::any_of(std::array{TemporaryPath(file), InstalledPath(file)}, [&](const path& place) {
           return GameUtil::FileExsit(place) && GameUtil::GetMd5Hash(place) == digest->second;
         });
}

// The files lie in the temporary folder first; the old ones go when all are there.
bool CDNBundleProvider::HasSpace() {
  std::uint64_t needed = 20 << 20;
  for (const VerionInfo& file : queue_)
    needed += 2 * std::uint64_t(file.mOriginalSize > 0 ? file.mOriginalSize : file.Size);
  if (engine::FreeSpace(ResourcesPathHelper::PersistentDataPath()).value_or(UINT64_MAX) >= needed) return true;
  TellToMakeSpace(needed);
  return false;
}

// ---- fetching it

void CDNBundleProvider::RequestFile() {
  if (queue_.empty()) return EndResourceFileProcess();
  const VerionInfo& file = queue_.back();
  UpdateEvents::Ins().OnStartNewDown(file.Size);
  std::string name;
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
  const Bytes content = Unpacked(bytes);
  GameUtil::CreateFolder(TemporaryFolder());
  if (!IsWhole(file, bytes, content) || !GameUtil::SaveByteToFile(TemporaryPath(file), content)) return false;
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
  for (auto file = queue_.rbegin(); file != queue_.rend(); ++file)
    Services::Ins().PointEvent("CDN_下载失败",
                               Format("下载失败 fileName:{0} errorCode:{1}", file->GetFileName(), file->mMd5));
  Services::Ins().MarketEvent("CDN下载失败");
  CDNHelper::DownloadError("", queue_.back().mMd5);
}

// ---- putting it into its place

void CDNBundleProvider::EndResourceFileProcess() {
  if (!Install()) return CDNHelper::DownloadError("", published_.md5Hash);
  std::ranges::for_each(finished_, ForgetData);
  Services::Ins().MarketEvent("CDN下载完成");
  Services::Ins().PointEvent("CDN_下载完成", "下载完成 end");
  CDNHelper::CNDProviderComplete(std::ranges::find(finished_, ScriptType, &VerionInfo::mType) != finished_.end());
}

// When the program ends in the middle, the lists don't vouch for any file that was about to change, and the next update
// goes on from there.
bool CDNBundleProvider::Install() {
  if (newBlock_) {
    constexpr std::int64_t kBeingInstalled = -2;  // equals no published time
    VersionBlock meanwhile = old_;
    for (const VerionInfo& file : finished_) {
      VerionInfo& known = meanwhile.mVerList[file.mFilePath] = file;
      known.mTimestamp = kBeingInstalled;
    }
    if (!CDNHelper::SavePublication({}) || !CDNHelper::SaveInstalled(meanwhile)) return false;
    if (!std::ranges::all_of(finished_, InstallFile)) return false;
    for (const auto& [path, file] : old_.mVerList)
      if (!newBlock_->mVerList.contains(path)) GameUtil::DeleteFile(InstalledPath(file));
    if (!CDNHelper::SaveInstalled(*newBlock_)) return false;
  }
  if (!CDNHelper::SavePublication({published_.md5Hash, published_.resVersion})) return false;
  GameUtil::DeleteDirectory(TemporaryFolder());
  return true;
}

bool CDNBundleProvider::InstallFile(const VerionInfo& file) {
  const path from = TemporaryPath(file), to = InstalledPath(file);
  if (!GameUtil::FileExsit(from)) return true;  // there already, see IsReceived
  GameUtil::CheckFolder(to);
  std::error_code error;
  std::filesystem::rename(from, to, error);
  if (!error) return true;
  const auto bytes = GameUtil::GetByteFromFile(from);  // perhaps on another disk
  return bytes && GameUtil::SaveByteToFile(to, *bytes);
}
