// What a player holds works again after whatever has interrupted it, and ends when they let go.
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/util/Geometry.h"
#include "engine/ui/touch.h"
#include "io/input/Joystick.h"
#include "tests/rig/BattleRig.h"

#include <random>

namespace {

constexpr std::uint32_t kTank = 110024, kMidge = 110037;  // a helicopter

struct HeldKeys : testing::Test {
  localserver::Seat& Own() { return *battle.Battle().Find(1); }
  void Press(const std::string& key, const char* how, double seconds = 0.5) {
    battle[0].Play("key " + key + " " + how);
    battle.Run(seconds);
  }
  std::uint32_t Shots(double seconds) {  // fired in this time
    const std::uint32_t before = Own().stats[BATTLEPROP::EBattleStatAtkCount];
    battle.Run(seconds);
    return Own().stats[BATTLEPROP::EBattleStatAtkCount] - before;
  }
  float Way(double seconds) {  // metres
    const engine::Vec3 from = battle[0].Place(1);
    battle.Run(seconds);
    return GameUtil::DistanceWithoutY(battle[0].Place(1), from);
  }

  BattleRig battle{{.players = 2, .vehicle = kMidge}};
};

}  // namespace

TEST_F(HeldKeys, FireAgainAfterAScreenAndARespawn) {
  Press("left-button", "down");
  for (const char* screen : {"m", "escape"}) {
    Press(screen, "tap", 1);
    EXPECT_EQ(Shots(4), 0u) << screen;
    Press(screen, "tap");
    EXPECT_GT(Shots(4), 0u) << screen;
  }
  battle.Battle().Kill(Own(), *battle.Battle().Find(2));
  EXPECT_TRUE(battle.Until([this] { return !Own().dead; }));
  EXPECT_GT(Shots(4), 0u);
  Press("left-button", "up", 1);
  EXPECT_EQ(Shots(4), 0u);
}

TEST_F(HeldKeys, FireAfterTheChat) {
  Press("return", "tap");
  Press("left-button", "down");
  EXPECT_EQ(Shots(2), 0u);
  Press("return", "tap");
  EXPECT_GT(Shots(4), 0u);
  Press("return", "tap");
  Press("left-button", "up", 1);
  EXPECT_EQ(Shots(4), 0u);
}

TEST_F(HeldKeys, SlideAgainAfterAScreen) {
  Press("q", "down");
  Press("tab", "down");
  Press("tab", "up");
  EXPECT_GT(Way(1), 5);
  Press("q", "up", 1);
  for (const char* screen : {"escape", "return"}) {
    for (const char* how : {"down", "up"}) {  // under the screen
      Press(screen, "tap", 1);
      Press("e", how);
      Press(screen, "tap", 1);
      EXPECT_EQ(Way(1) > 5, how == std::string("down")) << screen;
    }
  }
}

TEST_F(HeldKeys, SlideToTheNewestSide) {
  const auto aside = [this] {  // metres to the right
    const engine::Vec3 from = battle[0].Place(1);
    const float angle = battle[0].In([] { return GameArenaManager::Manager()->GetVehicle(1)->GetAngle(); });
    battle.Run(1);
    return Dot(battle[0].Place(1) - from, GameUtil::GetAngleVector(angle + 90));
  };
  for (const auto& [first, then, way] : {std::tuple{"q", "e", 1}, std::tuple{"e", "q", -1}}) {
    Press(first, "down");
    Press(then, "down", 1);
    EXPECT_GT(aside() * float(way), 5) << then;
    Press(then, "up", 1);
    EXPECT_LT(aside() * float(way), -5) << first;
    Press(first, "up", 1);
  }
}

namespace {

// Presses, lets go and interrupts at random, and knows what the vehicle must do then.
class RandomHands {
public:
  enum Device { kKeys, kFingers };
  RandomHands(Device device, std::uint32_t vehicle, int seed)
      : device_(device), vehicle_(vehicle), random_(std::uint32_t(seed)) {
    if (device_ == kFingers) Tap({1, 1});  // the last input decides which controls there are
    battle_.Run(1);
  }

  // One thing that happens in a battle. False if the vehicle doesn't do afterwards what is held.
  bool Round() {
    if (++rounds_ % 5 == 0) battle_.Battle().MoveTo(Own(), home_);  // away from houses and the map's edge
    Stop();
    events_ += Format("\n{0}:", rounds_);
    Happen();
    battle_.Run(kSettles);
    const std::string does = Does(), must = Must();
    events_ += " -> " + does;
    EXPECT_EQ(does, must) << "after" << events_;
    return does == must;
  }

private:
  // Until a letter that was typed last counts, and the vehicle has its orders from the server.
  static constexpr double kSettles = 0.8;  // s
  enum Screen { kNone, kMap, kOptions, kChat, kDialog, kPlayers };
  struct Control {
    const char *key, *button;  // the button is for fingers
  };
  static constexpr Control kControls[] = {
      {"left-button", "FireButton"}, {"space", nullptr},        {"a", "PadLeft"}, {"d", "PadRight"},
      {"q", "ShiftLeftButton"},      {"e", "ShiftRightButton"}, {"w", nullptr},   {"tab", nullptr}};
  static constexpr Control kTapped[] = {{"1", "FireButton"},   {"2", "SkillButton1"}, {"g", "SkillButton4"},
                                        {"g", "SkillButton4"}, {"x", "CancelButton"}, {"tab", nullptr}};

  localserver::Seat& Own() { return *battle_.Battle().Find(1); }
  int Below(int end) { return int(random_() % std::uint32_t(end)); }
  void Play(const std::string& event) {
    events_ += " " + event;
    battle_[0].Play(event);
  }
  void Tap(engine::Vec2 at) {
    for (const char* how : {"down", "up"}) Play(Format("touch 9 {0} {1} {2}", how, at.x, at.y));
  }
  std::optional<engine::Vec2> PlaceOf(const char* button) {  // empty: it isn't there now
    return battle_[0].In([button]() -> std::optional<engine::Vec2> {
      const Ref<engine::Node> node = engine::Find(button);
      return node && node->Active() ? std::optional(engine::ToScreen(*node)) : std::nullopt;
    });
  }

  // ---- what happens

  void Happen() {
    if (screen_ == kNone && Aims() && Below(2) == 0) return Press(kControls[0]);  // throws the bomb
    switch (Below(30)) {
      case 0: return Die();
      case 1:
      case 2: return LoseFocus();
      case 3:
      case 4: return Stun();
      case 5:
      case 6:
      case 7:
      case 8:
      case 9:
      case 10: return Look();
      case 11:
      case 12:
      case 13:
      case 14: return Choose(kTapped[Below(int(std::size(kTapped)))]);
      default: return Press(kControls[Below(int(std::size(kControls)))]);
    }
  }

  // Presses a control, or lets go of it.
  void Press(const Control& control) {
    if (screen_ == kDialog && control.key == std::string("tab")) return;  // the list would open below it
    const auto held = std::ranges::find(held_, control.key);
    const bool down = held == held_.end();
    const bool does = Aims() || !Triggers();  // something else than firing
    if (device_ == kKeys) {
      Play(Format("key {0} {1}", control.key, down ? "down" : "up"));
      if (control.key == std::string("tab")) PressTab(down);
    } else {
      if (!control.button) return;
      const std::optional<engine::Vec2> at = down ? PlaceOf(control.button) : engine::Vec2{1, 1};
      if (!at) return;
      Play(Format("touch {0} {1} {2} {3}", 1 + int(&control - kControls), down ? "down" : "up", at->x, at->y));
    }
    if (!down) {
      held_.erase(held);
      spent_.erase(control.key);
      return;
    }
    held_.push_back(control.key);
    if (IsTrigger(control.key) && does && screen_ == kNone) spent_.insert(control.key);
  }

  // Opens the list of players for as long as it is held, or closes the map.
  void PressTab(bool down) {
    if (down && screen_ == kNone)
      screen_ = kPlayers;
    else if (screen_ == (down ? kMap : kPlayers))
      screen_ = kNone;
  }

  // Another weapon, an ability, or a short look at the list of players.
  void Choose(const Control& control) {
    if (device_ == kFingers) {
      if (const auto at = control.button ? PlaceOf(control.button) : std::nullopt) Tap(*at);
    } else if (!Holds(control.key) && screen_ != kDialog) {
      Play(Format("key {0} tap", control.key));
      if (control.key == std::string("tab"))
        for (const bool down : {true, false}) PressTab(down);
    }
  }

  // Opens a screen, or closes it.
  void Look() {
    if (device_ == kFingers) {
      if (const auto at = screen_ == kNone ? PlaceOf("PlayersButton") : engine::Vec2{1, 1}) {
        Tap(*at);
        screen_ = screen_ == kNone ? kPlayers : kNone;
      }
      return;
    }
    constexpr const char* kKeys[] = {"", "m", "escape", "return", "escape"};
    if (screen_ == kPlayers) return;  // it covers the others
    const Screen next = screen_ == kNone ? Screen(1 + Below(4)) : kNone;
    if (next == kDialog)
      battle_[0].In([] { UIHelper::ShowDialog({.Desc = "Sure?", .OKStr = "Yes", .CancelStr = "No"}); });
    else
      Play(Format("key {0} tap", kKeys[std::max(screen_, next)]));
    screen_ = next;
  }

  void LoseFocus() {
    for (const char* focus : {"focus off", "focus on"}) {
      Play(focus);
      battle_.Run(0.2);
    }
    held_.clear();
    spent_.clear();
    if (screen_ == kMap || (screen_ == kPlayers && device_ == kKeys)) screen_ = kNone;
  }

  void Stun() {
    battle_.Battle().Flag(Own(), BATTLEPROP::eFlag_LostControl, true);
    battle_.Run(kSettles);
    const std::string sides = Sides();
    PressSome();
    EXPECT_EQ(Sides(), sides) << "a stunned vehicle obeys after" << events_;
    battle_.Battle().Flag(Own(), BATTLEPROP::eFlag_LostControl, false);
    events_ += " after a stun";
  }

  void Die() {
    battle_.Battle().Kill(Own(), Own());
    PressSome();
    EXPECT_TRUE(battle_.Until([this] { return !Own().dead; }));
    if (screen_ == kMap) screen_ = kNone;
    events_ += " after a respawn";
  }

  void PressSome() {
    battle_.Run(kSettles);
    for (int i = Below(4); i > 0; --i) Press(kControls[Below(6)]);
    battle_.Run(kSettles);
  }

  // The throttle stays where it is set.
  void Stop() {
    const auto drives = [this] { return battle_[0].In([] { return Joystick::GetPosition().y > 0; }); };
    for (int i = 0; i < 3 && !Holds("w") && drives(); ++i) {
      battle_[0].Play("key s tap");
      battle_.Run(0.1);
    }
  }

  // ---- what the vehicle must do, and what it does

  static bool IsTrigger(const std::string& key) { return key == "left-button" || key == "space"; }
  bool Holds(const std::string& key) const { return std::ranges::find(held_, key) != held_.end(); }
  // The one that was pressed last.
  std::string Newest(const char* one, const char* other) const {
    const auto found = std::ranges::find_if(held_.rbegin(), held_.rend(),
                                            [&](const std::string& key) { return key == one || key == other; });
    return found == held_.rend() ? "-" : *found;
  }
  bool Aims() {  // an ability: the trigger casts it, and fires nothing with that press
    return battle_[0].In([] { return GameArenaManager::Manager()->GetLocalVehicle()->CanceledSkillTriggered; });
  }

  // Fingers fire each weapon with its own button, and the test's only that of the first.
  bool Triggers() {
    return device_ == kKeys || battle_[0].In([] {
      VehicleBase& own = *GameArenaManager::Manager()->GetLocalVehicle();
      return own.SkillManager().GetSkillByIndex(0)->WeaponGroup()->WeaponActived;
    });
  }

  // Under the others, keys still do.
  bool Steers() const { return device_ == kKeys ? screen_ != kOptions && screen_ != kChat : screen_ == kNone; }

  std::string Must() {
    const bool steers = Steers();
    const bool fires =
        screen_ == kNone && !Aims() && Triggers() &&
        std::ranges::any_of(held_, [this](const std::string& key) { return IsTrigger(key) && !spent_.contains(key); });
    return std::string(fires ? "fire " : "- ") + (steers && Holds("w") ? "w " : "- ") +
           (steers ? Newest("a", "d") : "-") + " " + (steers && vehicle_ == kMidge ? Newest("q", "e") : "-");
  }

  std::string Does() {
    return battle_[0].In([this] {
      const VehicleBase& own = *GameArenaManager::Manager()->GetLocalVehicle();
      const auto way = [](bool left, bool right, const char* one, const char* other) {
        return std::string(left ? one : right ? other : "-");
      };
      // A helicopter that the player doesn't turn follows the camera.
      const bool turns = !own.IsHelicopter() || Joystick::GetPosition().x != 0;
      const bool drives = own.IsMoveForward() && Steers() && Holds("w");  // it also drives on after that
      return std::string(own.ActivedWeapon->MainWeaponSkill()->IsClientStartSkillState() ? "fire " : "- ") +
             (drives ? "w " : "- ") + way(turns && own.IsTurningLeft(), turns && own.IsTurningRight(), "a", "d") + " " +
             way(own.IsShiftLeft(), own.IsShiftRight(), "q", "e");
    });
  }

  std::string Sides() {  // to which it turns and slides
    const std::string does = Does();
    return does.substr(does.size() - 3);
  }

  const Device device_;
  const std::uint32_t vehicle_;
  std::mt19937 random_;
  BattleRig battle_{{.players = 2, .vehicle = vehicle_, .endless = true}};
  const localserver::Place home_ = Own().place;
  std::vector<std::string> held_;  // the newest last
  std::set<std::string> spent_;    // triggers that have cast something
  Screen screen_ = kNone;
  int rounds_ = 0;
  std::string events_;
};

}  // namespace

struct Hold : testing::TestWithParam<std::tuple<RandomHands::Device, std::uint32_t, int>> {
  static std::string Name(const auto& test) {
    const auto [device, vehicle, seed] = test.param;
    return Format("{0}{1}{2}", device == RandomHands::kKeys ? "Keys" : "Fingers",
                  vehicle == kTank ? "Tank" : "Helicopter", seed);
  }
};

TEST_P(Hold, DoesWhatIsHeldAndNothingElse) {
  const auto [device, vehicle, seed] = GetParam();
  RandomHands hands(device, vehicle, seed);
  for (int round = 0; round < 125 && hands.Round(); ++round) continue;
}
INSTANTIATE_TEST_SUITE_P(, Hold,
                         testing::Combine(testing::Values(RandomHands::kKeys, RandomHands::kFingers),
                                          testing::Values(kTank, kMidge), testing::Range(0, 2)),
                         [](const auto& test) { return Hold::Name(test); });
