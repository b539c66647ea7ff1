#pragma once

#include "core/state/RunDatas.h"
#include "ui/ScreenType.h"

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// All screens and their templates: ui/screens.tsv lists them, `Add` registers the classes that exist.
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
  bool Knows(std::string_view name) const { return paths_.contains(name); }  // in full; the class may not exist yet

  const std::vector<Entry>& All() const { return screens_; }
  std::vector<std::string> Missing() const;  // classes that don't exist yet

private:
  std::map<std::string, std::string, std::less<>> paths_;  // by class, of all screens
  std::vector<Entry> screens_;
};
