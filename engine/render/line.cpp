/*
 * Turns a fixed list of points, or the places a node has passed, into ribbon points with blended
 * width and color. Both renderers rebuild these on each call, for their bounds as well as for
 * their triangles, so changed fields count at once.
 */
#include "engine/render/line.h"

#include "engine/engine.h"

#include <algorithm>

namespace engine {

std::vector<RibbonPoint> LineRenderer::Ribbon() const {
  std::vector<RibbonPoint> ribbon;
  ribbon.reserve(points.size());
  // At least 1, so a single point gets the start values instead of dividing by zero. Four points
  // get the parts 0, 1/3, 2/3 and 1.
  const float last = float(std::max<std::size_t>(points.size(), 2) - 1);
  for (const Vec3 point : points) {
    const float part = float(ribbon.size()) / last;
    ribbon.push_back({world ? point : Node().PointToWorld(point), Lerp(startWidth, endWidth, part),
                      Lerp(startColor, endColor, part)});
  }
  return ribbon;
}

void LineRenderer::AddTriangles(const View& view, FrameList& frame) const {
  const Vec3 forward = Node().Forward();
  AddRibbon(frame, Ribbon(), view, flat ? &forward : nullptr);
}

void Trail::OnLateUpdate() {
  for (Place& place : places_) place.age += Time().delta;
  // Ages grow before a new place is added, so that one starts at 0.
  std::erase_if(places_, [this](const Place& place) { return place.age > time; });
  const Vec3 here = Node().Position();
  if (emitting && (places_.empty() || Distance(places_.back().position, here) >= minDistance))
    places_.push_back({here});
}

void Trail::OnDisable() {
  Renderer::OnDisable();
  Clear();
}

// From the node back to the oldest position.
std::vector<RibbonPoint> Trail::Ribbon() const {
  std::vector<RibbonPoint> ribbon;
  ribbon.reserve(places_.size() + 1);
  const auto add = [&](Vec3 position, float age) {
    const float part = time > 0 ? age / time : 1;
    ribbon.push_back({position, Lerp(startWidth, endWidth, part), Lerp(startColor, endColor, part)});
  };
  // Joins the band to the node, which may have moved less than minDistance since the last place.
  if (emitting && !places_.empty()) add(Node().Position(), 0);
  for (std::size_t i = places_.size(); i-- > 0;) add(places_[i].position, places_[i].age);
  return ribbon;
}

void Trail::AddTriangles(const View& view, FrameList& frame) const { AddRibbon(frame, Ribbon(), view); }

}  // namespace engine
