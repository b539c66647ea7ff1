#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// Effects of a weapon besides its values, as icons: its own, those of its ranks, its skills and its forged properties.
// A tap explains all of them.
//
//   Effects EquipEffects  (data/ui/garage/EquipEffects.ui; an EquipCard fills one of this name by itself)
class EquipEffects : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  // Effects of this single weapon, or effects that all weapons of its kind have.
  enum class Which { OfThisOne, OfItsKind };
  // `nextRank`: the rank that the player can raise the weapon to here, or 0. What it unlocks is marked.
  void Show(const PROTO_VEHICLE::stEquip& equip, Which which = Which::OfThisOne, int nextRank = 0);

private:
  enum class From { ItsKind, ItsRanks, ItsOwner };
  struct Effect {
    From from;
    std::string icon, name, text, sign{};
    int colour = 0;   // colour of a forged property
    int unlocks = 0;  // the weapon's rank that will unlock the effect; 0: it has done so
    int rank = 1;     // that rank
  };
  class EffectCell;
  static std::vector<Effect> EffectsOf(const PROTO_VEHICLE::stEquip& equip);

  CellList<EffectCell> mEffects;
  std::string mTitle, mExplained;
};
