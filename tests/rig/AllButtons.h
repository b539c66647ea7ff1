#pragma once

#include "engine/ui/touch_router.h"
#include "protocol/tables.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "tests/rig/AllEvents.h"
#include "tests/rig/RichAccount.h"
#include "tests/rig/ScreenChecks.h"
#include "tests/rig/ScreenWays.h"
#include "ui/ScreenTable.h"

#include <cstdlib>
#include <deque>
#include <functional>
#include <set>
#include <string>
#include <vector>

// A rich player in the lobby, during all events, who tries each button of each screen:
//
//   AllButtons rig(0.3);                                          // s of delay to and from the server
//   rig.ForEachButton(part, parts, [&](const AllButtons::Way& way) { rig.Tap(way.taps.back()); … });
//
// With DEEP=1 also the buttons that a tap or two bring, which takes an hour. SCREEN=ShopMainUILogic tries one screen.
class AllButtons : public LobbyRig {
public:
  explicit AllButtons(double delay, std::function<localserver::MessageFilter()> server = {})
      : LobbyRig({.lobby = {.line = {.delay = delay}}}) {
    if (server) filter = std::move(server);
    Login("Ann", 40);
    MakeRich(*this);
    World().lobby.Do("money of all kinds", [&] {
      for (const StdItem& item : GetMetaDataMap<StdItem>())
        if (const std::uint32_t money = CurrencyOf(&item); money && money != PROTO_ITEMPACK::CurrencyType_Exp)
          Player().Give({item.id, 900'000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    });
    StartAllEvents(World().lobby);
    screen_ways::Prepare(*this);
    Step(3);
  }

  // Buttons of a screen that lead to the last one.
  struct Way {
    const ScreenType* screen;
    std::string name;
    std::vector<engine::Vec2> taps;
  };

  // What a test's triggers have written into this table of theirs since the last call.
  std::string Take(const std::string& table) {
    std::string all;
    for (const std::string& what : World().db.Rows<std::string>("SELECT DISTINCT what FROM " + table))
      all += what + "; ";
    World().db.Execute("DELETE FROM " + table);
    return all;
  }

  static bool InHall() { return StageSubsystem::CurStateType() == StageType_Depot; }
  // A tap may have led into a battle, or out of the game.
  bool Return() {
    return Until([this] {
      if (const auto login = Find("LoginButton")) engine::Module<engine::TouchRouter>().Press(*login);
      if (InHall()) return InLobby();
      if (!UIHelper::IsLoading()) StageSubsystem::EnterDepotStage();
      return false;
    });
  }
  bool Open(const ScreenType& type) {
    if (!InHall() && !Return()) return false;
    UISubsystem::ClearAllUI();
    screen_ways::Leave();
    Step(0.1);
    if (!OpenAsPlayersDo(*this, type)) return false;
    Step(1);
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    return screen && screen->IsVisible();
  }

  // Adds the buttons that can be reached now, unless earlier ways have shown them.
  void FindButtons(const Way& way) {
    const std::size_t deepest = std::getenv("DEEP") ? 3 : 1;
    if (!InHall() || way.taps.size() >= deepest) return;
    for (const auto& [node, pixel] : ScreenChecks::Tappables()) {
      if ((wanted && !wanted(*node)) || !known.insert(ScreenChecks::PathOf(*node)).second) continue;
      Way& more = ways.emplace_back(way);
      more.name += " > " + node->name;
      more.taps.push_back(pixel);
    }
  }

  bool Follow(const Way& way) {
    if (!Open(*way.screen)) return false;
    for (std::size_t i = 0; i + 1 < way.taps.size(); ++i) {
      Tap(way.taps[i]);
      Step(1);
    }
    return true;
  }

  // Opens the part's screens, and calls `opened` for each.
  void ForEachScreen(std::size_t part, std::size_t parts, const std::function<void(const ScreenType& type)>& opened) {
    const char* one = std::getenv("SCREEN");
    const auto& screens = ScreenTable::Ins().All();
    for (std::size_t i = one ? 0 : part; i < screens.size(); i += one ? 1 : parts) {
      const ScreenType& type = *screens[i].row.type;
      if (one ? type.name != one : !screens[i].path.starts_with("GuiPrefab/")) continue;
      if (Open(type)) opened(type);
    }
  }
  // Calls `tap` for each button, at the end of its way.
  void ForEachButton(std::size_t part, std::size_t parts, const std::function<void(const Way& way)>& tap) {
    ForEachScreen(part, parts, [&](const ScreenType& type) {
      for (FindButtons({&type, std::string(type.name), {}}); !ways.empty(); ways.pop_front()) {
        const Way way = ways.front();
        if (Follow(way)) tap(way);
      }
    });
    EXPECT_TRUE(known.size());
  }

  std::function<bool(const engine::Node& button)> wanted;  // others are left out

private:
  std::set<std::string> known;
  std::deque<Way> ways;
};
