/*
 * Recommends groups of equipment for the type of weapon that is mounted in the selected slot.
 * ShowList filters the recommendation table and sorts it by the share of owners, and
 * EquipRecommendProfile fills a cell with the rank, the reason, the share and the improved
 * properties. A click passes the group's number through OnLook to PopupEquipRecommBuyUI, which
 * opens the list of its weapons for the same slot.
 */
#include "garage/equipment/recommended/VehicleEquipRecommendUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "garage/equipment/recommended/VehicleEquipRecommBuyUILogic.h"
#include "resources/GamePathHelper.h"
#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <functional>

void EquipRecommendPropItem::Show(const StdPropShow* property) {
  UpdateTexture("PropertyIcon", GamePathHelper::GetBufferIcon(property->AttrIcon));
  UpdateLabel("PropertyNameLabel", LParsed(property->MiniName));
}

void EquipRecommendProfile::LoadUI() {
  need("PropertyGrid", mListPropItem);
  // The row is read at the time of the click, so a reused cell reports the group that it shows
  // now.
  need("ChangeButton").click({*this, [this](const Ref<engine::Node>&) { OnLook(mTData->GruopType); }});
}

// The share of players who own the weapon is only shown if it is known.
void EquipRecommendProfile::Show(const StdEquipRecom* row, int index) {
  mTData = row;
  UpdateLabel("BigNumType", std::to_string(index + 1));
  // The first three places have sprites of their own and the rest share the fourth: index 0 gives
  // recommend_tp1, index 2 gives recommend_tp3, and index 3 or 7 gives recommend_tp4.
  UpdateSprite("RankTexture", Format("recommend_tp{0}", std::min(index, 3) + 1));
  UpdateLabel("PropertyTipsLabel", L(row->RecomDesc));
  // HoldRate counts in ten-thousandths: 2500 becomes 0.25, which fills a quarter of the sprite and
  // is written as 25%.
  const float share = float(row->HoldRate) / 10000;
  UpdateActive("HoldRate", row->HoldRate > 0);
  UpdateLabel("PercentLabel", GameUtil::Localized(share * 100) + "%");
  UpdateFillAmount(Part<engine::Sprite>("PercentSprite"), share);
  std::vector<const StdPropShow*> properties;
  // Ids without a row in the property table are skipped, so a recommendation may have fewer than
  // five properties.
  for (const int id : {row->PropType1, row->PropType2, row->PropType3, row->PropType4, row->PropType5})
    if (const auto* property = GetMetaData<StdPropShow>(id)) properties.push_back(property);
  mListPropItem.Show(std::move(properties), &EquipRecommendPropItem::Show);
}

void VehicleEquipRecommendUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("EquipReGrid", mReplaceEquipItemList);
  mReplaceEquipItemList.OnNew([this](EquipRecommendProfile& cell) {
    cell.OnLook = {this, &VehicleEquipRecommendUILogic::PopupEquipRecommBuyUI};
  });
}

void VehicleEquipRecommendUILogic::ShowUI(const Param& param) {
  if (const auto shown = param.As<VehicleEquipParam>()) mShown = *shown;
  Screen::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &VehicleEquipRecommendUILogic::OnChange);
}

void VehicleEquipRecommendUILogic::ShowList(const WrapReload& options) {
  const auto mounted = mShown.Mounted();
  const auto* equip = mounted ? GetMetaData<StdEquip>(mounted->EquipStdID) : nullptr;
  // Without a mounted weapon there is no type to match, and the list stays as it was.
  if (!equip) return;
  std::vector<const StdEquipRecom*> rows;
  // A group is only recommended if Better finds a weapon in it, the same test that fills the next
  // screen. Otherwise the player could open an empty list.
  for (const StdEquipRecom& row : GetMetaDataMap<StdEquipRecom>())
    if (row.EquipType == equip->Type && row.VehicleType == equip->VehicleType1 &&
        !EquipGroupParam{mShown, row.GruopType}.Better().empty())
      rows.push_back(&row);
  std::ranges::stable_sort(rows, std::greater(), &StdEquipRecom::HoldRate);
  UpdateActive("NoEquip", rows.empty());
  mReplaceEquipItemList.Show(std::move(rows), &EquipRecommendProfile::Show, options);
}

void VehicleEquipRecommendUILogic::PopupEquipRecommBuyUI(int group) {
  GetOwner()->PushUIBase(GetOwner()->GetSubUI<VehicleEquipRecommBuyUILogic>(), EquipGroupParam{mShown, group});
}
