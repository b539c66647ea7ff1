#pragma once

#include "ui/Screen.h"
#include "widgets/people/PersonCell.h"
#include "widgets/tasks/TaskSubUI.h"

#include <memory>

// The newcomer's side of the comrades' screen: the field for a veteran's code, or later that veteran, and the rewards
// for each step of their first week.
class SolderBindingOldTaskUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void ForgetCode();  // that the player has typed

  Callback<void(PersonCell& card)> OnTap;

private:
  void OnEnterCode();
  Ref<engine::InputField> mCode;
  std::shared_ptr<PersonCell> mVeteran;
  TaskSubUI mTasks;
};
