/*
 * Fills the cells for commanders and their skills from CommanderData. A card switches between two
 * looks: level and rank for an owned commander, or a shadow with the progress towards recruiting.
 * A skill cell shows its text through SkillText and then adds whether the skill is locked,
 * replaced or the ability for battles.
 */
#include "widgets/crew/CommanderCells.h"

#include "base/Format.h"
#include "engine/ui/markup.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

void CommanderCard::Show(const CommanderData& commander, bool chosen) {
  constexpr engine::Color kShadow{0.05f, 0.07f, 0.09f, 1};
  // SetSelected and OnClickItem work with this ID, so it has to be stored whenever the card shows
  // someone else.
  mTData = commander.CommanderStdID();
  UpdateTexture("Texture", GamePathHelper::GetMemberPath(commander.protoCommander->commander_icon_big));
  // White is set as well, so that a card that was a shadow recovers once its commander is owned.
  if (const auto face = Part<engine::Picture>("Texture"))
    face->color = commander.isHave ? engine::Color{1, 1, 1, 1} : kShadow;
  UpdateSprite("QuatilySprite", UICommonUtil::GetCommanderQuitilyBigByRank(commander.CurRank(), 1));
  UpdateLabel("MebmerName", commander.CommanderName());
  UpdateLabel("MilitaryName", commander.isHave ? commander.MilitaryRankName() : L("ID_NoYetHave"));
  UpdateActive("FlagSprite", commander.useFlag || commander.IsAideFlag);
  UpdateSprite("FlagSprite", commander.useFlag ? "icon_commander_chief" : "icon_commander_deputy");
  UpdateActive("SelectSprite", chosen);
  // Stays null for owned commanders, which also hides the letter and selects the level's ink
  // below.
  const StdSynthesis* recipe = commander.isHave ? nullptr : commander.SynthesisInfo();
  const bool recruits = commander.CanRecruit();
  UpdateActive("RedPoint", commander.bCommanderISStageup() || recruits);
  std::string number = commander.isHave ? Format(L("ID_Lv"), commander.CurLevel()) : "";
  const StdItem* letter = recipe ? GetMetaData<StdItem>(recipe->TargetItem) : nullptr;
  UpdateActive("Letter", letter != nullptr);
  if (letter) UpdateTexture("Letter", GamePathHelper::GetIconPath(letter->item_icon));
  if (recipe) {  // how many of the letters that recruiting takes
    const std::string letters = std::to_string(ItemManager::HowMany(std::uint32_t(recipe->TargetItem)));
    // With 12 letters of 30 this gives "12/30", the 12 in the "bad" ink until recruiting is
    // possible.
    number = Format("{0}/{1}", recruits ? letters : UICommonUtil::Inked(letters, "bad"), recipe->TargetNum);
  }
  UpdateLabel("Level", number, UICommonUtil::Ink(recipe ? "text" : "accent"));
}

void CommanderSkill::Show(const CommanderData& commander, const CommanderRules::UnlockSkillstruct& skill) {
  const auto* science = GetMetaData<StdScience>(skill.SkillID);
  // A skill without a row leaves the cell as it was.
  if (!science) return;
  valueInk = UICommonUtil::Ink("good");
  SkillText::Show(*science, commander.CurLevel());
  const bool locked = commander.CurRank() < skill.UnlockRank;
  // The ability for battles: only the chief's works, and at the highest rank another one replaces it.
  const StdCommander& row = *commander.protoCommander;
  const bool ability = CommanderRules::AbilityOf(row, commander.CurRank()) == skill.SkillID;
  // The row's first ability, when AbilityOf names another one for the current rank. It is masked
  // even though its own rank has been reached.
  const bool replaced = !ability && std::uint32_t(row.commander_activeskillid1) == skill.SkillID;
  UpdateActive("Mask", locked || replaced);
  // The lock goes first: an ability that isn't unlocked yet shows the rank it needs. An unlocked
  // one is dim unless this commander is the chief.
  UpdateLabel("UnlockLabel",
              locked && skill.UnlockRank
                  ? Format(L("ID_Skill_Unlock"), commander.GetMilitaryRankNameByrank(skill.UnlockRank))
              : ability ? L("ID_generalSkill")
                        : "",
              UICommonUtil::Ink(locked || commander.useFlag ? "accent" : "dim"));
}
