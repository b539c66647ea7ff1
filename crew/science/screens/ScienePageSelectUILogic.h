#pragma once

#include "ui/Screen.h"

class WidgetDropDown;

// Chooses the page of skills that fights, for one kind of vehicle: a `ScienePageSelect` in a layout. Pages are bought
// and named on the skills' own screen alone; elsewhere it only comes to who has a second one.
//
//   mPages = AddSubUI<ScienePageSelectUILogic>("SkillPageObj");
//   mPages->ShowUI(int(vehicle->VehicleType()));
class ScienePageSelectUILogic : public Screen {
public:
  bool CanBuy = false;

  void LoadResource() override;
  void ShowUI(const Param& vehicleType) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  bool HasChoice() const;
  void OnClickSort();  // opens and closes the list
  void OnDropDownSelect(const std::string& text, int page);
  void OnRename();
  void SendName(const std::string& name);

  int mCurEvehicleType = 0;
  Ref<WidgetDropDown> UIDropDown;
};
