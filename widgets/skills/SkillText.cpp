/*
 * Writes a skill's texts, icon, quality and values into the widgets of its layout. LoadUI notes
 * whether there is a Grid for the value lines; Show works out which level to display and whether a
 * next one follows, and takes the wording from SkillUIHelper.
 */
#include "widgets/skills/SkillText.h"

#include "base/Format.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "rules/crew/StrategyTree.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/Risen.h"

#include <algorithm>

// Skills of strategy have their tier in another table.
static int TierOf(const StdScience& skill) {
  // Only a tier of 0 sends the search to StrategyTree; if there is no row either, the result is 0.
  const auto* strategy = skill.skill_tier ? nullptr : StrategyTree::RowOf(skill.id);
  return int(strategy ? strategy->skill_tier : skill.skill_tier);
}

void SkillText::LoadUI() {
  const auto lines = Part<engine::Node>("Grid");
  mHasLines = bool(lines);
  if (lines) mSkillPropertyItem.Take(lines);
}

void SkillText::Show(const StdScience& skill, int level, bool next, std::string_view owner) {
  // There is no next level for a skill that isn't learned or is at max_level, even if `next` is
  // set.
  const bool learned = level >= 0, grows = next && learned && level < skill.max_level;
  const int shownLevel = learned ? level : 1;  // skills that aren't learned are described at level 1
  UpdateLabel("SkillName", L(skill.name));
  UpdateLabel("SkillStage", SkillUIHelper::GetSkillStage(skill));
  // Level 0 is described as level 1, though the level label and the value lines keep 0.
  UpdateLabel("SkillDes", SkillUIHelper::GetSkillDes(&skill, std::max(shownLevel, 1), valueInk));
  UpdateSprite("QualityTop", UICommonUtil::GetShopQuality(TierOf(skill)));
  UpdateTexture("SkillIcon", UICommonUtil::GetScienceIcon(skill.apply_warshiptype, skill.icon));
  // Gets the real level, not shownLevel: otherwise going from -1 to 1 would look like no change.
  ShowRisen(Part<engine::Node>("RisenLight"), Format("{0} {1}", skill.id, owner), {level});
  UpdateLabel("LevelLabel", L(learned ? "ID_SKill_Level" : "ID_SKill_AtLevel"));
  UpdateLabel("CurLevelValue", std::to_string(shownLevel));
  UpdateLabel("NextLevelValue", grows ? std::to_string(level + 1) : std::string());
  UpdateActive("QualityArrow", grows);
  // 0 as the next level asks for lines without gains.
  if (mHasLines)
    mSkillPropertyItem.Show(SkillUIHelper::GetSkillProperty(skill, shownLevel, grows ? shownLevel + 1 : 0),
                            &SkillPropertyItem::OnReloadDatas);
}
