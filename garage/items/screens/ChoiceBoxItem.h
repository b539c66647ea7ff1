#pragma once

#include "tables/helpers.h"
#include "ui/Screen.h"
#include "widgets/items/PublicItemUI.h"

// One of several items to choose from: a ChoiceItem in the layout. Holding it shows a tooltip.
class ChoiceBoxItem : public Named<PublicItemUI> {
public:
  using Named<PublicItemUI>::Named;
  void Show(const ::ItemCount& item, int index, bool chosen) {
    mIndex = index;
    ShowReward(item);
    UpdateActive("Choiced", chosen);
  }
  Callback<void(int index)> onChoiceThis;

private:
  void OnClickItem(Ref<engine::Node>) override { onChoiceThis(mIndex); }
  int mIndex = -1;
};
