#pragma once

#include "lobby/login/SuggestedName.h"
#include "net/wait/AnswerWait.h"
#include "ui/Screen.h"

#include <string>

// Where the player gives themselves another name. The profile closes it once the server has agreed.
class ChangeNameLogic final : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClickSureBut();
  void OnReceiveRoleName(const std::string& name);

  Ref<engine::InputField> mInput;
  AnswerWait mChanging;  // another name before a slow answer would take another card
  SuggestedName mSuggestion;
};
