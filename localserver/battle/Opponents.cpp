#include "localserver/battle/Opponents.h"

#include "base/Enum.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/NameWords.h"
#include "localserver/lobby/ServerData.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/WeaponValues.h"
#include "rules/garage/PaintRules.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string_view>

namespace localserver {

namespace {

// AI graphs for the ten vehicles of a side. The first ones matter most: smaller battles only have these.
constexpr std::array<std::string_view, 10> kMix{"hunt",  "attack", "flank",  "attack", "attack",
                                                "snipe", "defend", "attack", "flank",  "attack"};

// The AI graph that suits the vehicle: scout cars go round the enemy, artillery stays behind. Empty if any graph does.
std::string_view BestFor(const SeatPlan& seat) {
  const auto* row = GetMetaData<StdVehicle>(seat.vehicle.StdVehicleID);
  const auto type = row ? EVehicleType(row->type) : EVehicleType::Vehicle_Razi;
  if (type == EVehicleType::Vehicle_Vavova) return "flank";
  return type == EVehicleType::Vehicle_Artillery ? "barrage" : "";
}

void GiveGraphs(std::span<SeatPlan* const> side) {
  std::vector<std::string_view> mix;
  for (std::size_t i = 0; i < side.size(); ++i) mix.push_back(kMix[i % kMix.size()]);
  for (SeatPlan* seat : side) {
    const std::string_view best = BestFor(*seat);
    if (best.empty()) continue;
    seat->vehicle.AIkismit = best;
    const auto place = std::ranges::find(mix, best);
    mix.erase(place == mix.end() ? mix.end() - 1 : place);
  }
  for (SeatPlan* seat : side) {
    if (!BestFor(*seat).empty()) continue;
    seat->vehicle.AIkismit = mix.front();
    mix.erase(mix.begin());
  }
}

// In a melee everyone fights alone: half of them go for the circle.
void GiveMeleeGraphs(std::span<SeatPlan* const> side) {
  for (std::size_t i = 0; i < side.size(); ++i) side[i]->vehicle.AIkismit = i % 2 == 0 ? "circle" : "roam";
}

// Some attackers go for the flags, if there are any. If there is only one flag, all do, or the first player there would
// keep it.
void SendToFlags(std::span<SeatPlan* const> side, EBattleMode rules) {
  const char* const graph = rules == EBattleMode::EBattleModeCenterFlag  ? "capture"
                            : rules == EBattleMode::EBattleModeMultiFlag ? "flags"
                                                                         : nullptr;
  int wanted = !graph ? 0 : rules == EBattleMode::EBattleModeCenterFlag ? 5 : 3;
  const std::string_view goes = side.size() == 1 ? "hunt" : "attack";  // a single one, as in custom rooms, hunts
  for (SeatPlan* seat : side)
    if (wanted > 0 && seat->vehicle.AIkismit == goes) {
      seat->vehicle.AIkismit = graph;
      --wanted;
    }
}

// Factors by which the shots of computer players scatter more than their guns do.
struct Spread {
  float friends = 3, enemies = 3;
};
Spread SpreadOf(int rank, const std::filesystem::path& data) {
  constexpr float kPercent = 100;
  Spread spread;
  std::int64_t from = 0;
  for (const DataRow& row : CheckedRows(data / "aim.tsv"))
    if (const std::int64_t line = row.Number("rank"); line <= rank && line > from) {
      from = line;
      spread = {row.Number<float>("friends") / kPercent, row.Number<float>("enemies") / kPercent};
    }
  return spread;
}

// The side that has all players of a normal battle.
std::optional<std::uint32_t> SideOfAllPlayers(const BattlePlan& plan) {
  if (plan.matchMode != EMatchMode::EMatchModeNormal || !plan.HasSides()) return {};
  std::optional<std::uint32_t> side;
  for (const SeatPlan& seat : plan.seats) {
    if (seat.role.empty()) continue;
    if (side && *side != seat.camp) return {};
    side = seat.camp;
  }
  return side;
}

void Scatter(VehicleInfo& vehicle, float times) {
  for (auto& weapon : vehicle.weapons) {
    const auto* slot = GetMetaData<StdEquipSlot>(VehicleSlot(vehicle.StdVehicleID, int(weapon.index)));
    if (!slot) continue;
    const auto type = EVehicleEquipmentType(slot->equip_weapontype);
    WeaponValues values;
    values.UpdateServerProps(type, weapon.props);
    values.CollimationFireScaleMax *= times;
    const auto props = WeaponServerProps(type, values);
    weapon.props.assign(props.begin(), props.end());
  }
}

// The average bonus of the human players' vehicles compared with default ones of the same rank. It is computed from
// their final values, so it includes all upgrades of any feature.
struct AverageBonus {
  float strength = 0;                       // for hit points and damage
  std::map<std::uint32_t, float> props{};   // for the vehicle's other properties: speed, sight, armour, …
  std::map<std::uint32_t, float> skills{};  // levels of passive skills
};

bool IsPassiveSkill(const PROTO_ARENA_LOGIC::TSkill& skill) { return skill.type > 1; }

AverageBonus AverageBonusOf(const BattlePlan& plan) {
  AverageBonus growth;
  const auto people = float(std::ranges::count_if(plan.seats, [](const SeatPlan& seat) { return !seat.role.empty(); }));
  for (const SeatPlan& seat : plan.seats) {
    if (seat.role.empty()) continue;
    const VehicleInfo bare = VehicleOf(seat.vehicle.StdVehicleID, int(seat.grade));
    if (const float before = StrengthOf(bare); before > 0)
      growth.strength += (StrengthOf(seat.vehicle) / before - 1) / people;
    for (const auto& prop : bare.props) {
      const auto now = std::ranges::find(seat.vehicle.props, prop.prop_id, [](const auto& one) { return one.prop_id; });
      if (prop.prop_id != VehicleProp::HitPoints && prop.prop_value > 0 && now != seat.vehicle.props.end())
        growth.props[prop.prop_id] += (float(now->prop_value) / float(prop.prop_value) - 1) / people;
    }
    for (const auto& skill : seat.vehicle.skills)
      if (IsPassiveSkill(skill) &&
          std::ranges::none_of(bare.skills, [&](const auto& one) { return one.stdID == skill.stdID; }))
        growth.skills[skill.stdID] += float(skill.level) / people;
  }
  return growth;
}

// Opponents get half of the players' bonus, or battles would become easier every week.
void AddHalfBonus(VehicleInfo& vehicle, const AverageBonus& people) {
  const auto raise = [](auto& props, std::uint32_t id, float grown) {
    for (auto& prop : props)
      if (prop.prop_id == id)
        prop.prop_value = std::int32_t(std::lround(float(prop.prop_value) * (1 + std::max(grown, 0.f) / 2)));
  };
  raise(vehicle.props, VehicleProp::HitPoints, people.strength);
  vehicle.HP = std::uint32_t(std::lround(float(vehicle.HP) * (1 + std::max(people.strength, 0.f) / 2)));
  for (auto& weapon : vehicle.weapons)
    for (const std::uint32_t damage : WeaponProp::Damage) raise(weapon.props, damage, people.strength);
  for (const auto& [id, grown] : people.props) raise(vehicle.props, id, grown);
  for (const auto& [science, level] : people.skills)
    if (level >= 2)
      vehicle.skills.push_back({.instID = 301 + std::uint32_t(vehicle.skills.size()),
                                .stdID = science,
                                .level = std::uint32_t(level / 2),
                                .type = 3});
}

// Names of two words, as new players get them.
class Names {
public:
  Names(const BattlePlan& plan, const std::filesystem::path& data) : words_(data) {
    for (const SeatPlan& seat : plan.seats) taken_.insert(seat.vehicle.PlayerName);
  }
  std::string New(std::mt19937& random) {
    for (int tries = 0;; ++tries) {
      const std::uint64_t one = random(), other = random();
      // An operator may have left only a few words.
      std::string name = tries < 20 ? words_.Name(one, other) : words_.Numbered(one, other);
      if (taken_.insert(name).second) return name;
    }
  }

private:
  NameWords words_;
  std::set<std::string> taken_;
};

// Half of the opponents have a paint, and some a picture, a flag, a mascot, or something for their guns. Themes are
// rare.
void Decorate(VehicleInfo& vehicle, std::mt19937& random) {
  using enum EPaintType;
  constexpr std::pair<EPaintType, unsigned> kKinds[] = {
      // one in this many
      {Paint, 2},       {Flag, 4}, {Applique, 3},          {Mascot, 5},   {Theme, 12}, {MainCannon, 5},
      {CassetteGun, 3}, {Mine, 3}, {CassetteArtillery, 4}, {Artillery, 4}};
  const auto* row = GetMetaData<StdVehicle>(vehicle.StdVehicleID);
  for (const auto& [type, oneIn] : kKinds) {
    std::vector<const StdPaint*> paints;
    for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
      if (paint.type == Num(type) && row && PaintFits(paint, *row)) paints.push_back(&paint);
    if (paints.empty() || random() % oneIn != 0) continue;
    for (const std::uint32_t id : SuitOf(*paints[random() % paints.size()]))
      vehicle.paints.push_back({.stdID = id, .paintType = std::uint32_t(GetMetaData<StdPaint>(id)->type)});
  }
}

}  // namespace

// In ranked battles opponents have about the same score as the players.
static std::uint32_t SimilarLadderScore(const BattlePlan& plan, std::mt19937& random) {
  std::uint32_t sum = 0, players = 0;
  for (const SeatPlan& seat : plan.seats)
    if (!seat.role.empty()) {
      sum += seat.player.rankScore;
      ++players;
    }
  const std::uint32_t mean = players ? sum / players : 0;
  return mean * (90 + random() % 21) / 100;
}

// In guild battles hired companies replace absent guilds.
static void HireCompanies(BattlePlan& plan, std::mt19937& random) {
  constexpr std::array<const char*, 8> kCompanies{"Black Kites",   "Salt Riders",  "Iron Lanterns", "Night Freight",
                                                  "Copper Hounds", "Grey Harbour", "Long Road",     "Thistle & Sons"};
  const std::size_t first = random() % kCompanies.size();
  for (SeatPlan& seat : plan.seats)
    if (seat.role.empty()) seat.player.army_name = kCompanies[(first + seat.camp) % kCompanies.size()];
}

// Lists show a flag beside each name.
static std::uint32_t FlagOf(const std::string& name) {
  std::vector<std::int32_t> flags;
  for (const StdCountryFlag& country : GetMetaDataMap<StdCountryFlag>())
    if (country.can_choose) flags.push_back(country.id);
  return flags.empty() ? 0 : std::uint32_t(flags[std::hash<std::string>()(name) % flags.size()]);
}

void RenameOpponents(BattlePlan& plan, std::mt19937& random, const std::function<bool(const std::string&)>& isPlayer,
                     const std::filesystem::path& data) {
  Names names(plan, data);
  for (SeatPlan& seat : plan.seats)
    while (seat.role.empty() && isPlayer(seat.vehicle.PlayerName)) seat.vehicle.PlayerName = names.New(random);
}

std::optional<std::uint32_t> MakeOpponents(BattlePlan& plan, int rank, std::mt19937& random,
                                           const std::filesystem::path& data) {
  Names names(plan, data);
  if (plan.matchMode == EMatchMode::EMatchModeLegionWar) HireCompanies(plan, random);
  const AverageBonus grown = AverageBonusOf(plan);
  const Spread spread = SpreadOf(rank, data);
  const auto together = spread.enemies == spread.friends ? std::nullopt : SideOfAllPlayers(plan);
  std::vector<SeatPlan*> sides[2];
  for (SeatPlan& seat : plan.seats) {
    if (!seat.role.empty()) continue;
    sides[seat.camp % 2].push_back(&seat);
    seat.vehicle.PlayerName = names.New(random);
    seat.player.Country = FlagOf(seat.vehicle.PlayerName);
    seat.player.Level = std::uint32_t(std::max(1, rank + int(random() % 3) - 1));
    if (plan.matchMode == EMatchMode::EMatchModeLadder) seat.player.rankScore = SimilarLadderScore(plan, random);
    Decorate(seat.vehicle, random);
    Scatter(seat.vehicle, together && seat.camp != *together ? spread.enemies : spread.friends);
    const bool fixed = plan.IsRace() || plan.floor;  // the tower doesn't adapt: players can return stronger
    if (!fixed) AddHalfBonus(seat.vehicle, grown);
  }
  for (const auto& side : sides) {
    if (plan.IsMelee())
      GiveMeleeGraphs(side);
    else
      GiveGraphs(side);
  }
  for (const auto& side : sides) SendToFlags(side, plan.mode);
  if (plan.matchMode == EMatchMode::EMatchModeTestDrive)
    for (SeatPlan* target : sides[1]) target->vehicle.AIkismit = "stand";
  if (plan.IsRace())  // the race's rules drive them
    for (const auto& side : sides)
      for (SeatPlan* racer : side) racer->vehicle.AIkismit = "stand";
  return together;
}

std::string GraphFile(const std::string& graph, std::uint32_t camp, std::uint32_t playersCamp) {
  return graph + (camp == playersCamp ? ".friend." : ".enemy.") + (camp % 2 == 0 ? "A" : "B");
}

}  // namespace localserver
