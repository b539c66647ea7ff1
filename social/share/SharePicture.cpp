/*
 * Hides the buttons, waits for frames without them, saves the screen as a picture, then shows the
 * buttons again and tells how it went.
 */
#include "social/share/SharePicture.h"

#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "ui/ScreenShot.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"

void SavePictureWithout(const Ref<engine::Node>& buttons) {
  constexpr double kDrawn = 0.1;  // s until the frames without buttons are there
  buttons->SetActive(false);
  TimerSubsystem::After(kDrawn, [buttons] {
    if (!buttons) return;  // the screen is gone
    // An empty name means that saving failed; the buttons come back either way.
    const std::string file = ScreenShot::SaveImageToPhoto();
    buttons->SetActive(true);
    UIHelper::ShowToast({.mDesc = file.empty() ? L("ID_Share_SaveFailed") : Format(L("ID_Share_SaveFinished"), file), .mTime = 2.5f});
  });
}
