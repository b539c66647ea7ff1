#pragma once

#include "base/Callback.h"
#include "engine/component.h"
#include "engine/node.h"
#include "engine/ui/painter.h"

#include <cstdint>
#include <memory>
#include <string>

// Screens are trees of nodes, as scenes are. A node of a screen has a `Widget`, which gives it a size and a look; a
// `Panel` groups what is below it; a `Canvas` on the root places the tree on the screen.
//
// Lengths are units: the screen is 750 high, y up. A node's position is relative to its parent's, and a widget's pivot
// is at its node's origin, by default its centre.
//
//   Label          engine/ui/label.h       texts
//   TouchArea      engine/ui/touch.h       what fingers reach
//   Button, …      engine/ui/controls/     what answers them
//   ScrollView, …  engine/ui/scroll/       what is larger than its place; lists of any length
//   UIAnchor, …    engine/ui/arrange.h     rows, columns, grids, sides of the screen
namespace engine {

// Drawn in this order, whatever the depths are.
enum class Band : std::uint8_t {
  Above,  // the one of the panel above
  World,
  Hud,
  Stack,
  Guide,
  Tip,
  Toast,
  Loading,
  LoadingDialog,
};

class Widget : public Component {
public:
  static constexpr std::string_view kName = "Widget";
  Vec2 size;
  Vec2 pivot{0.5f, 0.5f};  // the point of the widget at the node's origin: 0 is left or bottom, 1 right or top
  Color color;             // alpha counts for everything below too
  int depth = 0;           // greater ones are drawn above; equal ones in the order of the tree
  static void DescribeWidget(auto& v) {
    v("size", &Widget::size);
    v("pivot", &Widget::pivot);
    v("color", &Widget::color);
    v("depth", &Widget::depth);
  }
  static void Describe(auto& v) { DescribeWidget(v); }

  // Its area relative to its node's origin.
  Rect Area() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }

  // The size of its content; used where no size is given.
  virtual Vec2 NaturalSize() const { return size; }

  // Draws it. Runs in every frame in which it can be seen; a widget without a look draws nothing.
  virtual void Fill(Painter&) const {}

protected:
  // To be called when `NaturalSize` changed: a row or column around it makes room before the next picture.
  void AskArrangement();
};

// Groups everything below it: drawing order, alpha and clipping. Widgets are sorted by their bands, then by their
// panels' depths, then by their own depths, then by the order of the tree.
class Panel : public Component {
public:
  static constexpr std::string_view kName = "Panel";
  int depth = 0;  // against the panel above; 0 draws at its place in the tree
  int raise = 0;  // added to it while a screen is above another one
  float alpha = 1;
  bool clip = false;  // clips everything below to the area of this node's widget
  Vec2 softness;      // width of the rim in which it fades, inside the area
  Band band = Band::Above;
  static void Describe(auto& v) {
    v("depth", &Panel::depth);
    v("raise", &Panel::raise);
    v("alpha", &Panel::alpha);
    v("clip", &Panel::clip);
    v("softness", &Panel::softness);
    v("band", &Panel::band);
  }

  int ShownDepth() const;  // with all panels above it
};

// Root of widgets. On the screen, its node's origin is in the middle; in the world, the tree is drawn at its node's
// place, as the main camera sees it.
class Canvas : public Component {
public:
  static constexpr std::string_view kName = "Canvas";
  float height = 750;  // units from bottom to top; a screen narrower than 4:3 shows more of them
  bool inWorld = false;
  Band band = Band::Stack;  // of panels that name none
  static void Describe(auto& v) {
    v("height", &Canvas::height);
    v("inWorld", &Canvas::inWorld);
    v("band", &Canvas::band);
  }

  Vec2 Size() const;  // of the screen, in units
  float PixelsPerUnit() const;
  Mat4 ToClip() const;  // units to the screen's -1 … 1

  static Ref<Canvas> Of(const class Node& node);  // the canvas above a node; empty for a template
  void OnEnable() override;
  void OnDisable() override;
};

// What the screen's edges hide (a camera hole, rounded corners), in units: Module<SafeArea>().
struct SafeArea {
  float left = 0, right = 0, top = 0, bottom = 0;
  friend bool operator==(const SafeArea&, const SafeArea&) = default;
};

// A picture of the skin by its name: an image file of that name, or what the skin table draws for it.
class Sprite : public Widget {
public:
  static constexpr std::string_view kName = "Sprite";
  std::string sprite;
  float fillAmount = 1;  // how much of it is drawn
  FillMode fillMode = FillMode::LeftToRight;
  bool mirrored = false;
  bool grey = false;
  static void Describe(auto& v) {
    DescribeWidget(v);
    v("sprite", &Sprite::sprite);
    v("fillAmount", &Sprite::fillAmount);
    v("fillMode", &Sprite::fillMode);
    v("mirrored", &Sprite::mirrored);
    v("grey", &Sprite::grey);
  }
  Vec2 NaturalSize() const override;
  void Fill(Painter& painter) const override;
};

// Any texture: a file, a download, what a camera draws into.
class Picture : public Widget {
public:
  static constexpr std::string_view kName = "Picture";
  std::shared_ptr<const Texture> texture;
  std::string standIn;    // name of the sprite that shows while there is no texture; may be empty
  bool fit = false;       // the whole texture in its own shape, as large as there is room for
  Rect part{0, 0, 1, 1};  // of the texture
  float fillAmount = 1;
  FillMode fillMode = FillMode::LeftToRight;
  bool grey = false;
  static void Describe(auto& v) {
    DescribeWidget(v);
    v("texture", &Picture::texture);
    v("standIn", &Picture::standIn);
    v("fit", &Picture::fit);
    v("part", &Picture::part);
    v("fillAmount", &Picture::fillAmount);
    v("fillMode", &Picture::fillMode);
    v("grey", &Picture::grey);
  }

  // For textures that are loaded later: the callback sets the texture, unless the picture is destroyed, or was changed
  // or requested again meanwhile. Null clears it.
  Callback<void(std::shared_ptr<Texture>)> Await();
  void SetTexture(std::shared_ptr<const Texture> value);

  Vec2 NaturalSize() const override;
  void Fill(Painter& painter) const override;

private:
  std::uint32_t request_ = 0;
};

}  // namespace engine
