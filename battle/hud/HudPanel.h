#pragma once

#include "core/state/RunDatas.h"
#include "core/util/SceneUtil.h"
#include "engine/ui/arrange.h"
#include "tables/enums.h"
#include "ui/binding.h"

#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

class VehicleBase;

// Rule sets of battles.
class ModeSet {
public:
  constexpr ModeSet(std::initializer_list<EBattleMode> modes) {
    for (const EBattleMode mode : modes) bits_ |= Bit(mode);
  }
  static constexpr ModeSet All() { return ModeSet(~0u); }
  constexpr ModeSet Without(ModeSet others) const { return ModeSet(bits_ & ~others.bits_); }
  constexpr bool Holds(EBattleMode mode) const { return bits_ & Bit(mode); }

private:
  constexpr explicit ModeSet(std::uint32_t bits) : bits_(bits) {}
  static constexpr std::uint32_t Bit(EBattleMode mode) { return 1u << (int(mode) < 30 ? int(mode) : int(mode) - 70); }
  std::uint32_t bits_ = 0;
};

// A part of the display over a running battle. It is created and destroyed with the battle's screen:
//
//   class KillFeedUI final : public HudPanel {
//     void Bind() override { need("Line", mLine); Battle… += {this, &KillFeedUI::OnKill}; }
//     void Update(float seconds) override { … }
//   };
//
// Its layout's root fills the screen: `CanvasKillFeed box fill widest=1500`, so that on a very wide screen nothing is
// far from the middle. Docked objects use the sides of that box.
class HudPanel : public Tracked, public UIBinding {
public:
  virtual void Bind() {}                           // finds its widgets and subscribes to events, once
  virtual void Update(float /*seconds*/) {}        // each frame, while the panels are shown
  virtual void Follow(const Ref<VehicleBase>&) {}  // the camera looks at another vehicle; first comes after Bind
  virtual void OnShow(bool /*shown*/) {}           // all panels were shown or hidden: release what is held

  const Ref<engine::Node>& Root() const { return mRoot; }

protected:
  // Players with touch controls have the driving controls at the lower left and need some objects elsewhere. Call it
  // once; the object moves whenever the player switches between touch and keys.
  void PlaceForFingers(const Ref<engine::Node>& object, engine::Side side, engine::Vec2 offset);

  Ref<engine::Node> BindingRoot() const override { return mRoot; }
  Ref<engine::Node> mRoot;

private:
  friend class HudPanels;
  struct Spot {
    Ref<engine::UIAnchor> anchor;
    engine::Side side[2];  // by keys, by fingers
    engine::Vec2 offset[2];
    void Take() const;
  };
  std::vector<Spot> spots_;
  const struct HudPanelRow* row_ = nullptr;
};

// If there is another layout with the same name and "Touch" behind it, players with touch controls get that: the same
// objects, at other places. Such a panel is rebuilt when the player switches; `PlayedByFingers` notifies all others.
//
// Each panel has a row in battle/hud/AllHudPanels.cpp.
struct HudPanelRow {
  const char* layout;
  ModeSet modes;
  GameUtil::ECANVAS_SORTING_LAYER layer;
  const char* place;  // the object of another panel that contains it; null: it has its own layer
  std::unique_ptr<HudPanel> (*make)();
};
template <class P> constexpr HudPanelRow Panel(
    const char* layout, ModeSet modes = ModeSet::All(),
    GameUtil::ECANVAS_SORTING_LAYER layer = GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_MAIN_UI) {
  return {layout, modes, layer, nullptr, [] { return std::unique_ptr<HudPanel>(std::make_unique<P>()); }};
}
template <class P> constexpr HudPanelRow PanelIn(const char* place, const char* layout, ModeSet modes) {
  HudPanelRow row = Panel<P>(layout, modes);
  row.place = place;
  return row;
}

std::span<const HudPanelRow> AllHudPanels();  // in the order in which they are made

// The panels of the running battle. Its screen creates, updates and destroys them.
class HudPanels : public RunDatas<HudPanels> {
public:
  void Make(EBattleMode mode);
  void Update(float seconds);
  void OnShow(bool shown);
  void Clear();
  std::span<const std::unique_ptr<HudPanel>> All() const { return panels_; }
  // Whether a panel shows texts over this part of a vehicle's or flag's sign, in units of its node. Two texts over each
  // other can't be read: then the sign does without its own.
  bool TextsCover(const engine::Node& sign, engine::Rect part) const;

private:
  void Fill(std::unique_ptr<HudPanel>& place, const HudPanelRow& row);
  void Renew(std::unique_ptr<HudPanel>& panel);
  void LayOut();
  template <class F> void Each(F&& call);
  void FindTexts();
  std::vector<std::unique_ptr<HudPanel>> panels_;
  Ref<VehicleBase> followed_;
  bool byFingers_ = false;           // the controls for which they are laid out
  std::vector<engine::Rect> texts_;  // pixels; of all panels but the signs over vehicles and flags
  float sinceTexts_ = 0;             // s since they were found
};

// The live panel of a class, or none: `if (const auto map = Hud<MipmapUI>()) map->…`.
template <class P> Ref<P> Hud() {
  for (const auto& panel : HudPanels::Ins().All())
    if (P* const found = dynamic_cast<P*>(panel.get())) return found;
  return {};
}
