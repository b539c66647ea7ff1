#pragma once

#include "core/state/RunDatas.h"
#include "ui/ScreenType.h"

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Which screens there are, and where their templates lie: ui/screens.tsv names all that the game has, `Add` brings the
// classes that are written.
class ScreenTable : public RunDatas<ScreenTable> {
public:
  struct Entry {
    ScreenRow row;
    std::string path;  // "GuiPrefab/MainFrame"
  };

  ScreenTable();
  void Add(std::span<const ScreenRow> screens);  // the first of a class counts
  void Add(const ScreenRow& screen, std::string path);
  const Entry* Find(const ScreenType& type) const;
  const Entry* FindByName(std::string_view name) const;  // in any letter case; its namespace doesn't matter
  bool Knows(std::string_view name) const { return paths_.contains(name); }  // in full; perhaps nobody wrote it yet

  const std::vector<Entry>& All() const { return screens_; }
  std::vector<std::string> Missing() const;  // classes that nobody has written yet

private:
  std::map<std::string, std::string, std::less<>> paths_;  // by class, of all screens
  std::vector<Entry> screens_;
};
