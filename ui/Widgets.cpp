/*
 * Makes the game's own widget kinds and words known to the layout system. RegisterWidgets hands
 * over two tables: kKinds, whose functions turn an object into a widget or add a component to its
 * node, and kWords, whose functions apply a word's value to an object. Both meet in
 * UIUnlockStateSwitcher: the word "locked" fills the lists of the switcher above an object, and
 * FinishEntrance passes the state to Switcher.
 */
#include "ui/Widgets.h"

#include "core/app/GameManager.h"
#include "engine/engine.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/skin.h"
#include "resources/ResourceSubsystem.h"
#include "ui/CanvasWarpContent.h"
#include "ui/CustomUICenterOnChild.h"
#include "ui/TurntableAnimation.h"
#include "ui/UIButtonChangeState.h"
#include "ui/UIButtonExtend.h"
#include "ui/UICircleTable.h"
#include "ui/UIEventListener.h"
#include "ui/UIUnlockStateSwitcher.h"
#include "ui/UIWrapContentEx.h"
#include "ui/WrapContentEx.h"
#include "ui/looks/Items.h"

using engine::LayoutKind;
using engine::LayoutObject;

namespace {

template <class W> void MakeWidget(LayoutObject& object) { object.Be<W>(); }
void MakeButtonExtend(LayoutObject& object) {
  object.Be<engine::Sprite>();
  object.node.GetOrAdd<UIButtonExtend>();
}
template <class C> void AddComponent(LayoutObject& object) { object.node.GetOrAdd<C>(); }

// The result tells SetLocked whether the node had such a component, so that it can try the next
// list.
template <class C> bool AddTo(std::vector<Ref<C>>& list, const engine::Node& node) {
  const Ref<C> component = node.Get<C>();
  if (component) list.push_back(component);
  return bool(component);
}

// What becomes of an object while the entrance around it is locked. Alone: the entrance itself is so at first.
bool SetLocked(LayoutObject& object, std::string_view value) {
  const engine::Node& node = object.node;
  const auto own = node.Get<UIUnlockStateSwitcher>(), entrance = engine::FindAbove<UIUnlockStateSwitcher>(node);
  // The assignment yields true, so this is false just where the object has no switcher of its own.
  if (value.empty()) return own && (own->IsLocked = true);
  if (!entrance) return false;
  // The words describe the locked state and the lists the opposite one: what is "shown" while
  // locked goes to DisabledObjects, what is "hidden" to EnabledObjects.
  if (value == "shown") return entrance->DisabledObjects.push_back(&object.node), true;
  if (value == "hidden") return entrance->EnabledObjects.push_back(&object.node), true;
  if (value == "black") return entrance->UnlockEnabledColorList.push_back({node.Get<engine::Widget>()}), true;
  // The second list is tried only if the first did not take the node, so a node with both
  // components lands in the button list alone.
  if (value == "off")
    return AddTo(entrance->UnlockEnabledButtonList, node) || AddTo(entrance->UnlockEnabledBoxColliderList, node);
  if (value != "rank") return false;
  // A node with both a picture and a label fills both fields, and a later "rank" object replaces
  // an earlier one.
  if (const auto picture = node.Get<engine::Picture>()) entrance->UnlockMilitaryIcon = picture;
  if (const auto label = node.Get<engine::Label>()) entrance->UnlockTipLabel = label;
  return true;
}
void FinishEntrance(LayoutObject& object) {
  const auto entrance = object.node.Get<UIUnlockStateSwitcher>();
  // Switcher takes the unlocked state, hence the negation: IsLocked true gives Switcher(false).
  entrance->Switcher(!entrance->IsLocked);
}

// Abilities stand behind the kind that they add to: "grid+CustomUICenterOnChild", but "UIButtonExtend+button".
constexpr LayoutKind kKinds[] = {
    {"list", "", &MakeWidget<UIWrapContentEx>},
    {WrapContentEx::kName, "", &MakeWidget<WrapContentEx>},
    {CanvasWarpContent::kName, "", &MakeWidget<CanvasWarpContent>},
    {CustomUICenterOnChild::kName, "", &AddComponent<CustomUICenterOnChild>},
    {UIButtonExtend::kName, "stretch button", &MakeButtonExtend},
    {UIButtonChangeState::kName, "", &AddComponent<UIButtonChangeState>},
    {UICircleTable::kName, "", &AddComponent<UICircleTable>},
    {TurntableAnimation::kName, "", &AddComponent<TurntableAnimation>},
    {UIUnlockStateSwitcher::kName, "", &AddComponent<UIUnlockStateSwitcher>, &FinishEntrance},
};

constexpr engine::LayoutWord kWords[] = {
    {"swaps", &engine::SetField<&UIButtonChangeState::SpriteName>},
    {"locked", &SetLocked},
};

}  // namespace

void RegisterWidgets() {
  auto& layouts = engine::Module<engine::Layouts>();
  layouts.Add(kKinds);
  layouts.Add(kWords);
  engine::Module<engine::Skin>().mark = UICommonUtil::GetIconMark;
  if (auto* resources = GameManager::GetSubsystem<ResourceSubsystem>())
    resources->OnCanTriggerEvent += UIEventListener::SetCanTriggerEvent;
}
