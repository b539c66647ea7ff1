/*
 * Compares the mounted weapon with its next version, either at the start or fully upgraded. The
 * two level buttons set mFull through MyReloadDatas, and ReloadDatas then builds the next version,
 * keeps it in mNext for the skills button and shows both sides. Nothing can be bought here.
 */
#include "garage/equipment/screens/EquipcomparisonUILogic.h"

#include "base/Format.h"
#include "garage/equipment/EquipCard.h"
#include "garage/equipment/skills/EquipSkillItem.h"
#include "resources/looks/Quality.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/EquipSkills.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

class EquipSkillViewUILogic;

void EquipcomparisonUILogic::LoadResource() {
  GrowthPanel::LoadResource();
  ClosesWith("Mask");
  need("NowEffects", mNowEffects);
  need("Effects", mEffects);
  need("SkillsButton").click({*this, [this](const Ref<engine::Node>&) {
                                UISubsystem::PushUIPlugin<EquipSkillViewUILogic>(nullptr, mNext);
                              }});
  need("HelpBtn").click({*this, [](const Ref<engine::Node>&) { EquipSkillText::ShowHelp(); }});
  need("CurrLevButton").click({*this, [this](const Ref<engine::Node>&) { MyReloadDatas(false); }});
  need("FullLevButton").click({*this, [this](const Ref<engine::Node>&) { MyReloadDatas(true); }});
}

void EquipcomparisonUILogic::ShowUI(const Param& param) {
  if (const auto shown = param.As<VehicleEquipParam>()) {
    mShown = *shown;
    // A new weapon starts with the comparison at the lowest level; without a parameter the
    // player's last selection stays.
    mFull = false;
  }
  GrowthPanel::ShowUI(param);
}

void EquipcomparisonUILogic::MyReloadDatas(bool full) {
  mFull = full;
  ReloadDatas();
}

void EquipcomparisonUILogic::ReloadDatas() {
  // The button of the current selection is disabled, so that only the other one can be clicked.
  UpdateEnabled(Find<engine::Button>("CurrLevButton"), mFull);
  UpdateEnabled(Find<engine::Button>("FullLevButton"), !mFull);
  const auto equip = mShown.Mounted();
  const auto version = equip ? NextVersion(*equip) : std::nullopt;
  const auto* row = version ? GetMetaData<StdEquip>(version->kind) : nullptr;
  if (!row) return;
  // A copy keeps the weapon's other data, and only the kind, rank and level are replaced.
  PROTO_VEHICLE::stEquip next = *equip;
  next.EquipStdID = version->kind;
  const auto* old = GetMetaData<StdEquip>(equip->EquipStdID);  // compared at its highest rank and level, too
  // If the old kind goes up to rank 5 and level 20 there, the full view shows the new version at
  // rank 5 and level 20, and the other view at rank 1 and level 1. Without a row for the old kind,
  // both views use 1 and 1.
  const int rank = old ? int(old->rank_max) : 1, level = old ? TopLevel(*old, rank) : 1;
  next.Rank = mFull ? std::uint32_t(rank) : 1;
  next.Level = mFull ? std::uint32_t(level) : 1;
  UpdateLabel("Tips", Format(L("ID_EquipChagneTips"), rank, level));
  mNext = next;
  UpdateActive("SkillsButton", !EquipSkills::PlacesOf(next).empty());
  mNowEffects->Show(*equip, EquipEffects::Which::OfItsKind);
  mEffects->Show(next, EquipEffects::Which::OfItsKind);
  // VersionOf clears the sign and writes only stars, so both are set again here.
  const auto stage = [](const PROTO_VEHICLE::stEquip& one) {  // with its rank and level, in which the two differ too
    Stage version = VersionOf(one);
    version.sign = UICommonUtil::RankSign(one.Rank);
    version.text = EquipCard::ShortLevel(one);
    return version;
  };
  ShowGrowth({.title = LParsed(row->name),
              .now = stage(*equip),
              .next = stage(next),
              .changes = mShown.Changes(*equip, next),
              .what = equip->EquipID});
  // There is no price in this comparison. The line follows ShowGrowth so that it has the last word
  // on this part of the layout.
  UpdateActive("NeedItemUpgrade", false);
}
