#include "match/custom_room/GridTitle.h"

#include <algorithm>

void GridTitle::LoadResource() {
  need("SortSprite").click(this, &GridTitle::OnClickSort);
  UIDropDown = AddSubUI<WidgetDropDown>("DownList");
  UIDropDown->RegeditDropDownSelectHandler({this, &GridTitle::onDropDownSelect});
}
void GridTitle::HideUI() {
  Close();
  Screen::HideUI();
}

void GridTitle::SetSortDownListData(std::vector<DropDownData> entries) {
  mEntries = std::move(entries);
  UIDropDown->SetData(mEntries);
  Choose(SelectVal);
}

void GridTitle::Choose(int value) {
  const auto entry = std::ranges::find(mEntries, value, &DropDownData::Index);
  if (entry == mEntries.end()) return;
  SelectVal = value;
  UpdateLabel("GTIDLabel", entry->DDText);
  UIDropDown->ShowSelectItem(value);
}

void GridTitle::Pop(bool open) {
  if (!open) return UIDropDown->HideUI();
  OnPop(*this);
  UIDropDown->ShowUI({});
}

void GridTitle::onDropDownSelect(const std::string&, int value) {
  Choose(value);
  OnSelectDropDown(*this);
}
