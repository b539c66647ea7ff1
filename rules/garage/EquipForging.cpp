/*
 * Joins a weapon's forging record with its StdEquipSkill row to tell what is forged, what could be
 * and what it costs. RowOf is the gate: Places, Library, Suits, OddsLines and PriceOfWork go
 * through it and come back with zero or nothing when it gives null. KindOf and PropOf translate
 * between the protocol's property and the AttributeKind of the growth rules.
 */
#include "rules/garage/EquipForging.h"

#include "rules/economy/ItemSums.h"
#include "tables/rows_equip.h"

namespace EquipForging {

const StdEquipSkill* RowOf(const Equip& equip) {
  const auto* row = GetMetaData<StdEquipSkill>(equip.EquipStdID);
  // Having a row isn't enough: without a number of slots or a property group the weapon counts as
  // one that can't be forged.
  return row && row->SlotQuantity > 0 && row->StdEquipcastPropertyGroup ? row : nullptr;
}

int Places(const Equip& equip) {
  const auto* row = RowOf(equip);
  return row ? row->SlotQuantity : 0;
}

const Place* PlaceOf(const Equip& equip, std::uint32_t number) {
  // Searched by SlotIndex, so the order of the records doesn't matter. The pointer leads into the
  // caller's equip and lasts only as long as its EquipForge stays unchanged.
  const auto found = std::ranges::find(equip.EquipForge, number, &Place::SlotIndex);
  return found == equip.EquipForge.end() ? nullptr : &*found;
}

std::vector<AttributeKind> Library(const Equip& equip) {
  const auto* row = RowOf(equip);
  return row ? LibraryOf<StdEquipcastPropertyGroup>(row->StdEquipcastPropertyGroup) : std::vector<AttributeKind>();
}

std::optional<AttributeKind> KindOf(const Prop& prop) {
  const auto* row = GetMetaData<StdEquipcastPropertyGroup>(prop.StdID);
  if (!row && !prop.SkillID && !prop.PropID) return std::nullopt;
  AttributeKind kind = row ? ::KindOf(*row) : AttributeKind{.id = prop.StdID};
  // Ids in the message outrank the row, and a skill goes before a property if both are set. The
  // rest of the row's data stays.
  if (prop.SkillID || prop.PropID) {
    kind.type = prop.SkillID ? AttributeType::Skill : AttributeType::Property;
    kind.way = int(prop.AddMode);
    kind.what = prop.SkillID ? prop.SkillID : prop.PropID;
  }
  return kind;
}

Prop PropOf(const AttributeKind& kind, const RolledAttribute& rolled) {
  const bool skill = kind.type == AttributeType::Skill;
  return {.PropID = skill ? 0 : kind.what,
          .SkillID = skill ? kind.what : 0,
          .Value = rolled.value,
          .Color = std::uint32_t(rolled.colour),
          .AddMode = BATTLEPROP::EPropAddType(kind.way),
          .StdID = std::uint32_t(kind.id)};
}

std::vector<AttributeSuit> Suits(const Equip& equip) {
  const auto* row = RowOf(equip);
  const auto* suits = row ? GetMetaData<StdEquipcastSuit>(row->StdEquipcastSuit) : nullptr;
  if (!suits) return {};
  const auto both = SuitsOf(*suits);
  return {both.begin(), both.end()};
}

bool IsActive(const AttributeSuit& suit, const Equip& equip) {
  std::vector<int> colours;
  // Only places on record give a colour, while Places also counts those that aren't open yet.
  for (const Place& place : equip.EquipForge) colours.push_back(int(place.Prop->Color));
  return suit.IsActive(colours, Places(equip));
}

std::vector<OddsLine> OddsLines(const Equip& equip) {
  std::vector<OddsLine> lines;
  const auto* row = RowOf(equip);
  for (const StdEquipcastWeight& line : GetMetaDataMap<StdEquipcastWeight>())
    if (row && line.WeightGroup == row->StdEquipcastWeight)
      lines.push_back({line.Fullattributeco1, line.type1, OddsIn(line)});
  std::ranges::sort(lines, {}, &OddsLine::from);
  return lines;
}

bool SameForged(const Place& before, const Place& now) {
  // A different ForgeCount alone makes the places differ, even when attribute, value and colour
  // are equal.
  return before.SlotIndex == now.SlotIndex && before.ForgeCount == now.ForgeCount &&
         before.Prop->StdID == now.Prop->StdID && before.Prop->Value == now.Prop->Value &&
         before.Prop->Color == now.Prop->Color;
}

std::optional<Items> PriceOfWork(const Equip& equip, Work work, int times) {
  const auto* row = RowOf(equip);
  if (!row) return std::nullopt;
  // The work's number is the index, so the order must match the enum: Forge is 3 and picks
  // StdEquipcastForgeFormula.
  const int formulas[] = {row->StdEquipcastUnlockFormula, row->StdEquipcastSoltFormula, row->StdEquipcastSoltProFormula,
                          row->StdEquipcastForgeFormula, row->StdEquipcastTransferFormula};
  const auto price = PriceOf(formulas[std::size_t(work)]);
  return price ? Times(*price, times) : price;
}

}  // namespace EquipForging
