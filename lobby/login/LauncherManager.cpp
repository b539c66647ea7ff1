/*
 * Asks the launcher service at the start whether files need updating, and has them downloaded
 * before reporting success. InitConnect opens the update screen and starts Connect, which repeats
 * Ask when a request fails; Read turns the reply into an Answer. The notice from the reply stays
 * in LastAnswer for later calls of Notice, and the screen lives in UpdateScreen until CloseHotUI.
 * Without a launcher host all of this is skipped and success is reported at once.
 */
#include "lobby/login/LauncherManager.h"

#include "base/Guard.h"
#include "core/Services.h"
#include "engine/assets/json.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "resources/cdn/CDNHelper.h"
#include "resources/cdn/CDNRequest.h"
#include "resources/cdn/HotUpdateUILogic.h"
#include "scene/GameActor.h"
#include "ui/language/StringMessageLoc.h"

namespace {

// Counts the first attempt too, so a request is repeated up to five times.
constexpr int kTries = 6;

struct UpdateScreen : RunDatas<UpdateScreen> {
  std::unique_ptr<HotUpdateUILogic> ui;
};

struct LastAnswer : RunDatas<LastAnswer> {
  std::string notice;
};

void ShowHotUI() {
  const Ref<engine::Canvas> canvas = GameActor::GetCachedLoadingUICamera();
  // Without a canvas there is no screen, but the connection goes on all the same.
  if (!canvas) return;
  // An earlier screen has to be destroyed properly before its pointer is overwritten.
  LauncherManager::CloseHotUI();
  auto& ui = UpdateScreen::Ins().ui = std::make_unique<HotUpdateUILogic>();
  ui->Init({}, &canvas->Node(), {});
  ui->ShowUI({});
  ui->UpdateTitle(L("ID_CDN_CheckResUpdate"));
}

void Connect(const VoidFunctionCallback& onSuccess, const TFunctionCallback<const std::string&>& onError, int tries) {
  LauncherManager::Ask(
      [=](const LauncherManager::Answer& answer) {
        // No list of files means nothing to download. A reply that is no JSON object ends here as
        // well, since only failed requests are repeated.
        if (answer.checkFile.empty()) return onSuccess();
        CDNHelper::AddCDNProvider(answer.checkFile);
        CDNHelper::StartDownloadCDNData(onSuccess);
      },
      [=](const std::string& error) {
        // The count falls from 6 to 1; the caller hears of the last error only.
        if (tries > 1)
          Connect(onSuccess, onError, tries - 1);
        else
          onError(error);
      });
}

LauncherManager::Answer Read(const std::string& text) {
  LauncherManager::Answer answer;
  Guard("launcher", [&] {
    const nlohmann::json json = engine::ParseJson(AsBytes(text));
    if (!json.is_object()) return;
    const auto word = [&](const char* key) {
      const auto found = json.find(key);
      // A field that is missing or no text reads as empty instead of throwing.
      return found != json.end() && found->is_string() ? found->get<std::string>() : std::string();
    };
    LastAnswer::Ins().notice = word("Notice");
    // Without this test, a reply that has no such field would set an empty address.
    if (json.contains("Code")) CDNHelper::SetHttpUrl(word("Code"));
    // Filled in last, so a reply that fails earlier stays not valid. A missing ResourceForce
    // counts as true; only an explicit false makes the update optional.
    answer = {.valid = true, .checkFile = word("Resource"), .optional = json.value("ResourceForce", true) == false};
  });
  return answer;
}

}  // namespace

const std::string& LauncherManager::Notice() { return LastAnswer::Ins().notice; }

std::string LauncherManager::NoticeUpgradeURL() {
  const std::string host = Services::Ins().LauncherHost();
  return host.empty() ? "" : "Http://" + host + "/notice_upgrade";
}

void LauncherManager::Ask(Callback<void(const Answer&)> done, TFunctionCallback<const std::string&> failed) {
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      NoticeUpgradeURL(), "{}",
      [done](const WebReuqestEventArgs<std::string>& answer) {
        // Marked before done runs, and for any reply, whatever its content.
        ResolveHost::SetLauncherFinished();
        done(Read(answer.Value));
      },
      [failed](const WebReuqestEventArgs<void>& error) { failed(error.ErrorMsg); });
}

void LauncherManager::InitConnect(VoidFunctionCallback onSuccess, TFunctionCallback<const std::string&> onError) {
  if (NoticeUpgradeURL().empty()) return onSuccess();
  ShowHotUI();
  Connect(onSuccess, onError, kTries);
}

void LauncherManager::CloseHotUI() {
  // The slot is emptied before Destory runs, so a repeated call finds nothing to destroy.
  if (const auto ui = std::exchange(UpdateScreen::Ins().ui, nullptr)) ui->Destory();
}
