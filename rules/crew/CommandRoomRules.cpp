/*
 * Works out what fitted pieces bring, which sets they complete, what raising them costs and what
 * is left of them when broken up. Pieces and sets refer to table rows, which are looked up again
 * on each call. RollAttributes draws the attributes of a new piece, PutAttributes writes them into
 * it, and Working later picks those that its quality has unlocked. ActiveSuits packs grade and
 * bonus into one slot_index that RowOf and BonusOf take apart, so these three and the order in
 * SuitsOf must change together.
 */
#include "rules/crew/CommandRoomRules.h"

#include "rules/economy/ItemSums.h"
#include "rules/growth/Improvements.h"
#include "tables/constants.h"
#include "tables/ids.h"
#include "tables/rows_commander.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <tuple>

using PROTO_COMMAND_ROOM::TCommandRoomEquipProp;

namespace CommandRoomRules {
namespace {

// Tuples compare by stars first and by colour only among equal stars. Both overloads use the same
// order, so a piece can be measured against a set.
auto GradeOf(const StdCommandRoom& row) { return std::tuple(row.Star, row.StarColour); }
auto GradeOf(const StdCommandRoomSuit& row) { return std::tuple(row.Star, row.StarColour); }

// Relies on PutAttributes, which fills one of the two ids and leaves the other 0.
std::uint32_t WhatOf(const TCommandRoomEquipProp& one) { return one.prop_id ? one.prop_id : one.skillId; }

// The highest value has the best colour that there is, the lowest one is white.
int ColourOf(const AttributeKind& kind, int value) {
  const auto* row = GetMetaData<StdCommandRoomSkill>(kind.id);
  // A kind with a single possible value gets the best colour; this also keeps the division below
  // from dividing by 0. Otherwise the colour grows evenly: from 100 to 200 with a limit of 4, a
  // value of 130 gives 1.2, rounded to 1, and 150 gives 2.
  if (!row || kind.highest <= kind.lowest) return row ? row->Colorlimit : 0;
  return int(std::lround(double(value - kind.lowest) * row->Colorlimit / (kind.highest - kind.lowest)));
}

}  // namespace

// A vehicle whose type is not among kKinds gives eNone too, just like an unknown one.
Kind KindOf(std::uint32_t vehicle) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  const auto kind = row ? std::ranges::find(kKinds, Kind(row->type)) : kKinds.end();
  return kind == kKinds.end() ? BATTLEPROP::eNone : *kind;
}

const StdCommandRoom* RowOf(const Piece& piece) { return GetMetaData<StdCommandRoom>(piece.std_id); }

// Place 0 marks a piece that is not fitted, so asking for it is answered with false instead of
// matching all the loose ones.
bool IsWorn(const Piece& piece, Kind kind, std::uint32_t place) {
  return place && piece.equip_slot->vehicle_type == kind && piece.equip_slot->slot_index == place;
}

// ---- Attributes of a piece

std::vector<Attribute> Basics(const Piece& piece, std::uint32_t level) {
  // An id for which PropertiesOf lists nothing is added by value, the others by percent. A piece
  // without a table row has no basics.
  std::vector<Attribute> all;
  if (const auto* row = RowOf(piece))
    for (const FightShare& share : ExactRow(CommandRoomProps(*row, int(level)), row->fightconvertid))
      all.push_back({AttributeType::Property,
                     PropertiesOf(share.id).empty() ? BATTLEPROP::EAddByValue : BATTLEPROP::EAddByPercent, share.id,
                     share.value});
  return all;
}

Attribute Rolled(const Piece& piece, const TCommandRoomEquipProp& one) {
  Attribute attribute{one.prop_id ? AttributeType::Property : AttributeType::Skill, BATTLEPROP::EAddByPercent,
                      WhatOf(one), double(one.prop_val)};
  const auto* row = RowOf(piece);
  const auto library = row ? LibraryOf<StdCommandRoomSkill>(row->AttributeLibrary) : std::vector<AttributeKind>();
  const auto kind = std::ranges::find(library, attribute.what, &AttributeKind::what);
  // The way of adding is not stored in the piece but comes from its library; percent remains if
  // the library no longer has this attribute.
  if (kind != library.end()) attribute.way = kind->way;
  return attribute;
}

std::vector<Attribute> Working(const Piece& piece) {
  std::vector<Attribute> all = Basics(piece, piece.level);
  // Step n unlocks at quality n: a piece of quality 2 uses its first two rolled attributes and
  // keeps the rest dormant.
  for (const TCommandRoomEquipProp& one : piece.rand_props)
    if (piece.quality >= one.unlock_quality) all.push_back(Rolled(piece, one));
  return all;
}

std::vector<RolledAttribute> RollAttributes(const StdCommandRoom& row, std::mt19937& random) {
  const auto library = LibraryOf<StdCommandRoomSkill>(row.AttributeLibrary);
  std::vector<RolledAttribute> all;
  std::vector<int> taken;
  // Bounded by the library as well, because the kinds must differ: 4 steps with a library of 3
  // give 3 attributes. Without that bound there would be no kind left to draw.
  while (int(all.size()) < std::min<int>(row.TrenchNumber, int(library.size()))) {
    const AttributeKind& kind = DrawKind(library, taken, random);
    // Both ends can come up: from 5 to 8 the remainder is taken by 4, giving 0 to 3. The max keeps
    // the divisor at 1 or more if the limits are reversed.
    const int value = kind.lowest + int(random() % unsigned(std::max(kind.highest - kind.lowest, 0) + 1));
    all.push_back({kind.number, value, ColourOf(kind, value)});
    taken.push_back(kind.number);
  }
  return all;
}

void PutAttributes(Piece& piece, std::span<const RolledAttribute> rolled) {
  const auto* row = RowOf(piece);
  const auto library = row ? LibraryOf<StdCommandRoomSkill>(row->AttributeLibrary) : std::vector<AttributeKind>();
  piece.rand_props.clear();
  std::uint32_t step = 0;
  for (const RolledAttribute& one : rolled) {
    // Counted before unknown kinds are skipped, so the others keep their steps: if the second of
    // three is unknown, the remaining ones unlock at 1 and 3.
    ++step;
    const auto kind = std::ranges::find(library, one.number, &AttributeKind::number);
    if (kind == library.end()) continue;  // from an older version of the tables
    const bool property = kind->type == AttributeType::Property;
    piece.rand_props.push_back({.prop_id = property ? kind->what : 0,
                                .prop_val = one.value,
                                .Color = PROTO_COMMAND_ROOM::EEquipPropColor(std::clamp(one.colour, 0, kRed)),
                                .skillId = property ? 0 : kind->what,
                                .unlock_quality = step});
  }
}

// ---- Sets

std::array<SuitBonus, kBonuses> BonusesOf(const StdCommandRoomSuit& row) {
  // The order matters: a bonus's position in this array becomes part of a set's slot_index.
  return {
      SuitBonus{row.SuitProperty1,
                {AttributeType(row.type1), row.parameter11, std::uint32_t(row.parameter12), double(row.parameter13)}},
      SuitBonus{row.SuitProperty2,
                {AttributeType(row.type2), row.parameter21, std::uint32_t(row.parameter22), double(row.parameter23)}},
      SuitBonus{row.SuitProperty3,
                {AttributeType(row.type3), row.parameter31, std::uint32_t(row.parameter32), double(row.parameter33)}}};
}

std::vector<const StdCommandRoomSuit*> SuitsOf(Kind kind, int mode) {
  std::vector<const StdCommandRoomSuit*> all;
  for (const StdCommandRoomSuit& row : GetMetaDataMap<StdCommandRoomSuit>())
    if (row.StdVehicleTapy == kind && row.Model == mode) all.push_back(&row);
  // The position after sorting is the grade that slot_index encodes, so a new row in the middle of
  // the table shifts the numbers of those above it.
  std::ranges::sort(all, {}, [](const StdCommandRoomSuit* row) { return GradeOf(*row); });
  return all;
}

std::vector<Suit> ActiveSuits(std::span<const Piece> worn, Kind kind) {
  std::vector<Suit> active;
  for (int mode = 1; mode <= kModes; ++mode) {
    const auto rows = SuitsOf(kind, mode);
    const auto reach = [&](const StdCommandRoomSuit& suit) {
      return std::ranges::count_if(worn, [&](const Piece& piece) {
        const auto* row = RowOf(piece);
        return row && row->Model == mode && piece.equip_slot->vehicle_type == kind && IsWorn(piece) &&
               GradeOf(*row) >= GradeOf(suit);
      });
    };
    // Each bonus is searched from the best grade down and stops at the first one reached, so a
    // mode contributes at most one set per bonus.
    for (std::size_t bonus = 0; bonus < kBonuses; ++bonus)
      for (std::size_t grade = rows.size(); grade-- > 0;) {
        const int needs = BonusesOf(*rows[grade])[bonus].pieces;
        // A need of 0 means that the row has no such bonus; unchecked, it would count as reached
        // even with no pieces.
        if (!needs || reach(*rows[grade]) < needs) continue;
        // With three bonuses, grade 1 and bonus 2, both counted from 0, give 1 * 3 + 2 + 1 = 6.
        // Going back, 5 / 3 is grade 1 and 5 % 3 is bonus 2.
        active.push_back({.vehicle_type = kind,
                          .suit_mode = std::uint32_t(mode),
                          .slot_index = std::uint32_t(grade * kBonuses + bonus + 1)});
        break;
      }
  }
  return active;
}

const StdCommandRoomSuit* RowOf(const Suit& suit) {
  const auto rows = SuitsOf(suit.vehicle_type, int(suit.suit_mode));
  const std::size_t grade = (std::size_t(suit.slot_index) - 1) / kBonuses;
  // slot_index is tested first because 0 makes the subtraction above wrap round to a huge grade.
  return suit.slot_index && grade < rows.size() ? rows[grade] : nullptr;
}

SuitBonus BonusOf(const Suit& suit) {
  const auto* row = RowOf(suit);
  return row ? BonusesOf(*row)[(suit.slot_index - 1) % kBonuses] : SuitBonus();
}

// ---- Prices

int LevelsAtOnce() { return Constant(OtherRow::CommandRoomLevelsAtOnce, 5); }

int LevelsLeft(const Piece& piece) {
  const auto* row = RowOf(piece);
  return row ? std::max(row->LvMax - int(piece.level), 0) : 0;
}

bool HasNextStep(const Piece& piece) {
  const auto* row = RowOf(piece);
  return row && int(piece.quality) < row->TrenchNumber;
}

std::optional<Items> PriceOfLevels(const Piece& piece, int levels) {
  Items sum;
  const auto* row = RowOf(piece);
  if (!row || levels < 1 || levels > LevelsLeft(piece)) return std::nullopt;
  // Each level has its own price: two levels from level 3 add up the costs stored for 3 and 4. If
  // one has no price, there is no sum at all rather than a partial one.
  for (int i = 0; i < levels; ++i) {
    const auto price = PriceOf(CommandRoomLevelUpCost(*row, int(piece.level) + i));
    if (!price) return std::nullopt;
    AddTo(sum, price);
  }
  return sum;
}

std::optional<Items> PriceOfStep(const Piece& piece) {
  // HasNextStep is true only if the row exists, which makes it valid to dereference RowOf here.
  return HasNextStep(piece) ? PriceOf(CommandRoomQualityUpCost(*RowOf(piece), int(piece.quality))) : std::nullopt;
}

std::optional<Items> RemainsOf(const Piece& piece) {
  const auto* row = RowOf(piece);
  if (!row) return std::nullopt;
  auto remains =
      ReturnsOf(GetMetaData<StdBreak>(CommandRoomBreak(*row, int(piece.quality), int(piece.level))), row->BreakSelect);
  if (!remains) return remains;
  const auto share = std::int64_t(row->breakreturn_material);
  // Currencies come back in full; only materials are cut to the share. With half as the share, 3
  // become 2. A share of 0 gives 0, and the entry is erased below.
  for (ItemCount& one : *remains)  // rounded up, so that something of each material is left
    if (!CurrencyOf(GetMetaData<StdItem>(one.id))) one.count = (one.count * share + kWholeShare - 1) / kWholeShare;
  std::erase_if(*remains, [](const ItemCount& one) { return one.count <= 0; });
  return remains;
}

}  // namespace CommandRoomRules
