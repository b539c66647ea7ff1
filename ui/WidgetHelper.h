#pragma once

#include "engine/ui/arrange.h"
#include "engine/ui/controls/toggle.h"
#include "engine/ui/scroll/scroll_view.h"
#include "ui/controls/UIEventListener.h"
#include "ui/setters.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

// Small operations on widgets. Missing and destroyed ones are ignored, and queries about them return 0, false or empty.
// "Active" is an object's own flag. Tweens are in ui/motion/TweenPlayback.h, particles in ui/motion/Effects.h. What
// screens inherit from `UISetters` isn't repeated here:
//
//   SetUIWidgetColor, SetLabelColor          UpdateColor        SetInputValue, RestInput    UpdateLabel
//   SetSliderValue, SetUIProgressBar         UpdateValue        RestUITexture               UpdateActive
//   SetTransformLocalScale                   UpdateLocalScale
namespace UIHelper {

using NodeRef = Ref<engine::Node>;
using ComponentRef = Ref<engine::Component>;

// The object, or that of a component.
inline NodeRef ObjectOf(const NodeRef& object) { return object; }
inline NodeRef ObjectOf(const ComponentRef& component) { return component ? &component->Node() : nullptr; }

// ---- activity
template <class T> void ActiveGameObject(const Ref<T>& target, bool active) {
  UISetters::UpdateActive(ObjectOf(target), active);
}
void ActiveComponent(const ComponentRef& component, bool active,
                     bool parentActive);  // parentActive: its parent instead
template <class T> bool IsActive(const Ref<T>& target) {
  const NodeRef object = ObjectOf(target);
  return object && object->ActiveSelf();
}
int GetChildCount(const NodeRef& object, bool containActive = true);  // false: without the hidden ones
void EnableComponent(const ComponentRef& component, bool enabled);
void EnableBoxCollider(const NodeRef& object, bool enabled);  // whether fingers reach it
inline void EnableBoxCollider(const ComponentRef& component, bool enabled) {
  EnableBoxCollider(ObjectOf(component), enabled);
}
void SetButtonEnabled(const Ref<engine::Button>& button, bool enabled);
void SetButtonEnabled(std::span<const Ref<engine::Button>> buttons, bool enabled);
void SetWidgetClickCallback(const NodeRef& object, const UIEventListener::VoidDelegate& Func);  // the only one

// ---- texts and pictures that hide while there is nothing to show
void UpdateLabel(const Ref<engine::Label>& label, const std::string& text, bool parentActive = false);
void UpdateLabel(const Ref<engine::Label>& label, int number, bool parentActive = false);  // below 1: nothing to show
void UpdateSprite(const Ref<engine::Sprite>& sprite, const std::string& name, bool parentActive = false);
void UpdateTexture(const Ref<engine::Picture>& picture, std::shared_ptr<const engine::Texture> texture,
                   bool parentActive = false);
// Loads it; the skin draws what there is no file of.
void UpdateTexture(const Ref<engine::Picture>& picture, const std::string& path, bool bActive = true);
// For names in tables and messages: ours are looks of the skin, others name a file at `path`. `otherwise` is drawn if
// there is neither: it may be a file that only a later game has.
void UpdateIcon(const Ref<engine::Picture>& picture, const std::string& name, const std::string& path,
                const std::string& otherwise = "");
// Written also with `bActive` off, which hides it in any case.
void SetLabelInfo(const Ref<engine::Label>& label, const std::string& text, bool bActive = true);
void SetLabelInfo(const Ref<engine::Button>& button, const std::string& text, bool bActive = true);
void SetLabelInfo(const Ref<engine::UIToggle>& toggle, const std::string& text, bool bActive = true);
void SetSpriteInfo(const Ref<engine::Sprite>& sprite, const std::string& name, bool bActive = true);

// ---- values
void SetToggleValue(const Ref<engine::UIToggle>& toggle, bool value);
void SetUIButtonStateColor(const Ref<engine::Button>& button, engine::Color color);  // of all looks
// The button that colours this object; false when none of them does.
bool SetUIButtonStateColor(std::span<const Ref<engine::Button>> buttons, engine::Color color, const NodeRef& target);

// ---- places and sizes
enum class Axis : std::int32_t { E_Normal, E_X, E_Y, E_Z, E_XY };

// With E_X, E_Y or E_Z one coordinate changes, to value + offset; with the others nothing does.
void SetTransformLocalPosition(const NodeRef& object, float value, Axis axis, float offset = 0);
void SetTransformLocalPosition(const NodeRef& object, engine::Vec3 position);
float GetTransformLocalPosition(const NodeRef& object, Axis axis);
engine::Vec3 GetTransformLocalPosition(const NodeRef& object);
void SetTransformLocalRotation(const NodeRef& object, engine::Vec3 degrees);

enum class PivotType : std::int32_t {
  E_Normal,
  E_LeftTop,
  E_Left,
  E_LeftBottom,
  E_Bottom,
  E_RightBottom,
  E_Right,
  E_RightTop,
  E_Top,
  E_Center
};

float GetUIWidgetWidth(const Ref<engine::Widget>& widget);
float GetUIWidgetHeight(const Ref<engine::Widget>& widget);

// ---- lists
void RepositionGrid(const Ref<engine::Grid>& grid);
void ResetScrollViewPosition(const Ref<engine::ScrollView>& view);

}  // namespace UIHelper
