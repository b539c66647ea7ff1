/*
 * Shows one prize that a draw can bring and explains it on a click. ShowReward fills the item, the
 * details of a vehicle and the mark for vehicles that the player owns; Explain is static, so that
 * other screens can use it for their items.
 */
#include "economy/draws/PossiblePrize.h"

#include "core/util/ItemType.h"
#include "rules/economy/Crates.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"
#include "widgets/offers/VehicleIn.h"

class VehicleUpgradeUILogic;

void PossiblePrize::LoadUI() {
  PublicItemUI::LoadUI();
  need("Vehicle", mVehicle);
  SetItemClickCallBack(&PossiblePrize::Explain);
}

void PossiblePrize::ShowReward(const ::ItemCount& prize) {
  // The number appears only from 2 upwards.
  Init(ItemData::CreatItemData(prize.id, std::uint32_t(prize.count)), prize.count > 1 ? kPlainCount : kNoCount);
  mVehicle->Show(std::uint32_t(prize.id));
  const bool own = IsOwnVehicle(prize);
  SetIsGet(own);
  if (own) UpdateActive("OwnParent", false);  // the tick says it
  UpdateActive("Owned", own);
}

bool PossiblePrize::IsOwnVehicle(const ::ItemCount& prize) {
  const auto* row = GetMetaData<StdItem>(prize.id);
  // Only vehicles are marked as owned, whatever else the player has.
  return GameUtil::IsVehicleType(row) && ItemData::ShowOwnTip(row);
}

void PossiblePrize::Explain(const std::shared_ptr<ItemData>& item) {
  // Vehicles come first, then items that aren't boxes. For a box nothing happens here. The item
  // must not be null.
  if (const auto vehicle = VehicleIn::Of(item->ItemStdID()))
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicle);
  else if (KindOfBox(item->mItemData) == BoxKind::None)
    UIHelper::ShowBuyConfirm({.BuyItemData = item, .IsPreview = true});
}
