#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <any>
#include <cstdint>
#include <map>
#include <span>
#include <typeindex>
#include <vector>

// Everything that makes a vehicle stronger, in the protocol's records: parts, weapons, crew, … The server makes one
// from its database (Lobby::Fits), the game from the records that it got (AVehicle::Setup), and both compute the same
// numbers:
//
//   VehicleSetup next = vehicle.Setup();
//   next.All<PROTO_VEHICLE::stBasePart>()[1].Rank += 1;
//   FightProps(SharesOf(next));  // what it would fight with
class VehicleSetup {
public:
  std::uint32_t vehicle = 0;  // StdVehicle
  int rank = 1;

  template <class Record> std::vector<Record>& All() & {
    std::any& all = records_[typeid(Record)];
    if (!all.has_value()) all = std::vector<Record>();
    return *std::any_cast<std::vector<Record>>(&all);
  }
  template <class Record> std::span<const Record> All() const& {
    const auto all = records_.find(typeid(Record));
    if (all == records_.end()) return {};
    return *std::any_cast<std::vector<Record>>(&all->second);
  }
  template <class Record> std::vector<Record> All() && { return std::move(All<Record>()); }  // of a temporary one

private:
  std::map<std::type_index, std::any> records_;
};

// As it leaves the factory: its four parts have this rank as well, and each slot that is open then has its first
// weapon.
VehicleSetup FactorySetup(std::uint32_t vehicle, int rank = 1);

// To compare vehicles by; one decimal. Its rank and those of its parts count.
float VehicleScore(const VehicleSetup& setup);

// Where a property comes from, as screens list it.
enum class PropertySource : std::int32_t {
  S_Vehicle,
  S_Paint,
  S_Flag,
  S_Applique,
  S_Mascot,
  S_Member,
  S_Skill,
  S_AdPart,
  S_Suit,
  S_ScienceTresearch,
  S_Commander,
  S_CommandRoom
};

// What one source adds to one property (rules/battle/BattleProps.h), in its units.
struct FightShare {
  PropertySource from = PropertySource::S_Vehicle;
  int slot = 0;  // the weapon that has it; 0: the vehicle itself
  std::uint32_t id = 0;
  double value = 0;  // battles round it
};

// An ability that works by itself: a row of StdScience.
struct GrantedSkill {
  std::uint32_t science = 0, level = 1;
};

// Written by growth files. A slot of 0 means the vehicle and each of its weapons that has such a property: a crew that
// loads faster does so with every gun. Properties that neither of them has are left out.
class FightShares {
public:
  void Add(PropertySource from, std::uint32_t id, double value, int slot = 0);
  // In ten-thousandths of what all of the above come to.
  void AddShare(PropertySource from, std::uint32_t id, std::int32_t tenThousandths, int slot = 0);
  void Grant(std::uint32_t science, std::uint32_t level = 1);  // the highest level counts
  // The same by the word that players read (rules/growth/Improvements.h), for lists of all sources.
  void AddWord(PropertySource from, std::uint32_t word, double tenThousandths);

  // What the vehicle, or the weapon in a slot, is by itself: only this can grow. The row is one of StdFightProp, which
  // counts as far as its row of StdFightConvert lets it. Either may be missing.
  void OwnRow(std::int64_t props, std::int64_t convert, int slot = 0);
  void Own(std::uint32_t id, double value, int slot = 0);
  bool Owns(std::uint32_t id, int slot = 0) const;

  // Each share where it counts: one for every weapon that a crew makes faster, and those in per cent as what they come
  // to.
  FightShares Settled() const;
  std::span<const FightShare> All() const { return all_; }
  std::span<const GrantedSkill> Skills() const { return skills_; }
  std::span<const FightShare> WordShares() const { return words_; }  // by words, in ten-thousandths

private:
  std::vector<FightShare> own_, all_, relative_, words_;
  std::vector<GrantedSkill> skills_;
};

// One feature's part: a file rules/<folder>/…Growth.cpp with one function of its name. Only table rows and the set-up
// may decide what it adds.
using Growth = void(const VehicleSetup& setup, FightShares& shares);
std::span<Growth* const> AllGrowths();  // gathered by the build

FightShares SharesOf(const VehicleSetup& setup);

// Summed up: what the vehicle fights with, or the weapon in this slot.
std::vector<PROTO_ARENA_LOGIC::TProp> FightProps(const FightShares& shares, int slot = 0);

// The values of one row of StdFightProp, in the battle's units.
std::vector<PROTO_ARENA_LOGIC::TProp> FightRow(std::int64_t props, std::int64_t convert);
// The same before battles round them; or those of groups of property, basic, percent and added.
std::vector<FightShare> ExactRow(std::int64_t props, std::int64_t convert);
std::vector<FightShare> ExactRow(std::span<const std::int32_t> props, std::int64_t convert);
