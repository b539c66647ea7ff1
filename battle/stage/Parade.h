#pragma once

class GameArenaManager;
class VehicleBase;

// Puts one of every vehicle of the tables onto the map, in rows before `first`: to see them side by side, and to shoot
// at them.
void ShowParade(GameArenaManager& arena, VehicleBase& first);
