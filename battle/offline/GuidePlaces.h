#pragma once

#include "engine/math/types.h"

#include <string>

// Where the tutorial battle takes place: rows of StdArenaGuidePos, which the map's own text gives (data/maps).
enum class POS_ID {
  CGStartPos = 1,  // the player drives in from here
  CameraPosInit = 2,
  CameraRotInit = 3,  // degrees
  CGEndPos = 10,      // … to here
  SelfMoveTo = 11,    // the player learns to drive
  SelfTurnTo = 12,    // … and to turn
  EnemyOneBireth = 13,
  SelfEludeTo = 14,  // out of the missile's way
  EnemyTwoBireth = 15,
  MisllileHit = 16,
  EnemyTwoMoveR = 17,  // between these two the second enemy drives
  EnemyTwoMoveL = 18,
  AttackPos1 = 19,  // and it shoots there
  AttackPos2 = 20,
  AttackPos3 = 21,
};

// Numbers of the tutorial's tables. What is missing or damaged reads as 0.
namespace GuidePlaces {

engine::Vec3 FormStringToVector3(const std::string& text);  // "x|y|z"
engine::Vec3 GetCreatePos(POS_ID id);
int RandomDamage(const std::string& range);  // "least,most": below the second; without two parts 5 to 9

}  // namespace GuidePlaces
