#pragma once

#include "ui/Screen.h"

// A toggle button with the mark "Select": a filter by stars, or the checkbox of a tile.
class SelectBtn : public Named<CellBase> {
public:
  using DelegateClickSelectBtn = Callback<void(std::int32_t index, bool selected)>;
  explicit SelectBtn(Ref<engine::Node> object, std::int32_t index = 0, DelegateClickSelectBtn click = {})
      : Named<CellBase>(std::move(object)), onClickSelectButton_(std::move(click)), index_(index) {}
  void LoadUI() override;  // leaves it hidden

  void SetText(const std::string& text);  // "{0} stars": replaced with the button's index, unless that is 0
  bool RedStar = false;                   // set it before SetText: red stars, which are counted after the ordinary ones

  bool IsActive() const { return RootObj && RootObj->ActiveSelf(); }
  void SetActive(bool active) { UpdateActive(RootObj, active); }
  bool isSelect() const { return select_ && select_->ActiveSelf(); }
  void SetSelect(bool selected) { UpdateActive(select_, selected); }

private:
  void OnClickSelectButton(Ref<engine::Node>);

  DelegateClickSelectBtn onClickSelectButton_;
  const std::int32_t index_;
  Ref<engine::Node> select_;
};
