#pragma once

#include "ui/Screen.h"

// A toggle button with the mark "Select": a filter by stars, or the checkbox of a tile.
class SelectBtn : public Named<CellBase> {
public:
  using DelegateClickSelectBtn = Callback<void(std::int32_t index, bool selected)>;
  explicit SelectBtn(Ref<engine::Node> object, std::int32_t index = 0, DelegateClickSelectBtn click = {})
      : Named<CellBase>(std::move(object)), onClickSelectButton(std::move(click)), mIndex(index) {}
  void LoadUI() override;  // leaves it hidden

  void SetText(const std::string& text);  // "{0} stars": replaced with the button's index, unless that is 0
  bool RedStar = false;                   // set it before SetText: red stars, which are counted after the ordinary ones

  bool IsActive() const { return RootObj && RootObj->ActiveSelf(); }
  void SetActive(bool active) { UpdateActive(RootObj, active); }
  bool isSelect() const { return mSelect && mSelect->ActiveSelf(); }
  void SetSelect(bool selected) { UpdateActive(mSelect, selected); }

private:
  void OnClickSelectButton(Ref<engine::Node>);

  DelegateClickSelectBtn onClickSelectButton;
  const std::int32_t mIndex;
  Ref<engine::Node> mSelect;
};
