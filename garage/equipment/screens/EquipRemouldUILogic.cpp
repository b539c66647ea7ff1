#include "garage/equipment/screens/EquipRemouldUILogic.h"

#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "net/session/NetSubsystem.h"
#include "rules/garage/EquipRules.h"
#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <cmath>

void EquipRemouldUILogic::LoadResource() {
  GrowthPanel::LoadResource();
  ClosesWith("Mask");
}

void EquipRemouldUILogic::ShowUI(const Param& param) {
  constexpr double kGuardTime = 10;  // s
  if (const auto shown = param.As<VehicleEquipParam>()) {
    mShown = *shown;
    const auto equip = mShown.Mounted();
    mKind = equip ? equip->EquipStdID : 0;
    mReady = GameManager::RealtimeSinceStartup() + kGuardTime;
  }
  GrowthPanel::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &EquipRemouldUILogic::ServerMessageComing);
  CountDown();
}

void EquipRemouldUILogic::CountDown() {
  if (!IsVisible()) return;
  ReloadDatas();
  if (GameManager::RealtimeSinceStartup() < mReady) TimerSubsystem::After(1, {this, &EquipRemouldUILogic::CountDown});
}

void EquipRemouldUILogic::ReloadDatas() {
  const auto equip = mShown.Mounted();
  const auto* row = equip ? GetMetaData<StdEquip>(equip->EquipStdID) : nullptr;
  if (!row) return;
  const bool done = equip->EquipStdID != mKind;
  const auto version = done ? std::nullopt : NextVersion(*equip);
  PROTO_VEHICLE::stEquip next = *equip;
  if (version) next.EquipStdID = version->kind, next.Rank = next.Level = 1;
  const int left = int(std::ceil(mReady - GameManager::RealtimeSinceStartup()));
  ShowGrowth({.title = LParsed(row->name),
              .now = VersionOf(*equip),
              .next = version ? std::optional(VersionOf(next)) : std::nullopt,
              .changes = mShown.Changes(*equip, next),
              .price = version ? version->price : std::nullopt,
              .button = L("ID_EquipRemould"),
              .blocked = left > 0 ? Format(L("ID_XGuardTime"), left) : std::string(),
              .finished = L("ID_EquipRemouldDone")});
  UpdateActive("Tips", !done);
}

void EquipRemouldUILogic::OnPaid() {
  const auto equip = mShown.Mounted();
  if (!equip) return;
  NetSubsystem::Send(PROTO_VEHICLE::TCM_EQUIP_REMOULD{
      .VehicleStdID = equip->EquipSlotStdID / 100, .EquipSlotStdID = equip->EquipSlotStdID, .EquipID = equip->EquipID});
}

void EquipRemouldUILogic::ServerMessageComing() { ReloadDatas(); }
