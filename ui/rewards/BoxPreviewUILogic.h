/*
 * Declares the preview dialog of a reward box: LoadResource finds the widgets, ReloadDatas starts
 * the list, and the two private callbacks make and fill its cells.
 */
#pragma once

#include "ui/UIWrapContentEx.h"
#include "ui/dialogs/RecordDialog.h"
#include "ui/rewards/RewardData.h"

// UIHelper::ShowBoxPreview opens it.
class BoxPreviewUILogic : public RecordDialog<BoxPreviewParam> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  std::shared_ptr<IUIWrapItem> OnNewItem(Ref<engine::Node> object);
  void OnUpdateItem(Ref<engine::Node>, IUIWrapItem& item, int, int realIndex);

  Ref<engine::Label> BoxName;
  Ref<UIWrapContentEx> BoxItemWrap;
  Ref<engine::Node> ItemTemplate;
};
