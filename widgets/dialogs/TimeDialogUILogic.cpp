/*
 * Holds back the OK of a dialog until a countdown ends: OnNewData starts the time, and OnUpdate
 * lowers it and sets the flag that MayAnswer reads.
 */
#include "widgets/dialogs/TimeDialogUILogic.h"

#include "base/Format.h"
#include "engine/engine.h"
#include "engine/ui/skin.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

void TimeDialogUILogic::LoadResource() {
  need("Sprite", mTimeSpr);
  need("DialogTime", mProTimeLab);
  OkCancelDialog::LoadResource();
}

// Data without a time continues the last countdown.
void TimeDialogUILogic::OnNewData() {
  // The cast relies on DataOf, which takes the record as TimeDiaLogData.
  const float time = static_cast<const TimeDiaLogData&>(*mData).mProTime;
  if (time <= 0) return;
  mIsCanClick = false;
  mCurrentTime = mProTime = time;
}

void TimeDialogUILogic::OnUpdate(float) {
  mCurrentTime -= engine::Time().delta;
  // With 4 of 10 s left the fill is 0.6. The time runs on below zero, hence the limit of 1.
  UpdateFillAmount(mTimeSpr, mProTime > 0 ? std::min(1 - mCurrentTime / mProTime, 1.0f) : 1);
  mIsCanClick = mCurrentTime <= 0;
  UpdateColor(mOKDesc, engine::Module<engine::Skin>().Tint(mIsCanClick ? "onmain" : "text"));
  UIHelper::UpdateLabel(mProTimeLab,
                        mIsCanClick ? std::string() : Format("{0}{1}", std::nearbyint(mCurrentTime), L("ID_ProTime")));
}
