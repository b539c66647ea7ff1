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
  template <class T> Ref<T> Part(const char* name) const {
    if (!name || !*name) return {};
    if constexpr (std::same_as<T, engine::Node>)
      return this->GetUIGameObject(this->RootObj, name);
    else
      return this->template GetUIComponet<T>(this->RootObj, name);
  }
  void Text(const char* name, std::string text) { this->UpdateLabel(Part<engine::Label>(name), std::move(text)); }
  void Text(const char* name, std::string text, engine::Color ink) {
    this->UpdateLabel(Part<engine::Label>(name), std::move(text), ink);
  }
  void Look(const char* name, std::string sprite) { this->UpdateSprite(Part<engine::Sprite>(name), std::move(sprite)); }
  // Shows it, too, unless `shown` is false.
  void Picture(const char* name, const std::string& path, bool shown = true) {
    if (const auto picture = Part<engine::Picture>(name)) UIHelper::UpdateTexture(picture, path, shown);
  }
  void Shown(const char* name, bool shown) { this->UpdateActive(Part<engine::Node>(name), shown); }
};
