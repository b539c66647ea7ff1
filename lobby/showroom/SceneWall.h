#pragma once

class AVehicle;

// The wall behind the lobby's vehicle, with data about it and the player: data/ui/lobby/SceneWall.ui on the scene's
// node "WallOffset". Does nothing in a scene without one.
namespace UICommonUtil {

void SetRadarData(const AVehicle& vehicle);   // the vehicle in front of it
void SetSceneWallMilitaryRankinfo(int rank);  // the player's
void SetSceneWallTotalInfo();                 // the number of their vehicles, and their VIP level
void SetWallGameobjectActive(bool shown);
void ShowWallWords(bool shown);  // other screens than the hall's own have panels before them
void ShowWallChart(int events);  // unless the buttons of so many events cover it

}  // namespace UICommonUtil
