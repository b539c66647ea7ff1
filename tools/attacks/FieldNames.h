#pragma once

#include <algorithm>
#include <cctype>
#include <string>
#include <string_view>

// What a number in a battle's message means, guessed from its field's name. Serial: each message has another one.
enum class Meaning { Amount, Vehicle, Frame, Turn, Milliseconds, Serial, Trap, Weapon, Ability };

inline Meaning MeaningOf(std::string_view field) {
  std::string name(field);
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
  const auto has = [&name](auto... parts) { return ((name.find(parts) != name.npos) || ...); };
  if (has("lock_step")) return Meaning::Turn;
  if (has("gameturn")) return Meaning::Frame;
  if (has("tick", "timestamp")) return Meaning::Milliseconds;
  if (has("bulletid", "castid", "syncid") || name == "id") return Meaning::Serial;
  if (has("trapid")) return Meaning::Trap;
  if (has("remoteid", "guid", "ownerid", "selfid", "otherid", "targetid", "pusher")) return Meaning::Vehicle;
  if (has("slotindex", "skillid")) return Meaning::Weapon;
  if (has("inst")) return Meaning::Ability;
  return Meaning::Amount;
}
