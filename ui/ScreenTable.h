#pragma once

#include "core/state/RunDatas.h"
#include "ui/ScreenType.h"

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// All screens, as ui/screens.tsv describes them; `Add` registers the classes that exist.
class ScreenTable : public RunDatas<ScreenTable> {
public:
  struct Entry {
    ScreenRow row;
    std::string path;              // "GuiPrefab/MainFrame"
    bool invitationsWait = false;  // while it is visible, since they would cover its buttons
  };

  ScreenTable();
  void Add(std::span<const ScreenRow> screens);  // the first of a class counts
  void Add(const ScreenRow& screen, std::string path, bool invitationsWait = false);
  const Entry* Find(const ScreenType& type) const;
  const Entry* FindByName(std::string_view name) const;  // in any letter case; its namespace doesn't matter
  bool Knows(std::string_view name) const { return lines_.contains(name); }  // in full; the class may not exist yet

  const std::vector<Entry>& All() const { return screens_; }
  std::vector<std::string> Missing() const;  // classes that don't exist yet

private:
  struct Line {
    std::string path;
    bool invitationsWait;
  };
  std::map<std::string, Line, std::less<>> lines_;  // by class, of all screens
  std::vector<Entry> screens_;
};
