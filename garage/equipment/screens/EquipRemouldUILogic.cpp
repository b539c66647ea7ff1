/*
 * Shows what the mounted weapon becomes in its next version and sends the request to convert it.
 * ShowUI remembers the weapon's kind and starts the reading time. When the equipment changes,
 * ReloadDatas compares the kind with the remembered one, and a difference means that the
 * conversion is done.
 */
#include "garage/equipment/screens/EquipRemouldUILogic.h"

#include "garage/equipment/skills/EquipSkillItem.h"
#include "rules/garage/EquipRules.h"
#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

void EquipRemouldUILogic::LoadResource() {
  GrowthPanel::LoadResource();
  ClosesWith("Mask");
  need("Effects", mEffects);
  mReadingTime.Fills(GetUIGameObject(mCost->PayButton(), "WaitSprite"));
  need("HelpButton").click({*this, [](const Ref<engine::Node>&) { EquipSkillText::ShowHelp(); }});
}

void EquipRemouldUILogic::ShowUI(const Param& param) {
  constexpr int kReadingTime = 10;  // s
  // Without a parameter, the remembered kind and the running time stay as they are, so coming back
  // to the screen doesn't start the wait again.
  if (const auto shown = param.As<VehicleEquipParam>()) {
    mShown = *shown;
    const auto equip = mShown.Mounted();
    mKind = equip ? equip->EquipStdID : 0;
    mReadingTime.Begin(kReadingTime);
  }
  GrowthPanel::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &EquipRemouldUILogic::ServerMessageComing);
  // Each change of the reading time reloads the screen, which passes the new text on as the reason
  // for the block.
  Listen(mReadingTime.changed, &EquipRemouldUILogic::ReloadDatas);
}

void EquipRemouldUILogic::ReloadDatas() {
  const auto equip = mShown.Mounted();
  const auto* row = equip ? GetMetaData<StdEquip>(equip->EquipStdID) : nullptr;
  if (!row) return;
  const bool done = equip->EquipStdID != mKind;
  // After the conversion no further version is offered, even if there is one. Then next equals the
  // weapon, and the effects are those of the version just reached.
  const auto version = done ? std::nullopt : NextVersion(*equip);
  PROTO_VEHICLE::stEquip next = *equip;
  if (version) {
    next.EquipStdID = version->kind;
    next.Rank = next.Level = 1;
  }
  mEffects->Show(next, EquipEffects::Which::OfItsKind);
  ShowGrowth({.title = LParsed(row->name),
              .now = VersionOf(*equip),
              .next = version ? std::optional(VersionOf(next)) : std::nullopt,
              .changes = mShown.Changes(*equip, next),
              .price = version ? version->price.value_or(Items()) : std::optional<Items>(),
              .button = version ? L(version->button) : "",
              .blocked = mReadingTime.Text(),
              .finished = L("ID_EquipRemouldDone"),
              .what = equip->EquipID,
              .height = {std::max(row->equip_star, 1)}});
  UpdateActive("Tips", !done);
}

void EquipRemouldUILogic::OnPaid() {
  const auto equip = mShown.Mounted();
  if (!equip) return;
  // The vehicle's id is the slot's id without its last two digits: slot 100103 belongs to vehicle
  // 1001.
  mCost->Send(PROTO_VEHICLE::TCM_EQUIP_REMOULD{
      .VehicleStdID = equip->EquipSlotStdID / 100, .EquipSlotStdID = equip->EquipSlotStdID, .EquipID = equip->EquipID});
}

void EquipRemouldUILogic::ServerMessageComing() { ReloadDatas(); }
