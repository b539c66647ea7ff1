/*
 * Switches the widgets of a feature's entrance between their locked and unlocked look. The
 * overload that starts with a FunctionType asks Services for the state and passes it to the main
 * one, which sets IsLocked, updates colours, objects, buttons and touch areas, and lets ShowRank
 * fill the icon and tip.
 */
#include "widgets/UIUnlockStateSwitcher.h"

#include "base/Format.h"
#include "core/Services.h"
#include "resources/looks/Players.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"

namespace {

constexpr engine::Color kLocked{0, 0, 0, 1};

void Paint(UIUnlockStateSwitcher::UnlockEnabledColor& target, bool isEnabled) {
  if (!target.UIComponent) return;
  engine::Color& color = target.UIComponent->color;
  if (isEnabled) {
    // A widget that was never locked has nothing saved and keeps the colour it has.
    if (target.IsSavedColor) color = target.EnabledColor;
    return;
  }
  // The colour is saved only the first time: a white widget locked twice keeps white as
  // EnabledColor, whereas a second save would store black.
  if (!std::exchange(target.IsSavedColor, true)) target.EnabledColor = color;
  color = kLocked;
}

}  // namespace

void UIUnlockStateSwitcher::Switcher(FunctionType functionType, const std::string& configUnlockLabel) {
  Switcher(Services::Ins().FunctionUnlocked(int(functionType)), functionType, configUnlockLabel);
}

void UIUnlockStateSwitcher::Switcher(bool isEnabled, FunctionType functionType, const std::string& configUnlockLabel) {
  IsLocked = !isEnabled;
  for (UnlockEnabledColor& target : UnlockEnabledColorList) Paint(target, isEnabled);
  for (const auto& object : EnabledObjects) UISetters::UpdateActive(object, isEnabled);
  for (const auto& object : DisabledObjects) UISetters::UpdateActive(object, !isEnabled);
  for (const auto& button : UnlockEnabledButtonList) {
    if (button && !isEnabled) button->Target(button->Node()).disabled = kLocked;
    UISetters::UpdateEnabled(button, isEnabled);
  }
  for (const auto& area : UnlockEnabledBoxColliderList) UIHelper::EnableComponent(area, isEnabled);
  // The overload that takes just a bool passes None, which leaves the icon and tip untouched.
  if (functionType != FunctionType::None) ShowRank(functionType, configUnlockLabel);
}

void UIUnlockStateSwitcher::ShowRank(FunctionType functionType, const std::string& label) {
  const auto* row = GetMetaData<StdFunctionOpen>(int(functionType));
  std::string icon, tip;
  // Without a row both strings stay empty, and the icon and tip are updated with that.
  if (row) {
    icon = UICommonUtil::MilitaryRankPicture(row->level);
    tip = Format(label.empty() ? L("ID_TianTiJieSuoTip") : label, UICommonUtil::GetMilitaryRankName(row->level),
                 row->level);
  }
  UIHelper::UpdateTexture(UnlockMilitaryIcon, icon);
  UIHelper::SetLabelInfo(UnlockTipLabel, tip);
}
