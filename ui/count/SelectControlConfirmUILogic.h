#pragma once

#include "ui/count/CountControler.h"
#include "ui/count/SelectControlParam.h"
#include "ui/dialogs/RecordDialog.h"
#include "ui/items/PublicItemScrollViewControl.h"

// Asks how many of something the player wants to buy, exchange or use.
class SelectControlConfirmUILogic : public RecordDialog<SelectControlParam> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnNewData() override;
  void ShowCount(std::uint32_t count);
  void OnClickConfirm(Ref<engine::Node>);

  Ref<engine::Node> mMoneyParent;
  Ref<engine::Label> mMoney, mTitleLabel, mDesLabel;
  Ref<engine::Sprite> mMoneyType;
  SelectInputControler mSelectControler;
  std::unique_ptr<PublicItemScrollViewControl> mItemView;
};
