#pragma once

#include "core/state/RunDatas.h"
#include "ui/ScreenType.h"

#include <string>
#include <string_view>
#include <vector>

// All screens. The build generates RegisterUILogic from ui/screens.tsv.
class ScreenTable : public RunDatas<ScreenTable> {
public:
  struct Entry {
    ScreenRow row;
    std::string path;              // "GuiPrefab/MainFrame"
    bool invitationsWait = false;  // while it is visible, since they would cover its buttons
  };

  // The first of a class counts.
  void Add(const ScreenRow& screen, std::string path, bool invitationsWait = false);
  const Entry* Find(const ScreenType& type) const;
  const Entry* FindByName(std::string_view name) const;  // in any letter case; its namespace doesn't matter
  const std::vector<Entry>& All() const { return screens_; }

private:
  std::vector<Entry> screens_;
};

void RegisterUILogic();
