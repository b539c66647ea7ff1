#pragma once

#include "base/Param.h"
#include "ui/binding.h"

// Shows the name of a new vehicle while the showroom presents it. Its object has a "Canvas", as in
// data/ui/widgets/GetVehicle.ui. It isn't on the screens' stack: the showroom shows and hides it.
class GetVehicleUILogic : public Tracked, public UIBinding {
public:
  explicit GetVehicleUILogic(const Ref<engine::Node>& object) : mRoot(GetUIGameObject(object, "Canvas")) {}

  void ShowUI(const Param& vehicle);  // id of StdVehicle
  void HideUI() { UpdateActive(mRoot, false); }

private:
  Ref<engine::Node> BindingRoot() const override { return mRoot; }

  Ref<engine::Node> mRoot;
};
