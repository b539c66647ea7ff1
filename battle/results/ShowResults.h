#pragma once

// Shows what the last battle has left, if it left a report: one of those below.
void ShowUnreadResult();
bool IsResultOpen();  // the player is looking at one of them

void ShowBattleResultUI();
void ShowBattleResultPveUI();
void ShowBattleResultRaceUI();  // only if the player was away when the race ended: others have seen it there
void ShowBattleResultClimbTowerUI();
void ShowBattleResultPveIntermainaleUI();

// The text of the button that closes a result in the lobby: names what lies below it.
const char* WayFromResult();

// The console command "Result": a made-up battle's result, in the lobby.
void RegisterResultCommand();
