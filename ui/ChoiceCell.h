#pragma once

#include "engine/ui/controls/button.h"
#include "ui/Screen.h"

#include <utility>

// A cell that is one button, for tabs and other choices. A tap calls `OnSelect` with the cell's data:
//
//   class MyScreen::TabCell : public ChoiceCell<int> {
//   public:
//     using ChoiceCell::ChoiceCell;
//     void Show(const Tab& tab, bool chosen) {
//       mTData = tab.id;
//       UpdateLabel("Name", tab.name);
//       ShowChosen(chosen);
//     }
//   };
//   mTabs.OnNew([this](TabCell& tab) { tab.OnSelect = {this, &MyScreen::ChooseTab}; });
template <class Data> class ChoiceCell : public Cell<Data> {
public:
  explicit ChoiceCell(Ref<engine::Node> object) : Cell<Data>(std::move(object), true) {}
  TFunctionCallback<Data> OnSelect;
  void OnClickItem(Ref<engine::Node>) override { OnSelect(this->mTData); }

protected:
  void ShowChosen(bool chosen) {  // the chosen one can't be pressed again
    this->UpdateEnabled(this->RootObj->template Get<engine::Button>(), !chosen);
  }
};
