#pragma once

#include "base/Format.h"
#include "engine/ui/controls/spending_button.h"
#include "net/session/NetSession.h"
#include "tests/rig/ScreenLooks.h"

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class ToastUILogic;

// Buys, claims, draws and upgrades whatever the screens offer, and expects that
// - each button does something,
// - the player could read how much money it takes,
// - the screen then shows the new state by itself, not only when something else changes.
//
//   ScreenActions actions(rig);
//   actions.UseAll(*type);
class ScreenActions {
public:
  explicit ScreenActions(AllScreens& game) : rig_(game) {
    NetTap::Ins().sent += [sent = sent_](SocketType, const MessageObject&) { ++*sent; };
    rig_.World().db.Execute(R"(
      CREATE TEMP TABLE paid (what);
      CREATE TEMP TRIGGER paid_money BEFORE INSERT ON money
        WHEN NEW.amount < (SELECT amount FROM money WHERE role = NEW.role AND currency = NEW.currency) BEGIN
        INSERT INTO paid SELECT amount - NEW.amount FROM money WHERE role = NEW.role AND currency = NEW.currency; END;)");
  }

  // Those of the screen itself, then those in its tabs and cells.
  void UseAll(const ScreenType& type) {
    constexpr int kMostWays = 12;
    constexpr std::size_t kOfEachKind = 3;
    rig_.Open(type);
    UseShown(type, {});
    AllScreens::KnownButtons known;
    for (int ways = 0; ways < kMostWays && (rig_.ReturnTo(type) || rig_.Open(type)); ++ways) {
      const auto button = rig_.NextButton(type, known, kOfEachKind);
      if (!button) break;
      if (IsAction(*button->node)) continue;
      const Way way{" > " + button->node->name, {button->pixel}};
      rig_.Tap(button->pixel);
      rig_.Step(0.5);
      if (UISubsystem::GetTopUI() == UISubsystem::GetUI(type)) UseShown(type, way);
    }
  }

private:
  struct Way {  // to the buttons, by a tab or cell
    std::string name;
    std::vector<engine::Vec2> taps;
  };

  // Golden buttons do what the screen is for, and others spend something.
  static bool IsAction(const engine::Node& node) {
    return node.Get<engine::SpendingButton>() || ScreenChecks::LookOf(node) == "button.main";
  }
  std::vector<ScreenChecks::Tappable> ActionsOn(const engine::Node& root) const {
    auto buttons = ScreenChecks::Tappables();
    std::erase_if(buttons, [&root](const auto& one) { return !one.node->IsBelow(root) || !IsAction(*one.node); });
    return buttons;
  }

  void UseShown(const ScreenType& type, const Way& way) {
    constexpr int kMost = 12;
    for (int time = 0; time < kMost && AllScreens::IsOpen(type); ++time) {
      const auto actions = ActionsOn(*screen_looks::RootOf(type));
      const auto next = std::ranges::find_if(
          actions, [this](const auto& one) { return used_.insert(ScreenChecks::KindOf(*one.node)).second; });
      if (next == actions.end()) break;
      const std::string name = Format("{0}{1} > {2}", type.name, way.name, next->node->name);
      if (Use(type, *next, name) && rig_.ReturnTo(type)) {
        ExpectItFollows(type, name);
      } else if (rig_.Open(type)) {
        for (const engine::Vec2 tap : way.taps) rig_.Tap(tap);
        rig_.Step(0.5);
      }
    }
  }

  // Also agrees to what is asked then. False if the server has heard nothing.
  bool Use(const ScreenType& type, const ScreenChecks::Tappable& action, const std::string& name) {
    constexpr int kMostQuestions = 3;
    UISubsystem::DestoryClearUp<ToastUILogic>();
    rig_.Step(engine::SpendingButton::kReading + 0.1);
    rig_.Take("paid");
    const int before = *sent_;
    const std::size_t shown = CountShown();
    const ScreenLook look = screen_looks::Now(type);
    std::set<std::int64_t> read = Numbers();
    rig_.Tap(action.pixel);
    rig_.Step(0.8);
    if (*sent_ == before && AllScreens::InHall() && shown == CountShown() &&
        LookDifferences().Same(look, screen_looks::Now(type)))
      ADD_FAILURE() << name << " does nothing";
    for (int questions = 0; questions < kMostQuestions; ++questions) {
      const auto answers = Answers();
      if (answers.empty()) break;
      read.merge(Numbers());
      rig_.Step(engine::SpendingButton::kReading);
      rig_.Tap(answers.back().pixel);
      rig_.Step(0.8);
    }
    rig_.Step(1);
    for (const std::int64_t paid : rig_.World().db.Rows<std::int64_t>("SELECT what FROM paid"))
      EXPECT_TRUE(read.contains(paid)) << name << " has taken " << paid << ", which could be read nowhere";
    return *sent_ != before;
  }
  static std::size_t CountShown() {
    static constexpr std::string_view kRipple = "razi_ui_razi_dianjikuosan";  // below each finger
    return std::size_t(std::ranges::count_if(engine::ShownWidgets(), [](const engine::ShownWidget& one) {
      return one.alpha >= 0.01f && ScreenChecks::PathOf(one.widget->Node()).find(kRipple) == std::string::npos;
    }));
  }
  // The golden buttons of a dialog over the screen.
  static std::vector<ScreenChecks::Tappable> Answers() {
    auto buttons = ScreenChecks::Tappables();
    std::erase_if(buttons, [](const auto& one) {
      const std::string path = ScreenChecks::PathOf(*one.node);
      return !IsAction(*one.node) || path.find("Dialog") == path.npos;
    });
    return buttons;
  }

  // All that can be read now.
  static std::set<std::int64_t> Numbers() {
    std::set<std::int64_t> numbers;
    for (const engine::ShownWidget& one : engine::ShownWidgets()) {
      const auto label = one.widget->Node().Get<engine::Label>();
      if (!label || one.alpha < 0.01f) continue;
      std::string digits;
      for (const char c : label->Text() + " ") {
        if (std::isdigit(static_cast<unsigned char>(c))) {
          digits += c;
        } else if (c != ',' && !digits.empty()) {
          numbers.insert(std::stoll(digits.substr(0, 15)));
          digits.clear();
        }
      }
    }
    return numbers;
  }

  // Each changed balance lets an open screen read all data again.
  void ExpectItFollows(const ScreenType& type, const std::string& action) {
    constexpr std::uint32_t kFuel = 2003;
    constexpr double kAnimation = 4, kClocks = 61;  // s; until then all clocks have changed
    LookDifferences& differences = changing_[&type];
    rig_.Step(kAnimation);
    if (!rig_.ReturnTo(type)) return;
    const ScreenLook earlier = screen_looks::Now(type);
    rig_.Step(1.1);
    differences.Learn(earlier, screen_looks::Now(type));
    const auto readAgain = [&] {
      rig_.Player().Give({kFuel, 1}, {.show = PROTO_ITEMPACK::emItemShowType_None});
      rig_.Step(0.3);
      return screen_looks::Now(type);
    };
    const ScreenLook before = screen_looks::Now(type), now = readAgain();
    if (differences.Same(before, now)) return;
    rig_.Step(kClocks);
    if (!AllScreens::IsOpen(type)) return;  // its offer has ended
    differences.Learn(now, screen_looks::Now(type));
    differences.Learn(now, readAgain());
    EXPECT_EQ(differences.Report(now, before), "") << action << " leaves + instead of -, until something else changes";
  }

  AllScreens& rig_;
  const std::shared_ptr<int> sent_ = std::make_shared<int>(0);  // requests to servers
  std::set<std::string> used_;                                  // kinds of buttons
  std::map<const ScreenType*, LookDifferences> changing_;
};
