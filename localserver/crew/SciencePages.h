#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_SCIENCE.h"
#include "tables/rows_science.h"

#include <cstdint>
#include <string>
#include <vector>

// The pages on which players learn skills. Each page belongs to one type of vehicles, and one page of each type is in
// use.
namespace localserver::SciencePages {

inline constexpr std::uint32_t kTank = 1, kHelicopter = 2, kArmoured = 3, kArtillery = 8;
inline constexpr std::uint32_t kVehicleTypes[] = {kTank, kHelicopter, kArmoured, kArtillery};

struct Page {
  const StdSciencePage* row = nullptr;
  std::int64_t expire = 0;  // Unix time; 0: never
  std::string name{};       // chosen by the player
  std::uint32_t Id() const { return std::uint32_t(row->id); }
  std::uint32_t Kind() const { return std::uint32_t(row->type); }
  bool Lasts() const;
  PROTO_SCIENCE::TPAGE Record() const;
};

std::vector<Page> All(const Player& player);          // also expired ones; everybody has the first page of each type
Page Need(const Player& player, std::uint32_t page);  // refuses those that the player doesn't have, and expired ones
void Set(const Player& player, const Page& page);
void Use(const Player& player, const Page& page);
std::uint32_t InUse(const Player& player, std::uint32_t kind);  // the chosen page, or the first one if it has expired

// Writes the pages in use into a message.
template <class Message> void WriteInUse(const Player& player, Message& message) {
  message.page_razi = InUse(player, kTank);
  message.page_helicopter = InUse(player, kHelicopter);
  message.page_vavova = InUse(player, kArmoured);
  message.page_rocket = InUse(player, kArtillery);
}

}  // namespace localserver::SciencePages
