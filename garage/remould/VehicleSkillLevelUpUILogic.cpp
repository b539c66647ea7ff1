/*
 * Lists the abilities of a vehicle and sells the next level of the selected one. ShowUI takes the
 * vehicle and the selection, and ReloadDatas rebuilds the list and the details from them, both
 * after a click and after the event that reports an upgrade. The static functions read levels from
 * the player's data or, if the vehicle has a SharedSetup, from that setup; such a vehicle can only
 * be looked at.
 */
#include "garage/remould/VehicleSkillLevelUpUILogic.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/ids.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/Risen.h"

#include <algorithm>

using Stored = VehicleRemouldData::Skill;

// A SharedSetup takes precedence over the player's own data, even if the player owns a vehicle
// with the same ID. Null means that there is no entry; each caller decides what that stands for.
static const Stored* StoredOn(const AVehicle& vehicle, std::int32_t skill) {
  if (!vehicle.SharedSetup)
    return VehicleRemouldData::Ins().GetVSRemouldSkill(std::uint32_t(vehicle.Id()), std::uint32_t(skill));
  const auto& all = vehicle.SharedSetup->All<Stored>();
  const auto found = std::ranges::find(all, std::uint32_t(skill), &Stored::SkillID);
  return found == all.end() ? nullptr : &*found;
}
// -1: another player's vehicle, whose levels are unknown.
static int LevelOn(const AVehicle& vehicle, std::int32_t skill) {
  const Stored* stored = StoredOn(vehicle, skill);
  // Without a SharedSetup, a missing entry counts as level 1, where an ability without stored
  // progress starts.
  return stored ? int(stored->SkillLV) : vehicle.SharedSetup ? -1 : 1;
}
// The ability by which the vehicle's study has replaced this one; 0: none.
static std::uint32_t ReplacementOf(const AVehicle& vehicle, std::int32_t skill) {
  const Stored* stored = StoredOn(vehicle, skill);
  return stored ? stored->ReplaceSkillID : 0;
}
static const StdScience* ScienceOn(const AVehicle& vehicle, std::int32_t skill) {
  const std::uint32_t replacement = ReplacementOf(vehicle, skill);
  // Name, icon and highest level come from the replacement if there is one. The selection and the
  // upgrade request keep the original SkillID.
  return GetMetaData<StdScience>(replacement ? std::int64_t(replacement) : skill);
}

void VSkillLevUpItem::Init(const AVehicle& vehicle, const ProtoVehicleSkill& skill, bool chosen) {
  // Set before the early return, so that a click reports the right ability even if its row is
  // missing.
  mTData = skill.SkillID;
  const auto* science = ScienceOn(vehicle, skill.SkillID);
  if (!science) return;
  // A CurRank of 0 is raised to 1: an ability with UnlockRank 1 is then open, and one with
  // UnlockRank 2 is locked.
  const bool locked = std::max(vehicle.CurRank, 1) < skill.UnlockRank;  // a new vehicle has rank 1
  const int level = LevelOn(vehicle, skill.SkillID);
  UpdateLabel("VskillNameLabel", L(science->name));
  // The lock comes first: a locked ability shows the rank it needs, even if its level is known. An
  // unknown level leaves the label empty.
  UpdateLabel("SkillLevLabel", locked      ? Format(L("ID_OpensAtVehicleRank"), skill.UnlockRank)
                               : level < 0 ? ""
                                           : Format(L("ID_LvOf"), level, science->max_level));
  UpdateLabel("SkillLabel", locked || level < 0 ? "" : std::to_string(level));
  UpdateTexture("SkillIconTexture", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  UpdateActive("UnlockObj", locked);
  UpdateActive("StudySkillLabel", !locked && ReplacementOf(vehicle, skill.SkillID));
  UpdateSprite("UnlockRankSprite", UICommonUtil::RankSign(skill.UnlockRank));
  UpdateActive("SelectSprite", chosen);
}

void VehicleSkillLevelUpUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("VsGrid", mListVskillList);
  mListVskillList.OnNew(
      [this](VSkillLevUpItem& cell) { cell.OnSelect = {this, &VehicleSkillLevelUpUILogic::OnClickVehicleSkillItem}; });
  need("Skill", mSkill);
  mSkill->valueInk = UICommonUtil::Ink("good");
  need("NeedItemUpgrade", mCost);
  mCost->OnPay = {this, &VehicleSkillLevelUpUILogic::OnClickUnlockButton};
}

void VehicleSkillLevelUpUILogic::ShowUI(const Param& param) {
  // Without a VehicleSkillParam the page keeps its vehicle and selection.
  if (const auto shown = param.As<VehicleSkillParam>()) {
    mCurAvechile = shown->vehicle;
    mPVSData = shown->skill;
  }
  Screen::ShowUI(param);
  Listen(VehicleEvents::Ins().OnReceiveVehicleRemouldUpdate, &VehicleSkillLevelUpUILogic::ReloadDatas);
}

void VehicleSkillLevelUpUILogic::ReloadDatas() {
  const auto skills = mCurAvechile ? VehicleRemouldData::GetProtoVehicleSkillList(mCurAvechile->Id())
                                   : std::vector<ProtoVehicleSkill>();
  if (skills.empty()) return;
  // The stored selection may not belong to this vehicle, for example after a switch to another
  // one. The first ability is selected then, and its ID is stored, so that the highlight, the
  // details and the upgrade request agree.
  auto chosen = std::ranges::find(skills, mPVSData, &ProtoVehicleSkill::SkillID);
  if (chosen == skills.end()) chosen = skills.begin();
  mPVSData = chosen->SkillID;
  mListVskillList.Show(
      skills,
      [this](VSkillLevUpItem& cell, const ProtoVehicleSkill& skill) {
        cell.Init(*mCurAvechile, skill, skill.SkillID == mPVSData);
      },
      kKeepPlace);
  ShowChosen(*chosen);
}

void VehicleSkillLevelUpUILogic::ShowChosen(const ProtoVehicleSkill& skill) {
  const AVehicle& vehicle = *mCurAvechile;
  const auto* science = ScienceOn(vehicle, skill.SkillID);
  if (!science) return;
  const int level = LevelOn(vehicle, skill.SkillID);
  // Level 4 of 5 still grows, level 5 of 5 is finished. The unknown level -1 is below the highest
  // one, so it isn't shown as finished.
  const bool grows = level < science->max_level;
  mSkill->Show(*science, level);
  ShowFinished(Find<engine::Node>("PartFullLev"), !grows);
  // Vehicles of other players and the preview made by the conversion screen have a SharedSetup, so
  // neither offers an upgrade.
  UpdateActive("NeedItemUpgrade", grows && !vehicle.SharedSetup);
  // The last argument tells why the player can't upgrade now. The first reason that applies wins:
  // not owned, then lent, then a rank that is too low; an empty text means that none does. A cost
  // without a value is shown as an empty list of items.
  if (grows)
    mCost->Show(PriceOf(SkillLevelUpCost(skill.SkillLevUpformula, level)).value_or(Items()), L("ID_RankUp"),
                !vehicle.IsOwn()                     ? L("ID_GetVehicleFirst")
                : IsLent(vehicle)                    ? L("ID_LentStaysAsItIs")
                : vehicle.CurRank < skill.UnlockRank ? Format(L("ID_OpensAtVehicleRank"), skill.UnlockRank)
                                                     : "");
}

void VehicleSkillLevelUpUILogic::OnClickVehicleSkillItem(std::int32_t skill) {
  // The whole list is shown again because the highlight has to leave one cell and appear on
  // another.
  mPVSData = skill;
  ReloadDatas();
}

void VehicleSkillLevelUpUILogic::OnClickUnlockButton() {
  // ReloadDatas has matched mPVSData with the list of this vehicle, so the two IDs belong
  // together.
  mCost->Send(PROTO_VEHICLE::TCM_VEHICLE_REMOULD_SKILL{.VehicleStdID = std::uint32_t(mCurAvechile->Id()),
                                                       .SkillID = std::uint32_t(mPVSData)});
}
