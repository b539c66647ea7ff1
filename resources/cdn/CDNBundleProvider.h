#pragma once

#include "base/Bytes.h"
#include "base/Tracked.h"
#include "resources/cdn/VersionList.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// One update of the downloaded resources: asks whether anything was published since the last one, compares the list of
// files with the installed ones, downloads the differences, and installs them only when all files are complete. Until
// then the installed files stay as they were; files that have arrived are kept for the next attempt.
class CDNBundleProvider : public Tracked {
public:
  explicit CDNBundleProvider(std::string checkFile) : HttpUrl(std::move(checkFile)) {}
  void StartDownload();
  const std::string& Published() const { return published_.md5Hash; }  // digest; empty until the check file has come

  const std::string HttpUrl;  // the check file, below the update servers

private:
  void FetchList();
  bool TakeList(const Bytes& bytes);
  void ProcessNewVersionList();
  bool IsInstalled(const VerionInfo& file) const;
  bool IsReceived(const VerionInfo& file) const;
  bool HasSpace();

  void RequestFile();
  bool ProcessResourceFile(const Bytes& bytes);
  void DownloadFileSuccess();
  void DownloadFailed();

  void EndResourceFileProcess();
  bool Install();

  std::string Folder() const { return HttpUrl.substr(0, HttpUrl.rfind('/') + 1); }
  void Step(float progress, std::string_view title) const;

  DownloadData published_;
  VersionBlock old_;                      // what is installed
  std::optional<VersionBlock> newBlock_;  // for this version of the package, if the list has one
  std::vector<VerionInfo> queue_;         // to download, the next one last
  std::vector<VerionInfo> finished_;      // to be installed
  ConfigMap received_;                    // digests of what has arrived, by temporary name
};
