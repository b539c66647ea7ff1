#pragma once

#include "widgets/dialogs/OkCancelDialog.h"

// OK counts down the record's seconds before it can be pressed: what it does is grave. The other button may be another
// way instead of a "no", so leaving does neither.
class TimeDialogUILogic : public OkCancelDialog {
public:
  void LoadResource() override;

protected:
  std::shared_ptr<DialogData> DataOf(const Param& param) const override { return param.As<TimeDiaLogData>(); }
  void OnNewData() override;
  void OnUpdate(float DeltaTime) override;
  bool MayAnswer() const override { return mIsCanClick; }
  void OnCloseWindow(Ref<engine::Node>) override { Close(); }

private:
  Ref<engine::Sprite> mTimeSpr;  // fills the button while it waits
  Ref<engine::Label> mProTimeLab;
  float mCurrentTime = 0, mProTime = 0;
  bool mIsCanClick = false;
};
