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
  const Entry* FindByName(std::string_view name) const;  // without its namespace, in any letter case
  void SetPath(const ScreenType& type, std::string path);

  const std::vector<Entry>& All() const { return screens_; }
  std::vector<std::string> Missing() const;  // classes that nobody has written yet

private:
  std::map<std::string, std::string, std::less<>> paths_;  // by class, of all screens
  std::vector<Entry> screens_;
};
