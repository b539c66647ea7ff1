#pragma once

#include "tables/enums.h"

#include <string_view>

// Permanent offers, by the functions that unlock them: cards, funds and the monthly membership.
namespace Welfare {

int Waits(FunctionType function);    // number of claimable gifts of this offer
int AllWait();                       // number of claimable gifts and vehicles of all offers on the welfare screen
bool LendsVehicle();                 // the player may still try the card's vehicle, once and for nothing
bool CanTry(FunctionType function);  // the same, if this offer is that card, and open
bool Owns(FunctionType function);    // the player has bought the offer, and it hasn't expired
std::string_view TagOf(FunctionType function);  // tag of the offer; empty if there are several
bool Take(FunctionType function);  // claims the rewards. False if the player must choose one on the offer's own screen

}  // namespace Welfare
