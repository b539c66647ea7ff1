#pragma once

#include "ui/Screen.h"
#include "ui/controls/WidgetDropDown.h"

#include <vector>

// The head of a column that opens a list below it: which entries the column should show.
class GridTitle : public Screen {
public:
  void LoadResource() override;
  void HideUI() override;

  void SetSortDownListData(std::vector<DropDownData> entries);  // the first one means all
  void Choose(int value);                                       // without a callback
  void Close() { Pop(false); }

  int SelectVal = 0;
  Callback<void(GridTitle& title)> OnSelectDropDown;
  Callback<void(GridTitle& title)> OnPop;  // its list opens

private:
  void OnClickSort() { Pop(!uiDropDown_->IsVisible()); }
  void Pop(bool open);
  void onDropDownSelect(const std::string& text, int value);

  std::vector<DropDownData> entries_;
  Ref<WidgetDropDown> uiDropDown_;
};
