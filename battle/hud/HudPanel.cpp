/*
 * Runs the panels of a battle from creation to removal. Make fills the list from the table for one
 * rule set, Update then drives it each frame, and Clear empties it. Within Update, a change of
 * controls is handled before a change of vehicle, so rebuilt panels also hear of the new one. The
 * screen areas of visible texts are gathered at intervals and answer TextsCover in between.
 */
#include "battle/hud/HudPanel.h"

#include "base/Guard.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "engine/input.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/shown.h"
#include "engine/ui/touch.h"

#include <algorithm>

void HudPanel::Spot::Take() const {
  if (!anchor) return;
  // Used as an index: false is 0, the place for keys, and true is 1, the place for fingers.
  const bool fingers = PlayedByFingers::Now();
  anchor->side = side[fingers];
  anchor->offset = offset[fingers];
  anchor->ResetTrans();
}

void HudPanel::PlaceForFingers(const Ref<engine::Node>& object, engine::Side side, engine::Vec2 offset) {
  const Ref<engine::UIAnchor> anchor = object ? object->Get<engine::UIAnchor>() : nullptr;
  if (!anchor) return;
  // Saves the layout's own side and offset as the place for keys, so this must happen before Take
  // moves the anchor.
  spots_.push_back({anchor, {anchor->side, side}, {anchor->offset, offset}});
  spots_.back().Take();
}

// Calls a function for each panel; an exception in one doesn't stop the others. It must not create or remove panels.
template <class F> void HudPanels::Each(F&& call) {
  for (const auto& panel : panels_) Guard("HudPanel", [&] { call(*panel); });
}

// Two passes, because a panel inside another looks up its place by name and its parent must exist
// by then. Rows that Fill couldn't build leave null entries, which are removed at the end.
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
  // If the place isn't found, the parent is null and the panel is left out.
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
  place->row_ = &row;
  // If Bind throws, the panel stays in the list, but Follow is skipped for it. A panel made in
  // mid-battle gets the current vehicle here, as Update only reports changes.
  Guard(row.layout, [&panel = *place, this] {
    panel.Bind();
    if (followed_) panel.Follow(followed_);
  });
}

void HudPanels::Renew(std::unique_ptr<HudPanel>& panel) {
  const HudPanelRow& row = *panel->row_;
  // Remembers the position among its siblings, as a new object would otherwise change the drawing
  // order. It is -1 if the root went down with its parent.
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
    if (!TouchLayoutOf(*panel->row_).empty()) Renew(panel);
  // Renew can leave a null entry, and the next loop reads through each pointer.
  std::erase(panels_, nullptr);
  for (auto& panel : panels_)
    if (!panel->mRoot) Renew(panel);  // its parent was one of the renewed panels
  std::erase(panels_, nullptr);
  Each([](const HudPanel& panel) {
    for (const HudPanel::Spot& spot : panel.spots_) spot.Take();
  });
  // Comes last, so that listeners find the new layout finished.
  PlayedByFingers::Ins().changed();
}

void HudPanels::FindTexts() {
  texts_.clear();
  // Panels on the DEFAULT layer are the signs themselves; counting their texts would make a sign
  // hide its own.
  const auto isSign = [this](const engine::Node& node) {
    return std::ranges::any_of(panels_, [&](const auto& panel) {
      return panel->row_->layer == GameUtil::ECANVAS_SORTING_LAYER::DEFAULT && panel->mRoot &&
             node.IsBelow(*panel->mRoot);
    });
  };
  for (const engine::ShownWidget& one : engine::ShownWidgets()) {
    const auto* label = dynamic_cast<const engine::Label*>(one.widget);
    if (!label || label->Text().empty() || one.alpha * label->color.a <= 0 || isSign(label->Node())) continue;
    const engine::Rect area = label->Area();
    const engine::Vec2 size = label->PrintedSize();
    // Shrinks the label's box to the printed text. For a box at 100, 200 wide, with a text of 80
    // and an alignment of 0.5, it starts at 100 + 120 × 0.5 = 160.
    const engine::Vec2 low{area.x + (area.width - size.x) * label->align.x,
                           area.y + (area.height - size.y) * label->align.y};
    const engine::Vec2 from = engine::ToScreen(label->Node(), low), to = engine::ToScreen(label->Node(), low + size);
    texts_.push_back({from.x, from.y, to.x - from.x, to.y - from.y});
  }
}

bool HudPanels::TextsCover(const engine::Node& sign, engine::Rect part) const {
  const engine::Vec2 low = engine::ToScreen(sign, {part.x, part.y}),
                     high = engine::ToScreen(sign, {part.x + part.width, part.y + part.height});
  // The comparisons are strict, so areas that merely touch don't overlap: a text from 100 to 180
  // leaves a sign starting at 180 free.
  return std::ranges::any_of(texts_, [&](engine::Rect text) {
    return text.x < high.x && low.x < text.x + text.width && text.y < high.y && low.y < text.y + text.height;
  });
}

void HudPanels::Update(float seconds) {
  constexpr float kOften = 0.25f;  // s
  if ((sinceTexts_ += seconds) > kOften) {
    sinceTexts_ = 0;
    FindTexts();
  }
  if (byFingers_ != PlayedByFingers::Now()) LayOut();
  // While there is no vehicle, the panels keep the last one.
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
  // Forgotten, so that the next battle's first vehicle counts as a change and reaches Follow.
  followed_ = {};
}
