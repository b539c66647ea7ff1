#include "engine/engine.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/controls/drop_down.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/controls/slider.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/controls/toggle.h"
#include "engine/ui/label.h"
#include "engine/ui/layout_words.h"

#include <algorithm>

// Layout kinds and words of the controls.
namespace engine {
namespace {

// ---- buttons

void MakeButton(LayoutObject& object) {
  object.Be<Sprite>();
  object.node.GetOrAdd<TouchArea>();
  object.node.GetOrAdd<Button>();
}

// A button with children gets a caption only if the layout gives a text.
void AddCaption(LayoutObject& object) {
  if (object.text.empty() && !object.node.Children().empty()) return;
  const bool tab = object.node.Get<Sprite>()->sprite == "tab";  // has its own letter size: in.tab of styles.txt
  object.layouts.AddInside(object, tab ? "Caption label fill center" : "Caption label caption")
      ->Get<Label>()
      ->SetText(object.text);
}

// "pressed=NAME" sets the look of a sprite while its button is pressed; "pressed" alone sets the button's initial
// state. Sprites with their own look for the disabled state don't fade as well.
template <ButtonState state, std::string ButtonTarget::* Name>
bool SetStateLook(LayoutObject& object, std::string_view value) {
  Ref<Button> button = object.node.Get<Button>();
  if (!value.empty() && !button) button = FindAbove<Button>(object.node);
  if (!button) return false;
  if (!value.empty()) {
    ButtonTarget& target = button->Target(object.node);
    if (state == ButtonState::Disabled) target.disabled = {};
    return ReadWord(value, target.*Name);
  }
  if (state == ButtonState::Disabled)
    button->SetIsEnabled(false);
  else
    button->SetState(state, true);
  return true;
}

// ---- toggles

// A toggle with a text is a small box before it. Others are a box, or what the line's first kind makes.
void MakeToggle(LayoutObject& object) {
  const bool first = object.line.kinds.front() == "toggle", hasText = !object.text.empty();
  if (first && hasText)
    object.Be<Widget>();
  else
    object.Be<Sprite>();
  object.node.GetOrAdd<TouchArea>();
  object.node.GetOrAdd<UIToggle>();
  if (!first) return;
  if (hasText) object.node.GetOrAdd<Flow>();
  object.layouts.Apply(object, hasText ? "toggle.text" : "toggle");
}

void FinishToggle(LayoutObject& object) {
  const Ref<UIToggle> toggle = object.node.Get<UIToggle>();
  if (toggle->activeSprite) return;
  if (const Ref<Node> mark = FindBelow(object.node, "Checkmark")) {
    toggle->activeSprite = mark->Get<Widget>();
    return;
  }
  if (!object.node.Get<Sprite>()) {
    const Ref<Node> box =
        object.layouts.AddInside(object, "Background box toggle\n  Checkmark sprite fill look=toggle.on");
    toggle->activeSprite = box->Children()[0]->Get<Widget>();
    object.layouts.AddInside(object, "Label label fill")->Get<Label>()->SetText(object.text);
    return;
  }
  const std::string look = object.node.Get<Sprite>()->sprite + ".on";
  const Ref<Node> mark = object.layouts.AddInside(object, "Checkmark sprite fill look=" + look);
  mark->SetSiblingIndex(0);  // drawn below the texts
  toggle->activeSprite = mark->Get<Widget>();
}

// Switches a toggle on. In another widget: shows it only while the toggle around it is on.
bool SetOn(LayoutObject& object, std::string_view) {
  if (const Ref<UIToggle> own = object.node.Get<UIToggle>()) {
    own->SetValue(true);
    return true;
  }
  const Ref<UIToggle> above = FindAbove<UIToggle>(object.node);
  if (above) above->activeSprite = object.node.Get<Widget>();
  return bool(above);
}

// ---- sliders and progress bars

template <bool moved> void MakeSlider(LayoutObject& object) {
  object.Be<Slider>().hasThumb = moved;
  if (moved) object.node.GetOrAdd<TouchArea>();
}

// The side from which a sprite or bar is filled.
bool SetFillMode(LayoutObject& object, std::string_view value) {
  static constexpr std::string_view kModes[] = {"left", "right", "bottom", "top", "clockwise", "counterclockwise"};
  const auto mode = std::ranges::find(kModes, value);
  const Ref<Sprite> sprite = object.node.Get<Sprite>();
  if (!sprite || mode == std::end(kModes)) return false;
  sprite->fillMode = FillMode(mode - std::begin(kModes));
  return true;
}

template <class T> bool AddComponent(LayoutObject& object, std::string_view) { return bool(object.node.GetOrAdd<T>()); }

// ---- input fields

void MakeInput(LayoutObject& object) {
  object.Be<InputField>();
  object.node.GetOrAdd<TouchArea>();
  object.node.GetOrAdd<Flow>()->pad = {14, 8};
}

void FinishInput(LayoutObject& object) {
  const Ref<InputField> field = object.node.Get<InputField>();
  field->label = object.layouts.AddInside(object, "Window box fill clip\n  Label label markup=plain")
                     ->GetBelow<Label>(Include::All);
  field->label->pivot = {0, field->multiLine ? 1 : 0.5f};
  field->label->overflow = field->multiLine ? Overflow::GrowDown : Overflow::Grow;
  field->SetDefaultText(object.text);
}

constexpr LayoutKind kKinds[] = {
    {"button", "stretch button", &MakeButton, &AddCaption},
    {"close", "close", &MakeButton},
    {"toggle", "", &MakeToggle, &FinishToggle},
    {"input", "stretch input", &MakeInput, &FinishInput},
    {"slider", "stretch slider", &MakeSlider<true>},
    {"bar", "stretch bar", &MakeSlider<false>},
};

constexpr LayoutWord kWords[] = {
    {"hover", &SetStateLook<ButtonState::Hover, &ButtonTarget::hoverSprite>},
    {"pressed", &SetStateLook<ButtonState::Pressed, &ButtonTarget::pressedSprite>},
    {"disabled", &SetStateLook<ButtonState::Disabled, &ButtonTarget::disabledSprite>},
    {"group", &SetField<&UIToggle::group>},
    {"on", &SetOn},
    {"value", &SetField<&Sprite::fillAmount>},
    {"from", &SetFillMode},
    {"limit", &SetField<&InputField::characterLimit>},
    {"digits", &SetField<&InputField::numbers>},
    {"suggestion", &SetField<&InputField::suggestion>},
    {"secret", &SetField<&InputField::secret>},
    {"multiline", &SetField<&InputField::multiLine>},
    {"autofocus", &SetField<&InputField::autofocus>},
    {"enter", &SetField<&InputField::enter>},
    {"steps", &SetField<&Slider::numberOfSteps>},
    {"thick", &SetField<&Slider::thickness>},
    {"dropdown", &AddComponent<DropDown>},
    {"spends", &AddComponent<SpendingButton>},
};

}  // namespace

void AddControlKinds(Layouts& layouts) {
  layouts.Add(kKinds);
  layouts.Add(kWords);
}

}  // namespace engine
