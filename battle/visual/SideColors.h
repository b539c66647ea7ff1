#pragma once

#include "engine/math/types.h"

class VehicleBase;

// Friend and enemy, everywhere over a battle.
inline constexpr engine::Color kFriendColor{74 / 255.f, 227 / 255.f, 239 / 255.f, 1},
    kEnemyColor{252 / 255.f, 141 / 255.f, 59 / 255.f, 1};

engine::Color SideColorOf(const VehicleBase& vehicle);
