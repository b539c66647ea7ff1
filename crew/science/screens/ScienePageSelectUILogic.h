#pragma once

#include "ui/Screen.h"
#include "ui/controls/WidgetDropDown.h"

#include <vector>

// Selects the page of skills to fight with, for one kind of vehicle: a `ScienePageSelect` in a layout. Pages are bought
// and named only on the skills' own screen; elsewhere it is shown only to players with a second page.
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

  static std::vector<DropDownData> PagesOf(int vehicleType);  // also those that the player could buy

private:
  bool HasChoice() const;
  void OnClickSort();  // opens and closes the list
  void OnDropDownSelect(const std::string& text, int page);
  void OnRename();

  int curEvehicleType_ = 0;
  Ref<WidgetDropDown> uiDropDown_;
};

// Asks whether to buy another page, of skills or of a commander's strategy. `send` requests it.
void AskToBuyPage(std::uint32_t currency, std::int64_t price, VoidFunctionCallback send);
