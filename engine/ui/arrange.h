#pragma once

#include "engine/ui/widget.h"

#include <cstdint>
#include <string>
#include <vector>

// Sizes and places of widgets, as layout files ask for them. They are worked out when a screen is made or the window
// changes, and around what changed its content. In between, places are plain numbers: code and tweens may overwrite
// them.
namespace engine {

// One widget's size in a layout file. Without a size or share it fits its content.
class Place : public Component {
public:
  static constexpr std::string_view kName = "Place";
  static constexpr float kContent = -1;
  Vec2 size{kContent, kContent};
  float share = 0;         // of what is left in a row or column; elsewhere anything above 0 is the whole parent
  bool stretch = false;    // as wide as the column, as high as the row, unless it has a size
  bool fillWidth = false;  // outside rows and columns: as wide as the parent
  Vec2 shift;              // from where it belongs, while it moves in or out
  static void Describe(auto& v) {
    v("size", &Place::size);
    v("share", &Place::share);
    v("stretch", &Place::stretch);
    v("fillWidth", &Place::fillWidth);
    v("shift", &Place::shift);
    v("given", &Place::given_);
  }
  // A row around it makes room, or closes the gap.
  void OnEnable() override { RequestLayout(); }
  void OnDisable() override { RequestLayout(); }
  void OnDestroy() override { RequestLayout(); }

private:
  friend struct Parts;
  void RequestLayout();
  Vec2 given_{kContent, kContent};  // set by the last arrangement; a different size comes from code, and stays
};

// A row or column.
class Flow : public Component {
public:
  static constexpr std::string_view kName = "Flow";
  bool down = false;    // a column
  float gap = 0;        // between the children
  Vec2 pad;             // left and right, top and bottom
  Vec2 align{0, 0.5f};  // alignment of the children when room is left: 0 is left or bottom, 1 right or top
  static void Describe(auto& v) {
    v("down", &Flow::down);
    v("gap", &Flow::gap);
    v("pad", &Flow::pad);
    v("align", &Flow::align);
  }
  void Reposition();  // now; by itself it does so before the next picture when children came, went or were hidden
  void OnEnable() override;

private:
  friend class Arrangement;
  friend void Arrange(class Node& node, Vec2 size);
  std::vector<const class Node*> arranged_;  // the children that had a place; only to be compared
};

// Children of one size in lines, from the top left. It is laid out when it is made and when code asks.
class Grid : public Component {
public:
  static constexpr std::string_view kName = "Grid";
  Vec2 cell{100, 100};  // from one child to the next, without the gap
  Vec2 gap;
  int columns = 0;       // 0: as many as its width holds
  bool oneLine = false;  // all side by side, for lists that scroll sideways
  float align = 0;       // of a line that isn't full: 0 is left, 1 right
  static void Describe(auto& v) {
    v("cell", &Grid::cell);
    v("gap", &Grid::gap);
    v("columns", &Grid::columns);
    v("oneLine", &Grid::oneLine);
    v("align", &Grid::align);
  }
  void Reposition();  // leaves out children that are switched off
};

// A side or corner of the parent or, for a top-level widget, of the screen's safe area.
enum class Side : std::int32_t { BottomLeft, Left, TopLeft, Top, TopRight, Right, BottomRight, Bottom, Center };

class UIAnchor : public Component {
public:
  static constexpr std::string_view kName = "UIAnchor";
  Side side = Side::Center;
  Vec2 offset;                          // inwards from a side; to the right and up along it
  bool effectX = true, effectY = true;  // whether it moves its node that way
  bool IsFitIphoneX = true;             // keeps clear of the screen's hidden edges
  Callback<void(const std::string& name)> OnRefreshFinished;
  static void Describe(auto& v) {
    v("side", &UIAnchor::side);
    v("offset", &UIAnchor::offset);
    v("effectX", &UIAnchor::effectX);
    v("effectY", &UIAnchor::effectY);
    v("IsFitIphoneX", &UIAnchor::IsFitIphoneX);
  }
  void ResetTrans();  // puts the node there again
};

// On the root of what a layout file made. Directly below a canvas it takes the whole screen if it is to fill it.
class LayoutRoot : public Component {
public:
  static constexpr std::string_view kName = "LayoutRoot";
  static void Describe(auto&) {}
  void Fit();  // to its canvas, if that or the safe area changed since the last time
  void OnEnable() override;

private:
  Vec2 screen_{-1, -1};
  SafeArea safe_;
};

// Gives a widget its size, and all below it sizes and places.
void Arrange(Node& node, Vec2 size);
void Arrange(Node& node);  // with the size that its place or its content asks for

// Before the next picture, everything makes room for the node's new content.
void ArrangeSoon(Node& node);

// The work that was put off until now.
class Arrangement {
public:
  void Add(Node& node) { waiting_.push_back(&node); }
  void AddFlow(Node& node);  // other children may be shown in it now
  void Run();

private:
  std::vector<Ref<Node>> waiting_, flows_;
};

}  // namespace engine
