#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/count/CountControler.h"
#include "widgets/count/SelectControlParam.h"
#include "widgets/items/PublicItemUI.h"

// Asks how many items the player wants to buy, exchange or use.
class SelectControlConfirmUILogic : public Dialog<SelectControlParam> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnNewData() override;
  void ShowCount(std::uint32_t count);
  void OnClickConfirm();

  SelectInputControler mSelectControler;
  CellList<PublicItemUI> mItems;
  Ref<engine::Button> mConfirm;
};
