#pragma once

#include "ui/Screen.h"
#include "ui/WidgetHelper.h"

// A cell that works with many layouts: each contains only the widgets that it needs. `PlayerRow` and `SkillText` are
// examples.
template <class Data = Param> class LooseCell : public Cell<Data> {
public:
  using Cell<Data>::Cell;

  // ---- values for a widget by its name, or for one that the cell keeps
  using Cell<Data>::UISetters::UpdateActive;
  using Cell<Data>::UISetters::UpdateLabel;
  using Cell<Data>::UISetters::UpdateSprite;
  using Cell<Data>::UISetters::UpdateTexture;
  void UpdateLabel(WidgetName name, std::string text) { UpdateLabel(Part<engine::Label>(name), std::move(text)); }
  void UpdateLabel(WidgetName name, std::string text, engine::Color ink) {
    UpdateLabel(Part<engine::Label>(name), std::move(text), ink);
  }
  void UpdateSprite(WidgetName name, std::string sprite) {
    UpdateSprite(Part<engine::Sprite>(name), std::move(sprite));
  }
  // Shows it, too, unless `shown` is false.
  void UpdateTexture(WidgetName name, const std::string& path, bool shown = true) {
    if (const auto picture = Part<engine::Picture>(name)) UIHelper::UpdateTexture(picture, path, shown);
  }
  void UpdateActive(WidgetName name, bool active) { UpdateActive(Part<engine::Node>(name), active); }

protected:
  // None when the layout lacks it, or when the name is null or empty.
  template <class T> Ref<T> Part(WidgetName name) const {
    if (name.text.empty()) return {};
    if constexpr (std::same_as<T, engine::Node>)
      return this->GetUIGameObject(this->RootObj, name);
    else
      return this->template GetUIComponet<T>(this->RootObj, name);
  }
};
