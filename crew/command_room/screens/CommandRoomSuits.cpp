/*
 * Builds the table of set bonuses for one kind of vehicle and marks those the server reports as
 * active. Show gathers the bonuses mode by mode into SuitRow, and the list hands each row to a
 * SuitPropertyItem, which gives one bonus to each SuitModeItem. The view scrolls to the first
 * active row only when the kind or that row has changed, so other reloads leave the player's
 * position alone.
 */
#include "crew/command_room/screens/CommandRoomSuits.h"

#include "base/Format.h"
#include "crew/command_room/screens/CommandRoomCells.h"
#include "resources/looks/Ink.h"
#include "state/garage/attributes/AttributeData.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/attributes/AttributeItem.h"

#include <algorithm>

void SuitModeItem::LoadUI() {
  // The handler reads mBonus when pressed, so it explains whatever bonus the cell shows by then.
  AddWidgetPressCallback(RootObj, {*this, [this](const Ref<engine::Node>&, bool held) {
                                     ExplainSkillOf(mBonus.attribute, RootObj, held);
                                   }});
}

void SuitModeItem::SetData(const TempSuitData& bonus) {
  const bool same = mBonus.attribute.what == bonus.attribute.what && mBonus.attribute.value == bonus.attribute.value;
  // The one-off effect needs the same bonus to turn active while this cell shows it. A cell that
  // is given another bonus, already active, gets only the lasting effect. mBonus must be compared
  // before it is overwritten.
  const bool began = same && bonus.active && !mBonus.active;
  mBonus = bonus;
  UpdateActive("ActiveStateIcon", bonus.active);
  UIHelper::PlayParticles(Part<engine::Node>("razi_ui_CommandRoomFrame_kejiesuo"), bonus.active);
  if (began) UIHelper::PlayParitcle(Part<engine::Node>("razi_ui_CommandRoomFrame_jiesuo"), true);
  const bool skill = bonus.attribute.type == AttributeType::Skill;  // explains itself while it is held
  UpdateActive("HoldSign", skill);
  UpdateTexture("PropIcon", AttributeText::Icon(bonus.attribute));
  UpdateLabel("ValueLabel", CommandRoomText::ValueOf(bonus.attribute),
              UICommonUtil::Ink(bonus.active ? "good" : "dim"));
  UpdateLabel("PNameLabel", AttributeText::Name(bonus.attribute), UICommonUtil::Ink(bonus.active ? "text" : "dim"));
}

void SuitPropertyItem::LoadUI() {
  mStars = StarManager(Part<engine::Node>("StartGrid"));
  for (int mode = 1; mode <= CommandRoomRules::kModes; ++mode)
    mModes[std::size_t(mode - 1)] = MakeCell<SuitModeItem>(Part<engine::Node>(Format("PropMode{0}", mode).c_str()));
}

void SuitPropertyItem::SetData(const SuitRow& row) {
  mStars.UpdateStartCount(row.grade->Star, row.grade->StarColour == 1);
  UpdateLabel("PropertyNameLabel", Format("× {0}", row.pieces));
  for (std::size_t i = 0; i < mModes.size(); ++i) mModes[i]->SetData(row.modes[i]);
}

void CommandRoomSuits::Take(const Ref<engine::Node>& panel) {
  mView = UIBinding::GetUIComponet<engine::ScrollView>(panel, "SuitView");
  mRows.Take(UIBinding::GetUIGameObject(panel, "SuitView"));
}

void CommandRoomSuits::Show(CommandRoomRules::Kind kind) {
  const auto& active = CommandRoomManager::Ins().mAllActiveEquipProps;
  // The server numbers the bonuses of a mode from 1 through all grades, hence the i + 1 below.
  const auto counts = [&](int mode, std::size_t place) {
    return std::ranges::any_of(active, [&](const CommandRoomRules::Suit& suit) {
      return suit.vehicle_type == kind && int(suit.suit_mode) == mode && suit.slot_index == place;
    });
  };
  std::vector<SuitRow> rows;
  for (int mode = 1; mode <= CommandRoomRules::kModes; ++mode) {
    const auto grades = CommandRoomRules::SuitsOf(kind, mode);  // of the same stars in all modes
    // Mode 1 sets the number of rows. The min in the loop keeps a longer mode inside them, and a
    // shorter one leaves its last cells empty and inactive.
    if (mode == 1) rows.resize(grades.size() * CommandRoomRules::kBonuses);
    for (std::size_t i = 0; i < std::min(rows.size(), grades.size() * CommandRoomRules::kBonuses); ++i) {
      // Grades follow one another with kBonuses rows each. If that were 3, row 4 would be the
      // second bonus of the second grade, and place 5 for the server.
      const StdCommandRoomSuit& grade = *grades[i / CommandRoomRules::kBonuses];
      const CommandRoomRules::SuitBonus bonus = CommandRoomRules::BonusesOf(grade)[i % CommandRoomRules::kBonuses];
      rows[i].grade = &grade;
      rows[i].pieces = bonus.pieces;
      rows[i].modes[std::size_t(mode - 1)] = {bonus.attribute, counts(mode, i + 1)};
    }
  }
  const auto best = std::ranges::find_if(
      rows, [](const SuitRow& row) { return std::ranges::any_of(row.modes, &TempSuitData::active); });
  // Worked out before the rows are moved into the list, as the iterator is of no use afterwards.
  // No active bonus gives 0, the top.
  const auto place = best == rows.end() ? 0 : best - rows.begin();
  mRows.Show(std::move(rows), &SuitPropertyItem::SetData, kKeepPlace);
  constexpr float kRowHeight = 67;
  // Both exchanges have to run, even if the kind has changed. Joined by && in one condition, the
  // second could be skipped and leave mBest stale.
  const bool sameKind = std::exchange(mKind, kind) == kind, samePlace = std::exchange(mBest, place) == place;
  if (!(sameKind && samePlace) && mView)
    mView->SpringTo({0, kRowHeight * float(place)});  // shows the first active bonus
}
