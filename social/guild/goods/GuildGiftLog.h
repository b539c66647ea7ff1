#pragma once

#include "ui/lists/CellList.h"

#include <cstdint>
#include <string>
#include <vector>

class GuildGiftItem;

// Who has given something to the guild, or won it there, a line each; the latest stands at the end, and in view.
class GuildGiftLog : public CellList<GuildGiftItem> {
public:
  struct Gift {
    std::string role;
    std::uint32_t item = 0, count = 0;
  };
  void Take(const Ref<engine::Node>& list);
  void ShowGifts(std::vector<Gift> gifts, const char* verb);  // "gave": a text id

private:
  void OnPerson(const std::string&) { Refresh(); }
};
