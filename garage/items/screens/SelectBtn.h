#pragma once

#include "ui/Screen.h"

// A button that is chosen or not, with its mark "Select": a filter by stars, or what picks a tile among others.
class SelectBtn : public Named<CellBase> {
public:
  using DelegateClickSelectBtn = Callback<void(std::int32_t index, bool selected)>;
  explicit SelectBtn(Ref<engine::Node> object, std::int32_t index = 0, DelegateClickSelectBtn click = {})
      : Named<CellBase>(std::move(object)), onClickSelectButton(std::move(click)), mIndex(index) {}
  void LoadUI() override;  // leaves it hidden

  void SetText(const std::string& text);  // "{0} stars": its index goes into the gap, unless that is 0
  bool RedStar = false;  // for the next text: red stars, which follow the plain ones and count from them on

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
