#pragma once

#include "ui/lists/CellList.h"
#include "widgets/growth/ValueRow.h"
#include "widgets/skills/SkillUIHelper.h"

#include <string_view>

// A line of a skill: a `ValueRow` in the layout.
class SkillPropertyItem : public ValueRow {
public:
  using ValueRow::ValueRow;
  void OnReloadDatas(const SkillUIHelper::SkillPropertyData& data) {
    Write(data.Name, data.Value, data.gain, data.better);
  }
};

// The complete description of a skill: name, kind, description, its values now and at the next level. A `SkillText` in
// the layout, or any object that has some of its widgets:
//
//   need("Skill", mSkill);
//   mSkill->Show(*science, level);
class SkillText : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  std::optional<engine::Color> valueInk;  // of the values in its description
  void LoadUI() override;

  // The level as the server counts it: below 0 the player hasn't learned it. `next`: also what one more would bring.
  // `owner`: whose skill it is, if several have the same one here. Only its own rise is celebrated.
  void Show(const StdScience& skill, int level, bool next = true, std::string_view owner = {});

private:
  CellList<SkillPropertyItem> mSkillPropertyItem;
  bool mHasLines = false;
};
