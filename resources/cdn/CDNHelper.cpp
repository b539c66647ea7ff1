/*
 * Connects the launch of the game with one update run and the dialogs around it. A provider is
 * queued first; StartDownloadCDNData then stores the continuation and starts it, or completes at
 * once if nothing is queued. The run comes back through CNDProviderComplete or DownloadError, and
 * both lead to GoOn unless a restart or a retry is chosen. Run holds this state between the
 * callbacks.
 */
#include "resources/cdn/CDNHelper.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "resources/cdn/CDNBundleProvider.h"
#include "resources/cdn/InstalledResources.h"
#include "rules/lobby/GameVersion.h"
#include "ui/language/StringMessageLoc.h"

namespace {

struct Run : RunDatas<Run> {
  std::unique_ptr<CDNBundleProvider> provider;  // kept after its run, for a retry
  bool queued = false;                          // runs when the game starts
  VoidFunctionCallback goOn;
  std::optional<std::string> skipped;

  void GoOn() {
    goOn();
    queued = false;  // only now, since goOn may start another download if tables can't be read
  }
};

}  // namespace

void CDNHelper::AddCDNProvider(std::string checkFile) {
  Run::Ins().provider = std::make_unique<CDNBundleProvider>(std::move(checkFile));
  Run::Ins().queued = true;
  // A newly named check file ends the skipping of the earlier update.
  Run::Ins().skipped.reset();
}

void CDNHelper::SkipUpdate() {
  Run& run = Run::Ins();
  if (run.provider) run.skipped = run.provider->Published();
}
const std::optional<std::string>& CDNHelper::SkippedUpdate() { return Run::Ins().skipped; }

void CDNHelper::StartDownloadCDNData(VoidFunctionCallback goOn) {
  Run& run = Run::Ins();
  run.goOn = std::move(goOn);
  if (run.queued)
    run.provider->StartDownload();
  else
    CNDProviderComplete();
}

void CDNHelper::CNDProviderComplete(bool restart) {
  Run& run = Run::Ins();
  // The provider may be null if nothing was ever queued, so queued is tested before its address is
  // read.
  Point("CDN_执行完毕", "CDN执行完毕", Format("[resUrl:{0}] ", run.queued ? run.provider->HttpUrl : ""));
  UpdateEvents::Ins().OnUpdateProgress(1);
  UpdateEvents::Ins().OnUpdateTitleLabel(L("ID_CDN_DownLoadFinished"));
  // With restart the continuation isn't called; the game quits once the player confirms.
  if (!restart) return run.GoOn();
  Services::Ins().LoadingShowDialog(
      {.text = L("ID_OpenAgain"), .ok = L("ID_OK"), .onOk = [] { engine::Engine::Current().quit = true; }});
}

void CDNHelper::DownloadError(const std::string& errorCode, const std::string& digest) {
  UpdateEvents::Ins().OnUpdateProgress(1);
  Services::Ins().LoadingShowDialog(
      {.text = Format("{0}\n(ErrorCode : {1} - {2} )", L("ID_CDNDownloadFailed"), errorCode, digest),
       .ok = L("ID_OK"),
       .onOk =
           [] {
             // The update is marked as skipped before the game goes on, so that a check made
             // during the continuation already knows it. Retry instead starts the same provider
             // again from its check file.
             Point("CDN_执行完毕", "CDN执行完毕 Error", "");
             SkipUpdate();
             Run::Ins().GoOn();
           },
       .cancel = L("ID_Retry"),
       .onCancel = [] { Run::Ins().provider->StartDownload(); }});
}

void CDNHelper::Point(std::string_view point, std::string_view what, const std::string& details) {
  const std::string version = Format("{0}-{1}-{2}", GameVersion(), GameManager::SVN_VERSION, GameManager::CODE_VERSION);
  Services::Ins().PointEvent(
      point, Format("{0} >>> [gameV:{1}] [resV:{2}] {3}", what, version, ReadPublication().version, details));
}
