#include "base/Format.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/RunDatas.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/lobby/Errors.h"
#include "scene/SceneSubsystem.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/AfterLoading.h"
#include "widgets/toast/ToastData.h"
#include "widgets/toast/Unseen.h"

#include <utility>
#include <vector>

class RechargeUILogic;
class ToastUILogic;

namespace {
constexpr engine::Color kPureRed{1, 0, 0, 1}, kRed{1, 0.353f, 0.29f, 1};  // the skin's "red" is easier to read

struct AfterLoading : RunDatas<AfterLoading> {
  std::vector<ToastData> toasts;
};

// A loading screen would cover the toast, and its scene take it along. One from before a battle isn't worth keeping. On
// the way to the lobby, the old scene fades out before the loading screen comes.
bool IsTooEarly() {
  const StageType stage = StageSubsystem::CurStateType();
  const bool toLobby = stage == StageType_Depot || stage == StageType_ReplaceDepot;
  return (toLobby && SceneSubsystem::IsSwitching()) || (stage != StageType_Arena && UIHelper::IsLoading());
}
}  // namespace

void UIHelper::ShowToast(ToastData Data) {
  Unseen::Told();
  if (IsTooEarly()) return AfterLoading::Ins().toasts.push_back(std::move(Data));
  if (Data.mColor == kPureRed) Data.mColor = kRed;
  UISubsystem::GetUIPlugin(kScreenType<ToastUILogic>, [data = std::move(Data)](const Ref<UIBase>& ui) {
    if (ui) ui->ShowUI(data);
  });
}
void ShowToastsAfterLoading() {
  for (ToastData& toast : std::exchange(AfterLoading::Ins().toasts, {})) UIHelper::ShowToast(std::move(toast));
}
void UIHelper::HidToast() {
  if (const Ref<UIBase> toasts = UISubsystem::GetUI(kScreenType<ToastUILogic>)) toasts->OnOwnerUIClose();
}

void UIHelper::ShowCurrencyNotEnoughToast(std::uint32_t type) {
  if (const auto* currency = GetMetaData<StdCurrencyType>(type))
    ShowToast({Format(L("ID_NotEnough"), L(currency->item_name))});
}

void UIHelper::ShowSvrReceiveErrorMsg(std::uint32_t code) {
  if (std::string text = UICommon::TextOfRefusal(code); !text.empty()) ShowToast({std::move(text), kRed});
  if (code == eRoom_GoldNotEnough || code == PROTO_ERROR::eRoom_SnatchTreasure_Money_ERR)
    UISubsystem::PushUIPlugin<RechargeUILogic>();
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_CLIMBTOWER_CMD_TYPE, WaitingManager::STOP);
}
