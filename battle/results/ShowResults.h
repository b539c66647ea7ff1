#pragma once

// They show what the last battle has left, if it left a report: steps of the lobby (lobby/stage/Steps.cpp).
void ShowBattleResultUI();
void ShowBattleResultPveUI();
void ShowBattleResultClimbTowerUI();
void ShowBattleResultPveIntermainaleUI();

// The console command "Result": a made-up battle's result, in the lobby.
void RegisterResultCommand();
