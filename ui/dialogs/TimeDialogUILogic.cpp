#include "ui/dialogs/TimeDialogUILogic.h"

#include "base/Format.h"
#include "engine/engine.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

void TimeDialogUILogic::LoadResource() {
  need("Sprite", mTimeSpr);
  need("DialogTime", mProTimeLab);
  OkCancelDialog::LoadResource();
}

// A record without a time goes on with the last countdown.
void TimeDialogUILogic::OnNewData() {
  const float time = static_cast<const TimeDiaLogData&>(*mData).mProTime;
  if (time <= 0) return;
  mIsCanClick = false;
  mCurrentTime = mProTime = time;
}

void TimeDialogUILogic::OnUpdate(float) {
  constexpr float kTail = 3.5f;  // seconds that the button goes on filling after it opened
  mCurrentTime -= engine::Time().delta;
  UpdateFillAmount(mTimeSpr, std::min((mProTime - mCurrentTime) / (mProTime + kTail), 1.0f));
  mIsCanClick = mCurrentTime <= 0;
  UIHelper::UpdateLabel(mProTimeLab,
                        mIsCanClick ? std::string() : Format("{0}{1}", std::nearbyint(mCurrentTime), L("ID_ProTime")));
}
