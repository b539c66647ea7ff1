#pragma once

#include "engine/component.h"
#include "engine/node.h"

#include <string>
#include <vector>

// Marks what turns with its place on the circle.
struct UICircleSyncAngle : engine::Component {
  static constexpr std::string_view kName = "UICircleSyncAngle";
};

// Arranges its node's children on a circle or an ellipse, on request.
class UICircleTable : public engine::Component {
public:
  static constexpr std::string_view kName = "UICircleTable";
  float angle = 0;              // degrees between neighbours on the circle
  float radius = 100;           // of an ellipse: half its width
  bool syncAngle = false;       // children turn with the circle
  bool baseOnChildCnt = false;  // they are spread over all of it, whatever the angle
  bool hideInactive = true;     // hidden children take no place
  std::string childName;        // only children whose names begin with this are on the ellipse
  float startAngle = 0;         // degrees that the ellipse is turned by
  float radius_B = 0;           // half the ellipse's height; 0: a circle
  static void Describe(auto& v) {
    v("angle", &UICircleTable::angle);
    v("radius", &UICircleTable::radius);
    v("syncAngle", &UICircleTable::syncAngle);
    v("baseOnChildCnt", &UICircleTable::baseOnChildCnt);
    v("hideInactive", &UICircleTable::hideInactive);
    v("childName", &UICircleTable::childName);
    v("startAngle", &UICircleTable::startAngle);
    v("radius_B", &UICircleTable::radius_B);
  }

  void Refresh();  // on the circle: the first at the top, the others clockwise

  // ---- Nothing in the game calls what follows.
  void ExecuteSetPos();                               // on the ellipse
  void ResetChild();                                  // …: finds the children,
  void SetChildPos();                                 // … and places them
  float GetRadiusFactor(float angle, float x) const;  // the height that belongs to a place; the angle in radians

private:
  void Collect(const std::string& name);
  std::vector<Ref<engine::Node>> childTrans;
};
