#pragma once

#include "engine/ui/controls/spending_button.h"
#include "engine/ui/touch_router.h"
#include "lobby/stage/ComingBack.h"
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
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

class ObtainItemUILogic;

// For tests of all screens: a rich player in the lobby, during all events. Each test opens a part of them:
//
//   AllScreens rig;
//   for (const ScreenType* type : AllScreens::Part(GetParam(), kParts))
//     if (rig.Open(*type)) …
//   rig.ForEachButton(GetParam(), kParts, [&](const AllScreens::Way& way) { rig.Tap(way.taps.back()); … });
//
// SCREEN=Shop in the environment chooses the screens whose class has this in its name. DEEP=1 also tries the buttons
// that a tap or two bring, which takes an hour for all screens.
class AllScreens : public LobbyRig {
public:
  // `Newcomer`: somebody who has little, and whose first tasks are done. They can't open screens that have a ScreenWay.
  enum class Who { Rich, Newcomer };
  // `delay`: s to and from the server. `server`: which one it imitates (SparseServer.h).
  explicit AllScreens(double delay = 0, std::function<localserver::MessageFilter()> server = {},
                      const std::function<void()>& beforeStart = {}, Who who = Who::Rich)
      : LobbyRig({.lobby = {.line = {.delay = delay}}}) {
    if (server) filter = std::move(server);
    if (beforeStart) beforeStart();
    if (who == Who::Newcomer) {
      Login("Ben", 13);
      StartAllEvents(World().lobby);
      World().lobby.Do("tasks", [&] {
        localserver::Player player = Player();
        (*World().lobby.FindCheat("task"))(player, {});
      });
      Step(3);
      return;
    }
    Login("Ann", 40);
    MakeRich(*this);
    World().lobby.Do("money, materials and cards of all kinds", [&] {
      constexpr int kBecomes = 3;  // item_type of what turns into something else, such as vehicles and members
      for (const StdItem& item : GetMetaDataMap<StdItem>()) {
        const std::uint32_t money = CurrencyOf(&item);
        if (money ? money != PROTO_ITEMPACK::CurrencyType_Exp
                  : item.item_type != kBecomes || item.item_to_param1 == PROTO_ITEMPACK::ItemType_Double)
          Player().Give({item.id, money ? 900'000 : 100}, {.show = PROTO_ITEMPACK::emItemShowType_None});
      }
    });
    StartAllEvents(World().lobby);
    screen_ways::Prepare(*this);
    Step(3);
  }

  // Every `parts`th screen of the lobby; with `kAll` also of battles and other editions.
  enum Which { kLobby, kAll };
  static std::vector<const ScreenType*> Part(std::size_t part, std::size_t parts, Which which = kLobby) {
    const char* wanted = std::getenv("SCREEN");
    std::vector<const ScreenType*> all, some;
    for (const ScreenTable::Entry& screen : ScreenTable::Ins().All()) {
      const ScreenType* type = screen.row.type;
      const ScreenWay* way = WayTo(type->name);
      if (way && !way->open) continue;
      if (wanted ? type->name.find(wanted) != type->name.npos : which == kAll || screen.path.starts_with("GuiPrefab/"))
        all.push_back(type);
    }
    for (std::size_t i = part; i < all.size(); i += parts) some.push_back(all[i]);
    return some;
  }

  // Closes all screens, or only leaves them, as a lost connection does. The last tap may have led into a battle, or out
  // of the game.
  void CloseAll() {
    if (!InHall()) Return();
    UISubsystem::ClearAllUI();
    screen_ways::Leave();
    Step(0.1);
  }
  void Leave() {
    const auto home = [this] {
      if (!InHall() || UIHelper::IsLoading()) return GoToHall(), false;
      if (UISubsystem::IsAnimationUI() || ComingBack::Ins().Now() != ComingBack::Phase::Up) return false;
      if (UISubsystem::IsTop<DepotMainUILogic>()) return true;
      UISubsystem::PopAllUI();
      UISubsystem::PushUIPlugin<DepotMainUILogic>();
      Step(0.1);
      return false;
    };
    if (!Until(home)) {
      const Ref<UIBase> top = UISubsystem::GetTopUI();
      FAIL() << (top ? top->GetGameObject()->name : "nothing") << " is open instead of the main screen";
    }
    screen_ways::Leave();
  }

  // As players do, after all others have closed. False if it is part of another one.
  bool Open(const ScreenType& type) {
    CloseAll();
    return OpenNext(type);
  }
  bool OpenNext(const ScreenType& type) {  // over those that are open
    OpenAsPlayersDo(*this, type);
    Step(1);
    return IsOpen(type);
  }
  void CloseReceived() {  // what the player has received meanwhile
    while (UISubsystem::IsTop<ObtainItemUILogic>()) {
      Click("BGSpriteButton");
      Step(1);
    }
  }
  // From where a tap may have led. False if it has closed the screen, or the screen would close itself.
  bool ReturnTo(const ScreenType& type) {
    for (int tries = 0; tries < 10; ++tries) {
      const Ref<UIBase> screen = UISubsystem::GetUI(type);
      if (!InHall() || !UISubsystem::IsExistUI(screen) || screen->IsOutdated()) return false;
      if (UISubsystem::GetTopUI() == screen) return screen->IsVisible();
      UISubsystem::PopUIPlugin();
      Step(0.4);
    }
    return false;
  }
  static bool IsOpen(const ScreenType& type) {
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    return screen && screen->IsVisible();
  }

  // What the player may tap on a screen without leaving the screen or the account.
  enum class Taps { Free, Spend };
  std::vector<ScreenChecks::Tappable> Buttons(const ScreenType& type, Taps which = Taps::Free) const {
    const Ref<engine::Node> root = IsOpen(type) ? UISubsystem::GetUI(type)->GetGameObject() : nullptr;
    auto buttons = ScreenChecks::Tappables();
    std::erase_if(buttons, [&](const ScreenChecks::Tappable& one) {
      const std::string& name = one.node->name;
      return !root || !one.node->IsBelow(*root) ||
             bool(one.node->Get<engine::SpendingButton>()) != (which == Taps::Spend) ||
             name.find("Close") != name.npos || name == "BackLoginButton" || name.find("Account") != name.npos ||
             (wanted && !wanted(*one.node));
    });
    return buttons;
  }
  // The next of these to be tapped, unless all are `known`: the rows of a list and the tabs of a page are of one kind,
  // of which it takes so many.
  using KnownButtons = std::map<std::string, std::set<std::string>>;  // places by kind
  std::optional<ScreenChecks::Tappable> NextButton(const ScreenType& type, KnownButtons& known,
                                                   std::size_t ofEachKind = 1, Taps which = Taps::Free) const {
    std::optional<ScreenChecks::Tappable> next;
    std::string kind;
    for (const ScreenChecks::Tappable& one : Buttons(type, which)) {
      const std::string its = ScreenChecks::KindOf(*one.node);
      const auto& tapped = known[its];
      if ((next && its != kind) || tapped.size() >= ofEachKind || tapped.contains(ScreenChecks::PlaceOf(*one.node)))
        continue;
      kind = its;
      next = one;  // the last one: the first tab is chosen already
    }
    if (next) known[kind].insert(ScreenChecks::PlaceOf(*next->node));
    return next;
  }

  // Buttons of a screen that lead to the last one.
  struct Way {
    const ScreenType* screen;
    std::string name;
    std::vector<engine::Vec2> taps;
  };
  // Calls `tap` for each button, at the end of its way.
  void ForEachButton(std::size_t part, std::size_t parts, const std::function<void(const Way& way)>& tap) {
    const auto screens = Part(part, parts);
    for (const ScreenType* type : screens)
      if (Open(*type))
        for (FindButtons({type, std::string(type->name), {}}); !ways_.empty(); ways_.pop_front()) {
          const Way way = ways_.front();
          if (Follow(way)) tap(way);
        }
    EXPECT_TRUE(screens.empty() || !known_.empty());
  }
  // Adds the buttons that can be reached now, unless earlier ways have shown them.
  void FindButtons(const Way& way) {
    const std::size_t deepest = std::getenv("DEEP") ? 3 : 1;
    if (!InHall() || way.taps.size() >= deepest) return;
    for (const auto& [node, pixel] : ScreenChecks::Tappables()) {
      if ((wanted && !wanted(*node)) || !known_.insert(ScreenChecks::PathOf(*node)).second) continue;
      Way& more = ways_.emplace_back(way);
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
  std::function<bool(const engine::Node& button)> wanted;  // others are left out

  static bool InHall() { return StageSubsystem::CurStateType() == StageType_Depot; }

  // What a test's triggers have written into this table of theirs since the last call.
  std::string Take(const std::string& table) {
    std::string all;
    for (const std::string& what : World().db.Rows<std::string>("SELECT DISTINCT what FROM " + table))
      all += what + "; ";
    World().db.Execute("DELETE FROM " + table);
    return all;
  }

private:
  void GoToHall() {
    if (const auto login = Find("LoginButton")) {
      engine::Module<engine::TouchRouter>().Press(*login);
      Step(5);
    } else if (!InHall() && StageSubsystem::CurStateType() != StageType_Login && !UIHelper::IsLoading()) {
      StageSubsystem::EnterDepotStage();
    }
  }
  bool Return() {
    return Until([this] {
      if (InHall()) return InLobby();
      GoToHall();
      return false;
    });
  }

  std::set<std::string> known_;
  std::deque<Way> ways_;
};
