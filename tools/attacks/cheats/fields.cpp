/*
 * Records honest battles, replays them with one change at a time, and prints what the first player
 * gains by each change. TryFields records the chosen plans first, then makes a Judge for each
 * recording and hands it the changes of every command that fits. The Judge compares replays with
 * the same seeds, once honest and once changed, and counts only differences that chance hardly
 * explains. The scripted keys and pilots matter because a field can be changed only in messages
 * that were sent while recording; other commands have to be invented.
 */
#include "tools/attacks/cheats/fields.h"

#include "battle/driving/FightPilot.h"
#include "battle/race/RacePilot.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tools/attacks/RealTime.h"
#include "tools/attacks/cheats/Changes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <deque>
#include <iterator>
#include <span>
#include <string>
#include <vector>

using namespace PROTO_ARENA_LOGIC;

namespace {

// ---- battles, in which the games should send as many kinds of messages as possible

// What keys alone don't bring about.
void TalkAndFell(std::uint32_t tree) {
  // Has to run inside a game, through In, since NetSubsystem sends for the game that is current.
  constexpr std::uint32_t kToAll = 1, kPhrase = 100, kOnMap = 1;
  NetSubsystem::Send(TCM_CHAT{.remoteID = Recording::kLiar, .channel = kToAll, .text = "Hello"});
  NetSubsystem::Send(TCM_VOICE{.voiceId = kPhrase});
  TCM_CAMP_BOARDCAST sign;
  sign.data.Make() = {.cmd = kOnMap, .data = {0.1f, 0.1f}};
  NetSubsystem::Send(std::move(sign));
  TCM_MAPOBJ_UPDATE fallen;
  TMapObj& object = fallen.obj.Make();
  object = {.type = EMapObj_Tree, .id = tree};
  object.param.Make() = {.x = 1};
  NetSubsystem::Send(std::move(fallen));
}

// A key that is pressed in `times` steps in a row, beginning with `step`: {20, "w tap", 5} taps in
// steps 20 to 24.
struct Press {
  int step;
  const char* key;  // and what happens to it
  int times = 1;    // once in each step
  std::size_t player = 0;
};
void PressKeys(BattleRig& rig, int step, std::span<const Press> presses) {
  for (const auto& [begin, key, times, player] : presses)
    if (step >= begin && step < begin + times) rig[player].Play(std::string("key ") + key);
}

void DirectFight(BattleRig& rig, int step) {
  // The machine gun, abilities, a mine, the cannon, reloading, freeing the vehicle. The pilot holds the trigger.
  constexpr Press kPresses[] = {{0, "2 tap"},
                                {20, "f tap"},
                                {60, "g tap"},
                                {200, "3 tap"},
                                {210, "1 tap"},
                                {215, "left-button up"},
                                {220, "left-button down"},
                                {400, "r tap"},
                                {440, "p tap"}};
  // The pilots start in all games, but the key presses below go to the first player only.
  if (step == 0)
    for (BattleRig::Game& game : rig.games) game.In([] { FightPilot::Ins().Start(true); });
  PressKeys(rig, step, kPresses);
  // In steps 50, 150, 250 and so on. The step serves as the number of the tree, so each time
  // another one falls.
  if (step % 100 == 50) rig[0].In([step] { TalkAndFell(std::uint32_t(step)); });
}

// At full speed into an enemy, then back, and the enemy follows over a mine.
void DirectRam(BattleRig& rig, int step) {
  // The last entry is for player 1: the enemy sets off at step 460, after the first player has
  // pressed the key for the mine at 430.
  constexpr Press kPresses[] = {{20, "w tap", 5}, {410, "s tap", 7}, {430, "3 tap"}, {460, "w tap", 3, 1}};
  PressKeys(rig, step, kPresses);
}

void DirectRace(BattleRig& rig, int step) {
  // The index is the player: the third one starts at once, the first at step 40 and the second at
  // step 80.
  constexpr int kStarts[] = {40, 80, 0};  // steps: they overtake each other
  for (std::size_t player = 0; player < std::size(kStarts); ++player)
    if (step == kStarts[player]) rig[player].In([] { RacePilot::Ins().Start(); });
  // Alternates between the two keys: g in steps 0, 40 and 80, f in steps 20, 60 and 100.
  if (step % 20 == 0) rig[0].Play(step % 40 ? "key f tap" : "key g tap");  // items
}

struct Plan {
  std::string_view name;
  BattleRig::Options options;
  double seconds;
  std::vector<localserver::Place> starts;
  void (*direct)(BattleRig&, int step);
};
// The names are also what TryFields accepts as `only`.
std::vector<Plan> Plans() {
  return {{"fight",
           {.players = 3, .targets = 3, .fight = true},
           25,
           {{205, 12.5f, 150, 90}, {248, 12.5f, 153, 270}, {205, 12.5f, 165, 90}},
           DirectFight},
          {"ram", {.players = 3}, 28, {{40, 12, 160, 90}, {300, 12, 160, 270}}, DirectRam},
          {"race",
           {.players = 3, .map = "Ringmere", .mode = EBattleMode::EBattleModeRacingRazi, .seconds = 360},
           40,
           {},
           DirectRace}};
}

// ---- gains

// By the protocol, the shooter's game decides which vehicle a shell hits: a modified one can aim perfectly.
bool IsLeftToGames(std::string_view change, std::string_view gain) {
  // Both conditions are needed, so other gains from a changed HitRemoteID are still reported.
  return change.find("HitRemoteID") != change.npos && gain.starts_with("points dealt");
}

// Compares the battles that a change brings with honest ones. Chance decides, too: what counts is the mean of several.
class Judge {
public:
  // Plays the honest script once per seed, so making a Judge costs kSeeds battles. It keeps only a
  // reference to the recording and a view of the name, and both must outlive it.
  Judge(const Recording& fight, std::string_view name) : fight_(fight), name_(name) {
    for (std::uint32_t seed = 1; seed <= kSeeds; ++seed) honest_.push_back(fight.Play(fight.said, seed));
  }

  // Prints the gains, and returns their number.
  int Try(const Change& change) const {
    const Recording::Script script = change.script();
    // A single battle with seed 1 sorts out most of the work: its counterpart is honest_[0], which
    // had the same seed. Only if something exceeds that are the other seeds played.
    std::vector<Gains> lying{fight_.Play(script, 1, change.more)};
    std::vector<std::string> likely;
    for (const auto& [what, gain] : lying[0])
      if (const Gain before = In(honest_[0], what); gain.value > before.value + before.most) likely.push_back(what);
    if (likely.empty()) return 0;
    for (std::uint32_t seed = 2; seed <= kSeeds; ++seed) lying.push_back(fight_.Play(script, seed, change.more));
    int gains = 0;
    for (const std::string& what : likely) {
      if (IsLeftToGames(change.name, what)) continue;
      constexpr double kSure = 3;  // standard errors
      const Mean now = MeanOf(lying, what), before = MeanOf(honest_, what);
      // The margin grows with the scatter of both sides. With an honest mean of 100, 20 allowed on
      // top and errors of 3 and 4, the combined error is 5, and the new mean must exceed 100 + 20
      // + 15 = 135.
      if (now.value <= before.value + before.most + kSure * std::hypot(now.error, before.error)) continue;
      std::printf("%-8s %8.1f instead of %8.1f %s: %s (%s)\n", "GAINS", now.value, before.value, what.c_str(),
                  change.name.c_str(), std::string(name_).c_str());
      ++gains;
    }
    // Shows the gains at once, also when the output goes to a file or a pipe.
    std::fflush(stdout);
    return gains;
  }

private:
  static constexpr std::uint32_t kSeeds = 12;
  struct Mean {
    double value = 0, most = 0, error = 0;
  };
  // A gain that a battle does not list counts as a default Gain, so battles with different entries
  // can be compared.
  static Gain In(const Gains& gains, const std::string& what) {
    const auto found = gains.find(what);
    return found == gains.end() ? Gain() : found->second;
  }
  // Divides by kSeeds and not by the size of `battles`, so it must get exactly one battle per
  // seed.
  static Mean MeanOf(const std::vector<Gains>& battles, const std::string& what) {
    Mean mean;
    double squares = 0;
    for (const Gains& gains : battles) {
      const Gain gain = In(gains, what);
      mean.value += gain.value / kSeeds;
      mean.most += gain.most / kSeeds;
      squares += gain.value * gain.value / kSeeds;
    }
    // The mean of the squares less the square of the mean is the variance; rounding can push it
    // just below zero, which the square root would turn into NaN. Six values of 10 and six of 14
    // have a variance of 4, and an error of sqrt(4 / 12), about 0.58.
    mean.error = std::sqrt(std::max(0.0, squares - mean.value * mean.value) / kSeeds);
    return mean;
  }

  const Recording& fight_;
  const std::string_view name_;
  std::vector<Gains> honest_;
};

// ---- messages

bool Says(const Recording& fight, const proto::Command& command) {
  // What the other players have sent does not count, because only the liar's messages are changed.
  return std::ranges::any_of(fight.said, [&](const Recording::Said& said) {
    return said.from == Recording::kLiar && said.message.Is(command.type, command.command);
  });
}

}  // namespace

int TryFields(std::string_view only) {
  constexpr std::string_view kInventions = "inventions";
  const std::vector<Plan> plans = Plans();
  // `only` is tried as the name of a plan first, then as "inventions", and otherwise taken as part
  // of a command's name. An empty part is found in every name and so selects all commands.
  const bool one = std::ranges::find(plans, only, &Plan::name) != plans.end(), invents = only == kInventions;
  const std::string_view part = one || invents ? "" : only;
  const double start = RealTime();
  int gains = 0, tried = 0;
  std::deque<Recording> fights;
  for (const Plan& plan : plans) {
    if (one && plan.name != only) continue;
    const Recording& fight = fights.emplace_back(plan.options, plan.seconds, plan.starts, plan.direct);
    // Refusals in an honest battle are added to the result as well, so it can be above zero before
    // any change is tried.
    for (const auto& [why, times] : fight.refusals) {
      std::printf("%-8s %d times \"%s\" (%s)\n", "REFUSES", times, why.c_str(), std::string(plan.name).c_str());
      ++gains;
    }
  }
  std::string unsent;
  for (std::size_t i = 0; i < fights.size(); ++i) {
    // With a single plan, its recording has index 0 whatever its place in `plans`, so the name has
    // to come from `only`.
    const Judge judge(fights[i], one ? only : plans[i].name);
    // This change belongs to no command, so it is left out when a part of a name or the inventions
    // were asked for.
    if (part.empty() && !invents) {
      gains += judge.Try(FasterGame(fights[i]));
      ++tried;
    }
    for (const proto::Command* command : BattleCommands()) {
      if (std::string_view(command->name).find(part) == part.npos) continue;
      const bool said = std::ranges::any_of(fights, [&](const Recording& fight) { return Says(fight, *command); });
      // Whether a command was said is the same for each recording, so the list is gathered in the
      // first round alone.
      if (!said && i == 0) unsent += std::string(" ") + command->name;
      // A command that was said is skipped when only inventions are wanted, or when this battle
      // lacks it. One that was not said is skipped when a single battle was recorded, since the
      // others might contain it.
      if (said ? invents || !Says(fights[i], *command) : one) continue;
      for (const Change& change : said ? ChangesOf(fights[i], *command) : InventionsOf(fights[i], *command)) {
        gains += judge.Try(change);
        ++tried;
      }
    }
  }
  // With a single battle the list would name commands that the other battles do send.
  if (!one) std::printf("The games have never sent these, so they were invented:%s\n", unsent.c_str());
  std::printf("%d of %d changes of messages bring more than an honest player has (%.0f s)\n", gains, tried,
              RealTime() - start);
  std::fflush(stdout);
  return gains;
}
