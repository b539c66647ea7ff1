#pragma once

class GameArenaManager;
class VehicleBase;

// Puts vehicles onto the map, in rows before `first`: to see them side by side, and to shoot at them. One of every
// kind; or those like `first`: in each theme, suit and paint for a weapon, then in eight paints with all that can be
// put on them, whole, half burnt and as wrecks.
void ShowParade(GameArenaManager& arena, VehicleBase& first);
void ShowPaints(GameArenaManager& arena, VehicleBase& first);
