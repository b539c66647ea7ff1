#pragma once

#include "base/Clock.h"
#include "engine/engine.h"
#include "engine/node.h"

#include <string>
#include <string_view>

// Drives widgets as a player does: by what can be seen, with touches and keys, on a clock of its own.
//
//   WidgetRig rig;
//   rig.Make("DialogFrame");
//   rig.Click("OKButton");
//   EXPECT_FALSE(rig.Shown("DialogFrame"));
//
// Objects go by name. "EmailItem#2/GetButton" is the button in the second EmailItem that can be seen. What a player
// couldn't do fails the test with the reason.
class WidgetRig {
public:
  explicit WidgetRig(int width = 1334, int height = 750);
  virtual ~WidgetRig();

  Ref<engine::Node> Make(std::string_view layout);  // on the canvas
  void Step(double seconds = 0.034);                // frames of 1/30 s until the time has passed

  void Click(std::string_view name);                        // waits until the last click is long enough ago
  void Hold(std::string_view name, double seconds);         // presses, waits, lets go
  void Tap(engine::Vec2 pixel);                             // a position instead of an object, without waiting
  void Drag(std::string_view name, engine::Vec2 way);       // in units, within a third of a second
  void Type(std::string_view name, std::string_view text);  // clicks it, then types

  bool Shown(std::string_view name) const;              // active, with a size, and no parent is invisible
  std::string Text(std::string_view name) const;        // text of the object's label, or of the first one below it
  Ref<engine::Node> Find(std::string_view name) const;  // visible objects only; empty if there is none
  std::string Problems() const;

  // Saves a screenshot. Only these two need a graphics driver.
  void Shot(const std::string& file);
  void Picture(const std::string& name);  // in the folder that the environment's PICTURES names, else none

  Clock::Stepped clock;
  engine::Engine engine;
  Ref<engine::Node> canvas;

protected:
  enum NoCanvas { kNoCanvas };  // for games that create their own canvas
  explicit WidgetRig(NoCanvas);
  virtual void Frame(double seconds) { engine.Step(seconds); }

private:
  bool Reach(std::string_view name, engine::Vec2& pixel) const;  // returns where to touch the object
  double lastClick_ = -1;
};
