#pragma once

#include "tables/enums.h"

#include <string_view>

// Offers that last, by the functions that open them: cards, funds and the membership by the month.
namespace Welfare {

int Waits(FunctionType function);               // number of claimable gifts there
int AllWait();                                  // in all that the welfare screen lists
bool Owns(FunctionType function);               // the player has bought it, and it isn't over
std::string_view TagOf(FunctionType function);  // of what is sold there; empty when there is a choice
bool Take(FunctionType function);               // claims them. False: the player must choose on its screen

}  // namespace Welfare
