/*
 * Turns a weapon's own skill, its rank bonuses, its added skills and its forged attributes into
 * one list of effects, shown as small icons. EffectsOf gathers them all; Show first writes the
 * complete explanation and only then filters the icons, so a tap also explains what has no icon.
 * `unlocks` is the rank that an effect still waits for, or 0 once it works, and it drives the
 * mask, the rank sign and the dimmed text.
 */
#include "widgets/attributes/EquipEffects.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipRules.h"
#include "rules/growth/Improvements.h"
#include "state/garage/attributes/AttributeData.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/growth/Risen.h"
#include "widgets/skills/SkillUIHelper.h"

#include <algorithm>
#include <memory>

// A single icon with its sign. Colour 0 stands for none and gives the sign the ordinary text ink.
class EquipEffects::EffectCell : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  // `weapon`: its ID, or empty.
  void Show(const Effect& effect, const std::string& weapon, int nextRank) {
    UpdateTexture("Icon", effect.icon);
    UpdateLabel("Sign", effect.sign,
                effect.colour ? UICommonUtil::GetColorByInt(effect.colour) : UICommonUtil::Ink("text"));
    UpdateActive("Mask", effect.unlocks > 0);
    UpdateSprite("RankSprite", UICommonUtil::RankSign(effect.unlocks));
    // The zero test keeps effects that already work from being marked when `nextRank` is 0.
    UpdateActive("NextSprite", effect.unlocks && effect.unlocks == nextRank);
    // lights up when a rank unlocks it
    ShowRisen(Part<engine::Node>("RisenLight"), weapon.empty() ? weapon : weapon + effect.icon,
              {effect.unlocks ? 0 : effect.rank});
  }
};

void EquipEffects::LoadUI() {
  // The root object itself is the list's container, so the click callback on it covers the whole
  // row of icons.
  mEffects.Take(RootObj);
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     UIHelper::ShowRuleDes({.Title = mTitle, .Rule = mExplained});
                                   }});
}

std::vector<EquipEffects::Effect> EquipEffects::EffectsOf(const PROTO_VEHICLE::stEquip& equip) {
  std::vector<Effect> effects;
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  // Without a row in the table there is no rank or skill to read, so the weapon has no effects at
  // all.
  if (!row) return effects;
  // Shared by the weapon's own skill and the added ones. An ID without a row is left out, so no
  // empty icon appears.
  const auto skill = [&effects](From from, std::uint32_t id, std::uint32_t level, std::string sign, int unlocks = 0) {
    const auto* science = GetMetaData<StdScience>(id);
    if (!science) return;
    effects.push_back({.from = from,
                       .icon = AttributeText::Icon({.type = AttributeType::Skill, .what = id}),
                       .name = L(science->name),
                       .text = SkillUIHelper::ExplainSkill(science, int(level)),
                       .sign = std::move(sign),
                       .unlocks = unlocks});
  };
  // With an unlocking rank of 3, a weapon of rank 2 gets 3 and one of rank 3 gets 0.
  const int unlocks = int(equip.Rank) < row->unlock_rank1 ? row->unlock_rank1 : 0;
  // Other publishers' weapons have battle skills, our own have passive ones.
  if (const auto* battle = GetMetaData<StdSkill>(row->passive_skill1))
    effects.push_back({.from = From::ItsKind,
                       .icon = GamePathHelper::GetIconPath(battle->icon),
                       .name = L(battle->name),
                       .text = L(battle->state_desc),
                       .unlocks = unlocks});
  else
    skill(From::ItsKind, std::uint32_t(row->passive_skill1), 1, "", unlocks);
  for (const RankBonus& bonus : RankBonuses(*row)) {
    const bool word = !PropertiesOf(bonus.share.id).empty();  // other tables also have values of properties
    const Attribute share{.way = word ? BATTLEPROP::EAddByPercent : BATTLEPROP::EAddByValue,
                          .what = bonus.share.id,
                          .value = bonus.share.value};
    // `unlocks` drops to 0 once the weapon has the rank, while `rank` stays, since the cell needs
    // it to light up. A bonus of rank 4 waits on a weapon of rank 2 and works on one of rank 5.
    effects.push_back({.from = From::ItsRanks,
                       .icon = AttributeText::Icon(share),
                       .name = Format(L("ID_EquipRankBrings"), bonus.rank),
                       .text = AttributeText::Name(share) + " " + AttributeText::Value(share),
                       .unlocks = bonus.rank > int(equip.Rank) ? bonus.rank : 0,
                       .rank = bonus.rank});
  }
  for (const PROTO_VEHICLE::stEquipSkill& one : equip.Equipskill)
    skill(From::ItsOwner, one.EquipSkillStdID, one.EquipSkillLevel, std::to_string(one.EquipSkillLevel));
  // Forged places whose kind can't be determined are left out.
  for (const EquipForging::Place& place : equip.EquipForge)
    if (const auto kind = EquipForging::KindOf(*place.Prop)) {
      const Attribute forged = kind->Of(place.Prop->Value);
      effects.push_back({.from = From::ItsOwner,
                         .icon = AttributeText::Icon(forged),
                         .name = L("ID_EquipForge"),
                         .text = AttributeText::Name(forged) + " " + AttributeText::Value(forged),
                         .sign = "◆",
                         .colour = int(place.Prop->Color)});
    }
  return effects;
}

void EquipEffects::Show(const PROTO_VEHICLE::stEquip& equip, Which which, int nextRank) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  mTitle = row ? LParsed(row->name) : "";
  mExplained.clear();
  std::vector<Effect> effects = EffectsOf(equip);
  // The text must be built here, before the effects are filtered and then moved into the list.
  // Effects still waiting for their rank are dimmed.
  for (const Effect& effect : effects) {
    const std::string line = Format(L("ID_NameAndValue"), effect.name, effect.text);
    mExplained += (mExplained.empty() ? "" : "\n") + (effect.unlocks ? UICommonUtil::Inked(line, "dim") : line);
  }
  // Either view hides one group: the view of the kind hides what the owner added, the other one
  // the rank bonuses. The weapon's own skill appears in both.
  const From hidden = which == Which::OfItsKind ? From::ItsOwner : From::ItsRanks;
  std::erase_if(effects, [hidden](const Effect& effect) { return effect.from == hidden; });
  // Several ranks may improve the same: one sign stands for all that are unlocked.
  std::erase_if(effects, [end = std::to_address(effects.cend())](const Effect& one) {
    // A bonus goes if a later one with the same icon already works. With the same icon at ranks 2,
    // 4 and 6 on a weapon of rank 4, rank 2 goes, 4 stands for both, and 6 stays with its mask.
    // Looking only at later elements matters, because erasing has already moved earlier ones.
    return one.from == From::ItsRanks && std::any_of(&one + 1, end, [&one](const Effect& later) {
             return later.from == From::ItsRanks && !later.unlocks && later.icon == one.icon;
           });
  });
  // Without icons the whole object is hidden, and with it the place to tap for the explanation.
  SetActive(!effects.empty());
  // The weapon's ID is copied into the callback, which therefore doesn't depend on how long
  // `equip` lives.
  mEffects.Show(std::move(effects), [weapon = equip.EquipID, nextRank](EffectCell& cell, const Effect& effect) {
    cell.Show(effect, weapon, nextRank);
  });
}
