#include "battle/hud/HudPanel.h"

#include "base/Guard.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "engine/input.h"
#include "engine/ui/layout.h"

void HudPanel::PlaceForFingers(const Ref<engine::Node>& object, engine::Side side, engine::Vec2 offset) {
  const Ref<engine::UIAnchor> anchor = object ? object->Get<engine::UIAnchor>() : nullptr;
  if (!anchor || !PlayedByFingers::Now()) return;
  anchor->side = side;
  anchor->offset = offset;
  anchor->ResetTrans();
}

// One panel's fault doesn't stop the others. Calls may not make or clear panels.
template <class F> void HudPanels::Each(F&& call) {
  for (const auto& panel : panels_) Guard("HudPanel", [&] { call(*panel); });
}

void HudPanels::Make(EBattleMode mode) {
  Clear();
  PlayedByFingers::Ins().now = engine::Module<engine::Input>().LastByFinger();
  // Those that stand in others come last.
  for (const bool inside : {false, true})
    for (const HudPanelRows* rows : AllHudPanels())
      for (const HudPanelRow& row : rows())
        if (row.modes.Holds(mode) && (row.place != nullptr) == inside) Add(row);
}

void HudPanels::Add(const HudPanelRow& row) {
  Ref<engine::Node> parent = GameArenaManager::CanvasRootGameObject();
  if (row.place) parent = engine::FindBelow(*parent, row.place);
  auto& layouts = engine::Module<engine::Layouts>();
  const std::string touch = std::string(row.layout) + "Touch";
  const bool fingers = PlayedByFingers::Now() && layouts.Exists(touch);
  const Ref<engine::Node> root = parent ? layouts.Make(fingers ? touch : row.layout, parent) : nullptr;
  if (!root) return;
  if (row.place)
    engine::ArrangeSoon(*root);  // its place makes room
  else
    GameArenaManager::AddArenaCanvas(root, row.layer);
  HudPanel& panel = *panels_.emplace_back(row.make());
  panel.mRoot = root;
  Guard(row.layout, [&] {
    panel.Bind();
    if (followed_) panel.Follow(followed_);
  });
}

void HudPanels::Update(float seconds) {
  if (const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle(); vehicle && vehicle != followed_) {
    followed_ = vehicle;
    Each([&](HudPanel& panel) { panel.Follow(vehicle); });
  }
  Each([seconds](HudPanel& panel) { panel.Update(seconds); });
}

void HudPanels::OnShow(bool shown) {
  Each([shown](HudPanel& panel) { panel.OnShow(shown); });
}

void HudPanels::Clear() {
  for (const auto& panel : panels_) engine::DestroyNow(panel->mRoot);
  panels_.clear();
  followed_ = {};
}
