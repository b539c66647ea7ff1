#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The update of the downloaded resources, as the launch and its screen see it.
namespace CDNHelper {

// The launcher service names a check file (a path below the update servers): the next start updates from it.
void AddCDNProvider(std::string checkFile);
// Runs the update, if there is one, and continues, also if it fails and the player wants to play without it.
void StartDownloadCDNData(VoidFunctionCallback goOn);

// The game goes on without an update that couldn't be downloaded, or whose tables can't be read.
void SkipUpdate();
// Its digest, empty if not even that came: checks for updates must not send the player back to it. Nothing until then,
// and again from the next start on.
const std::optional<std::string>& SkippedUpdate();

// What the update screen shows. It sets these when it opens.
struct UpdateEvents : RunDatas<UpdateEvents> {
  TFunctionCallback<float> OnUpdateProgress;  // of the current download, 0 to 1
  TFunctionCallback<const std::string&> OnUpdateTitleLabel;
  TFunctionCallback<std::int64_t> OnUpdateDownTotalSize;  // bytes of all downloads
  TFunctionCallback<std::int64_t> OnStartNewDown;         // bytes of the next one
  VoidFunctionCallback OnEndDownload;
};

// ---- for the update itself

// The player chooses: try again, or continue.
void DownloadError(const std::string& errorCode, const std::string& digest);
void CNDProviderComplete(bool restart = false);  // after new program files only a restart helps
// For analytics, with the versions of game and resources.
void Point(std::string_view point, std::string_view what, const std::string& details);

}  // namespace CDNHelper
