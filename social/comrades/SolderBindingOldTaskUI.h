#pragma once

#include "social/people/PersonCell.h"
#include "ui/Screen.h"
#include "widgets/tasks/TaskSubUI.h"

#include <memory>

// The newcomer's side of the comrades' screen: where he enters a veteran's code, or later that veteran, and what each
// step of his first week brings him.
class SolderBindingOldTaskUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  Callback<void(PersonCell& card)> OnTap;

private:
  void OnEnterCode();
  void OnBase();
  Ref<engine::InputField> mCode;
  std::shared_ptr<PersonCell> mVeteran;
  TaskSubUI mTasks;
};
