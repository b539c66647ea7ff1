/*
 * Finds out whether an update of the resources is published, and lets the player start it. Callers
 * of StartCheck share one running check: their callbacks are collected, and End answers them
 * together. The launcher's answer either decides at once or names a check file, which is then
 * fetched and searched for the digests of the present and the skipped publication.
 */
#include "platform/updates/CDNUpdateChecker.h"

#include "core/stage/StageSubsystem.h"
#include "core/state/RunDatas.h"
#include "net/http/ResolveHost.h"
#include "platform/SDKChannelManager.h"
#include "platform/halls/LaunchValues.h"
#include "platform/updates/LauncherManager.h"
#include "resources/cdn/CDNHelper.h"
#include "resources/cdn/CDNRequest.h"
#include "resources/cdn/InstalledResources.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <utility>

namespace {

using enum CDNUpdateCheckerResult;

struct Check : RunDatas<Check> {
  bool Checking = false;
  Callback<void(CDNUpdateCheckerResult, const std::string&)> CheckOnResult;
};

// Every path of a running check has to end here; otherwise Checking stays true, and later callers
// join a check that never answers.
void End(CDNUpdateCheckerResult result, const std::string& url) {
  Check::Ins().Checking = false;
  // The list is emptied before the callbacks run, so one of them may call StartCheck again without
  // losing its new entry.
  std::exchange(Check::Ins().CheckOnResult, {})(result, url);
}

// A game hall installs the resources itself and passes their hash on the command line.
bool HallHasMore(const std::string& published) {
  const std::string installed = LaunchValues::Of("RESOURCE_HASH");
  return !published.empty() && !installed.empty() && published != installed;
}

void CheckCDNVersion(const std::string& checkFile) {
  constexpr int kTries = 4;
  // Shared because `take` fills it and `done` reads it, possibly after this function has returned.
  const auto answer = std::make_shared<std::string>();
  CDNHelper::Fetch({.path = checkFile,
                    .triesPerHost = kTries,
                    .take =
                        [answer](const Bytes& bytes) {
                          *answer = AsText(bytes);
                          return true;
                        },
                    .done =
                        [answer, checkFile] {
                          // An empty digest must be ruled out first, because find() reports an
                          // empty string as found in any text.
                          const auto names = [&answer](const std::string& digest) {
                            return !digest.empty() && answer->find(digest) != answer->npos;
                          };
                          const bool known = names(CDNHelper::ReadPublication().digest) ||
                                             names(CDNHelper::SkippedUpdate().value_or(""));
                          // Other content, such as an error page, is no update: it couldn't be installed.
                          End(known || GetConfigValue(*answer).md5Hash.empty() ? None : NeedUpdate, checkFile);
                        },
                    .failed =
                        [](const WebReuqestEventArgs<void>& error) {
                          // After a skipped update, a failed fetch counts as None instead of
                          // Error.
                          End(CDNHelper::SkippedUpdate() ? None : Error, error.HttpUrl);
                        }});
}

}  // namespace

void CDNUpdateChecker::StartCheck(Callback<void(CDNUpdateCheckerResult, const std::string&)> onResult) {
  const std::string url = ResolveHost::LauncherUrl("/notice_upgrade");
  if (url.empty()) return onResult(None, "-1");
  Check& check = Check::Ins();
  // Removed before it is added, so a caller who asks twice during a check is answered once.
  check.CheckOnResult -= onResult;
  check.CheckOnResult += onResult;
  if (std::exchange(check.Checking, true)) return;
  LauncherManager::Ask(
      [url](const LauncherManager::Answer& answer) {
        if (!answer.valid) return End(SerializeError, url);
        if (!SDKChannelManager::IsEnabledResourceUpdate())
          return End(HallHasMore(answer.hash) ? NeedUpdate : None, url);
        // Tested before the check file, so an optional update without one gives None and not
        // NotFoundConfig.
        if (answer.optional) return End(None, url);
        if (answer.checkFile.empty()) return End(NotFoundConfig, url);
        CheckCDNVersion(answer.checkFile);
      },
      [url](const std::string&) { End(Error, url); });
}

void CDNResourceUpdater::Start() {
  // A logout leads to the login stage, which installs updates first. In that stage no player is logged in, so it only
  // restarts. A game hall installs updates itself when the game restarts.
  VoidFunctionCallback begin = &SDKChannelManager::Logout;
  if (StageSubsystem::CurStateType() == StageType_Login) begin = &SDKChannelManager::LogoutSuccess;
  // Comes last to override both choices above: without resource updates of its own, the game
  // restarts even from the login stage.
  if (!SDKChannelManager::IsEnabledResourceUpdate()) begin = &SDKChannelManager::Restart;
  UIHelper::PushDialog({.Desc = L("ID_CDNUpdateDepotTips"), .OKStr = L("ID_Update"), .OKCallback = std::move(begin)});
}
