#pragma once

#include "economy/draws/DrawOdds.h"
#include "garage/items/screens/ChoiceBoxItem.h"
#include "rules/economy/Prices.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/ChoiceBoxItemData.h"

#include <vector>

// The content of a box. In some boxes the player chooses an item; others only show their content, also that of boxes
// inside of them.
class ChoiceBoxUILogic : public Dialog<ChoiceBoxItemData> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  struct Outer {
    std::shared_ptr<ChoiceBoxItemData> box;
    std::vector<std::uint32_t> chosen;
  };

  void OnNewData() override;
  void OnCloseWindow(Ref<engine::Node> clicked) override;  // returns to the box that contains this one
  void OnChoiceItem(int index);
  void OnClickConfirm();
  void OnClickPreviewButton();
  bool MayChoose() const;
  void ReadBox();
  void FitItems();
  void ShowChoice();

  std::shared_ptr<OddsButton> mOdds;
  std::vector<Outer> mOuter;                // the boxes that contain this one, the outermost first
  std::vector<std::uint32_t> mChoicedList;  // indices of the selected items, in the order of selection
  std::size_t mChooseCount = 1;
  Items mAwardItems;
  CellList<ChoiceBoxItem> mItems;
};
