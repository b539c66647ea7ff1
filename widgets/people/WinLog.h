#pragma once

#include "ui/lists/CellList.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class WinLogItem;

// A list of winners or donors, one per line; the latest is at the end, which stays visible. A `WinLog` in the layout:
//
//   WinLog mLog;                                        need("WinLog", mLog);
//   mLog.ShowWins(std::move(wins));
class WinLog : public CellList<WinLogItem> {
public:
  struct Win {
    std::string role;
    std::uint32_t item = 0, count = 0;
    std::uint32_t box = 0;  // number of the box that it came from; 0: none
    bool great = false;     // marks its line, as that of a vehicle
    friend bool operator==(const Win&, const Win&) = default;
  };
  void Take(const Ref<engine::Node>& list);
  void ShowWins(std::vector<Win> wins, std::string_view verb = "");  // what members of a guild did: a text id

private:
  void OnPerson(const std::string&) { Refresh(); }
  Win mLatest;
  Ref<engine::Node> mNobody;  // what a layout shows while the list is empty
};
