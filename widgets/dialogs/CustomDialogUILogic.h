#pragma once

#include "widgets/dialogs/OkCancelDialog.h"

// OK can be pressed 10 s after the dialog has opened, counting time while the game was paused.
class CustomDialogUILogic : public OkCancelDialog {
public:
  void HideUI() override;
  void LoadResource() override;

protected:
  void OnNewData() override;
  void OnUpdate(float DeltaTime) override;
  bool MayAnswer() const override { return timeFlag_; }

private:
  Ref<engine::Label> protectTime_;
  double startTime_ = 0;   // Clock::Now, which is never set back
  bool timeFlag_ = false;  // the time is over
};
