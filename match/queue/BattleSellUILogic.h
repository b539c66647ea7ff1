#pragma once

#include "net/wait/AnswerWait.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <set>

struct Stdmobilization;

// An offer: a card for the next battles.
class BattleSellItem : public Cell<const Stdmobilization*> {
public:
  using Cell<const Stdmobilization*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const Stdmobilization* row) override;
  void Select(bool selected) { UpdateActive("GouSprite", selected); }

  TFunctionCallback<int> OnSelect;  // its id
};

// The panel on which they are ticked and bought, all at once.
class BattleSellUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // nothing until the player's rank opens it
  void ReloadDatas() override;

private:
  void OnSelect(int id);
  void OnClickBuyBtn();

  CellList<BattleSellItem> mItems;
  std::set<int> mSelect;
  AnswerWait mBuying;
};
