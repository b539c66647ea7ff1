/*
 * Finds things on the battle HUD that are drawn over a text or a button. Covered() walks the shown
 * widgets, compares each with the texts and touch areas that came before it and returns one line
 * per clash, so an empty string means success. HudOverlaps::Begin() sets up a battle for one
 * Situation, and Do() performs one action by key or touch. Screen, settings and UI are global, so
 * Begin() sets them anew before it pushes the UI.
 */
#include "battle/hud/BattleActions.h"
#include "battle/hud/HudModes.h"
#include "battle/weapons/skills/EffectSkill.h"
#include "core/setting/GameSetting.h"
#include "engine/input.h"
#include "engine/render/screen.h"
#include "engine/ui/touch.h"
#include "tests/rig/HudRig.h"
#include "tests/rig/ScreenChecks.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using engine::Node;
using engine::Rect;

namespace {

// Its size, as shares of the screen's width and height.
engine::Vec2 ShareOf(const Node& node) {
  const Rect area = ScreenChecks::OnScreen(*node.Get<engine::Widget>());
  const auto& screen = engine::Module<engine::Screen>();
  return {area.width / float(screen.width), area.height / float(screen.height)};
}

// What stands together: the outermost object around it that doesn't fill the screen. Null if there is none.
const Node* GroupOf(const Node& node) {
  // A node fills the screen only if both shares reach this. A bar of 1000 x 75 on a screen of 1000
  // x 750 has the shares 1.0 and 0.1, so it can still be a group.
  constexpr float kFills = 0.8f;
  const Node* group = nullptr;
  // Each fitting parent replaces the one before, so the last one kept is the outermost. The walk
  // ends at the first parent without a widget.
  for (const Node* one = &node; one && one->Get<engine::Widget>(); one = one->Parent().get())
    if (const engine::Vec2 share = ShareOf(*one); std::min(share.x, share.y) < kFills) group = one;
  return group;
}

// The panel that shows it: what its layout calls its root.
const Node* PanelOf(const Node& node) {
  const Ref<Node> all = GameArenaManager::CanvasRootGameObject();
  const Node* panel = &node;
  while (panel->Parent() && panel->Parent() != all) panel = panel->Parent().get();
  return panel;
}

// Panels that the player has opened over the others, such as the large map.
std::set<const Node*> Opened() {
  // Of the area, not of one side: a group of 600 x 400 on 1000 x 750 has 0.6 * 0.53 = 0.32 and
  // counts; a full-width bar of a tenth of the height has 0.1 and doesn't.
  constexpr float kLarge = 0.25f;  // share of the screen
  std::set<const Node*> opened;
  for (const engine::ShownWidget& one : engine::ShownWidgets())
    if (const Node* group = GroupOf(one.widget->Node()); group && ShareOf(*group).x * ShareOf(*group).y > kLarge)
      opened.insert(PanelOf(*group));
  return opened;
}

// Signs over vehicles and flags, and numbers that rise from them, look for free places themselves.
bool IsSign(const Node& node) {
  const std::string path = ScreenChecks::PathOf(node);
  return std::ranges::any_of(AllHudPanels(), [&](const HudPanelRow& row) {
    return row.layer == GameUtil::ECANVAS_SORTING_LAYER::DEFAULT && path.find(row.layout) != std::string::npos;
  });
}

// Texts and buttons over which something else is drawn.
std::string Covered() {
  constexpr float kRim = 3;  // pixels
  struct Part {
    const Node *node, *group;
    Rect area;
  };
  // Filled in the order of ShownWidgets(), which has to run from back to front: what comes later
  // is taken to lie on top.
  std::vector<Part> below;
  std::set<std::string> found;
  const std::set<const Node*> opened = Opened();
  for (const engine::ShownWidget& one : engine::ShownWidgets()) {
    const Node& node = one.widget->Node();
    const Node* const group = GroupOf(node);
    const auto* label = dynamic_cast<const engine::Label*>(one.widget);
    const bool text = label && !label->Text().empty(), drawn = text || !ScreenChecks::LookOf(node).empty();
    // Skips what has no group because it fills the screen, and what is nearly transparent: an
    // alpha of 0.5 with a colour alpha of 0.1 gives 0.05.
    if (!group || !drawn || one.alpha * one.widget->color.a < 0.1f || IsSign(node)) continue;
    const Rect area = ScreenChecks::OnScreen(node, text ? ScreenChecks::TextArea(*label) : one.widget->Area());
    for (const Part& part : below) {
      // The nearer right edge minus the farther left one, negative if they are apart. Spans of 0
      // to 100 and 90 to 150 share 100 - 90 = 10 pixels.
      const float width = std::min(area.x + area.width, part.area.x + part.area.width) - std::max(area.x, part.area.x),
                  height =
                      std::min(area.y + area.height, part.area.y + part.area.height) - std::max(area.y, part.area.y);
      // Parts of one group may overlap, as a caption does on its button. Only the upper node is
      // looked up in opened, so a panel that isn't opened still may not cover the texts of one
      // that is.
      if (part.group != group && width > kRim && height > kRim && !opened.contains(PanelOf(node)))
        found.insert(ScreenChecks::PathOf(*group) + " over " + ScreenChecks::PathOf(*part.node) + '\n');
    }
    // Added after the comparison, so that no widget is compared with itself. Pictures without a
    // touch area may be covered, but were checked above for what they cover.
    if (text || node.Get<engine::TouchArea>()) below.push_back({&node, group, area});
  }
  std::string all;
  for (const std::string& one : found) all += one;
  return all;
}

// Null stands for widgets that fill the screen. Nodes are compared by address, so two results can
// be compared only within one rig.
std::set<const Node*> Groups() {
  std::set<const Node*> all;
  for (const engine::ShownWidget& one : engine::ShownWidgets())
    if (one.alpha > 0) all.insert(GroupOf(one.widget->Node()));
  return all;
}

struct Situation {
  const char* name;
  int vehicle = 12001;
  bool fingers = false, spectator = false, destroyed = false, otherControls = false;
};

struct HudOverlaps : testing::TestWithParam<Situation> {
  // On the narrowest screen and with the longest words.
  static std::unique_ptr<HudRig> Begin(const Situation& now, EBattleMode mode = EBattleMode::EBattleModeNormal) {
    const bool race = mode == EBattleMode::EBattleModeRacingRazi;
    auto hud = std::make_unique<HudRig>(mode, race ? 6 : 10, now.spectator);
    // Set before the UI is pushed below, like the language, the settings and the vehicle, so that
    // the panels start out with them.
    engine::Module<engine::Screen>() = {1000, 750};
    hud->Speak(SystemLanguage::Russian);
    GameSetting::RightCameraKickoff.Set(!now.otherControls);
    GameSetting::AutoManualControl.Set(!now.otherControls);
    if (!now.spectator) {
      hud->arena.RemoveVehicle(1);
      hud->arena.CreateRemoteVehicle({.VType = ::EVehicleType::Vehicle_Razi,
                                      .ArenaCamp = 1,
                                      .VehicleID = 1,
                                      .Name = "Player",
                                      .StdVehicleID = now.vehicle,
                                      .LocalPlayer = true,
                                      .Race = race});
      for (std::uint32_t id = 0; const std::uint32_t ability : {7005, 7007, 7010, 7011, 7015})
        CreateCommonEffectSkill(hud->Vehicle(1), {.instID = ++id, .stdID = ability, .level = 1, .type = 1});
    }
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<ArenaBattleUI>();
    hud->Begin();
    if (now.fingers)
      for (const char* touch : {"touch 1 down 5 5", "touch 1 up 5 5"}) hud->Play(touch);
    if (now.destroyed) {
      VehicleBase& own = hud->Vehicle(1);
      // Longer than a test takes: 2.5 + 0.3 s pass here and 0.2 s in each Do(), 3.2 s with two
      // actions.
      own.ReliveTime = 20;
      own.SetHp(0);
      own.OnDie(0, false, 0);
      hud->Step(2.5);  // until it is told who did it
    }
    hud->Step(0.3);
    return hud;
  }
  static void Do(HudRig& hud, const BattleActionRow& row, bool fingers) {
    // An action without a key, or whose button isn't shown at the moment, only lets time pass.
    if (!fingers) {
      if (row.keys[0]) hud.Play("key " + engine::key::Name(row.keys[0]) + " tap");
    } else if (*row.button && hud.Shown(row.button)) {
      const engine::Vec2 at = engine::ToScreen(*hud.Find(row.button));
      for (const char* how : {"down", "up"}) hud.Play(Format("touch 1 {0} {1} {2}", how, at.x, at.y));
    }
    hud.Step(0.2);
  }
};

}  // namespace

// Whatever players do, and whatever they do next, they can read all texts and reach all buttons.
TEST_P(HudOverlaps, NothingCoversTextsOrButtons) {
  std::vector<const BattleActionRow*> shows;  // something, or hides it
  for (const BattleActionRow& row : BattleActions::All()) {
    const auto hud = Begin(GetParam());
    const auto before = Groups();
    Do(*hud, row, GetParam().fingers);
    if (Groups() != before) shows.push_back(&row);
    EXPECT_EQ(Covered(), "") << row.button;
  }
  // Without this, the loop over pairs could pass by having nothing to do.
  EXPECT_FALSE(shows.empty());
  for (const BattleActionRow* first : shows)
    for (const BattleActionRow* then : shows) {
      // Takes each pair once: of A, B and C it plays B then A, C then A, and C then B.
      if (then == first) break;
      const auto hud = Begin(GetParam());
      Do(*hud, *first, GetParam().fingers);
      Do(*hud, *then, GetParam().fingers);
      EXPECT_EQ(Covered(), "") << first->button << ", then " << then->button;
    }
}
INSTANTIATE_TEST_SUITE_P(, HudOverlaps,
                         testing::Values(Situation{.name = "Keys"}, Situation{.name = "Fingers", .fingers = true},
                                         Situation{.name = "OtherControls", .fingers = true, .otherControls = true},
                                         Situation{.name = "Helicopter", .vehicle = 110037, .fingers = true},
                                         Situation{.name = "Artillery", .vehicle = 110034},
                                         Situation{.name = "Destroyed", .fingers = true, .destroyed = true},
                                         Situation{.name = "Spectator", .spectator = true}),
                         [](const auto& test) { return std::string(test.param.name); });

// With the panels of each.
TEST(HudOverlapsOfRules, NothingCoversTextsOrButtons) {
  for (int rules = 1; rules < 200; ++rules)
    for (const bool fingers : {false, true}) {
      const auto mode = EBattleMode(rules);
      // Numbers are tried instead of a list of modes; one for which the table gives the row of
      // another mode is skipped.
      if (HudMode::Of(mode).mode != mode) continue;
      const auto hud = HudOverlaps::Begin({.name = "", .fingers = fingers}, mode);
      EXPECT_EQ(Covered(), "") << "EBattleMode " << rules << (fingers ? ", with fingers" : "");
      HudOverlaps::Do(*hud, BattleActions::Of(BattleAction::Scope), fingers);
      EXPECT_EQ(Covered(), "") << "EBattleMode " << rules << (fingers ? ", with fingers" : "") << ", in the scope";
    }
}
