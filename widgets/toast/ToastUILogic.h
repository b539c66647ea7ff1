#pragma once

#include "ui/uibase.h"
#include "widgets/toast/ToastData.h"

#include <cstdint>
#include <deque>

// Shows short messages one after the other, above everything else: each unfolds, stays a moment, rises and fades.
class ToastUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  bool IsBaseUI() const override { return true; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // ToastData, which waits for its turn
  void OnOwnerUIClose() override;            // drops those that wait; the visible one continues

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void InitToast(const ToastData& data, double delayTime);
  void Rise(float lifeTime);
  void ToastFinished();

  Ref<engine::Node> mToast;
  Ref<engine::Label> mDescLabel;
  struct Waiting {
    ToastData data;
    std::uint64_t frame;  // in which it was requested
  };
  std::deque<Waiting> mToastDatas;
  bool mIsReady = true;
};
