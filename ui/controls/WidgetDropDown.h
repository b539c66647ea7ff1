#pragma once

#include "ui/uibase.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {
class Label;
class Sprite;
}  // namespace engine

// One entry of a drop-down list.
struct DropDownData {
  std::string DDText;
  int Index = 0;         // reported when it is chosen
  bool IsUnlock = true;  // false: with a lock, and still open to be chosen
};

// What shows an entry: an object with the texts "Label" and the mark "RadioBtn".
class DDItem : public Tracked {
public:
  using DelegateClickDropDownItem = Callback<void(const std::string& text, int value)>;
  DDItem(Ref<engine::Node> object, DelegateClickDropDownItem handler);

  void Init(std::string text, int value);
  int CurSelectVal() const { return value_; }
  void SetLocked(bool locked);
  void SetSelectState(bool flag);
  void SetActive(bool active);

private:
  void OnSelectItem(Ref<engine::Node>) { clickDropDownItem_(text_, value_); }

  Ref<engine::Node> gameObj_;
  Ref<engine::Label> label_;
  Ref<engine::Sprite> radioBtn_;
  std::string text_;
  int value_ = 0;
  bool locked_ = false;
  DelegateClickDropDownItem clickDropDownItem_;
};

// A drop-down list inside a screen, which opens it with `ShowUI`; choosing an entry closes it. Its object holds the
// grid "DownListGrid" with the template "DowItem"; see data/ui/common/DropDown.ui.
class WidgetDropDown : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI = {}) override;
  void LoadResource() override;

  void SetData(std::span<const DropDownData> entries);
  void RegeditDropDownSelectHandler(DDItem::DelegateClickDropDownItem handler) {
    dropDownSelectHandler_ = std::move(handler);
  }
  void ShowSelectItem(int value);  // marks the entries of that value

private:
  void OnSelectDownItem(const std::string& text, int value);

  Ref<engine::Node> dowItem_, downListGrid_;
  std::vector<std::unique_ptr<DDItem>> items_;
  DDItem::DelegateClickDropDownItem dropDownSelectHandler_;
};
