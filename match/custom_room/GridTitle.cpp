/*
 * Runs a column head that opens a drop-down list and shows the chosen entry's text. The player's
 * choice passes through onDropDownSelect, which calls Choose and then OnSelectDropDown.
 */
#include "match/custom_room/GridTitle.h"

#include <algorithm>

void GridTitle::LoadResource() {
  need("SortSprite").click(this, &GridTitle::OnClickSort);
  uiDropDown_ = AddSubUI<WidgetDropDown>("DownList");
  uiDropDown_->RegeditDropDownSelectHandler({this, &GridTitle::onDropDownSelect});
}
void GridTitle::HideUI() {
  Close();
  Screen::HideUI();
}

void GridTitle::SetSortDownListData(std::vector<DropDownData> entries) {
  entries_ = std::move(entries);
  uiDropDown_->SetData(entries_);
  Choose(SelectVal);
}

void GridTitle::Choose(int value) {
  const auto entry = std::ranges::find(entries_, value, &DropDownData::Index);
  // An unknown value changes nothing: SelectVal and the label keep the last choice.
  if (entry == entries_.end()) return;
  SelectVal = value;
  UpdateLabel("GTIDLabel", entry->DDText);
  uiDropDown_->ShowSelectItem(value);
}

void GridTitle::Pop(bool open) {
  if (!open) return uiDropDown_->HideUI();
  // Runs before the list shows, so the owner can close another one first.
  OnPop(*this);
  uiDropDown_->ShowUI({});
}

void GridTitle::onDropDownSelect(const std::string&, int value) {
  Choose(value);
  OnSelectDropDown(*this);
}
