#include "ui/WidgetHelper.h"

#include "engine/ui/skin.h"
#include "engine/ui/touch.h"
#include "resources/ResourceSubsystem.h"

#include <algorithm>
#include <utility>

using engine::Vec2;
using engine::Vec3;

namespace UIHelper {

// ---- showing and enabling

void ActiveComponent(const ComponentRef& component, bool active, bool parentActive) {
  // With parentActive the object's own flag stays as it is, so an object that was hidden itself
  // remains hidden under a parent that is switched on.
  const NodeRef object = ObjectOf(component);
  ActiveGameObject(object && parentActive ? object->Parent() : object, active);
}

int GetChildCount(const NodeRef& object, bool containActive) {
  if (!object) return 0;
  // Tests the child's own flag: of three children with one switched off, true gives 3 and false
  // gives 2, even if the object itself is hidden.
  return int(std::ranges::count_if(object->Children(),
                                   [=](const engine::Node* child) { return containActive || child->ActiveSelf(); }));
}

void EnableComponent(const ComponentRef& component, bool enabled) {
  if (component) component->SetEnabled(enabled);
}
void EnableBoxCollider(const NodeRef& object, bool enabled) {
  if (object) EnableComponent(object->Get<engine::TouchArea>(), enabled);
}

void SetButtonEnabled(const Ref<engine::Button>& button, bool enabled) {
  // Setting the state it already has doesn't reach the button, so this can be repeated freely.
  if (button && button->IsEnabled() != enabled) button->SetIsEnabled(enabled);
}
void SetButtonEnabled(std::span<const Ref<engine::Button>> buttons, bool enabled) {
  for (const Ref<engine::Button>& button : buttons) SetButtonEnabled(button, enabled);
}
void SetWidgetClickCallback(const NodeRef& object, const UIEventListener::VoidDelegate& Func) {
  if (const auto listener = UIEventListener::Get(object)) listener->onClick = Func;
}

// ---- texts and pictures

namespace {

// Shows the target if `active` is set and there is content, and writes that.
template <class T, class F> void SetInfo(const Ref<T>& target, const std::string& content, bool active, F&& write) {
  ActiveGameObject(target, active && !content.empty());
  // Empty content is not written: the old text stays in the hidden widget and would show again if
  // something else switched it on.
  if (target && !content.empty()) write();
}

}  // namespace

void UpdateLabel(const Ref<engine::Label>& label, const std::string& text, bool parentActive) {
  ActiveComponent(label, !text.empty(), parentActive);
  if (!text.empty()) UISetters::UpdateLabel(label, text);
}
void UpdateLabel(const Ref<engine::Label>& label, int number, bool parentActive) {
  // 0 and -3 become an empty text, which hides the label; 5 is shown as "5".
  UpdateLabel(label, number < 1 ? std::string() : std::to_string(number), parentActive);
}
void UpdateSprite(const Ref<engine::Sprite>& sprite, const std::string& name, bool parentActive) {
  ActiveComponent(sprite, !name.empty(), parentActive);
  if (!name.empty()) UISetters::UpdateSprite(sprite, name);
}
void UpdateTexture(const Ref<engine::Picture>& picture, std::shared_ptr<const engine::Texture> texture,
                   bool parentActive) {
  ActiveComponent(picture, texture != nullptr, parentActive);
  // Null is written too, unlike an empty text, so the picture doesn't hold on to the old texture.
  // The move has to come after the test above, which still needs the pointer.
  if (picture) picture->SetTexture(std::move(texture));
}

void UpdateTexture(const Ref<engine::Picture>& picture, const std::string& path, bool bActive) {
  ActiveGameObject(picture, bActive && !path.empty());
  // With bActive off the widget is only hidden: its path and texture stay, and nothing is loaded.
  if (!picture || !bActive) return;
  // removes the picture of something else, also without a path: the caller may show the widget again
  if (std::exchange(picture->standIn, path) != path) picture->SetTexture(nullptr);
  // The exchange above has stored the new path. Going from "a" to "b" clears the texture while
  // loading, but asking for "a" again keeps it on view. An empty path is requested as well, so
  // that it takes the place of an earlier load still under way.
  ResourceSubsystem::LoadResourceAsyn<engine::Texture>(path, picture->Await());  // the latest request counts
}

void UpdateIcon(const Ref<engine::Picture>& picture, const std::string& name, const std::string& path,
                const std::string& otherwise) {
  if (!picture) return;
  picture->standIn = engine::Module<engine::Skin>().Has(name) ? name : otherwise;
  // An empty name asks for an empty path, whatever `path` says, and so replaces an earlier
  // request.
  ResourceSubsystem::LoadResourceAsyn<engine::Texture>(name.empty() ? "" : path, picture->Await());
}

void SetLabelInfo(const Ref<engine::Label>& label, const std::string& text, bool bActive) {
  SetInfo(label, text, bActive, [&] { label->SetText(text); });
}
void SetLabelInfo(const Ref<engine::Button>& button, const std::string& text, bool bActive) {
  SetInfo(button, text, bActive, [&] { UISetters::UpdateLabel(button, text); });
}
void SetLabelInfo(const Ref<engine::UIToggle>& toggle, const std::string& text, bool bActive) {
  SetInfo(toggle, text, bActive, [&] { toggle->SetText(text); });
}
void SetSpriteInfo(const Ref<engine::Sprite>& sprite, const std::string& name, bool bActive) {
  SetInfo(sprite, name, bActive, [&] { sprite->sprite = name; });
}

// ---- values

void SetToggleValue(const Ref<engine::UIToggle>& toggle, bool value) {
  if (toggle) toggle->SetValue(value);
}
void SetUIButtonStateColor(const Ref<engine::Button>& button, engine::Color color) {
  if (!button) return;
  for (engine::ButtonTarget& target : button->targets) {
    if (target.node) UISetters::UpdateColor(target.node->Get<engine::Widget>(), color);
    // Reset even where the target has no node. A tint left in one of these would still be
    // multiplied into the new colour in that state.
    target.hover = target.pressed = target.disabled = {};  // these colours are factors
  }
}
bool SetUIButtonStateColor(std::span<const Ref<engine::Button>> buttons, engine::Color color, const NodeRef& target) {
  for (const Ref<engine::Button>& button : buttons) {
    // A null target is refused because it would otherwise match a button target whose node is
    // null.
    if (!button || !target ||
        std::ranges::find(button->targets, target, &engine::ButtonTarget::node) == button->targets.end())
      continue;
    SetUIButtonStateColor(button, color);
    // Stops at the first button that has the object among its targets; later ones keep their
    // colours even if they share it.
    return true;
  }
  return false;
}

// ---- places and sizes

namespace {

// Points into the vector passed in, so callers can read or write the coordinate. E_Normal and E_XY
// name no single one and give null.
float* Along(Vec3& v, Axis axis) {
  switch (axis) {
    case Axis::E_X: return &v.x;
    case Axis::E_Y: return &v.y;
    case Axis::E_Z: return &v.z;
    default: return nullptr;
  }
}

}  // namespace

void SetTransformLocalPosition(const NodeRef& object, float value, Axis axis, float offset) {
  Vec3 position = GetTransformLocalPosition(object);
  // From (1, 2, 3), E_Y with value 10 and offset 5 gives (1, 15, 3). Without a coordinate the
  // position is written back unchanged.
  if (float* coordinate = Along(position, axis)) *coordinate = value + offset;
  SetTransformLocalPosition(object, position);
}
void SetTransformLocalPosition(const NodeRef& object, Vec3 position) {
  if (object) object->SetLocalPosition(position);
}
float GetTransformLocalPosition(const NodeRef& object, Axis axis) {
  Vec3 position = GetTransformLocalPosition(object);
  const float* coordinate = Along(position, axis);
  // 0 can mean a missing object or an axis without a single coordinate, as well as a real
  // position.
  return coordinate ? *coordinate : 0;
}
Vec3 GetTransformLocalPosition(const NodeRef& object) { return object ? object->LocalPosition() : Vec3(); }
void SetTransformLocalRotation(const NodeRef& object, Vec3 degrees) {
  if (object) object->SetLocalEuler(degrees);
}

// Reads the widget's size as stored; no scale of the node is applied here.
float GetUIWidgetWidth(const Ref<engine::Widget>& widget) { return widget ? widget->size.x : 0; }
float GetUIWidgetHeight(const Ref<engine::Widget>& widget) { return widget ? widget->size.y : 0; }

// ---- lists

void RepositionGrid(const Ref<engine::Grid>& grid) { UISetters::UpdateGridReposition(grid); }
void ResetScrollViewPosition(const Ref<engine::ScrollView>& view) { UISetters::UpdateScrollViewReposition(view); }

}  // namespace UIHelper
