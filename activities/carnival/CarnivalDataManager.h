#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <set>

// The seven-day events: for beginners, for all, for those who come back.
enum class CarnivalShowType : std::int32_t { E_Normal = 0, E_Trail = 1, E_Activity = 2, E_Veteran = 3 };
enum class CarnivalEnterType : std::int32_t { E_Normal = 0, E_Depot = 1 };

// What CarnivalUILogic is shown with.
struct CarnivalUIParam {
  CarnivalEnterType enterType = CarnivalEnterType::E_Normal;
  CarnivalShowType showType = CarnivalShowType::E_Normal;
};

struct CarnivalDataManager : LoginDatas<CarnivalDataManager> {
  std::set<CarnivalShowType> running;

  bool OpenCarnival(CarnivalShowType type) const { return running.contains(type); }
};
