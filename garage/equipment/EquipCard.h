#pragma once

#include "widgets/attributes/EquipEffects.h"

// A piece of equipment as players see it everywhere: picture, name, level, quality, rank and effects, as far as the
// layout has them.
//
//   EquipCard                    (data/ui/garage/EquipCard.ui)
//   MakeCell<EquipCard>(object)->ShowEquip(equip);
class EquipCard : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void ShowEquip(const PROTO_VEHICLE::stEquip& equip);
  static std::string ShortLevel(const PROTO_VEHICLE::stEquip& equip);  // "3★ Lv.4"

private:
  std::shared_ptr<EquipEffects> mEffects;
};
