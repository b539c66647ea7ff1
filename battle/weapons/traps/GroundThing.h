#pragma once

#include "battle/visual/GroundLine.h"

#include <functional>
#include <span>
#include <vector>

class BattleBulletBase;
class VehicleBase;

// Objects on the ground of a battle: mines, crates, burning ground. It shows and hides a model with a ring around it.
//
//   mThing.Init(model);                            // once
//   mThing.Lay(place, Values.TriggerRadius);       // on the ground there, with a ring of this radius
//   mThing.ShowToPlayer(*owner, sight);            // each frame
//   mThing.SetVisible(false);                      // it has gone
class GroundThing {
public:
  void Init(const Ref<engine::Node>& model);  // what is drawn below it shows and hides; it may be missing
  void Lay(engine::Vec3 pos, float ring);     // shows all; a ring of 0: none
  void SetVisible(bool visible);
  void ShowModel(bool shown);  // false: only the ring is left, until it is laid again

  // Enemies' objects are visible from this many metres, but only some of them from a helicopter; those of the player's
  // side always; all to a spectator who flies freely. The ring has the side's colour. True: an enemy's has just become
  // visible.
  bool ShowToPlayer(const VehicleBase& owner, float sight, bool fromAbove = false);
  void ShowFrom(float sight, engine::Color ring);  // the same for all players and owners

  const engine::Vec3& Place() const { return pos_; }
  bool Visible() const { return visible_; }
  float DistanceTo(const VehicleBase& vehicle) const;  // along the ground

private:
  void ApplyVisible();
  GroundLine ring_{GroundLine::Plain, 0.12f};
  std::vector<Ref<engine::Renderer>> renders_;
  engine::Vec3 pos_;
  float radius_ = 0;
  bool visible_ = true, model_ = true;
};

// Living vehicles less than `radius` metres from there along the ground, the nearest first.
std::vector<Ref<VehicleBase>> VehiclesNear(engine::Vec3 place, float radius,
                                           const std::function<bool(const VehicleBase&)>& counts);

// False in a house, in deep water and, for a vehicle that is at `from`, beyond the map's border: nobody could fetch a
// crate there.
bool IsReachable(engine::Vec3 ground, engine::Vec3 from);

// Seconds until a trap that was reported looks for vehicles again. If the server still has it then, it has refused the
// report, for example because the vehicle was destroyed at that moment. The trap is there for the next one.
inline constexpr float kReportAgain = 5;

// Reports to the server who touched a trap, or was near when it exploded; they show that they were hit.
// `box`: they have picked up a melee's box.
void ReportTriggered(BattleBulletBase& trap, engine::Vec3 place, std::span<const Ref<VehicleBase>> vehicles,
                     bool box = false);
