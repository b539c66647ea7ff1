#pragma once

#include "tables/enums.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <string>

struct StdmobilizationPve;

// An offer: a card for the next mission.
class PVEBattleSellItem : public Cell<const StdmobilizationPve*> {
public:
  using Cell<const StdmobilizationPve*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const StdmobilizationPve* row) override;

private:
  void OnBuyClick();
};

// The window in which they are bought. A player takes one along at a time.
class PVEBattleSellUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  // Convoys and defences have the same cards, the tower its own.
  void Sells(EMatchMode mode) { mMode = mode; }
  // The card that the player will take along; null: none.
  static const StdmobilizationPve* Held(EMatchMode mode = EMatchMode::EMatchModePVEEscort);
  static std::string NameOfHeld(EMatchMode mode = EMatchMode::EMatchModePVEEscort);  // or "Take a card with you"
  // What rewards have brought for this mode and difficulty, a line for each card: "Double silver in one defence: 3"
  static std::string Further(EMatchMode mode, int difficulty = 0);

private:
  CellList<PVEBattleSellItem> mItems;
  EMatchMode mMode = EMatchMode::EMatchModePVEEscort;
};
