#pragma once

#include "net/wait/AnswerWait.h"
#include "state/economy/giftbags/CardDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <string>

// The set of a card that the screen shows.
struct CardChoiceParam {
  std::string card;
  std::uint32_t set = 0;  // Stdmultiselect
};

// The weapons of one set with their values and effects. The owner of the card chooses a set here, once.
class ChargeEquipPreViewLogic final : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class ChargeEquipShowItem;
  void OnClickChoiceButton();
  bool CanChoose() const;

  CardChoiceParam mShown;

  CellList<ChargeEquipShowItem> mItems;
  AnswerWait mChoosing;
};
