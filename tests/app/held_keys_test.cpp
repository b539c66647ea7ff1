// What a player holds works again after whatever has interrupted it, and ends when they let go.
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/util/Geometry.h"
#include "engine/ui/touch.h"
#include "io/input/Joystick.h"
#include "tests/rig/BattleRig.h"

#include <random>

namespace {

constexpr std::uint32_t kMidge = 110037;  // a helicopter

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
  RandomHands(int seed, std::uint32_t vehicle) : random_(std::uint32_t(seed)), vehicle_(vehicle) {}

  // One thing that happens in a battle. False if the vehicle doesn't do afterwards what is held.
  bool Round() {
    const int rounds = ++rounds_;
    if (rounds % 20 == 0) battle_.Battle().MoveTo(Own(), home_);  // away from houses and the map's edge
    Happen();
    battle_.Run(kSettles);
    if (Own().dead) return true;
    const std::string does = Does(), must = Must();
    if (getenv("TRACE")) std::printf("%d:%s -> %s | %s screen %d\n", rounds, last_.c_str(), does.c_str(), must.c_str(), screen_);
    EXPECT_EQ(does, must) << "round " << rounds << ", after " << last_;
    return does == must;
  }

private:
  // Until a letter that was typed last counts, and the vehicle has its orders from the server.
  static constexpr double kSettles = 0.8;  // s
  enum Screen { kNone, kMap, kOptions, kChat };

  localserver::Seat& Own() { return *battle_.Battle().Find(1); }
  bool Chance(int of) { return random_() % std::uint32_t(of) == 0; }
  void Play(const std::string& event) {
    last_ += " " + event;
    battle_[0].Play(event);
  }

  void Happen() {
    last_.clear();
    if (Chance(30)) return Die();
    if (Chance(12)) return LoseFocus();
    if (Chance(12)) return Stun();
    if (Chance(4)) return Look();
    if (Chance(8)) return Play(Format("key {0} tap", Chance(2) ? "2" : "1"));
    if (Chance(8)) return Play(Format("key {0} tap", Chance(2) ? "x" : "g"));
    constexpr const char* kKeys[] = {"a", "d", "q", "e", "left-button", "left-button", "space", "tab"};
    Press(kKeys[random_() % std::size(kKeys)]);
  }

  void Press(const std::string& key) {
    const auto held = std::ranges::find(held_, key);
    const bool trigger = key == "left-button" || key == "space";
    if (trigger) spent_.erase(key);
    if (trigger && held == held_.end() && Aims() && !Clicks()) spent_.insert(key);
    Play("key " + key + (held == held_.end() ? " down" : " up"));
    if (key == "tab") {  // opens the list of players, or closes the map
      list_ = held == held_.end() && screen_ == kNone;
      CloseMap();
    }
    if (held != held_.end())
      held_.erase(held);
    else
      held_.push_back(key);
  }

  void Look() {
    constexpr const char* kKeys[] = {"", "m", "escape", "return"};
    if (list_) return;  // it covers the others
    const Screen next = screen_ == kNone ? Screen(1 + random_() % 3) : kNone;
    Play(std::string("key ") + kKeys[std::max(screen_, next)] + " tap");
    screen_ = next;
  }

  void LoseFocus() {
    for (const char* focus : {"focus off", "focus on"}) {
      Play(focus);
      battle_.Run(0.2);
    }
    held_.clear();
    list_ = false;
    CloseMap();
  }

  void Stun() {
    last_ = " stun";
    battle_.Battle().Flag(Own(), BATTLEPROP::eFlag_LostControl, true);
    battle_.Run(kSettles);
    if (Chance(2)) Press("q");
    if (Chance(2)) Press("a");
    battle_.Run(kSettles);
    battle_.Battle().Flag(Own(), BATTLEPROP::eFlag_LostControl, false);
  }

  void Die() {
    last_ = " death";
    battle_.Battle().Kill(Own(), Own());
    for (int i = 0; i < 3; ++i) Press("q");
    EXPECT_TRUE(battle_.Until([this] { return !Own().dead; }));
    CloseMap();
  }

  void CloseMap() {
    if (screen_ == kMap) screen_ = kNone;
  }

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
  bool Clicks() const { return screen_ != kNone || list_; }

  std::string Must() {
    const bool steers = screen_ != kOptions && screen_ != kChat;
    const auto pulls = [this](const char* key) { return Holds(key) && !spent_.contains(key); };
    const bool fires = !Clicks() && !Aims() && (pulls("left-button") || pulls("space"));
    return std::string(fires ? "fire " : "- ") + (steers ? Newest("a", "d") + " " + (vehicle_ == kMidge ? Newest("q", "e") : "-") : "- -");
  }

  std::string Does() {
    return battle_[0].In([] {
      const VehicleBase& own = *GameArenaManager::Manager()->GetLocalVehicle();
      const auto way = [](bool left, bool right, const char* one, const char* other) {
        return std::string(left ? one : right ? other : "-");
      };
      // A helicopter that the player doesn't turn follows the camera.
      const bool turns = !own.IsHelicopter() || Joystick::GetPosition().x != 0;
      return std::string(own.ActivedWeapon->MainWeaponSkill()->IsClientStartSkillState() ? "fire " : "- ") +
             way(turns && own.IsTurningLeft(), turns && own.IsTurningRight(), "a", "d") + " " +
             way(own.IsShiftLeft(), own.IsShiftRight(), "q", "e");
    });
  }

  std::mt19937 random_;
  const std::uint32_t vehicle_;
  BattleRig battle_{{.players = 2, .vehicle = vehicle_, .endless = true}};
  const localserver::Place home_ = Own().place;
  std::vector<std::string> held_;  // the newest last
  std::set<std::string> spent_;    // they have cast something
  Screen screen_ = kNone;
  bool list_ = false;
  int rounds_ = 0;
  std::string last_;
};

}  // namespace

TEST(RandomHands, SteerAndFireAsTheyHold) {
  const int seed = std::getenv("SEED") ? std::atoi(std::getenv("SEED")) : 1;
  RandomHands hands(seed, seed % 2 ? kMidge : 110024);
  for (int round = 0; round < 250; ++round)
    if (!hands.Round()) break;
}
