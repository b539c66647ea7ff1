/*
 * Gathers a player's description, device details and the tail of the journal into one JSON report
 * and posts it to the launcher service. Ask opens the dialog, which hands the entered text to
 * ReportResources. The loading display starts before the request and is taken down by one shared
 * step, whether an answer comes or the request fails.
 */
#include "platform/ProblemReport.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/JsonText.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "net/wait/WaitingManager.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/Journal.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class DialogInputUILogic;

namespace {

std::string Details() {
  using namespace SDKInfoManager;
  return Format(
      "玩家信息详情: \nGetDeviceOS:{0} \nGetPackageName:{1} \nGetGameVersion:{2}\nGetDeviceInfo:{3} \n"
      "GetSDKChannelID:{4} \nGetGameLanguage:{5} ",
      GetDeviceOS(), GetPackageName(), GetGameVersion(), GetDeviceInfo(), SDKChannelManager::GetSDKChannelID(),
      GetCurSystemLanguage());
}

// Only the end, since the service accepts 64 KB at most.
std::string EndOfJournal() {
  // Counted before JSON escaping, which can lengthen the text, and the body shares the same
  // request.
  constexpr std::size_t kMost = 24'000;
  std::string all = GameUtil::GetStringFromFile(Journal::File());
  // The cut moves on to the start of a line. Of 30,000 bytes the search begins at 6,000; a line
  // break at 6,050 removes the first 6,051.
  if (all.size() > kMost) all.erase(0, all.find('\n', all.size() - kMost) + 1);
  return all;
}

}  // namespace

void ReportResourcesManager::Ask() {
  UISubsystem::PushUIPlugin<DialogInputUILogic>(
      nullptr, DiaLogInputData{.mDesStr = L("ID_Report_Des"), .mOnOKCallBack = ReportResources});
}

void ReportResourcesManager::ReportResources(const std::string& description) {
  constexpr std::size_t kLongest = 4000;
  UIHelper::ShowToast({L("ID_Report_Start")});
  // Both handlers hold a copy, so neither depends on the locals of this function.
  const auto end = [](std::string_view text) {
    WaitingManager::HideLoadingUI(WaitingManager::LOAD_REPORTRESOURCE_CMD_TYPE, WaitingManager::STOP);
    UIHelper::ShowToast({L(text)});
  };
  WaitingManager::ShowLoadingUI(WaitingManager::LOAD_REPORTRESOURCE_CMD_TYPE, WaitingManager::START);
  const nlohmann::ordered_json report{
      {"subject", Format("玩家上报异常数据：设备号:{0}", SDKInfoManager::GetDeviceInfo())},
      {"body", Format("{0}\n\n\n 玩家描述信息：{1}", Details(), description.substr(0, kLongest))},
      {"journal", EndOfJournal()}};
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 60}.GetHttpContent(
      ResolveHost::LauncherUrl("/report"), JsonText::Dump(report),
      [end](const auto& answer) {
        // An answer can still be a refusal: only error 0 counts as success.
        end(JsonText::Number(JsonText::Object(answer.Value), "error") == 0 ? "ID_Report_Succeed" : "ID_Report_Failed");
      },
      [end](const auto&) { end("ID_Report_Failed"); });
}
