#include "platform/updates/LauncherManager.h"

#include "base/Format.h"
#include "base/JsonText.h"
#include "core/app/MetaDataSubsystem.h"
#include "core/state/RunDatas.h"
#include "core/util/Retry.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "net/session/NetThread.h"
#include "platform/SDKChannelManager.h"
#include "platform/WebPage.h"
#include "platform/updates/CDNManager.h"
#include "platform/updates/HotUpdateUILogic.h"
#include "resources/cdn/CDNHelper.h"
#include "resources/cdn/CDNRequest.h"
#include "resources/cdn/InstalledResources.h"
#include "rules/lobby/GameVersion.h"
#include "scene/GameActor.h"
#include "tables/install.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

constexpr int kTries = 7;
constexpr double kBetweenTries = 0.5;  // s

struct UpdateScreen : RunDatas<UpdateScreen> {
  std::unique_ptr<HotUpdateUILogic> ui;
};

struct LastAnswer : RunDatas<LastAnswer> {
  std::string notice, minVersion, downloadLink;
  bool showNotice = true;
};

void ShowHotUI() {
  const Ref<engine::Canvas> canvas = GameActor::GetCachedLoadingUICamera();
  if (!canvas) return;
  LauncherManager::CloseHotUI();
  auto& ui = UpdateScreen::Ins().ui = std::make_unique<HotUpdateUILogic>();
  ui->Init({}, &canvas->Node(), {});
  ui->ShowUI({});
  ui->UpdateTitle(L("ID_CDN_CheckResUpdate"));
}

// The game starts after the player's answer, but never without an upgrade that is forced.
void OfferUpgrade(const LauncherManager::Answer::Upgrade& upgrade, const VoidFunctionCallback& goOn) {
  UIHelper::LoadingShowDialog({.Desc = Format(L("ID_Upgrade_Tips"), upgrade.version),
                               .OKStr = L("ID_OK"),
                               .OKCallback =
                                   [upgrade, goOn] {
                                     OpenWebPage(upgrade.page);
                                     upgrade.force ? OfferUpgrade(upgrade, goOn) : goOn();
                                   },
                               .CancelStr = upgrade.force ? "" : L("ID_Cancel"),
                               .CancelCallback = goOn,
                               .Title = L("ID_Tip")});
}

void Connect(const VoidFunctionCallback& onSuccess, const TFunctionCallback<const std::string&>& onError, int tries) {
  const auto again = [=](const std::string& error) {
    if (tries <= 1 || !CDNManager::Ins().whyNoServer().empty()) return onError(error);
    Later(kBetweenTries, [=] { Connect(onSuccess, onError, tries - 1); });
  };
  LauncherManager::Ask(
      [=](const LauncherManager::Answer& answer) {
        if (!answer.valid) return again("the answer makes no sense");
        const VoidFunctionCallback goOn = [onSuccess, files = answer.checkFile] {
          if (!SDKChannelManager::IsEnabledResourceUpdate()) return onSuccess();
          if (files.empty()) {
            // The files of another server, or withdrawn ones, may not even show a login button.
            if (CDNHelper::ReadInstalled() || MetaDataSubsystem::Ins().Version() != BuiltTables())
              CDNHelper::DeleteCDNCache();
            return onSuccess();
          }
          CDNHelper::AddCDNProvider(files);
          CDNHelper::StartDownloadCDNData(onSuccess);
        };
        answer.upgrade ? OfferUpgrade(*answer.upgrade, goOn) : goOn();
      },
      again);
}

LauncherManager::Answer Read(const std::string& text) {
  using JsonText::Flag, JsonText::Text;
  const auto json = nlohmann::ordered_json::parse(text, nullptr, false);
  if (!json.is_object()) return {};  // such as a proxy's page
  LastAnswer& last = LastAnswer::Ins();
  last.notice = Text(json, "Notice");
  last.minVersion = Text(json, "minVersion");
  last.downloadLink = Text(json, "downloadLink");
  if (json.contains("NoticeForce")) last.showNotice = Flag(json, "NoticeForce");
  if (json.contains("Code")) CDNHelper::SetHttpUrl(Text(json, "Code"));
  if (const auto param = json.find("Param"); param != json.end() && param->is_object())
    GlobalGameConfig::Ins().CloseRUDP = JsonText::Number(*param, "close_rudp");
  LauncherManager::Answer answer{.valid = true,
                                 .checkFile = Text(json, "Resource"),
                                 .hash = Text(json, "HashCode"),
                                 .optional = Text(json, "ResourceForce") == "false"};
  if (const auto upgrade = json.find("Upgrade"); upgrade != json.end() && upgrade->is_object())
    answer.upgrade = {
        .version = Text(*upgrade, "Version"), .page = Text(*upgrade, "URL"), .force = Flag(*upgrade, "Force")};
  return answer;
}

using Version = std::array<int, 3>;
std::optional<Version> ReadVersion(std::string_view text) {
  Version version{};
  std::size_t count = 0;
  for (const auto part : std::views::split(text, '.')) {
    if (count == version.size()) return {};
    JsonText::Read(std::string_view(part.begin(), part.end()), version[count++]);
  }
  return count == version.size() ? std::optional(version) : std::nullopt;
}

}  // namespace

const std::string& LauncherManager::Notice() { return LastAnswer::Ins().notice; }

const std::string& LauncherManager::DownloadLink() { return LastAnswer::Ins().downloadLink; }
bool LauncherManager::IsShowNotice() { return LastAnswer::Ins().showNotice; }

void LauncherManager::Ask(Callback<void(const Answer&)> done, TFunctionCallback<const std::string&> failed) {
  auto device = SDKChannelManager::GetParamters().ToJson();
  // Our own server sends its tables to games that came with others. Those that were downloaded don't count: without an
  // update, the game would delete them.
  device["tables"] = BuiltTables();
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      ResolveHost::LauncherUrl("/notice_upgrade"), JsonText::Dump(device),
      [done](const WebReuqestEventArgs<std::string>& answer) {
        ResolveHost::SetLauncherFinished();
        done(Read(answer.Value));
      },
      [failed](const WebReuqestEventArgs<void>& error) { failed(error.ErrorMsg); });
}

void LauncherManager::InitConnect(VoidFunctionCallback onSuccess, TFunctionCallback<const std::string&> onError) {
  if (ResolveHost::Launcher().host.empty()) return onSuccess();
  ShowHotUI();
  Connect(onSuccess, onError, kTries);
}

bool LauncherManager::CheckClientVersionIsCanLogin() {
  std::string& least = LastAnswer::Ins().minVersion;
  std::erase_if(least, [](char c) { return c == 'v' || c == 'V'; });
  const auto needed = ReadVersion(least), ours = ReadVersion(GameVersion());
  return !needed || !ours || *ours >= *needed;
}

std::string LauncherManager::DebugVersionInfo() {
  return Format("{0}({1})", Format(L("ID_UpdateAppVersion_Msg"), LastAnswer::Ins().minVersion),
                SDKChannelManager::GetSDKChannelID());
}

void LauncherManager::CloseHotUI() {
  if (const auto ui = std::exchange(UpdateScreen::Ins().ui, nullptr)) ui->Destory();
}
