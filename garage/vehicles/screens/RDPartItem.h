#pragma once

#include "state/garage/vehicles/AVehicle.h"
#include "ui/Screen.h"

// One of the vehicle's four parts, on the garage's screen. Its data is the part's index.
class RDPartItem : public Cell<std::size_t> {
public:
  explicit RDPartItem(Ref<engine::Node> object) : Cell<std::size_t>(std::move(object), true) {}
  TFunctionCallback<std::size_t> OnSelect;

  void Init(const AVehicle& vehicle, std::size_t part);
  void OnClickItem(Ref<engine::Node>) override { OnSelect(mTData); }
};
