#include "ui/controls/WidgetDropDown.h"

#include "engine/ui/arrange.h"
#include "engine/ui/label.h"

namespace {

constexpr engine::Color kLocked{0.6f, 0.64f, 0.68f, 1};

}  // namespace

// ---- DDItem: one entry

DDItem::DDItem(Ref<engine::Node> object, DelegateClickDropDownItem handler)
    : mGameObj(std::move(object)), ClickDropDownItem(std::move(handler)) {
  if (!mGameObj) return;
  mLabel = UIBase::GetUIComponet<engine::Label>(mGameObj, "Label");
  mRadioBtn = UIBase::GetUIComponet<engine::Sprite>(mGameObj, "RadioBtn");
  UIBase::AddWidgetClickCallback(mGameObj, {this, &DDItem::OnSelectItem});
}

void DDItem::Init(std::string text, int value) {
  mstr = std::move(text);
  mcurVal = value;
  if (mLabel) mLabel->SetText(mstr);
}
void DDItem::SetLocked(bool locked) {
  mLocked = locked;
  if (mLabel) mLabel->color = locked ? kLocked : engine::Color{};
}
void DDItem::SetSelectState(bool flag) {
  if (mRadioBtn) mRadioBtn->sprite = mLocked ? "item.lock" : flag ? "btn_gouxuan6" : "btn_gouxuan5";
}
void DDItem::SetActive(bool active) {
  if (mGameObj) mGameObj->SetActive(active);
}

// ---- WidgetDropDown: the list

void WidgetDropDown::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(Owner, UIObj, std::move(CloseUI));
  ActiveRoot(false);
}

void WidgetDropDown::LoadResource() {
  need("DowItem", mDowItem);
  need("DownListGrid", mDownListGrid);
  if (mDowItem) mDowItem->SetActive(false);
}

void WidgetDropDown::SetData(std::span<const DropDownData> entries) {
  InitUI();
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (i == mDDitemList.size()) {
      const Ref<engine::Node> object = NewUIObjectInstance(mDowItem, true);
      if (object) object->name = "FreedomRoom_" + std::to_string(i);
      mDDitemList.push_back(
          std::make_unique<DDItem>(object, DDItem::DelegateClickDropDownItem{this, &WidgetDropDown::OnSelectDownItem}));
    }
    DDItem& item = *mDDitemList[i];
    item.SetActive(true);
    item.Init(entries[i].DDText, entries[i].Index);
    item.SetLocked(!entries[i].IsUnlock);
    item.SetSelectState(false);
  }
  for (std::size_t i = entries.size(); i < mDDitemList.size(); ++i) mDDitemList[i]->SetActive(false);
  if (const auto grid = mDownListGrid ? mDownListGrid->Get<engine::Grid>() : nullptr) grid->Reposition();
}

void WidgetDropDown::OnSelectDownItem(const std::string& text, int value) {
  HideUI();
  DropDownSelectHandler(text, value);
  ShowSelectItem(value);
}

void WidgetDropDown::ShowSelectItem(int value) {
  for (const auto& item : mDDitemList) item->SetSelectState(item->CurSelectVal() == value);
}
