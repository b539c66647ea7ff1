/*
 * Draws one option: a click only runs the callback from the constructor, and the mark changes when
 * the owner calls ActiveButton.
 */
#include "lobby/options/OptionButton.h"

#include "engine/engine.h"
#include "engine/ui/skin.h"

void OptionButton::LoadUI() {
  need("Selection", selected_);
  need("Label", label_);
  UpdateLabel(label_, text_);
  AddWidgetClickCallback(RootObj, {this, &OptionButton::OnClickButton});
}

void OptionButton::ActiveButton(bool active) {
  UpdateAlpha(selected_, active ? 1 : 0);
  UpdateColor(label_, engine::Module<engine::Skin>().Tint(active ? "accent" : "text"));
}
