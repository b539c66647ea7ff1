#pragma once

#include "base/Callback.h"

#include <string>

// The game hall or login program that belongs to this edition, when it is there.
namespace GameHall {

struct Player {
  std::string account, secret;  // empty: he has thought better of it
};

// False when there is none. The answer may take as long as the player does.
bool AskLogin(const TFunctionCallback<const Player&>& done);

}  // namespace GameHall
