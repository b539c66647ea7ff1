#pragma once

#include "ui/Screen.h"
#include "widgets/dialogs/DialogData.h"

// A long text that explains a feature. UIHelper::ShowRuleDes opens it.
class RuleDescribeUILogic : public Dialog<RuleDesParam> {
public:
  void LoadResource() override { ClosesWith("CloseButton"); }
  void ReloadDatas() override {
    if (!mData) return;
    UpdateLabel("RuleTitle", mData->Title);
    UpdateLabel("Rules", mData->Rule);
    UpdateScrollViewReposition("TextView");
  }
};
