#pragma once

#include "base/Callback.h"
#include "base/Param.h"
#include "widgets/dialogs/DialogData.h"
#include "widgets/items/ChoiceBoxItemData.h"
#include "widgets/toast/ToastData.h"

#include <cstdint>
#include <memory>
#include <vector>

class LoadingUILogic;
class UIBase;
struct BoxPreviewParam;
struct BuyConfirmParam;
struct GuideDialogData;
struct MaskData;
struct ObtainItemData;
struct RewardDropParam;
struct SelectControlParam;
struct StdItem;

// Opens the screens that all features share. Each call returns at once; the screen opens when it has been created.
namespace UIHelper {

using Opened = Callback<void(Ref<UIBase>)>;  // gets the screen; it isn't shown yet

// ---- loading screen (loading/Loading.cpp), which is outside the stack, on a canvas of its own
bool IsLoading();
Ref<LoadingUILogic> ShowLoadingUI();
void NewLoadingUI();                                  // not shown: only so that there is one to close
void CloseLoadingUI();                                // or as soon as its dialog is answered
void OnLoadingClosed(VoidFunctionCallback callback);  // once
void UpdateUIHelper();                                // each frame

// ---- dialogs (dialogs/Dialogs.cpp). While a loading screen is open, they appear above it if _IsMathLoading is set.
void ShowDialog(DialogData Data, bool _IsMathLoading = true, bool _IsDialogEx = false);  // outside the stack
void HideDialog();                                                                       // takes the question back
void PushDialog(DialogData Data, bool _IsMathLoading = true, Opened UICallback = {});    // the Back key closes it
void PushCheckDialog(DialogCheckParam param);
void LoadingShowDialog(DialogData Data);
void LoadingClearDialog();  // forgets it

// ---- toasts (toast/Toasts.cpp), shown one after the other
void ShowToast(ToastData Data);
void ShowCurrencyNotEnoughToast(std::uint32_t type);  // row of StdCurrencyType
void ShowSvrReceiveErrorMsg(std::uint32_t code);      // what a server refused

// ---- items (items/OpenItemScreen.cpp)
void ClickItem(const StdItem* row);  // boxes that can be looked into open; nothing happens with other items
void ClickItem(const std::shared_ptr<ItemData>& item);
void ShowChoiceBox(PreviewChoiceBoxUIType previewType, std::shared_ptr<ItemData> itemData, std::uint32_t useCount = 1,
                   Opened callback = {});
void ShowBuyConfirm(BuyConfirmParam param, Opened callback = {});
// The items of a drop, by the ids of its rows. `tempShowNum` false: without their counts.
void SetItemDataListByStdDrop(int tempDropId, std::vector<std::shared_ptr<ItemData>>& tempItemList,
                              bool tempShowNum = true);

// ---- screens that only need their record, which gives the parameter its name (OpenScreen.cpp)
void ShowRuleDes(RuleDesParam param, Opened callback = {});
void ShowBoxPreview(BoxPreviewParam param, Opened callback = {});
void ShowJackpotPreview(Param JackpotPreviewParam, Opened callback = {});
void ShowObtainItem(std::shared_ptr<ObtainItemData> items, Opened callback = {});  // later, if that is too early
void ShowSelectControl(SelectControlParam param, Opened callback = {});
void ShowDropRewardPreview(RewardDropParam param, Opened callback = {});
void ShowLogionNotice(Param LoginNoticeParam, Opened callback = {});
void ShowReport(Param CommonReportParam, Opened callback = {});

// ---- function guide (lobby/guide/GuideOverlays.cpp). `ResLoadFinished` runs once the screen is shown.
void ShowMask(const MaskData& Data, VoidFunctionCallback ResLoadFinished = {});
void HidMask();
void ShowGuideSkip();  // unless the server forbids it
void HidGuideSkip();
void ShowGuideDialog(std::vector<GuideDialogData> Data, VoidFunctionCallback CloseCallback, float DelayTime = 0,
                     VoidFunctionCallback ResLoadFinished = {});
void HideGuideDialog();

// ---- Nothing in the game calls what follows.
void UpdateLoadingMsg();  // another tip
void HidToast();          // those that wait
void ShowPrivateProto(Param LoginNoticeParam, Opened callback = {});
void ShowGuideSkipExt(VoidFunctionCallback VFFunc = {});  // its button runs this instead

}  // namespace UIHelper
