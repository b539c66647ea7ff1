#pragma once

#include "engine/ui/controls/button.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "tables/enums.h"

#include <string>
#include <vector>

// On the entrance of a feature: shows whether it is unlocked. The layout defines how the objects below it look while it
// is locked; the screen says when to refresh:
//
//   Escort      cell+UIUnlockStateSwitcher 260x340
//     Map       picture fill locked=black
//     Chain     box fill locked=shown
//       Icon    picture 40x40 locked=rank
//       Tip     label locked=rank
//     Go        button locked=off
//
//   mEscort->Switcher(FunctionType::PVEScort);
class UIUnlockStateSwitcher : public engine::Component {
public:
  static constexpr std::string_view kName = "UIUnlockStateSwitcher";

  struct UnlockEnabledColor {
    Ref<engine::Widget> UIComponent;
    bool IsSavedColor = false;
    engine::Color EnabledColor{};  // that it had before it was first painted black
    static void Describe(auto& v) {
      v("UIComponent", &UnlockEnabledColor::UIComponent);
      v("IsSavedColor", &UnlockEnabledColor::IsSavedColor);
      v("EnabledColor", &UnlockEnabledColor::EnabledColor);
    }
  };

  std::vector<Ref<engine::Node>> EnabledObjects, DisabledObjects;    // shown while unlocked, while locked
  std::vector<UnlockEnabledColor> UnlockEnabledColorList;            // black while locked
  std::vector<Ref<engine::Button>> UnlockEnabledButtonList;          // these answer no finger then
  std::vector<Ref<engine::TouchArea>> UnlockEnabledBoxColliderList;  // …
  Ref<engine::Picture> UnlockMilitaryIcon;                           // the military rank that unlocks it
  Ref<engine::Label> UnlockTipLabel;                                 // …
  bool IsLocked = false;                                             // shown so
  static void Describe(auto& v) {
    v("EnabledObjects", &UIUnlockStateSwitcher::EnabledObjects);
    v("DisabledObjects", &UIUnlockStateSwitcher::DisabledObjects);
    v("UnlockEnabledColorList", &UIUnlockStateSwitcher::UnlockEnabledColorList);
    v("UnlockEnabledButtonList", &UIUnlockStateSwitcher::UnlockEnabledButtonList);
    v("UnlockEnabledBoxColliderList", &UIUnlockStateSwitcher::UnlockEnabledBoxColliderList);
    v("UnlockMilitaryIcon", &UIUnlockStateSwitcher::UnlockMilitaryIcon);
    v("UnlockTipLabel", &UIUnlockStateSwitcher::UnlockTipLabel);
    v("IsLocked", &UIUnlockStateSwitcher::IsLocked);
  }

  void Switcher(bool isEnabled) { Switcher(isEnabled, FunctionType::None); }
  void Switcher(FunctionType functionType, const std::string& configUnlockLabel = {});  // asks whether it is unlocked
  // The label has gaps for the name {0} and the level {1} of the rank; empty: the usual one.
  void Switcher(bool isEnabled, FunctionType functionType, const std::string& configUnlockLabel = {});

private:
  void ShowRank(FunctionType functionType, const std::string& label);
};
