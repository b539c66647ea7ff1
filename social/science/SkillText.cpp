/*
 * Fills a panel with one skill's texts, icon and levels, and with property lines where the layout
 * has a grid for them. LoadUI has to run before Show, because it finds out whether that grid
 * exists.
 */
#include "social/science/SkillText.h"

#include "battle/rules/ScienceValues.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Quality.h"
#include "ui/looks/Vehicles.h"

#include <algorithm>

void SkillText::LoadUI() {
  const auto lines = Part<engine::Node>("Grid");
  mHasLines = bool(lines);
  if (lines) mSkillPropertyItem.Take(lines);
}

void SkillText::Show(const StdScience& skill, int level) {
  const int shown = std::max(level, 0);
  // A negative level is shown as 0 without a next one. Level 3 of 5 shows 3 and 4; level 5 of 5
  // leaves the next value empty.
  const bool grows = level >= 0 && shown < skill.max_level;
  Text("SkillName", L(skill.name));
  Text("SkillStage", SkillUIHelper::GetSkillStage(skill));
  Text("SkillDes", SkillUIHelper::GetSkillDes(&skill, shown));
  Look("QualityTop", UICommonUtil::GetShopQuality(skill.skill_tier));
  Picture("SkillIcon", UICommonUtil::GetScienceIcon(skill.apply_warshiptype, skill.icon));
  Text("LevelLabel", L("ID_SKill_Level"));
  Text("CurLevelValue", std::to_string(shown));
  Text("NextLevelValue", grows ? std::to_string(shown + 1) : std::string());
  Shown("QualityArrow", grows);
  if (mHasLines)
    mSkillPropertyItem.Show(SkillUIHelper::GetSkillProperty(skill, shown, grows ? shown + 1 : 0),
                            &SkillPropertyItem::OnReloadDatas);
}
