#pragma once

#include "engine/render/renderer.h"
#include "engine/render/triangles.h"

namespace engine {

// A band through its points: aiming rings, routes, borders on the ground.
class LineRenderer : public Renderer {
public:
  static constexpr std::string_view kName = "LineRenderer";
  std::vector<Vec3> points;
  bool world = true;  // false: the points move with the node
  bool flat = false;  // lies across the node's z axis instead of turning to the camera
  float startWidth = 1, endWidth = 1;
  Color startColor, endColor;
  static void Describe(auto& v) {
    v("points", &LineRenderer::points);
    v("world", &LineRenderer::world);
    v("flat", &LineRenderer::flat);
    v("startWidth", &LineRenderer::startWidth);
    v("endWidth", &LineRenderer::endWidth);
    v("startColor", &LineRenderer::startColor);
    v("endColor", &LineRenderer::endColor);
    DescribeRenderer(v);
  }
  void SetWidth(float width) { startWidth = endWidth = width; }
  void SetColor(Color color) { startColor = endColor = color; }

  Bounds WorldBounds() const override { return RibbonBounds(Ribbon()); }

protected:
  void AddTriangles(const View& view, FrameList& frame) const override;

private:
  std::vector<RibbonPoint> Ribbon() const;
};

// A band that follows its node and fades behind it.
class Trail : public Renderer {
public:
  static constexpr std::string_view kName = "Trail";
  float time = 1;            // seconds until a place is forgotten
  float minDistance = 0.1f;  // metres between two places
  float startWidth = 1, endWidth = 0;
  Color startColor, endColor{1, 1, 1, 0};
  bool emitting = true;
  static void Describe(auto& v) {
    v("time", &Trail::time);
    v("minDistance", &Trail::minDistance);
    v("startWidth", &Trail::startWidth);
    v("endWidth", &Trail::endWidth);
    v("startColor", &Trail::startColor);
    v("endColor", &Trail::endColor);
    v("emitting", &Trail::emitting);
    DescribeRenderer(v);
  }
  void Clear() { places_.clear(); }

  Bounds WorldBounds() const override { return RibbonBounds(Ribbon()); }
  void OnDisable() override;
  void OnLateUpdate() override;

protected:
  void AddTriangles(const View& view, FrameList& frame) const override;

private:
  struct Place {
    Vec3 position;
    float age = 0;
  };
  std::vector<RibbonPoint> Ribbon() const;
  std::vector<Place> places_;  // oldest first
};

}  // namespace engine
