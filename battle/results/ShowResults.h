#pragma once

// Shows what the last battle has left, if it left a report: a step of the lobby (lobby/stage/Steps.cpp).
void ShowBattleResultUI();

// The console command "Result": a made-up battle's result, in the lobby.
void RegisterResultCommand();
