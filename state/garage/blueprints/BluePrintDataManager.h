#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "rules/garage/BluePrints.h"

#include <map>
#include <vector>

// The player's blueprints. The game requests them after each login, since they improve vehicles.
struct BluePrintDataManager : LoginDatas<BluePrintDataManager> {
  std::vector<BluePrints::Print> BluePrintData;
  std::vector<BluePrints::ClassSkill> BluePrintSkillData;
  std::map<int, std::uint32_t> mValues;  // value of the player's blueprints by vehicle type

  int GetBluePrintLevel(std::int64_t print) const;  // 0: the player hasn't started it
  int GetSkillLevel(std::int64_t skill) const;
  std::uint32_t BluePrintValue(int vehicleType) const;
  bool CanUpgrade(const StdBluePrint& print) const;  // the player has the materials for the next level
  bool CanUpgrade(const StdBluePrintSkill& skill) const;
  bool ShowBluePrintRed(int vehicleType) const;
  bool ShowBluePrintRed() const;  // a blueprint of any vehicle type can be upgraded

  template <class Record> void TakeValues(const Record& message) {
    mValues = {
        {1, message.valueRazi}, {2, message.valueHelicopter}, {3, message.valueVavova}, {8, message.valueRocket}};
  }
};

// For screens that show blueprints.
struct BluePrintEvents : RunDatas<BluePrintEvents> {
  VoidFunctionCallback OnBluePrintsChanged;
};
