#pragma once

#include "garage/equipment/forge/ForgeAttributeItem.h"
#include "state/garage/equipment/EquipPlaceParam.h"
#include "widgets/growth/CostView.h"

class EquipCard;
class EquipForgeSelectUILogic;

// The probability of each colour, for slots that were forged this many times.
class ForgeOddsLine : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void Show(const EquipForging::OddsLine& line, int times);
};

// Forges attributes onto a weapon: its slots, the possible changes of the selected one, and the odds.
class EquipForgeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // EquipPlaceParam; place 0: the last selected one
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  using Work = EquipForging::Work;
  void SelectSlot(std::uint32_t number);
  void SelectTab(Work work);
  Work WorkNow() const;
  void ShowWays(bool open);
  void OnPaid();
  void Send();
  void OnProtect();
  void OnGuard();
  void OnForgeTen();
  void OnInherit();
  void OnViewAttribute();

  EquipPlaceParam shown_;  // the displayed weapon and the selected slot
  Work forgeState_ = Work::Forge;
  bool remouldSelect_ = false;  // a new attribute keeps the colour of the old one
  Ref<EquipForgeSelectUILogic> ten_;
  std::shared_ptr<EquipCard> weapon_;
  CellList<ForgeAttributeItem> slots_;
  CellList<ActivationAttributeItem> activations_;
  CellList<ForgeOddsLine> odds_;
  std::shared_ptr<CostView> cost_;
};
