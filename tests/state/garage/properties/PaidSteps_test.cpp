// Whatever players pay for makes their vehicle better, by a number that they can see: each step of everything that
// strengthens a vehicle. What improves all vehicles of a kind in per cent is tried with one of each.
#include "base/Format.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_COMMANDER.h"
#include "protocol/PROTO_MEMBER.h"
#include "protocol/PROTO_PAINTING.h"
#include "protocol/PROTO_SCIENCE.h"
#include "protocol/PROTO_TITLE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/crew/CommandRoomRules.h"
#include "rules/crew/StrategyTree.h"
#include "rules/garage/AdvanceParts.h"
#include "rules/garage/BluePrints.h"
#include "rules/garage/Collections.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/PaintRules.h"
#include "rules/garage/VehicleAbilities.h"
#include "rules/garage/VehicleStudy.h"
#include "rules/growth/Improvements.h"
#include "rules/growth/ScienceValues.h"
#include "rules/growth/VehicleSlots.h"
#include "rules/social/GuildSkills.h"
#include "state/garage/properties/PropertyChanges.h"
#include "tables/rows_commander.h"
#include "tables/rows_crew.h"
#include "tables/rows_paint.h"
#include "tables/rows_science.h"
#include "tables/rows_social.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>

namespace {

// ---- what counts as better

// The strength of a skill at a level, as its description says it.
std::vector<double> StrengthOf(const GrantedSkill& skill) {
  // An unknown science gives an empty list, which vector comparison puts before any other, so such
  // a skill never counts as the stronger one.
  const auto* row = GetMetaData<StdScience>(skill.science);
  if (!row) return {};
  const int level = int(skill.level);
  // The first number that differs decides between two of these lists. The wait is negated because
  // a shorter one is better: -20 is greater than -30.
  return {ScienceValues::GetTriggerValueRound(*row, level), ScienceValues::GetTriggerValueRound(*row, level, 2),
          double(VehicleAbilities::Power(*row, level)), -double(VehicleAbilities::Wait(*row, level))};
}

// Bonuses in per cent, as cards and descriptions show them, if the vehicle has what they improve.
std::map<std::uint32_t, float> PercentOf(const FightShares& shares) {
  std::map<std::uint32_t, std::int64_t> sums;
  for (const FightShare& one : shares.WordShares()) sums[one.id] += one.value;
  std::map<std::uint32_t, float> shown;
  for (const auto& [word, sum] : sums) {
    // A word counts if one of its properties is among the vehicle's own shares with a value other
    // than 0. A bonus for something that the vehicle lacks is left out, as is a word without a
    // row.
    const auto properties = PropertiesOf(word);
    const auto* row = GetMetaData<StdPropShow>(word);
    if (row && std::ranges::any_of(shares.All(), [&](const FightShare& own) {
          return own.value != 0 && std::ranges::count(properties, own.id);
        }))
      shown[word] = PropShowProperty(*row, float(double(sum) * double(row->Conversion))).PropValue();
  }
  return shown;
}

// Looks for a gain in per cent, in skills and in the displayed properties, in that order, and
// stops at the first. Losses aren't weighed against it: a step that raises one number and lowers
// another still counts as better.
bool IsBetter(const VehicleSetup& now, const VehicleSetup& next) {
  const FightShares before = SharesOf(now), after = SharesOf(next);
  const auto percent = PercentOf(before);
  // A word that is new in the next setup is compared with 0, a known one with its old value.
  for (const auto& [word, value] : PercentOf(after))
    if (const auto known = percent.find(word); value > (known == percent.end() ? 0 : known->second)) return true;
  // A skill that the vehicle didn't have is a gain whatever its strength; otherwise it has to be
  // stronger than before.
  for (const GrantedSkill& skill : after.Skills()) {
    const auto had = std::ranges::find(before.Skills(), skill.science, &GrantedSkill::science);
    if (had == before.Skills().end() || StrengthOf(skill) > StrengthOf(*had)) return true;
  }
  for (const auto list : {PropertyShowInUI::SHOW_VEHICLEDETAIL, PropertyShowInUI::SHOW_EQUIP})
    if (std::ranges::any_of(PropertyChanges(now, next, list), &PropertyChange::Better)) return true;
  return false;
}

// ---- the steps of each kind of improvement

class Steps {
public:
  // By the name of each step, whether it improved a vehicle: some skills are only for howitzers.
  using Better = std::map<std::string, bool>;

  // Single improvements are later added to a setup with factory gear at the highest rank. The
  // caller owns better and used, which gather results over several vehicles and have to outlive
  // this object.
  Steps(const StdVehicle& vehicle, Better& better, std::set<Growth*>& used)
      : vehicle_(vehicle), top_(FactorySetup(std::uint32_t(vehicle.id))), better_(better), used_(used) {
    top_.rank = vehicle.rank_max;
  }

  void OfVehicle() {
    Vehicle();
    Weapons();
    Study();
  }
  // One vehicle stands for its whole kind here; the caller decides what a kind is and calls this
  // for the first vehicle of it.
  void OfKind() {
    Prints();
    Parts();
    Pieces();
    Commanders();
    Crew();
    Skills();
    Sets();
  }

private:
  // A step passes once it has improved one vehicle: a new name starts as false, and an entry that
  // is already true is kept without comparing again.
  void Take(const std::string& name, const VehicleSetup& now, const VehicleSetup& next) {
    bool& better = better_[name];
    better = better || IsBetter(now, next);
    // Notes which growth functions have something to add to the new setup. The seeded hit points
    // make up one settled entry, so a second one means that the function brought a property; word
    // shares and skills count as well. Whether the step was better doesn't matter here.
    for (Growth* growth : AllGrowths()) {
      if (used_.contains(growth)) continue;
      FightShares shares;
      shares.Own(VehicleProp::HitPoints, 10'000);
      growth(next, shares);
      if (!shares.WordShares().empty() || !shares.Skills().empty() || shares.Settled().All().size() > 1)
        used_.insert(growth);
    }
  }
  // From one state of a record to the next.
  template <class Record> void Rise(const std::string& name, std::optional<Record> from, Record to) {
    // Both setups are copies of top_ and differ in this record alone, so a gain can't come from
    // anything else. An empty `from` means not having the record yet.
    VehicleSetup now = top_, next = top_;
    if (from) now.All<Record>().push_back(std::move(*from));
    next.All<Record>().push_back(std::move(to));
    Take(name, now, next);
  }
  // From level 0 or `first` to the highest one; `at` makes the record of a level.
  template <class Make> void Levels(const std::string& name, int first, int highest, const Make& at) {
    using Record = decltype(at(1));
    // With first 1 and highest 3, the steps are none to 1, 1 to 2 and 2 to 3. If highest is below
    // first, there are none.
    for (int level = first; level <= highest; ++level)
      Rise<Record>(Format("{0}, level {1}", name, level), level > first ? std::optional(at(level - 1)) : std::nullopt,
                   at(level));
  }

  void Vehicle() {
    // The ranks come first, with parts as from the factory, because the loop over the parts raises
    // them up to the rank that now has reached.
    VehicleSetup now = FactorySetup(std::uint32_t(vehicle_.id));
    for (; now.rank < vehicle_.rank_max; ++now.rank) {
      VehicleSetup next = now;
      ++next.rank;
      Take(Format("{0}, rank {1}", vehicle_.res_id, next.rank), now, next);
    }
    for (std::size_t part = 0; part < now.All<PROTO_VEHICLE::stBasePart>().size(); ++part)
      for (std::uint32_t& rank = now.All<PROTO_VEHICLE::stBasePart>()[part].Rank; rank < std::uint32_t(now.rank);) {
        // The rank refers into now, so the copy has to be made before it is raised. Changes stay
        // in place: the second part climbs while the first is already at the top.
        const VehicleSetup before = now;
        ++rank;
        Take(Format("{0}, part {1}, rank {2}", vehicle_.res_id, part + 1, rank), before, now);
      }
  }

  void Weapons() {
    const VehicleSetup factory = FactorySetup(std::uint32_t(vehicle_.id), vehicle_.rank_max);
    for (std::size_t slot = 0; slot < factory.All<PROTO_VEHICLE::stEquip>().size(); ++slot) {
      VehicleSetup now = factory;
      PROTO_VEHICLE::stEquip& equip = now.All<PROTO_VEHICLE::stEquip>()[slot];
      // Follows one weapon to its end: the ranks and levels of its version, then the next version,
      // until there is neither. The other slots keep their factory weapons.
      while (true) {
        const VehicleSetup before = now;
        if (const auto step = NextStep(equip)) {
          equip.Rank = step->rank;
          equip.Level = step->level;
        } else if (const auto version = NextVersion(equip)) {
          equip.EquipStdID = version->kind;
          // A new version starts over, but is compared with the finished one before it, so
          // changing to it has to be a gain as well.
          equip.Rank = equip.Level = 1;
        } else {
          break;
        }
        Take(Format("{0}, weapon {1} in {2}, rank {3}, level {4}", vehicle_.res_id, equip.EquipStdID, slot, equip.Rank,
                    equip.Level),
             before, now);
      }
    }
  }

  void Prints() {
    for (const StdBluePrint* print : BluePrints::BluePrintsOf(vehicle_.type))
      Levels(Format("blueprint {0}", print->ID), 1, BluePrints::BluePrintMaxLevel(*print), [&](int level) {
        return BluePrints::Print{.stdID = std::uint32_t(print->ID), .level = std::uint32_t(level)};
      });
    if (const StdBluePrintSkill* skill = BluePrints::SkillOfClass(vehicle_.type))
      Levels("the blueprints' skill", 1, BluePrints::SkillMaxLevel(*skill), [&](int level) {
        return BluePrints::ClassSkill{.stdID = std::uint32_t(skill->ID),
                                      .skillID = std::uint32_t(skill->SkillID),
                                      .skillLevel = std::uint32_t(level)};
      });
  }

  // With the worst attributes that can be rolled.
  void Parts() {
    // Each kind of attribute is tried by itself in each colour, on every part that fits one of the
    // slots at the highest rank, so a useless attribute can't hide behind a useful one.
    for (const StdEquipSlot* slot : SlotsOf(vehicle_.id))
      for (const StdEquip& row : GetMetaDataMap<StdEquip>()) {
        if (!AdvanceParts::IsPart(row) || !AdvanceParts::Fits(row, *slot, vehicle_.rank_max)) continue;
        for (const AttributeKind& kind : LibraryOf<StdFightAdvenceAttribute>(AdvanceParts::LibraryAt(row, 1)))
          for (int colour = 0; colour < kAttributeColours; ++colour) {
            AdvanceParts::Part part{.AdvencePartStdID = std::uint32_t(row.equip_id), .Rank = 1};
            part.BaseAttribute.push_back({.indexID = 1,
                                          .AttributeNum = std::uint32_t(kind.number),
                                          .AttributeValue = RangeOf(kind, colour).lowest,
                                          .Color = std::uint32_t(colour)});
            while (int(part.Rank) < row.rank_max) {
              // Grow changes the part in place and its higher rank ends the loop, so the old state
              // has to be copied first.
              const AdvanceParts::Part before = part;
              AdvanceParts::Grow(part);
              // Ranks that open another place aren't tried as steps. The part keeps what it has
              // grown, so the next rank is compared with this one.
              if (AdvanceParts::PlacesAt(row, int(part.Rank)) > AdvanceParts::PlacesAt(row, int(before.Rank))) continue;
              Rise(Format("advanced part {0} with {1} in colour {2}, rank {3}", row.equip_id, kind.what, colour,
                          part.Rank),
                   std::optional(before), part);
            }
          }
      }
  }

  void Pieces() {
    using namespace CommandRoomRules;
    const Kind kind = KindOf(std::uint32_t(vehicle_.id));
    const auto piece = [kind](const StdCommandRoom& row, int level) {
      Piece made{.std_id = std::uint32_t(row.ID), .level = std::uint32_t(level), .quality = 1};
      made.equip_slot.Make() = {.vehicle_type = kind, .slot_index = std::uint32_t(row.Trench)};
      return made;
    };
    for (const StdCommandRoom& row : GetMetaDataMap<StdCommandRoom>()) {
      Levels(Format("piece {0}", row.ID), 1, row.LvMax, [&](int level) { return piece(row, level); });
      for (const AttributeKind& one : LibraryOf<StdCommandRoomSkill>(row.AttributeLibrary)) {
        Piece with = piece(row, 1);
        // A single attribute at its lowest value, compared with the same piece of level 1 without
        // it.
        PutAttributes(with, std::vector<RolledAttribute>{{one.number, one.lowest, 0}});
        Rise(Format("piece {0} with {1}", row.ID, one.what), std::optional(piece(row, 1)), with);
      }
    }
  }

  void Commanders() {
    for (const StdCommander& row : GetMetaDataMap<StdCommander>()) {
      const auto at = [&row](int level, int rank) {
        return PROTO_COMMANDER::TCommander{
            .stdID = std::uint32_t(row.commanderid), .level = std::uint32_t(level), .rank = std::uint32_t(rank)};
      };
      // The first step compares the starting level with having no commander at all. The stage
      // stays the starting one throughout.
      Levels(Format("commander {0}", row.commanderid), row.start_level, row.max_level,
             [&](int level) { return at(level, row.start_stage); });
    }
    for (const SkillTier& tier : StrategyTree::Tiers())
      for (const StdScience* skill : tier.skills)
        Levels(Format("strategy {0}", skill->id), 1, skill->max_level, [skill](int level) {
          // The record needs the ID of the strategy's row in the tree, while the name and the
          // highest level come from its science.
          return PROTO_COMMANDER::TCommanderScience{.id = std::uint32_t(StrategyTree::RowOf(skill->id)->ID),
                                                    .level = std::uint32_t(level)};
        });
  }

  void Crew() {
    for (const StdMember& row : GetMetaDataMap<StdMember>()) {
      if (row.ship_type != vehicle_.type) continue;
      const auto at = [&row](int level, int stage) {
        return PROTO_MEMBER::TMember{
            .MemberStdID = std::uint32_t(row.memberid), .Level = std::uint32_t(level), .Stage = std::uint32_t(stage)};
      };
      // Level and stage vary one at a time: levels at stage 1, then stages at level 1. Stage 1
      // needs no step, since the first level already comes with it.
      Levels(Format("crew {0}", row.memberid), 1, row.max_level, [&](int level) { return at(level, 1); });
      for (int stage = 2; stage <= row.max_stage; ++stage)
        Rise(Format("crew {0}, stage {1}", row.memberid, stage), std::optional(at(1, stage - 1)), at(1, stage));
    }
  }

  void Skills() {
    for (const SkillTier& tier : ScienceTiers(vehicle_.type))
      for (const StdScience* skill : tier.skills)
        Levels(Format("skill {0}", skill->id), 1, skill->max_level, [skill](int level) {
          return PROTO_SCIENCE::TSCIENCE{.science_id = std::uint32_t(skill->id), .science_level = std::uint32_t(level)};
        });
    for (const StdScience* skill : ResearchOf(vehicle_.type))
      Levels(Format("research {0}", skill->id), 1, skill->max_level, [skill](int level) {
        return PROTO_SCIENCE::TRESEARCH{.research_level = std::uint32_t(level), .id = std::uint32_t(skill->id)};
      });
    for (const StdBianconeriskills* skill : GuildSkills::All())
      Levels(Format("guild skill {0}", skill->Skillid), 1, skill->Skillmax, [skill](int level) {
        return GuildSkills::Skill{.stdID = std::uint32_t(skill->Skillid), .level = std::uint32_t(level)};
      });
  }

  void Study() {
    const auto nodes = VehicleStudy::NodesOf(vehicle_.id);
    for (const StdVehicleStudyNode* node : nodes)
      Levels(Format("study {0}", node->ID), 1, VehicleStudy::MaxLevelOf(*node), [&](int level) {
        // A study with a single node, so that its gain is measured without the vehicle's other
        // nodes.
        VehicleStudy::Record study{.vehicle_std_id = std::uint32_t(vehicle_.id)};
        study.node_list.push_back({.std_id = std::uint32_t(node->ID), .level = std::uint32_t(level)});
        return study;
      });
  }

  // Sets of vehicles and paints, and titles.
  void Sets() {
    for (const StdCollection& set : GetMetaDataMap<StdCollection>())
      if (Collections::CountsFor(set, vehicle_))
        Rise(Format("collection {0}", set.id), std::optional<Collections::Complete>(),
             Collections::Complete{std::int32_t(set.id)});
    // The ids are copied, which matters for single paints: there the span covers a local variable
    // that is soon gone.
    const auto wear = [this](std::span<const std::uint32_t> paints) {
      PROTO_PAINTING::TUsingPaintingInfo worn{.vehicle_id = std::uint32_t(vehicle_.id)};
      worn.painting_id.assign(paints.begin(), paints.end());
      return worn;
    };
    // Paints without a fightpropid promise no strength and would only be reported as changing
    // nothing; titles are filtered in the same way.
    for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
      if (const auto id = std::uint32_t(paint.id); paint.fightpropid && PaintFits(paint, vehicle_))
        Rise(Format("paint {0}", id), std::optional<PROTO_PAINTING::TUsingPaintingInfo>(), wear({&id, 1}));
    for (const StdPaintingSuit& suit : GetMetaDataMap<StdPaintingSuit>()) {
      const auto paints = PaintsOf(suit);
      // A set is tried if the vehicle can wear all its paints, and an id without a row rules it
      // out. A level for 3 pieces compares the first two paints with the first three, so pieces
      // must lie between 1 and the number of paints.
      if (std::ranges::all_of(paints, [&](std::uint32_t id) {
            const auto* paint = GetMetaData<StdPaint>(id);
            return paint && PaintFits(*paint, vehicle_);
          }))
        for (const PaintSuitLevel& level : LevelsOf(suit))
          Rise(Format("{0} paints of a set", level.pieces),
               std::optional(wear(std::span(paints).first(std::size_t(level.pieces - 1)))),
               wear(std::span(paints).first(std::size_t(level.pieces))));
    }
    for (const StdTitle& title : GetMetaDataMap<StdTitle>())
      if (title.fightpropid)
        Rise(Format("title {0}", title.ID), std::optional<PROTO_TITLE::TTitleData>(),
             PROTO_TITLE::TTitleData{.title_id = std::uint32_t(title.ID)});
  }

  const StdVehicle& vehicle_;
  VehicleSetup top_;
  Better& better_;
  std::set<Growth*>& used_;
};

TEST(PaidSteps, EachImprovesTheVehicleByANumberThatPlayersSee) {
  UseTables();
  constexpr int kLauncher = 8;  // StdVehicle::Vehicletype; they have other skills than howitzers
  Steps::Better better;
  std::set<Growth*> used;
  // Two vehicles are of one kind if both type and being a launcher agree. A howitzer and a
  // launcher of the same type are thus tried separately, each with the skills that suit it.
  std::set<std::pair<std::int64_t, bool>> kinds;
  for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>()) {
    if (!vehicle.have_type) continue;
    Steps steps(vehicle, better, used);
    steps.OfVehicle();
    if (kinds.emplace(vehicle.type, vehicle.Vehicletype == kLauncher).second) steps.OfKind();
  }
  std::printf("%zu steps\n", better.size());
  // Judged after all vehicles, since a step that does nothing for one may improve a later one.
  // ADD_FAILURE lets the loop go on and name them all.
  for (const auto& [step, improves] : better)
    if (!improves) ADD_FAILURE() << step << " changes nothing";
  // The set takes its entries from AllGrowths alone, so equal sizes mean that every function had
  // something to add in some step.
  EXPECT_EQ(used.size(), AllGrowths().size()) << "something that strengthens vehicles isn't tried here";
}

// Small shares come to something together: a vehicle with all blueprints, its guild's skills and a commander has grown
// by the exact sum of what these promise.
TEST(PaidSteps, AddUpExactly) {
  UseTables();
  for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>()) {
    if (!vehicle.have_type) continue;
    const VehicleSetup bare = FactorySetup(std::uint32_t(vehicle.id));  // instruments of later ranks add more
    VehicleSetup all = bare;
    for (const StdBluePrint* print : BluePrints::BluePrintsOf(vehicle.type))
      all.All<BluePrints::Print>().push_back(
          {.stdID = std::uint32_t(print->ID), .level = std::uint32_t(BluePrints::BluePrintMaxLevel(*print))});
    for (const StdBianconeriskills* skill : GuildSkills::All())
      all.All<GuildSkills::Skill>().push_back(
          {.stdID = std::uint32_t(skill->Skillid), .level = std::uint32_t(skill->Skillmax)});
    for (const StdCommander& row : GetMetaDataMap<StdCommander>())
      if (all.All<PROTO_COMMANDER::TCommander>().size() < 2)
        all.All<PROTO_COMMANDER::TCommander>().push_back({.stdID = std::uint32_t(row.commanderid),
                                                          .level = std::uint32_t(row.max_level),
                                                          .rank = std::uint32_t(row.max_stage)});
    const FightShares shares = SharesOf(all);
    std::map<std::uint32_t, std::int64_t> sums;  // by property
    // A word may stand for several properties, and each gets its full value; words that share a
    // property add up there.
    for (const FightShare& one : shares.WordShares())
      for (const std::uint32_t property : PropertiesOf(one.id)) sums[property] += one.value;
    const auto now = FightProps(shares);
    for (const auto& before : FightProps(SharesOf(bare))) {
      const auto grown = std::ranges::find(now, before.prop_id, &PROTO_ARENA_LOGIC::TProp::prop_id);
      const auto sum = sums.find(before.prop_id);
      if (sum == sums.end()) continue;
      // Shares are in hundredths of a per cent: 9000 with a sum of 300 becomes 9000 * 10,300 /
      // 10,000 = 9270. They are added before multiplying, and the result is rounded once.
      EXPECT_EQ(grown->prop_value, std::lround(double(before.prop_value) * double(10'000 + sum->second) / 10'000))
          << vehicle.res_id << ", property " << before.prop_id;
      // Rounding may swallow a small gain, which fails here: 19 with a sum of 200 is 19.38 and
      // stays 19, while 300 makes 19.57 and so 20.
      EXPECT_GT(grown->prop_value, before.prop_value) << vehicle.res_id << ", property " << before.prop_id;
    }
  }
}

}  // namespace
