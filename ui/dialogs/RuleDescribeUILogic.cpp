/*
 * Fills a rules dialog from its data, then repositions the scroll view, after the labels have
 * their new text. A click on the mask closes it.
 */
#include "ui/dialogs/RuleDescribeUILogic.h"

#include "engine/ui/scroll/scroll_view.h"

void RuleDescribeUILogic::LoadResource() {
  need("Rules", mRules);
  need("RuleTitle", mRuleTitle);
  need("TextView", mTextView);
  need("RuleMask").click(this, &RuleDescribeUILogic::OnCloseWindow);
}

void RuleDescribeUILogic::ReloadDatas() {
  if (mData) {
    UpdateLabel(mRuleTitle, mData->Title);
    UpdateLabel(mRules, mData->Rule);
  }
  UpdateScrollViewReposition(mTextView);
}
