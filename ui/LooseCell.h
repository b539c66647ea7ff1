#pragma once

#include "ui/Screen.h"
#include "ui/WidgetHelper.h"

// A cell that works with many layouts: each contains only the widgets that it needs. `PlayerRow` and `SkillText` are
// examples.
template <class Data = Param> class LooseCell : public Cell<Data> {
public:
  using Cell<Data>::Cell;

protected:
  // None when the layout lacks it, or when the name is null or empty.
  template <class T> Ref<T> Part(WidgetName name) const {
    if (name.text.empty()) return {};
    if constexpr (std::same_as<T, engine::Node>)
      return this->GetUIGameObject(this->RootObj, name);
    else
      return this->template GetUIComponet<T>(this->RootObj, name);
  }
  void Text(WidgetName name, std::string text) { this->UpdateLabel(Part<engine::Label>(name), std::move(text)); }
  void Text(WidgetName name, std::string text, engine::Color ink) {
    this->UpdateLabel(Part<engine::Label>(name), std::move(text), ink);
  }
  void Look(WidgetName name, std::string sprite) { this->UpdateSprite(Part<engine::Sprite>(name), std::move(sprite)); }
  // Shows it, too, unless `shown` is false.
  void Picture(WidgetName name, const std::string& path, bool shown = true) {
    if (const auto picture = Part<engine::Picture>(name)) UIHelper::UpdateTexture(picture, path, shown);
  }
  void Shown(WidgetName name, bool shown) { this->UpdateActive(Part<engine::Node>(name), shown); }
};
