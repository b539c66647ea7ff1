#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>
#include <string_view>
#include <vector>

// What an event with tasks for several days or weeks holds, for its screen and for the server: the first week, the
// carnivals and the return of veterans have rows in StdCarnival…, the fortnight in StdHalfMonth….
struct EventPlan {
  struct Tab {
    int id = 0;
    std::string_view name{};  // a text id
  };
  struct Day {
    int id = 0;
    int day = 0;  // of the event, from 1 on: then it opens. 0: never
    std::string_view name{};
    std::uint32_t prize = 0;     // an item that it shows; 0: none
    std::string_view picture{};  // shown instead of the prize's own: an icon, or a crew member's portrait
    bool portrait = false;
    bool bright = true;  // the picture is already in colour before the day opens
    std::vector<Tab> tabs{};
    bool preview = true;        // it can be looked at before it opens
    std::string_view bubble{};  // the main screen's announcement on the days before; empty: none
  };
  struct Task {
    std::uint32_t id = 0;
    int day = 0, tab = 0;      // ids
    int condition = 0;         // StdTaskComplete
    std::string_view text{};   // a text id; empty: what the condition asks for
    std::string_view about{};  // a text id: its explanation
    bool counts = true;        // shows how far it is
    std::int64_t points = 0;   // that open boxes
    int jump = 0;              // where it is done: StdQuickJump
    Items rewards{};
  };
  struct Offer {
    std::uint32_t id = 0;
    int day = 0, tab = 0;
    std::string_view name{};
    ItemCount price{};        // with the discount
    std::int64_t before = 0;  // without
    Items goods{};
    bool reminds = false;  // a red dot as long as the player can pay it
  };
  struct Box {
    std::uint32_t id = 0;
    std::int64_t needs = 0;  // points
    std::string_view name{};
    std::string_view icon{}, ground{}, openGround{};  // sprites; empty: the usual box
    bool last = false;                                // the event's prize. Its icon is a texture of vehicles
    std::string_view about{};                         // a line about it
    Items rewards{};
  };
  static bool IsReached(const Day* day, int today) { return day && day->day > 0 && day->day <= today; }

  std::string_view title{}, titlePicture{};
  std::string_view titleGround{};  // a sprite behind the title; empty: none
  std::vector<Day> days;           // in their order
  std::vector<Task> tasks;
  std::vector<Offer> offers;
  std::vector<Box> boxes;  // the nearest first

  const Day* FindDay(int id) const;
  // The first match; null: there is none.
  const Task* FindTask(std::uint32_t id) const;
  const Offer* FindOffer(std::uint32_t id) const;
  const Box* FindBox(std::uint32_t id) const;
  // The main screen announces this task's prize on the days before, so what is done on them counts.
  bool IsAnnounced(const Task& task) const;
};

EventPlan CarnivalPlan(int group);   // StdCarnivalGroup
EventPlan HalfMonthPlan(int group);  // StdHalfMonthGroup
