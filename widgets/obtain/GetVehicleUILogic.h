#pragma once

#include "base/Param.h"
#include "ui/binding.h"

// Names the vehicle that the showroom presents because the player has just got it. Its object holds a "Canvas", as
// data/ui/widgets/GetVehicle.ui has it. No screen of the stack: whoever presents the vehicle shows and hides it.
class GetVehicleUILogic : public Tracked, public UIBinding {
public:
  explicit GetVehicleUILogic(const Ref<engine::Node>& object) : mRoot(GetUIGameObject(object, "Canvas")) {}

  void ShowUI(const Param& vehicle);  // id of StdVehicle
  void HideUI() { UpdateActive(mRoot, false); }

private:
  Ref<engine::Node> BindingRoot() const override { return mRoot; }

  Ref<engine::Node> mRoot;
};
