/*
 * Shows command room pieces and their properties, and asks the player before pieces are broken up.
 * ValuesOf turns a piece into a list of values with gains and unlock steps, and
 * PieceProperty::Show draws one of these; CommandRoomText words values, stars and the question.
 * Levels, rolls and remains are worked out by CommandRoomRules, while names come from the tables.
 */
#include "crew/command_room/screens/CommandRoomCells.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Items.h"
#include "resources/looks/Quality.h"
#include "rules/economy/ItemSums.h"
#include "state/garage/attributes/AttributeData.h"
#include "tables/enums.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void CommandRoomPiece::Show(const Equip& equip) {
  UpdateActive("ValidData", bool(equip));
  UpdateActive("Invalid", !equip);
  if (!equip) return;
  // A piece whose row is absent from the tables is still shown, with an empty name and no stars.
  const StdCommandRoom* row = CommandRoomManager::GetStdCommandRoom(*equip);
  UpdateLabel("ItemName", row ? L(row->name) : std::string());
  UpdateLabel("LevelLabel", CommandRoomManager::LevelText(*equip));
  UpdateSprite("EquipModeTypeSprite", CommandRoomManager::GetModeIconSpriteName(row));
  // Quality 0 gets the sign of quality 1.
  UpdateSprite("QualityLevel", UICommonUtil::RankSign(std::max(equip->quality, 1u)));
  UpdateTexture("ItemIcon", CommandRoomManager::GetIcon(*equip));
  mStars.UpdateStartCount(row ? row->Star : 0, row && row->StarColour > 0);
}

// Tables also have properties that only battles need. Those of older servers mark what pieces improve with another bit.
static bool IsListed(const Attribute& property) {
  constexpr int kOlder = 16;
  const auto* row = GetMetaData<StdPropShow>(property.what);
  // Either bit is enough: a ShowType of 20 contains 16 and is listed. A property without a row is
  // not.
  return row && row->ShowType & (int(PropertyShowInUI::SHOW_EQUIP) | kOlder);
}

// Basic values come first, then the rolled ones by the quality that unlocks them. Only the basic
// ones can have a gain, and only they pass through IsListed.
std::vector<PieceValue> ValuesOf(const CommandRoomRules::Piece& piece, bool gains) {
  std::vector<PieceValue> values;
  // Without gains wanted, or at the highest level, this is the present level again and every gain
  // is 0. Otherwise 30 now and 36 at the next level give a gain of 6.
  const auto next =
      CommandRoomRules::Basics(piece, piece.level + (gains && CommandRoomRules::LevelsLeft(piece) ? 1 : 0));
  for (const Attribute& now : CommandRoomRules::Basics(piece, piece.level)) {
    if (!IsListed(now)) continue;
    const auto same = std::ranges::find(next, now.what, &Attribute::what);
    // A property that the next level doesn't have gets no gain rather than a loss.
    values.push_back({.now = now, .gain = same == next.end() ? 0 : same->value - now.value});
  }
  // Must be taken before the rolled values are added, as it marks where sorting begins.
  const std::size_t basics = values.size();
  for (const auto& one : piece.rand_props)
    values.push_back({.now = CommandRoomRules::Rolled(piece, one),
                      .step = int(one.unlock_quality),
                      .colour = int(one.Color),
                      .locked = piece.quality < one.unlock_quality});
  std::ranges::stable_sort(values.begin() + std::ptrdiff_t(basics), values.end(), {}, &PieceValue::step);
  return values;
}

void PieceProperty::Show(const PieceValue& value) {
  const engine::Color ink = UICommonUtil::Ink(value.locked ? "dim" : "text");
  // Step 0 means a basic value, which has neither a colour nor a step sign. A locked value keeps
  // its sign, so that the player sees which quality it needs.
  UpdateActive("Colour", value.step && !value.locked);
  UpdateColor(Part<engine::Sprite>("Colour"), UICommonUtil::GetColorByInt(value.colour));
  UpdateActive("StepSprite", value.step > 0);
  UpdateSprite("StepSprite", UICommonUtil::RankSign(std::max(value.step, 1)));
  UpdateTexture("AttributeIcon", AttributeText::Icon(value.now));
  UpdateLabel("AttributeName", AttributeText::Name(value.now), ink);
  UpdateLabel("AttributeValue", CommandRoomText::ValueOf(value.now), ink);
  // The gain is put into a copy of the attribute, so it is written in the same form as the value
  // itself.
  Attribute gain = value.now;
  gain.value = value.gain;
  UpdateActive("GainLabel", value.gain != 0);
  UpdateLabel("GainLabel", AttributeText::Value(gain));
}

std::string CommandRoomText::ValueOf(const Attribute& attribute) {
  const auto* skill = attribute.type == AttributeType::Skill ? GetMetaData<StdScience>(attribute.what) : nullptr;
  // A skill is worded as a level, with any fraction cut off. Improvements of skills, and skills
  // without a row, are written like other values.
  return skill && !AttributeText::Improvement(attribute) ? Format(L("ID_Lv"), int(attribute.value))
                                                         : AttributeText::Value(attribute);
}

std::string CommandRoomText::Stars(const StdCommandRoom& row) {
  return Format(L(row.StarColour ? "ID_X_RedStar" : "ID_X_Star"), row.Star);
}

// Gathers names, ids and remains in one pass, then asks. Nothing is sent unless the player agrees.
void CommandRoomText::AskToBreak(const std::vector<CommandRoomManager::Equip>& pieces,
                                 const VoidFunctionCallback& agreed) {
  constexpr std::size_t kMostNames = 4;
  struct Named {
    std::string name;
    int count;
  };
  std::vector<Named> names;
  std::vector<std::uint32_t> ids;
  Items remains;
  for (const CommandRoomManager::Equip& piece : pieces) {
    const StdCommandRoom* row = CommandRoomManager::GetStdCommandRoom(*piece);
    // Leaves the piece out of the ids too, so nothing is broken that the question doesn't count.
    if (!row) continue;
    ids.push_back(piece->inst_id);
    AddTo(remains, CommandRoomRules::RemainsOf(*piece));
    // The stars are part of the name, so equal pieces with different stars are listed apart.
    const std::string name = Format(L("ID_NameAndNote"), L(row->name), Stars(*row));
    const auto same = std::ranges::find(names, name, &Named::name);
    if (same == names.end())
      names.push_back({name, 1});
    else
      ++same->count;
  }
  if (ids.empty()) return UIHelper::ShowToast({.mDesc = L("ID_ChoiceNoItem")});
  std::string list;
  int others = 0;
  for (std::size_t i = 0; i < names.size(); ++i) {
    const std::string name = names[i].count > 1 ? Format("{0} × {1}", names[i].name, names[i].count) : names[i].name;
    // With five names the fifth is written out if it is a single piece; if there are two of it,
    // they become "others" with the number 2. With six single ones, the last two are counted as
    // others.
    const bool isOneMore = i + 1 == names.size() && !others && names[i].count == 1;  // never "and 1 others"
    if (i >= kMostNames && !isOneMore)
      others += names[i].count;
    else
      list = i ? Format(L("ID_PieceAnd"), list, name) : name;
  }
  if (others) list = Format(L("ID_PieceOthers"), list, others);
  const std::string gains = remains.empty() ? L("ID_None") : UICommonUtil::GetItemNames(remains);
  UIHelper::ShowDialog({.Desc = Format(L("ID_Batch_decomposition_tips"), list, gains),
                        .OKStr = L("ID_Decompose"),
                        .OKCallback =
                            [ids, agreed] {
                              NetSubsystem::Send(PROTO_COMMAND_ROOM::TCM_COMMAND_ROOM_EQUIP_BREAK{.inst_id_list = ids});
                              agreed();
                            },
                        .CancelStr = L("ID_Cancel")});
}
