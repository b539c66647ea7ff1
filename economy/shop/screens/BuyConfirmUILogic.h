/*
 * Extends the purchase question by a body each for equipment, advance parts and crew members;
 * ReloadDatas picks the one that matches the item.
 */
#pragma once

#include "economy/shop/screens/BuyConfirmShopMaterialsBuyUILogic.h"
#include "protocol/PROTO_VEHICLE.h"
#include "widgets/attributes/AttributeItem.h"
#include "widgets/attributes/EquipEffects.h"
#include "widgets/growth/ValueRow.h"

class MemberBigCard;

// The same question for weapons, advance parts and crews, with their values and abilities.
class BuyConfirmUILogic final : public BuyConfirmShopMaterialsBuyUILogic {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void ReloadEquipData(const PROTO_VEHICLE::stEquip& equip);
  void ReloadAdPartEquipData(const PROTO_VEHICLE::stEquip& equip);
  void OnViewAttribute();

  // Changes against the mounted piece; filled for equipment other than advance parts.
  ValueList mEquipPropertyItemUI;
  std::shared_ptr<EquipEffects> mEffects;
  // Filled together with mActAttrlist, for advance parts only.
  AttributeList mAttrList;
  CellList<ActivationAttributeItem> mActAttrlist;
  std::shared_ptr<MemberBigCard> mMember;
};
