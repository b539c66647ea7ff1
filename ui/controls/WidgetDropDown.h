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
  int CurSelectVal() const { return mcurVal; }
  void SetLocked(bool locked);
  void SetSelectState(bool flag);
  void SetActive(bool active);

private:
  void OnSelectItem(Ref<engine::Node>) { ClickDropDownItem(mstr, mcurVal); }

  Ref<engine::Node> mGameObj;
  Ref<engine::Label> mLabel;
  Ref<engine::Sprite> mRadioBtn;
  std::string mstr;
  int mcurVal = 0;
  bool mLocked = false;
  DelegateClickDropDownItem ClickDropDownItem;
};

// A drop-down list inside a screen, which opens it with `ShowUI`; choosing an entry closes it. Its object holds the
// grid "DownListGrid" with the template "DowItem"; see data/ui/common/DropDown.ui.
class WidgetDropDown : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI = {}) override;
  void LoadResource() override;

  void SetData(std::span<const DropDownData> entries);
  void RegeditDropDownSelectHandler(DDItem::DelegateClickDropDownItem handler) {
    DropDownSelectHandler = std::move(handler);
  }
  void ShowSelectItem(int value);  // marks the entries of that value

private:
  void OnSelectDownItem(const std::string& text, int value);

  Ref<engine::Node> mDowItem, mDownListGrid;
  std::vector<std::unique_ptr<DDItem>> mDDitemList;
  DDItem::DelegateClickDropDownItem DropDownSelectHandler;
};
