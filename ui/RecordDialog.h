#pragma once

#include "engine/engine.h"
#include "engine/ui/problems.h"
#include "ui/UISubsystem.h"

#include <memory>

// Base of the dialogs: one is shown with a record and closes before it answers, so the answer may ask the next question
// in the same dialog. A new record replaces the old one, whose callbacks never run; without one the dialog comes back
// as it was when another screen covered it. × and the Back key are an answer, too: "no", or the only one that there is.
template <class Data> class RecordDialog : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI) override {
    UIBase::Init(std::move(Owner), std::move(UIObj), {this, &RecordDialog::OnCloseWindow});
    ActiveRoot(false);
  }
  bool IsHidePreUI() const override { return false; }

  void ShowUI(const Param& param) override {
    InitUI();
    if (auto data = DataOf(param)) {
      mData = std::move(data);
      OnNewData();
    }
    if (mData) return UIBase::ShowUI(param);
    engine::Module<engine::UiProblems>().Add("{0} is opened without its data", GetUIID());
    UISubsystem::CloseUI(this);
  }
  void HideUI() override {
    if (!IsCovered()) mData = nullptr;
    UIBase::HideUI();
  }

protected:
  virtual std::shared_ptr<Data> DataOf(const Param& param) const { return param.As<Data>(); }
  virtual void OnNewData() {}

  virtual void OnCloseWindow(Ref<engine::Node>) { UISubsystem::CloseUI(this); }  // × or the Back key
  // Closes and gives what was asked; null when that has been answered already.
  std::shared_ptr<Data> Close() {
    auto data = std::exchange(mData, nullptr);
    UISubsystem::CloseUI(this);
    return data;
  }

  std::shared_ptr<Data> mData;  // until it is answered or closed
};
