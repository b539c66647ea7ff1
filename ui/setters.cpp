/*
 * Writes texts, pictures, colours, states and places into widgets, each time after a check that
 * the widget is there. Overloads that take an object and a name look the widget up and pass the
 * result on, and those with a colour write the content first and the colour second. The check
 * therefore sits in the simplest overload, and a failed lookup ends there without effect. Most
 * changes go straight to the widget, but activity is compared first and scrolling depends on
 * Refreshing.
 */
#include "ui/setters.h"

#include "base/Format.h"
#include "engine/ui/arrange.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/touch.h"
#include "ui/Refreshing.h"
#include "ui/binding.h"

using engine::Color;
using engine::Node;

// ---- texts

void UISetters::UpdateLabel(const Ref<engine::Label>& Label, std::string Str) {
  if (Label) Label->SetText(std::move(Str));
}
void UISetters::UpdateLabel(const Ref<engine::Label>& Label, std::string Str, Color C) {
  UpdateLabel(Label, std::move(Str));
  UpdateColor(Label, C);
}
// Only whether d is above 0 matters, not how large it is: 3.14159 becomes 3.1 with d = 1 and with
// d = 3 alike.
void UISetters::UpdateLabel(const Ref<engine::Label>& Label, float v, int d) {
  UpdateLabel(Label, Format(d > 0 ? "{0:g2}" : "{0}", v));
}
void UISetters::UpdateLabel(const Ref<Node>& UIObj, WidgetName LabelName, std::string Str) {
  UpdateLabel(UIBinding::GetUIComponet<engine::Label>(UIObj, LabelName), std::move(Str));
}
void UISetters::UpdateLabel(const Ref<engine::Button>& Button, std::string Str) {
  // The caption may be missing too; the Label overload checks it.
  if (Button) UpdateLabel(Button->Caption(), std::move(Str));
}
void UISetters::UpdateLabel(const Ref<engine::InputField>& Input, std::string Str) {
  if (Input) Input->SetValue(std::move(Str));
}
void UISetters::UpdateLabelGradient(const Ref<engine::Label>& Label, bool b) {
  if (Label) Label->gradient = b;
}

// ---- pictures

void UISetters::UpdateSprite(const Ref<engine::Sprite>& Sprite, std::string SpriteName) {
  if (Sprite) Sprite->sprite = std::move(SpriteName);
}
void UISetters::UpdateSprite(const Ref<engine::Sprite>& Sprite, std::string SpriteName, Color C) {
  UpdateSprite(Sprite, std::move(SpriteName));
  UpdateColor(Sprite, C);
}
void UISetters::UpdateSprite(const Ref<Node>& UIObj, WidgetName SpriteObjName, std::string SpriteName) {
  UpdateSprite(UIBinding::GetUIComponet<engine::Sprite>(UIObj, SpriteObjName), std::move(SpriteName));
}
void UISetters::UpdateNormalSprite(const Ref<engine::Button>& Button, std::string SpriteName) {
  if (Button) Button->SetNormalSprite(std::move(SpriteName));
}
// The amount is stored as given; this function sets no limits to it.
void UISetters::UpdateFillAmount(const Ref<engine::Sprite>& Sprite, float Amount) {
  if (Sprite) Sprite->fillAmount = Amount;
}
void UISetters::UpdateTexture(const Ref<engine::Picture>& UTex, std::shared_ptr<const engine::Texture> Tex) {
  if (!UTex) return;
  if (!Tex && UTex->standIn.empty()) UTex->standIn = "black";
  UTex->SetTexture(std::move(Tex));
}
void UISetters::UpdateTexture(const Ref<Node>& UIObj, WidgetName TextureObjName,
                              std::shared_ptr<const engine::Texture> Tex) {
  UpdateTexture(UIBinding::GetUIComponet<engine::Picture>(UIObj, TextureObjName), std::move(Tex));
}

// ---- all widgets

void UISetters::UpdateColor(const Ref<engine::Widget>& Widget, Color C) {
  // This replaces the alpha as well; UpdateAlpha changes nothing but the alpha and keeps the tint.
  if (Widget) Widget->color = C;
}
void UISetters::UpdateAlpha(const Ref<engine::Widget>& Widget, float alpha) {
  if (Widget) Widget->color.a = alpha;
}
void UISetters::UpdateAlpha(const Ref<engine::Panel>& Panel, float alpha) {
  if (Panel) Panel->alpha = alpha;
}
// Despite the parameter's name this is the new size itself, not an amount added to the old one.
void UISetters::UpdateSizeDelta(const Ref<engine::Widget>& Widget, engine::Vec2 SizeDelta) {
  if (Widget) Widget->size = SizeDelta;
}

// Compares the object's own flag, not whether its parents are visible. False means either no
// object or no change, so callers can hang work on the true case, as TemplateUIBase::ShowUI does
// with ReloadDatas.
bool UISetters::UpdateActive(const Ref<Node>& obj, bool active) {
  if (!obj || obj->ActiveSelf() == active) return false;
  obj->SetActive(active);
  return true;
}
bool UISetters::UpdateActive(const Ref<engine::Component>& component, bool active) {
  // The component is checked before its node is taken, as Node() needs an existing one.
  return component && UpdateActive(Ref<Node>(&component->Node()), active);
}

// ---- controls

bool UISetters::UpdateEnabled(const Ref<engine::Button>& Button, bool Enabled) {
  if (Button) Button->SetIsEnabled(Enabled);
  return bool(Button);
}
bool UISetters::UpdateEnabled(const Ref<engine::ScrollView>& ScrollView, bool Enabled) {
  if (ScrollView) ScrollView->SetEnabled(Enabled);
  return bool(ScrollView);
}
void UISetters::UpdateValue(const Ref<engine::Slider>& Slider, float Value) {
  if (Slider) Slider->SetValue(Value);
}
float UISetters::GetValue(const Ref<engine::Slider>& Slider) { return Slider ? Slider->Value() : 0; }

void UISetters::UpdateScrollViewReposition(const Ref<engine::ScrollView>& Table) {
  // While Refreshing says that lists stay, the scroll position is kept, so a refresh doesn't throw
  // the player back to the start.
  if (Table && !Refreshing::Ins().Stays()) Table->ResetPosition();
}
void UISetters::UpdateGridReposition(const Ref<engine::Grid>& grid) {
  if (!grid) return;
  // The grid places its own children first, so that the later pass works with the new layout.
  grid->Reposition();
  ArrangeSoon(grid->Node());  // the objects around it adapt to its new size
}

// ---- places

void UISetters::UpdateLocalScale(const Ref<Node>& obj, float ScaleFactor) {
  // The factor goes to all three axes, z included.
  UpdateLocalScale(obj, engine::Vec3{ScaleFactor, ScaleFactor, ScaleFactor});
}
void UISetters::UpdateLocalScale(const Ref<Node>& obj, engine::Vec3 LocalScale) {
  if (obj) obj->SetLocalScale(LocalScale);
}
void UISetters::UpdatePosition(const Ref<Node>& obj, engine::Vec3 Pos, bool bLocal) {
  if (!obj) return;
  // Local positions count from the parent; otherwise SetPosition takes the place as it is.
  if (bLocal)
    obj->SetLocalPosition(Pos);
  else
    obj->SetPosition(Pos);
}
void UISetters::UpdatePosition(const Ref<engine::Component>& component, engine::Vec3 Pos, bool bLocal) {
  if (component) UpdatePosition(Ref<Node>(&component->Node()), Pos, bLocal);
}
