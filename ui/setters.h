#pragma once

#include "engine/ui/controls/button.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/controls/slider.h"
#include "engine/ui/label.h"
#include "engine/ui/widget.h"
#include "ui/WidgetName.h"

#include <memory>
#include <string>

namespace engine {
class Grid;
class ScrollView;
}  // namespace engine

// Writes values into widgets. Missing or destroyed ones are ignored, so a screen whose layout lacks a widget still
// works; so screens use these and not `->`. Texts and pictures of battle screens are Labels and Sprites like all
// others.
//
// `UIHelper` (ui/WidgetHelper.h) has more, among it texts and pictures that hide while there is nothing to show.
struct UISetters {
  static void UpdateLabel(const Ref<engine::Label>& Label, std::string Str);
  static void UpdateLabel(const Ref<engine::Label>& Label, std::string Str, engine::Color C);
  static void UpdateLabel(const Ref<engine::Label>& Label, float v, int d);  // d: 0 plainly, else two digits that count
  static void UpdateLabel(const Ref<engine::Node>& UIObj, WidgetName LabelName, std::string Str);
  static void UpdateLabel(const Ref<engine::Button>& Button, std::string Str);  // its caption
  static void UpdateLabel(const Ref<engine::InputField>& Input, std::string Str);
  static void UpdateLabelGradient(const Ref<engine::Label>& Label, bool b);

  static void UpdateSprite(const Ref<engine::Sprite>& Sprite, std::string SpriteName);
  static void UpdateSprite(const Ref<engine::Sprite>& Sprite, std::string SpriteName, engine::Color C);
  static void UpdateSprite(const Ref<engine::Node>& UIObj, WidgetName SpriteObjName, std::string SpriteName);
  static void UpdateNormalSprite(const Ref<engine::Button>& Button, std::string SpriteName);
  static void UpdateFillAmount(const Ref<engine::Sprite>& Sprite, float Amount);
  static void UpdateTexture(const Ref<engine::Picture>& UTex,
                            std::shared_ptr<const engine::Texture> Tex);  // none: black
  static void UpdateTexture(const Ref<engine::Node>& UIObj, WidgetName TextureObjName,
                            std::shared_ptr<const engine::Texture> Tex);

  static void UpdateColor(const Ref<engine::Widget>& Widget, engine::Color C);
  static void UpdateAlpha(const Ref<engine::Widget>& Widget, float alpha);
  static void UpdateAlpha(const Ref<engine::Panel>& Panel, float alpha);

  // Both answer whether something changed.
  static bool UpdateActive(const Ref<engine::Node>& obj, bool active);
  static bool UpdateActive(const Ref<engine::Component>& component, bool active);  // its object

  static bool UpdateEnabled(const Ref<engine::Button>& Button, bool Enabled);  // false when there is none
  static bool UpdateEnabled(const Ref<engine::ScrollView>& ScrollView, bool Enabled);
  static void UpdateValue(const Ref<engine::Slider>& Slider, float Value);
  static float GetValue(const Ref<engine::Slider>& Slider);  // 0 without one

  static void UpdateScrollViewReposition(const Ref<engine::ScrollView>& Table);  // to its start
  static void UpdateGridReposition(const Ref<engine::Grid>& grid);
  static void UpdateLocalScale(const Ref<engine::Node>& obj, float ScaleFactor);
  static void UpdateLocalScale(const Ref<engine::Node>& obj, engine::Vec3 LocalScale);
  static void UpdatePosition(const Ref<engine::Node>& obj, engine::Vec3 Pos, bool bLocal = true);
  static void UpdatePosition(const Ref<engine::Component>& component, engine::Vec3 Pos, bool bLocal = true);
  static void UpdateSizeDelta(const Ref<engine::Widget>& Widget, engine::Vec2 SizeDelta);
};
