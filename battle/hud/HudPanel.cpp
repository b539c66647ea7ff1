#include "battle/hud/HudPanel.h"

#include "base/Guard.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "engine/input.h"
#include "engine/ui/layout.h"

void HudPanel::Spot::Take() const {
  if (!anchor) return;
  const bool fingers = PlayedByFingers::Now();
  anchor->side = side[fingers];
  anchor->offset = offset[fingers];
  anchor->ResetTrans();
}

void HudPanel::PlaceForFingers(const Ref<engine::Node>& object, engine::Side side, engine::Vec2 offset) {
  const Ref<engine::UIAnchor> anchor = object ? object->Get<engine::UIAnchor>() : nullptr;
  if (!anchor) return;
  mSpots.push_back({anchor, {anchor->side, side}, {anchor->offset, offset}});
  mSpots.back().Take();
}

// Calls a function for each panel; an exception in one doesn't stop the others. It must not create or remove panels.
template <class F> void HudPanels::Each(F&& call) {
  for (const auto& panel : panels_) Guard("HudPanel", [&] { call(*panel); });
}

void HudPanels::Make(EBattleMode mode) {
  Clear();
  byFingers_ = PlayedByFingers::Now();
  // Panels inside other panels are created last.
  for (const bool inside : {false, true})
    for (const HudPanelRow& row : AllHudPanels())
      if (row.modes.Holds(mode) && (row.place != nullptr) == inside) Fill(panels_.emplace_back(), row);
  std::erase(panels_, nullptr);
}

namespace {
std::string TouchLayoutOf(const HudPanelRow& row) {
  const std::string touch = std::string(row.layout) + "Touch";
  return engine::Module<engine::Layouts>().Exists(touch) ? touch : "";
}
}  // namespace

void HudPanels::Fill(std::unique_ptr<HudPanel>& place, const HudPanelRow& row) {
  Ref<engine::Node> parent = GameArenaManager::CanvasRootGameObject();
  if (row.place) parent = engine::FindBelow(*parent, row.place);
  const std::string touch = byFingers_ ? TouchLayoutOf(row) : "";
  const Ref<engine::Node> root =
      parent ? engine::Module<engine::Layouts>().Make(touch.empty() ? row.layout : touch, parent) : nullptr;
  if (!root) return;
  if (row.place)
    engine::ArrangeSoon(*root);  // the parent makes room for it
  else
    GameArenaManager::AddArenaCanvas(root, row.layer);
  place = row.make();
  place->mRoot = root;
  place->mRow = &row;
  Guard(row.layout, [&panel = *place, this] {
    panel.Bind();
    if (followed_) panel.Follow(followed_);
  });
}

void HudPanels::Renew(std::unique_ptr<HudPanel>& panel) {
  const HudPanelRow& row = *panel->mRow;
  const int index = panel->mRoot ? panel->mRoot->SiblingIndex() : -1;
  Guard(row.layout, [&] { panel->OnShow(false); });
  engine::DestroyNow(panel->mRoot);
  panel.reset();  // releases its keys for the new one
  Fill(panel, row);
  if (panel && index >= 0) panel->mRoot->SetSiblingIndex(index);
}

// The player has switched between touch and keyboard.
void HudPanels::LayOut() {
  byFingers_ = PlayedByFingers::Now();
  for (auto& panel : panels_)
    if (!TouchLayoutOf(*panel->mRow).empty()) Renew(panel);
  std::erase(panels_, nullptr);
  for (auto& panel : panels_)
    if (!panel->mRoot) Renew(panel);  // its parent was one of the renewed panels
  std::erase(panels_, nullptr);
  Each([](const HudPanel& panel) {
    for (const HudPanel::Spot& spot : panel.mSpots) spot.Take();
  });
  PlayedByFingers::Ins().changed();
}

void HudPanels::Update(float seconds) {
  if (byFingers_ != PlayedByFingers::Now()) LayOut();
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
