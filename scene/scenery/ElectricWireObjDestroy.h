#pragma once

#include "engine/component.h"
#include "engine/node.h"

// A pole with the wires that hang from it: they go when it falls.
class ElectricWireObjDestroy : public engine::Component {
public:
  static constexpr std::string_view kName = "ElectricWireObjDestroy";
  Ref<engine::Node> LeftObj, RightObj;
  static void Describe(auto& v) {
    v("LeftObj", &ElectricWireObjDestroy::LeftObj);
    v("RightObj", &ElectricWireObjDestroy::RightObj);
  }

  void Falldown() {
    for (const auto& wire : {LeftObj, RightObj})
      if (wire) wire->SetActive(false);
  }
};
