#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// What a weapon does besides its values, in small pictures: what it does by itself, what its ranks bring, its skills
// and what is forged onto it. A tap explains all of it.
//
//   Effects EquipEffects  (data/ui/garage/EquipEffects.ui; an EquipCard fills one of this name by itself)
class EquipEffects : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  // The pictures: those by which weapons of a kind differ, or those that all of them have.
  enum class Which { OfThisOne, OfItsKind };
  void Show(const PROTO_VEHICLE::stEquip& equip, Which which = Which::OfThisOne);

private:
  enum class From { ItsKind, ItsRanks, ItsOwner };
  struct Effect {
    From from;
    std::string icon, name, text, sign{};
    int colour = 0;       // of forged ones
    bool reached = true;  // else a higher rank brings it
  };
  class EffectCell;
  static std::vector<Effect> EffectsOf(const PROTO_VEHICLE::stEquip& equip);

  CellList<EffectCell> mEffects;
  std::string mTitle, mExplained;
};
