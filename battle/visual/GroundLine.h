#pragma once

#include "engine/render/line.h"

#include <span>

namespace engine {
class Camera;
}

// A line on the ground: where something will land, how far it reaches, whose it is. It follows the terrain and
// lies on water.
//
//   GroundLine ring{GroundLine::Dotted};  // a member of the class that shows it; it disappears with it
//   ring.SetSide(true);
//   ring.Ring(place, 8);                  // shown from now on; again each frame if it moves
//   ring.Hide();
//
// The line itself is made at the first outline, and again after a scene switch.
class GroundLine {
public:
  enum Style {
    Dotted,   // an area that will be hit
    Plain,    // an aid for the player's aim
    OverAll,  // the same, seen through hills, grass and vehicles
    Warning,  // of an enemy's shot: faint where something hides it
  };
  explicit GroundLine(Style style = Dotted, float width = 1.5f) : style_(style), width_(width) {}
  ~GroundLine();
  GroundLine(const GroundLine&) = delete;
  GroundLine& operator=(const GroundLine&) = delete;

  void SetColor(engine::Color color);
  void SetSide(bool isTeam);  // in the colour of friends' or enemies' strikes

  // Headings: `dir`'s height doesn't count.
  void Ring(engine::Vec3 at, float radius) { Ellipse(at, engine::kForward, radius, radius); }
  void Ellipse(engine::Vec3 at, engine::Vec3 dir, float along, float across);
  void Box(engine::Vec3 at, engine::Vec3 dir, float halfWidth, float halfLength);
  void HalfRing(engine::Vec3 at, engine::Vec3 dir, float radius);  // its middle lies along `dir`
  void Straight(engine::Vec3 from, engine::Vec3 to);
  void Wedge(engine::Vec3 from, engine::Vec3 to);  // points there
  void Arc(std::span<const engine::Vec3> points);  // through the air, as it is
  // Makes it look equally wide from everywhere, also through the scope. `width` is then a share of the picture's
  // height.
  void KeepThin(const engine::Camera& camera);
  void Hide();
  // The surface of the water above this place on the ground; the place itself where there is none.
  static engine::Vec3 OnWater(engine::Vec3 ground);
  bool Shown() const { return line_ && line_->Enabled(); }

private:
  engine::LineRenderer& Line();
  void Follow(std::span<const engine::Vec3> corners);  // from one to the next, over the ground between them
  void Float();                                        // where there is water, it lies on it

  Style style_;
  float width_;
  engine::Color color_{1, 1, 1, 1};
  Ref<engine::LineRenderer> line_;
};
