#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SCIENCE.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The pages of skills that the player has, and which of them fight. Each kind of vehicle (EVehicleType) has its own.
struct SkillPageManager : LoginDatas<SkillPageManager> {
  std::uint32_t GetCurSelectScienePageIndexByVehicleType(int vehicleType) const;
  const PROTO_SCIENCE::TPAGE* GetTpageInfoByPageIndex(std::uint32_t page) const;  // null: they haven't got it
  std::vector<PROTO_SCIENCE::TPAGE> PagesOf(int vehicleType) const;               // that they have or had
  bool IsUnlockSciencePage(std::uint32_t page) const;  // they have it, and its time isn't over
  std::string PageName(std::uint32_t page) const;

  template <class Record> void UsePages(const Record& record) {
    mUsed = {{1, record.page_razi}, {2, record.page_helicopter}, {3, record.page_vavova}, {8, record.page_rocket}};
  }
  void BeginLogin() { mSciencePages.clear(); }
  void UpdateSciencePage(const PROTO_SCIENCE::TPAGE& page);

private:
  std::map<std::uint32_t, PROTO_SCIENCE::TPAGE> mSciencePages;
  std::map<int, std::uint32_t> mUsed;  // by kind of vehicle
};
