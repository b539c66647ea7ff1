#pragma once

#include "state/crew/commanders/CommanderDataManager.h"
#include "widgets/skills/SkillText.h"

// A commander in any layout that has some of these widgets, such as a `CommanderCard`. Those that the player doesn't
// have are shadows, with the letters that recruiting them takes instead of a level.
class CommanderCard : public LooseCell<std::uint32_t> {
public:
  explicit CommanderCard(Ref<engine::Node> object, bool clickable = true) : LooseCell(std::move(object), clickable) {}
  TFunctionCallback<std::uint32_t> OnSelect;  // a tap on it: their id

  void Show(const CommanderData& commander, bool chosen = false);
  void SetSelected(std::uint32_t chosen) { UpdateActive("SelectSprite", chosen == mTData); }
  void OnClickItem(Ref<engine::Node>) override { OnSelect(mTData); }
};

// What a commander can do, and from which rank on.
class CommanderSkill : public SkillText {
public:
  using SkillText::SkillText;
  void Show(const CommanderData& commander, const CommanderRules::UnlockSkillstruct& skill);
};
