#include "ui/Widgets.h"

#include "core/app/GameManager.h"
#include "engine/engine.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/skin.h"
#include "resources/ResourceSubsystem.h"
#include "ui/CanvasWarpContent.h"
#include "ui/CustomUICenterOnChild.h"
#include "ui/UIButtonChangeState.h"
#include "ui/UIButtonExtend.h"
#include "ui/UICircleTable.h"
#include "ui/UIEventListener.h"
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

// Abilities stand behind the kind that they add to: "grid+CustomUICenterOnChild", but "UIButtonExtend+button".
constexpr LayoutKind kKinds[] = {
    {"list", "", &MakeWidget<UIWrapContentEx>},
    {WrapContentEx::kName, "", &MakeWidget<WrapContentEx>},
    {CanvasWarpContent::kName, "", &MakeWidget<CanvasWarpContent>},
    {CustomUICenterOnChild::kName, "", &AddComponent<CustomUICenterOnChild>},
    {UIButtonExtend::kName, "stretch button", &MakeButtonExtend},
    {UIButtonChangeState::kName, "", &AddComponent<UIButtonChangeState>},
    {UICircleTable::kName, "", &AddComponent<UICircleTable>},
};

constexpr engine::LayoutWord kWords[] = {{"swaps", &engine::SetField<&UIButtonChangeState::SpriteName>}};

}  // namespace

void RegisterWidgets() {
  auto& layouts = engine::Module<engine::Layouts>();
  layouts.Add(kKinds);
  layouts.Add(kWords);
  engine::Module<engine::Skin>().mark = UICommonUtil::GetIconMark;
  if (auto* resources = GameManager::GetSubsystem<ResourceSubsystem>())
    resources->OnCanTriggerEvent += UIEventListener::SetCanTriggerEvent;
}
