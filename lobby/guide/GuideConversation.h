#pragma once

#include "io/input/BattleCover.h"
#include "ui/Screen.h"
#include "widgets/dialogs/GuideDialogData.h"

#include <memory>
#include <optional>

// Shows the lines of a conversation (GuideDialogParam): each tap shows the next one, and after the last one the
// callback is called. Taps of the first moment are ignored, since they were meant for the previous screen.
class GuideConversation : public Screen {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  void OnOKClick();

private:
  void UpdateDatas();

  std::shared_ptr<GuideDialogParam> talk_;  // null: no conversation
  std::size_t curDialogIndex_ = 0;
  double listens_ = 0;  // Clock::Now, from when on taps count
};

// In the lobby.
class GuideMainUILogic : public GuideConversation {};

// Above a battle: the vehicle ignores keys in the meantime, and the space bar continues the conversation.
class CanvasGuideMainUILogic : public GuideConversation {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  void OnUpdate(float seconds) override;

private:
  std::optional<BattleCover> cover_;  // frees the cursor
};
