/*
 * Draws the row of advance part slots of one vehicle and the part mounted in each.
 * AdvancePartSlots::Init makes one cell per slot, and the cell looks up its own part in the
 * vehicle's setup. Init stores the kind, rank and lock that the click and hold handlers read
 * later, so it has to run before either handler. A click on an open slot travels from the cell to
 * the row and on to whoever set OnClickAdvencePart.
 */
#include "garage/advance/screens/AdvancePartSlots.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/tips/TipData.h"

#include <algorithm>

namespace {

// The picture of the mounted part, or of what fits.
std::string IconOf(const StdEquipSlot& slot, const StdEquip* mounted) {
  // An empty slot takes its picture from the last digit of its weapon type: 23 gives advance_3.
  return GamePathHelper::GetIconPath(mounted ? UICommonUtil::GetEquipIcon(*mounted)
                                             : Format("advance_{0}", slot.equip_weapontype % 10));
}

}  // namespace

void AdvencePartItem::LoadUI() {
  AddWidgetClickCallback(RootObj,
                         {*this, [this](const Ref<engine::Node>&) {
                            if (!mPartIsLock) return OnClickPart(mTData);
                            UIHelper::ShowToast({.mDesc = Format(L("ID_OpensAtVehicleRank"), mTData->unlock_rank)});
                          }});
  AddWidgetPressCallback(RootObj, {this, &AdvencePartItem::OnHold});
}

// Names the part, or what the slot is for.
void AdvencePartItem::OnHold(Ref<engine::Node>, bool held) {
  // The same callback reports press and release; the release takes the tip away.
  if (!held) return UISubsystem::HideotherTip();
  const std::string text = mKind         ? Format(L("ID_AdPartStars"), mKind->equip_star, mRank) + "\n" + L(mKind->desc)
                           : mPartIsLock ? Format(L("ID_OpensAtVehicleRank"), mTData->unlock_rank)
                                         : L("ID_AdPartNoEquip");
  ShowSkillTip(RootObj, IconOf(*mTData, mKind), L(mKind ? mKind->name : mTData->Slotname), text, mRank);
}

void AdvencePartItem::Init(const AVehicle& vehicle, const StdEquipSlot* slot) {
  mTData = slot;
  const std::vector<AdvanceParts::Part> mounted = vehicle.Setup().All<AdvanceParts::Part>();
  // Parts are matched by the slot row they are mounted in. Without a match, or without a table row
  // for the part, the slot is drawn as empty.
  const auto part = std::ranges::find(mounted, std::uint32_t(slot->id), &AdvanceParts::Part::AdvencePartSlotStdID);
  const auto* row = part == mounted.end() ? nullptr : GetMetaData<StdEquip>(part->AdvencePartStdID);
  mKind = row;
  mRank = row ? int(part->Rank) : 0;
  const bool own = MayBeChanged(vehicle);
  mPartIsLock = vehicle.CurRank < slot->unlock_rank;
  UpdateTexture("Icon", IconOf(*slot, row));
  UpdateActive("Icon", row || !mPartIsLock);
  UpdateActive("QuatilySprite", row != nullptr);
  UpdateActive("EmptySprite", own && !row && !mPartIsLock);
  UpdateActive("RankSprite", row || mPartIsLock);
  // One sprite serves two meanings: the rank of the mounted part, or, on an empty locked slot, the
  // vehicle rank that opens it.
  UpdateSprite("RankSprite", UICommonUtil::RankSign(row ? int(part->Rank) : slot->unlock_rank));
  if (row) UpdateSprite("QuatilySprite", UICommonUtil::GetShopQuality(row->equip_star));
  UpdateActive("LockMask", mPartIsLock);
  UpdateActive("UpgradeIcon", CanImprove(vehicle, *slot));
}

void AdvancePartSlots::LoadUI() {
  need("AdPartGrid", mAdPartList);
  mAdPartList.OnNew([this](AdvencePartItem& cell) {
    // The row's callback is looked up at the click, so it may be set after LoadUI.
    cell.OnClickPart = {*this, [this](const StdEquipSlot* slot) { OnClickAdvencePart(slot); }};
  });
}

void AdvancePartSlots::Init(const AVehicle& vehicle) {
  SetActive((vehicle.IsOwn() || vehicle.SharedSetup) && !vehicle.AdPartList().empty());
  mAdPartList.Show(vehicle.AdPartList(),
                   [&vehicle](AdvencePartItem& cell, const StdEquipSlot* slot) { cell.Init(vehicle, slot); });
}
