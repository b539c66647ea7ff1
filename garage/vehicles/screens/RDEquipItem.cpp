/*
 * Shows one weapon slot of a vehicle as a cell, with its rank, its lock and a tip while it is
 * held. AllOf gives the equipment in the order of unlocking, and Init fills a cell with one entry
 * of such a list. The click and hold handlers read what Init stored last, so they needn't be
 * attached again when the cell is refilled. CelebrateUnlock relies on the lock that Init worked
 * out and has to come after it.
 */
#include "garage/vehicles/screens/RDEquipItem.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/Improvement.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/controls/UIEventListener.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/tips/TipData.h"

#include <algorithm>
#include <tuple>

static bool Holds(const VehicleSetup& setup, std::uint32_t slot) {
  return std::ranges::count(setup.All<PROTO_VEHICLE::stEquip>(), slot, &PROTO_VEHICLE::stEquip::EquipSlotStdID) > 0;
}

std::vector<PROTO_VEHICLE::stEquip> RDEquipItem::AllOf(const AVehicle& vehicle) {
  using PROTO_VEHICLE::stEquip;
  // Asked at the highest rank, so that slots still locked at the current one are listed, too. The
  // vehicle must have a row.
  const VehicleSetup setup = vehicle.Setup(vehicle.VehicleData()->rank_max);
  // A copy, since it is extended and sorted while the set-up is still asked what it holds.
  std::vector<stEquip> equips(setup.All<stEquip>().begin(), setup.All<stEquip>().end());
  if (vehicle.SharedSetup)  // it lacks the slots that are still locked
    for (const stEquip& first : FactorySetup(setup.vehicle, vehicle.VehicleData()->rank_max).All<stEquip>())
      if (!Holds(setup, first.EquipSlotStdID)) equips.push_back(first);
  // By unlock rank, then by slot id. A slot without a row counts as rank 0 and comes first.
  std::ranges::stable_sort(equips, {}, [](const stEquip& equip) {
    const auto* slot = GetMetaData<StdEquipSlot>(equip.EquipSlotStdID);
    return std::tuple(slot ? slot->unlock_rank : 0, equip.EquipSlotStdID);
  });
  return equips;
}

void RDEquipItem::LoadUI() {
  AddWidgetClickCallback(RootObj,
                         {*this, [this](const Ref<engine::Node>&) {
                            if (!mLocked) return OnSelect(*this);
                            UIHelper::ShowToast({.mDesc = Format(L("ID_OpensAtVehicleRank"), mDatas->unlock_rank)});
                          }});
  ExplainWhileHeld();
}

void RDEquipItem::ExplainWhileHeld() {
  if (const auto finger = UIEventListener::Get(RootObj)) finger->onPress += {this, &RDEquipItem::OnHold};
}

// Explains the slot while it is pressed.
void RDEquipItem::OnHold(Ref<engine::Node>, bool held) {
  // Letting go hides the tip again, and so does pressing a cell that has no slot row.
  if (!held || !mDatas) return UISubsystem::HideotherTip();
  const auto icon = Part<engine::Picture>("WeaponIcon");
  std::string condition = mDatas->unlock_ranktips;
  // Unlike the toast, the tip gets the text's id with the number behind a bar, such as
  // ID_OpensAtVehicleRank|5, not the finished text.
  if (condition.empty()) condition = Format("ID_OpensAtVehicleRank|{0}", mDatas->unlock_rank);
  OtherTipData tip(icon ? icon->texture : nullptr, mDatas->Slotname, mDatas->SlotDesc, mLocked ? condition : "", mRank);
  tip.Owner = RootObj;
  UISubsystem::ShowOtherTip(std::move(tip));
}

void RDEquipItem::Init(const AVehicle& vehicle, const PROTO_VEHICLE::stEquip& equip) {
  mDatas = GetMetaData<StdEquipSlot>(equip.EquipSlotStdID);
  if (!mDatas) return;
  mRank = int(equip.Rank);
  ShowEquip(equip);
  // With a shared set-up, a slot is locked if the set-up lacks it, whatever the vehicle's rank.
  // Otherwise ranks decide, and rank 0 counts as 1, so slots of rank 1 are open even then.
  mLocked = vehicle.SharedSetup ? !Holds(*vehicle.SharedSetup, equip.EquipSlotStdID)
                                : mDatas->unlock_rank > std::max(vehicle.CurRank, 1);
  UpdateActive("MaskSprite", mLocked);
  UpdateActive("LevLabel", !mLocked);
  UpdateActive("UpgradeIcon", CanImprove(vehicle, *mDatas));
  // Only the slots of the very next rank stand out: at rank 3 those for 4 are accented, and those
  // for 5 are dim.
  const bool next = mDatas->unlock_rank == std::max(vehicle.CurRank, 1) + 1;
  UpdateLabel("UnlockInfo", Format(L("ID_OpensAtVehicleRank"), mDatas->unlock_rank),
              UICommonUtil::Ink(next ? "accent" : "dim"));
}

bool RDEquipItem::CelebrateUnlock(int rankBefore) {
  // After a rise from 3 to 5, the slots of 4 and 5 light up, while one of 3 was open before.
  const bool isNew = mDatas && !mLocked && mDatas->unlock_rank > rankBefore;
  if (isNew) UIHelper::PlayParitcle(Part<engine::Node>("UnlockLight"), true);
  return isNew;
}
