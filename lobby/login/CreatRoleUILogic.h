#pragma once

#include "lobby/login/SuggestedName.h"
#include "ui/uibase.h"

#include <string>
#include <vector>

// Welcomes new players and asks for their name.
class CreatRoleUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;

private:
  void EndCircle();  // of the camera around the vehicle
  void ShowNextWords();
  void ShowCreatPart();
  void OnClickNext(Ref<engine::Node>);
  void OnClickRandom(Ref<engine::Node>);
  void OnCreatRole(Ref<engine::Node>);
  void OnInputValueChange();
  void OnReceiveRoleName(const std::string& name);
  void SelectName();  // so that the player can type at once
  void OnNameRefused();
  void OnCreatSuccess();

  Ref<engine::Node> mBeforeCreat, mNextBut, mCreatNamePart;
  Ref<engine::Label> mNpcName, mNpcWords, mLimitTip, mErrorTip;
  Ref<engine::Button> mButton;
  Ref<engine::InputField> mInput;
  SuggestedName mSuggestion;
  std::vector<std::string> mNpcWordList;  // remaining lines; text ids
};
