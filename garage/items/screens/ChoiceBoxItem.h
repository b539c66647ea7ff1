#pragma once

#include "tables/helpers.h"
#include "ui/Screen.h"
#include "widgets/items/PublicItemUI.h"

// One of several items of which the player chooses: a ChoiceItem in the layout. Held, it tells about the item.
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
