/*
 * Makes the game's own controls known to the engine's layouts. One table joins the name of each
 * kind to a function that builds it, the other joins words to the fields they set, and
 * RegisterControls hands both to the Layouts module. It also connects an event of the resources to
 * UIEventListener.
 */
#include "ui/Controls.h"

#include "core/app/GameManager.h"
#include "engine/engine.h"
#include "engine/ui/layout_words.h"
#include "resources/ResourceSubsystem.h"
#include "ui/controls/UIButtonChangeState.h"
#include "ui/controls/UIButtonExtend.h"
#include "ui/controls/UIEventListener.h"
#include "ui/lists/CanvasWarpContent.h"
#include "ui/lists/CustomUICenterOnChild.h"
#include "ui/lists/UICircleTable.h"
#include "ui/lists/UIWrapContentEx.h"
#include "ui/lists/WrapContentEx.h"
#include "ui/motion/TurntableAnimation.h"

using engine::LayoutKind;
using engine::LayoutObject;

namespace {

template <class W> void MakeWidget(LayoutObject& object) { object.Be<W>(); }
void MakeButtonExtend(LayoutObject& object) {
  object.Be<engine::Sprite>();
  object.node.GetOrAdd<UIButtonExtend>();
}
// Extends the node that the kind before it has set up, and makes no widget itself.
template <class C> void AddComponent(LayoutObject& object) { object.node.GetOrAdd<C>(); }

// Kinds with AddComponent follow the kind that they extend, as in "grid+CustomUICenterOnChild", but UIButtonExtend
// comes first: "UIButtonExtend+button".
constexpr LayoutKind kKinds[] = {
    {"list", "", &MakeWidget<UIWrapContentEx>},
    {WrapContentEx::kName, "", &MakeWidget<WrapContentEx>},
    {CanvasWarpContent::kName, "", &MakeWidget<CanvasWarpContent>},
    {CustomUICenterOnChild::kName, "", &AddComponent<CustomUICenterOnChild>},
    {UIButtonExtend::kName, "stretch button", &MakeButtonExtend},
    {UIButtonChangeState::kName, "", &AddComponent<UIButtonChangeState>},
    {UICircleTable::kName, "", &AddComponent<UICircleTable>},
    {TurntableAnimation::kName, "", &AddComponent<TurntableAnimation>},
};

// A word needn't match its field: spread sets baseOnChildCnt. Renaming a word breaks the layouts
// that use it, while renaming a field only needs a change here.
constexpr engine::LayoutWord kWords[] = {
    {"swaps", &engine::SetField<&UIButtonChangeState::SpriteName>},
    {"radius", &engine::SetField<&UICircleTable::radius>},
    {"angle", &engine::SetField<&UICircleTable::angle>},
    {"spread", &engine::SetField<&UICircleTable::baseOnChildCnt>},
};

}  // namespace

void RegisterControls() {
  auto& layouts = engine::Module<engine::Layouts>();
  layouts.Add(kKinds);
  layouts.Add(kWords);
  // The controls are registered even where there is no ResourceSubsystem; only this link is then
  // left out.
  if (auto* resources = GameManager::GetSubsystem<ResourceSubsystem>())
    resources->OnCanTriggerEvent += UIEventListener::SetCanTriggerEvent;
}
