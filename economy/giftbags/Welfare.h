#pragma once

#include "tables/enums.h"

#include <string_view>

// Offers that last, by the functions that open them: cards, funds and the membership by the month.
namespace Welfare {

int Waits(FunctionType function);               // so much can be taken there now
int AllWait();                                  // in all that the welfare screen lists
bool Owns(FunctionType function);               // the player has bought it, and it isn't over
std::string_view TagOf(FunctionType function);  // of what is sold there; empty when there is a choice
bool Take(FunctionType function);               // what waits. False: its screen must tell which

}  // namespace Welfare
