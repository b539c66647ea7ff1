#include "ui/controls/WidgetDropDown.h"

#include "engine/ui/arrange.h"
#include "engine/ui/label.h"

namespace {

constexpr engine::Color kLocked{0.6f, 0.64f, 0.68f, 1};

}  // namespace

// ---- DDItem: one entry

DDItem::DDItem(Ref<engine::Node> object, DelegateClickDropDownItem handler)
    : gameObj_(std::move(object)), clickDropDownItem_(std::move(handler)) {
  if (!gameObj_) return;
  label_ = UIBase::GetUIComponet<engine::Label>(gameObj_, "Label");
  radioBtn_ = UIBase::GetUIComponet<engine::Sprite>(gameObj_, "RadioBtn");
  UIBase::AddWidgetClickCallback(gameObj_, {this, &DDItem::OnSelectItem});
}

void DDItem::Init(std::string text, int value) {
  text_ = std::move(text);
  value_ = value;
  if (label_) label_->SetText(text_);
}
void DDItem::SetLocked(bool locked) {
  locked_ = locked;
  if (label_) label_->color = locked ? kLocked : engine::Color{};
}
void DDItem::SetSelectState(bool flag) {
  if (radioBtn_) radioBtn_->sprite = locked_ ? "item.lock" : flag ? "btn_gouxuan6" : "btn_gouxuan5";
}
void DDItem::SetActive(bool active) {
  if (gameObj_) gameObj_->SetActive(active);
}

// ---- WidgetDropDown: the list

void WidgetDropDown::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(Owner, UIObj, std::move(CloseUI));
  ActiveRoot(false);
}

void WidgetDropDown::LoadResource() {
  need("DowItem", dowItem_);
  need("DownListGrid", downListGrid_);
  if (dowItem_) dowItem_->SetActive(false);
}

void WidgetDropDown::SetData(std::span<const DropDownData> entries) {
  InitUI();
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (i == items_.size()) {
      const Ref<engine::Node> object = NewUIObjectInstance(dowItem_, true);
      if (object) object->name = "FreedomRoom_" + std::to_string(i);
      items_.push_back(
          std::make_unique<DDItem>(object, DDItem::DelegateClickDropDownItem{this, &WidgetDropDown::OnSelectDownItem}));
    }
    DDItem& item = *items_[i];
    item.SetActive(true);
    item.Init(entries[i].DDText, entries[i].Index);
    item.SetLocked(!entries[i].IsUnlock);
    item.SetSelectState(false);
  }
  for (std::size_t i = entries.size(); i < items_.size(); ++i) items_[i]->SetActive(false);
  if (const auto grid = downListGrid_ ? downListGrid_->Get<engine::Grid>() : nullptr) grid->Reposition();
}

void WidgetDropDown::OnSelectDownItem(const std::string& text, int value) {
  HideUI();
  dropDownSelectHandler_(text, value);
  ShowSelectItem(value);
}

void WidgetDropDown::ShowSelectItem(int value) {
  for (const auto& item : items_) item->SetSelectState(item->CurSelectVal() == value);
}
