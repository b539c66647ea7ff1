#pragma once

#include "protocol/tables.h"
#include "tools/attacks/cheats/Recording.h"

#include <functional>
#include <string>
#include <vector>

// What a modified game could say instead of what it has said.
struct Change {
  std::string name;  // "CM_FALL.height_difference: 10 % more"
  std::function<Recording::Script()> script;
  Recording::Prompter more{};
};

// All messages of this kind have another value in one field, arrive otherwise, or don't arrive.
std::vector<Change> ChangesOf(const Recording& fight, const proto::Command& command);

// All that the liar does happens sooner than it could: driving, loading, firing.
Change FasterGame(const Recording& fight);

// All that games can send in battles.
std::vector<const proto::Command*> BattleCommands();
bool NamesVehicle(const proto::Command& command);  // not only that of its target

// A message with values that the state of these vehicles suggests.
struct Invention {
  const char* name;
  std::uint32_t about, other;  // vehicles: of the message, and of its target
  double amount;
  float beside = 0;  // metres from the first one to where the message has it
};
MessageObject Invent(const proto::Command& command, const Invention& invention, localserver::Battle& battle, int step);

// For messages that the liar's game has never sent: it says them by itself, with values that its state suggests.
std::vector<Change> InventionsOf(const Recording& fight, const proto::Command& command);
