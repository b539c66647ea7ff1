/*
 * Teaches the layout loader the lockable entrance and its `locked=` word, and tells the skin where
 * icons and textures come from. While a layout is read, the word enters objects into the lists of
 * the entrance above them; the entrance's finishing step then applies its starting state to them.
 * Registration puts both tables into the engine's layout module.
 */
#include "widgets/Widgets.h"

#include "base/Format.h"
#include "core/util/AssetLoads.h"
#include "engine/engine.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/skin.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "ui/Controls.h"
#include "widgets/UIUnlockStateSwitcher.h"

using engine::LayoutKind;
using engine::LayoutObject;

namespace {

// Returns whether the node has such a component, so that calls can be chained with `||` until one
// list takes it.
template <class C> bool AddTo(std::vector<Ref<C>>& list, const engine::Node& node) {
  const Ref<C> component = node.Get<C>();
  if (component) list.push_back(component);
  return bool(component);
}

// Word `locked=`: how an object looks while the entrance around it is locked. Without a value: the entrance starts
// locked.
bool SetLocked(LayoutObject& object, std::string_view value) {
  const engine::Node& node = object.node;
  const auto own = node.Get<UIUnlockStateSwitcher>(), entrance = engine::FindAbove<UIUnlockStateSwitcher>(node);
  // This form belongs on the entrance itself. On an object without the switcher it reports
  // failure.
  if (value.empty()) return own && (own->IsLocked = true);
  if (!entrance) return false;
  if (value == "shown") return entrance->DisabledObjects.push_back(&object.node), true;
  if (value == "hidden") return entrance->EnabledObjects.push_back(&object.node), true;
  if (value == "black") return entrance->UnlockEnabledColorList.push_back({node.Get<engine::Widget>()}), true;
  // The first match ends the search: an object with both a button and a collider is entered as a
  // button only.
  if (value == "off")
    return AddTo(entrance->UnlockEnabledButtonList, node) || AddTo(entrance->UnlockEnabledBoxColliderList, node);
  if (value != "rank") return false;
  if (const auto picture = node.Get<engine::Picture>()) entrance->UnlockMilitaryIcon = picture;
  if (const auto label = node.Get<engine::Label>()) entrance->UnlockTipLabel = label;
  return true;
}
void FinishEntrance(LayoutObject& object) {
  const auto entrance = object.node.Get<UIUnlockStateSwitcher>();
  // Switcher takes the unlocked state, hence the negation. It needs the value that a bare `locked`
  // word may have set.
  entrance->Switcher(!entrance->IsLocked);
}

constexpr LayoutKind kKinds[] = {{UIUnlockStateSwitcher::kName, "",
                                  [](LayoutObject& object) { object.node.GetOrAdd<UIUnlockStateSwitcher>(); },
                                  &FinishEntrance}};

constexpr engine::LayoutWord kWords[] = {{"locked", &SetLocked}};

}  // namespace

void RegisterWidgets() {
  RegisterControls();
  auto& layouts = engine::Module<engine::Layouts>();
  layouts.Add(kKinds);
  layouts.Add(kWords);
  auto& skin = engine::Module<engine::Skin>();
  skin.mark = UICommonUtil::GetIconMark;
  // Tables name icons without their folder.
  using namespace GamePathHelper;
  skin.folders = {"UI/"};
  // An empty name in a pattern leaves the rest of the path, which serves as the folder.
  for (const Place& place :
       {GetBattleIcon, GetBattleTitleIcon, GetBattleKillEffect, GetMipMap, GetIconPath, GetSkillNoTypeIcon})
    skin.folders.push_back(Format(place.pattern, ""));
  skin.load = AssetLoads::Load<engine::Texture>;
}
