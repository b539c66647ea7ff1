#pragma once

#include "engine/ui/touch.h"

#include <span>
#include <string>
#include <vector>

namespace engine {

class Engine;
struct Touch;

// A finger on the screen; the left mouse button is finger 0.
struct Pointer {
  int finger = 0;
  Vec2 position;  // pixels from the bottom left
  Vec2 delta;     // of a drag since the last frame, in units of the screen
};

// Base of components that handle touch, mouse and key events of their node. The node also needs a `TouchArea`.
class TouchHandler {
public:
  // Every press gets its release, whatever happens in between: also when the node is hidden or the window loses the
  // focus.
  virtual void OnPress(const Pointer&, bool /*down*/) {}
  virtual void OnClick(const Pointer&) {}                  // let go where it was pressed
  virtual void OnDoubleClick(const Pointer&) {}            // follows the second click
  virtual void OnHover(bool /*over*/) {}                   // the mouse
  virtual bool OnTooltip(bool /*show*/) { return false; }  // the mouse or a finger rests here; whether it has a tooltip
  virtual bool OnWheel(float /*steps*/) { return false; }  // false: passes it to the surrounding widget

  // A finger that moved on belongs to the first one that takes it, from the touched node upwards. The touched node is
  // released then, and there is no click. Each node follows one finger at a time.
  virtual bool TakesDrag(Vec2 /*way*/) const { return false; }
  virtual void OnDragStart(const Pointer&) {}
  virtual void OnDrag(const Pointer&) {}
  virtual void OnDragEnd(const Pointer&) {}
  virtual bool StopsAtTouch() const { return false; }  // it moves by itself, and a touch only stops that

  // A finger that came from `held` moves over the node, leaves it, or is lifted there.
  virtual void OnDragOver(Node& /*held*/) {}
  virtual void OnDragOut(Node& /*held*/) {}
  virtual void OnDrop(Node& /*held*/) {}

  // The node that was touched last receives the key input.
  virtual void OnSelect(bool /*selected*/) {}
  virtual void OnKey(int /*code*/) {}
  virtual void OnText(const std::string&) {}

protected:
  ~TouchHandler() = default;
};

// Passes the player's input to the handlers, once a frame. The first canvas enables it.
class TouchRouter {
public:
  explicit TouchRouter(Engine& engine);

  // Simulates a tap by the player, even if something covers it.
  void Press(Node& node);

  Ref<Node> Selected() const { return selected_; }
  void Select(Ref<Node> node);

  // Whether a finger, or the mouse for finger 0, is over anything that catches touches.
  bool IsOver(int finger) const;
  // Whether a finger holds the node or something below it.
  bool IsHeld(const Node& node) const;

private:
  struct Finger {
    int id;
    Vec2 from, last;  // pixels
    Ref<Node> held;   // what it came down on
    Ref<Node> over;   // what it has slid to
    Ref<Node> drags;  // the node that receives its drag
    bool pressed = true, clicks = true;
    double restedAt = 0;  // when it has rested long enough for a tooltip
  };
  void Step();
  void Begin(const Touch& touch);
  void Move(Finger& finger, const Touch& touch);
  void StartDrag(Finger& finger, Pointer pointer, Vec2 way);
  void Slide(Finger& finger);
  void Rest(Finger& finger);
  void End(Finger finger, Vec2 position, bool lifted);
  void Click(Node& node, const Pointer& pointer);
  void StepMouse();
  bool ShowTooltip(const Ref<Node>& node);
  void HideTooltip();
  void StepKeys();

  std::vector<Finger> fingers_;
  Ref<Node> selected_, hovered_, clicked_, tooltip_;
  double clickedAt_ = 0, hoveredAt_ = 0, looksAgain_ = 0;
  Vec2 mouse_;
  bool hasMouse_ = false;
};

}  // namespace engine
