#pragma once

#include "base/Callback.h"

#include <vector>

struct GuideDialogData;
struct MaskData;

// Opens the screens that all features share. Each call returns at once; the screen comes when it is made.
namespace UIHelper {

// ---- function guide (helper/GuideOverlays.cpp). `ResLoadFinished` runs once the screen is shown.
void ShowMask(const MaskData& Data, VoidFunctionCallback ResLoadFinished = {});
void HidMask();
void ShowGuideSkip();  // unless the server forbids it
void HidGuideSkip();
void ShowGuideSkipExt(VoidFunctionCallback VFFunc = {});  // its button runs this instead
void HidGuideSkipExt();
void ShowGuideDialog(std::vector<GuideDialogData> Data, VoidFunctionCallback CloseCallback, float DelayTime = 0,
                     VoidFunctionCallback ResLoadFinished = {});
void HideGuideDialog();

}  // namespace UIHelper
