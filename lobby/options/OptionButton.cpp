#include "lobby/options/OptionButton.h"

#include "engine/engine.h"
#include "engine/ui/skin.h"

void OptionButton::LoadUI() {
  need("Selection", mSelected);
  need("Label", mLabel);
  UpdateLabel(mLabel, text_);
  AddWidgetClickCallback(RootObj, {this, &OptionButton::OnClickButton});
}

void OptionButton::ActiveButton(bool active) {
  UpdateAlpha(mSelected, active ? 1 : 0);
  UpdateColor(mLabel, engine::Module<engine::Skin>().Tint(active ? "accent" : "text"));
}
