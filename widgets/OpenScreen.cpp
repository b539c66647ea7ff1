/*
 * Opens shared screens by naming their class and handing over a record and a callback. Most
 * functions push the screen directly, the two that go through PushSoon wait first, and
 * ShowObtainItem leaves the moment to ObtainQueue.
 */
#include "core/event/TimerSubsystem.h"
#include "widgets/PushSoon.h"
#include "widgets/UIHelper.h"
#include "widgets/count/SelectControlParam.h"
#include "widgets/obtain/ObtainQueue.h"
#include "widgets/rewards/RewardData.h"

// Only declared, since kScreenType needs no more than the name of each class here.
class BoxPreviewUILogic;
class JackpotPreviewUIlogic;
class LoginNoticeUILogic;
class ObtainItemUILogic;
class OptionPrivateProtoUILogic;
class ReportMainUIlogic;
class RewardDropUILogic;
class RuleDescribeUILogic;
class SelectControlConfirmUILogic;

void PushSoon(const ScreenType& type, Param param, UISubsystem::Arrived<UIBase> callback) {
  constexpr double kWait = 0.15;
  // Asks for the screen before the wait and ignores the answer, so that its creation can already
  // run during the delay.
  UISubsystem::GetUIPlugin(type, {});
  // The lambda runs 0.15 seconds after this function has returned. It copies param and callback
  // but keeps a reference to type, so callers must pass an object that lives on, not a temporary.
  TimerSubsystem::After(kWait, [=, &type] { UISubsystem::PushUIPlugin(type, callback, param); });
}

namespace UIHelper {

void ShowRuleDes(RuleDesParam param, Opened callback) {
  UISubsystem::PushUIPlugin(kScreenType<RuleDescribeUILogic>, std::move(callback), std::move(param));
}
void ShowBoxPreview(BoxPreviewParam param, Opened callback) {
  PushSoon(kScreenType<BoxPreviewUILogic>, std::move(param), std::move(callback));
}
void ShowJackpotPreview(Param JackpotPreviewParam, Opened callback) {
  PushSoon(kScreenType<JackpotPreviewUIlogic>, std::move(JackpotPreviewParam), std::move(callback));
}
void ShowObtainItem(std::shared_ptr<ObtainItemData> items, Opened callback) {
  ObtainQueue::Ins().Show(kScreenType<ObtainItemUILogic>, std::move(items), std::move(callback));
}
void ShowSelectControl(SelectControlParam param, Opened callback) {
  UISubsystem::PushUIPlugin(kScreenType<SelectControlConfirmUILogic>, std::move(callback), std::move(param));
}
void ShowDropRewardPreview(RewardDropParam param, Opened callback) {
  UISubsystem::PushUIPlugin(kScreenType<RewardDropUILogic>, std::move(callback), std::move(param));
}
void ShowLogionNotice(Param LoginNoticeParam, Opened callback) {
  UISubsystem::PushUIPlugin(kScreenType<LoginNoticeUILogic>, std::move(callback), std::move(LoginNoticeParam));
}
void ShowPrivateProto(Param LoginNoticeParam, Opened callback) {
  UISubsystem::PushUIPlugin(kScreenType<OptionPrivateProtoUILogic>, std::move(callback), std::move(LoginNoticeParam));
}
void ShowReport(Param CommonReportParam, Opened callback) {
  UISubsystem::PushUIPlugin(kScreenType<ReportMainUIlogic>, std::move(callback), std::move(CommonReportParam));
}

}  // namespace UIHelper
