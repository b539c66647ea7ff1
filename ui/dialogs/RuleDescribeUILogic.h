#pragma once

#include "ui/dialogs/DialogData.h"
#include "ui/dialogs/RecordDialog.h"

namespace engine {
class ScrollView;
}

// A long text that explains a feature. UIHelper::ShowRuleDes opens it.
class RuleDescribeUILogic : public RecordDialog<RuleDesParam> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  Ref<engine::Label> mRules, mRuleTitle;
  Ref<engine::ScrollView> mTextView;
};
