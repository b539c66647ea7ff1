#pragma once

#include "core/state/RunDatas.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"
#include "ui/uibase.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

// The content of the lobby's main screen. Each feature adds its own in a file that ends with "Entrance.cpp", with one
// function that is named like the file:
//
//   // garage/paint/PaintEntrance.cpp
//   void PaintEntrance(MainEntrances& main) {
//     main.Add({.name = "CoatingButton", .place = MainPlace::Menu, .order = 40, .text = "ID_Coating",
//               .function = FunctionType::Paint, .open = Opens<PaintMainNewUILogic>(),
//               .red = [] { return PaintDataManager::Ins().PaintIsExistRedPoint(); }, .marksNew = true});
//   }
//
// The button appears as soon as its screen exists. It is a copy of data/ui/lobby/MainButton.ui, or of the layout that
// has its name; its icon is the look "main.CoatingButton" (data/ui/<folder>/skin.txt). All records are evaluated
// several times a second, so nobody has to notify the main screen of changes.
//
// Events are pages of the carousel instead (ActivityPageUILogic.h): `.page` has a row in StdActivityPage, `.shown` and
// `.ends` ask the calendar (state/activities/ActivityDatas.h). Without that row there is a button.

enum class MainPlace {
  Menu,     // left, the player's own things; 12 at most
  Options,  // top right, signs without words; 8 at most
  Offers,   // right, below the carousel: the first 3 that are shown
  Events,   // left of the carousel
  Modes,    // the ways into battle: cards above the play button. With a single one the play button takes it at once
  Own,      // an object that the layout has under this name
};

// What a click does. Without the screen that it opens there is no button.
struct Opening {
  const ScreenType* screen = nullptr;
  std::function<void()> run;
};
template <class T> Opening Opens(Param param = {}) {
  return {&kScreenType<T>, [param] { UISubsystem::PushUIPlugin<T>(nullptr, param); }};
}
template <class T> Opening OpensBy(std::function<void()> run) { return {&kScreenType<T>, std::move(run)}; }

struct MainEntrance {
  std::string_view name;  // of the button
  MainPlace place = MainPlace::Menu;
  int order = 0;                               // among its neighbours
  std::string_view text{};                     // id of its caption
  FunctionType function = FunctionType::None;  // unlocked by a rank; StdFunctionOpen defines how it looks until then
  std::vector<FunctionType> locks{};           // further ones that it leads to; they don't decide whether it is seen
  Opening open{};
  std::string_view sound{};       // by its description (ui/UISoundPlayer.h), besides the common click
  std::string_view event{};       // for the advertising channels
  std::function<bool()> shown{};  // asked several times a second
  // How many things wait for the player there: a red dot. Dots are only useful while there are few (a test counts
  // them), so keep them for rewards that can be claimed. `reminds`: it isn't urgent. Opening the button then removes
  // the dot until tomorrow, or until more things wait than the player has left there. `marksNew`: it has a dot from its
  // unlocking until it is first opened. Only a few dots of these two kinds are visible at once; the next ones appear
  // when the player has opened those.
  std::function<int()> red{};
  bool reminds = false, marksNew = false;
  std::function<bool()> beckons{};      // a finger points at it, instead of the play button
  std::function<std::string()> hint{};  // what it explains to a mouse or finger that rests on it
  std::function<void()> ask{};          // requests its data each time the main screen opens
  std::function<void(const Ref<engine::Node>& button)> tick{};  // as often as `red`: for countdowns and tags
  int page = 0;                                                 // its id in the carousel (StdActivityPage)
  std::function<std::int64_t()> ends{};                         // Unix time that its page counts down to
};

// What the play button does directly instead of offering the modes: it returns to where the player still is ("Back to
// the team"), or starts another battle like the last one.
struct MainReturn {
  int order = 0;       // the first one that is due is used
  bool modes = false;  // the small button beside it still offers the modes
  std::string_view text{};
  std::function<bool()> due{};
  std::function<void()> open{};
};

// Greets the player after each login, one after the other (Arrival.h).
struct MainGreeting {
  int order = 0;
  std::function<bool()> due{};
  Opening open{};
  bool offer = false;  // sells something: one of these is enough
  // also whenever the player returns to the main screen; `open` must end the reason that makes it due
  bool later = false;
};

class MainEntrances : public RunDatas<MainEntrances> {
public:
  MainEntrances();  // with all that the build has gathered
  void Clear();     // for tests with their own entrances

  void Add(MainEntrance entrance);
  void Return(MainReturn way);
  void Greet(MainGreeting greeting);
  // A panel with a class and a layout file of its own, in the box of the main screen that has this name. It is shown
  // and hidden with the screen; an empty box takes no room.
  template <class T> void Panel(std::string_view box) {
    panels_.push_back({box, kScreenType<T>.name, [] { return std::unique_ptr<UIBase>(std::make_unique<T>()); }});
  }

  struct PanelRow {
    std::string_view box, layout;
    std::unique_ptr<UIBase> (*create)();
  };
  // In their order. Pointers to entrances stay valid.
  std::span<const std::unique_ptr<const MainEntrance>> All() const { return all_; }
  std::span<const MainReturn> Returns() const { return returns_; }
  std::span<const MainGreeting> Greetings() const { return greetings_; }
  std::span<const PanelRow> Panels() const { return panels_; }
  const MainEntrance* Find(std::string_view name) const;

  static void Open(std::string_view name);  // as a click on that button does
  static void Open(const MainEntrance& entrance);
  static void Return();  // the player is back on the main screen

  // The current values of the records.
  static bool IsWritten(const Opening& opening);  // its screen
  static bool IsShown(const MainEntrance& entrance);
  static bool IsLocked(const MainEntrance& entrance);  // seen, but a higher rank opens it
  static bool IsRed(const MainEntrance& entrance);
  static bool Beckons(const MainEntrance& entrance);

  // While the sign of a function that a new rank opens flies to its button, that has its place already.
  void SetArriving(FunctionType function, bool arriving);

private:
  bool TakesTurn(const MainEntrance& entrance, bool due);

  std::vector<std::unique_ptr<const MainEntrance>> all_;
  std::vector<MainReturn> returns_;
  std::vector<MainGreeting> greetings_;
  std::vector<PanelRow> panels_;
  std::vector<FunctionType> arriving_;
  const MainEntrance* opened_ = nullptr;         // where the player is, or was last
  std::map<const MainEntrance*, double> turns_;  // entrances whose reminder is visible, and when it was last due
};

using EntranceRecords = void(MainEntrances& main);
std::span<EntranceRecords* const> AllEntrances();  // gathered by the build
