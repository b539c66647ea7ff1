#pragma once

#include "base/Tracked.h"

#include <string>

class GameManager;

// Base of the framework's services. GameManager makes one object of each class at start-up, in the order of
// app/AppTable.cpp, and keeps it until exit; its walks follow the same order. Every hook is optional.
class ISubsystem : public Tracked {
public:
  virtual void Init() {}    // right after it was made: GetSubsystem finds neither it nor any later one
  virtual void Clear() {}   // discards what belongs to the old scene or account; called by features that need it
  virtual void Update() {}  // each frame
  virtual void LateUpdate() {}
  virtual void OnApplicationPause(bool /*pause*/) {}
  virtual void OnApplicationFocus(bool /*focus*/) {}
  virtual void OnApplicationQuit() {}

  std::string SystemName;
  GameManager* Manager = nullptr;
};
