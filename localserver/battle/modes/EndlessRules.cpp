// Endless waves of enemies, each stronger than the last. Between two waves every player chooses a buff for the rest of
// the battle.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/modes/Mission.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

constexpr int kChoice = 12;                                        // s
constexpr int kFirstBuff = 2001, kEndBuff = 2100;                  // of StdScienceBuff: those for a whole battle
constexpr std::uint32_t kSharpShells = 2004, kThickPlates = 2005;  // their effect is computed here
constexpr std::size_t kOffered = 3;
constexpr int kBossEach = 3;                                  // waves
constexpr int kLongestWave = 240 * Battle::kFramesPerSecond;  // time limit of a wave, so that hiding doesn't help
// Frames before the choice, in which players see the last enemy's wreck.
constexpr int kLookBack = 5 * Battle::kFramesPerSecond / 2;

class Endless {
public:
  explicit Endless(Battle& battle) : battle_(battle), waves_(battle) {
    for (const StdScienceBuff& row : GetMetaDataMap<StdScienceBuff>())
      if (row.id >= kFirstBuff && row.id < kEndBuff) all_.push_back(std::uint32_t(row.id));
    std::ranges::sort(all_);
    for (Seat& seat : battle.Seats())
      if (seat.camp == kPlayersCamp) seat.returns = false;  // until the wave is over
    battle.Score(0, 1);
  }

  void SendState(Seat& newcomer) {
    battle_.To(newcomer, Begin(true));
    for (const auto& [seat, buffs] : held_) battle_.To(newcomer, HeldBy(seat));
    if (boss_) battle_.To(newcomer, TSM_SPECIAL_HP_TYPE{.remoteID = boss_});
    if (choiceEnds_) SendOffer(newcomer);
  }

  void Step() {
    if (!battle_.Fighting()) return;
    if (!overAt_ && waves_.Over()) overAt_ = battle_.Frame();
    // After the wave, its fires can still destroy the last player, who can't repair while they choose. They return,
    // too.
    const auto gone = [](const Seat& seat) { return seat.camp != kPlayersCamp || seat.dead; };
    const bool late = battle_.Frame() - began_ >= kLongestWave;
    const bool lost = !overAt_ && (late || std::ranges::all_of(battle_.Seats(), gone));
    if (lost || battle_.FramesLeft() == 0) return battle_.End(1, EBattleWinReasonLadderKillAll);
    if (!choiceEnds_ && overAt_ && battle_.Frame() - overAt_ >= kLookBack)
      Offer();
    else if (choiceEnds_ && battle_.Frame() >= choiceEnds_)
      NextWave();
  }

  void Choose(Seat& chooser, std::uint32_t buff) {
    auto& offer = offers_[chooser.id];
    if (std::ranges::find(offer, buff) == offer.end()) throw TooLate();
    Take(chooser, buff);
    constexpr int kFlies = 2 * Battle::kFramesPerSecond;  // frames of the animation that shows the chosen buff
    const bool all = std::ranges::all_of(offers_, [](const auto& of) { return of.second.empty(); });
    if (all) choiceEnds_ = std::min(choiceEnds_, battle_.Frame() + kFlies);
  }

  // Each of these buffs changes the damage by a fifth. Some damage always remains.
  void Change(Damage& damage) const {
    const int more = std::max(-4, Holds(damage.attacker, kSharpShells) - Holds(damage.target, kThickPlates));
    damage.points = damage.points * (5 + more) / 5;
  }

  // A vehicle loses its buffs when it is destroyed, so it gets them again.
  void Return(Seat& seat) {
    for (const std::uint32_t buff : held_[seat.id]) GiveBuff(seat, seat, buff);
  }

  void Died(const Seat& target, const Seat& killer) {
    if (target.id != boss_) return;
    boss_ = 0;
    Broadcast("ID_Endless_BossDown", killer.vehicle.PlayerName);
    battle_.ToAll(TSM_SPECIAL_HP_TYPE{.remoteID = boss_});
  }

  void Report(const BattleResult& result) const {
    TSM_ENDLESS_FIGHT_REPORT message{.endless_round = std::uint32_t(waves_.Count()),
                                     .use_seconds = std::uint32_t(result.seconds)};
    message.reports = ReportsOf(battle_, result);
    for (const BattleResult::Of& of : result.seats) {
      if (of.role.empty()) continue;
      TRoleEndlessReward& role = message.role_reward.emplace_back();
      role.role_id = of.role;
      role.reward_list = of.waves;
      auto each = std::ranges::find(role.reward_list, EReward_normal, &TEndlessReward::reward_type);
      if (each == role.reward_list.end())
        each = role.reward_list.insert(
            each, {.reward_type = EReward_normal, .begin_round = 1, .end_round = message.endless_round});
      TRoleReport money = of.report;  // listed before the finds
      money.itemRewards = each->items;
      each->items = AllRewards(money);
    }
    battle_.ToAll(message);
  }

private:
  int Holds(const Seat& seat, std::uint32_t buff) const {
    const auto held = held_.find(seat.id);
    return held == held_.end() ? 0 : int(std::ranges::count(held->second, buff));
  }
  TSM_INFINITE_CHALLENGE_BEGIN Begin(bool login) const {
    return {.challenge_index = std::uint32_t(waves_.Count()), .challenge_all = 100, .isFromLogin = login};
  }
  TSM_SYNC_SCENE_BUFF HeldBy(std::uint32_t seat) const {
    TSM_SYNC_SCENE_BUFF message{.remoteID = seat};
    message.buff_list = held_.at(seat);
    return message;
  }

  void Broadcast(const char* text, const std::string& about) {
    constexpr std::uint32_t kShown = 3000;  // ms
    battle_.ToAll(
        TSM_BATTLE_BROADCAST_CONTENT{.uiStyle = Default, .content = text, .time = kShown, .targetName = about});
  }

  void Offer() {
    battle_.ToAll(TSM_INFINITE_CHALLENGE_END{.challenge_index = std::uint32_t(waves_.Count())});
    choiceEnds_ = battle_.Frame() + (kChoice + 1) * Battle::kFramesPerSecond;
    offers_.clear();
    for (Seat& seat : battle_.Seats()) {
      if (seat.role.empty()) continue;
      std::vector<std::uint32_t> left = all_;
      // Only the last two can be chosen repeatedly.
      std::erase_if(left, [&](std::uint32_t buff) { return buff < kSharpShells && Holds(seat, buff); });
      auto& offer = offers_[seat.id];
      while (!left.empty() && offer.size() < kOffered) {
        const auto drawn = left.begin() + battle_.Random(std::uint32_t(left.size()));
        offer.push_back(*drawn);
        left.erase(drawn);
      }
      SendOffer(seat);
    }
  }
  // The last second is for answers that are on their way.
  void SendOffer(Seat& seat) {
    const int left = (choiceEnds_ - battle_.Frame()) / Battle::kFramesPerSecond - 1;
    const auto offer = offers_.find(seat.id);
    if (left < 1 || offer == offers_.end() || offer->second.empty()) return;
    TSM_SHOW_SCENE_BUFF_LIST list{.max_choose_time = std::uint32_t(left) * 1000};
    list.buff_list = offer->second;
    battle_.To(seat, list);
  }

  void Take(Seat& seat, std::uint32_t buff) {
    offers_[seat.id].clear();
    held_[seat.id].push_back(buff);
    GiveBuff(seat, seat, buff);
    battle_.ToAll(HeldBy(seat.id));
  }

  void NextWave() {
    for (Seat& seat : battle_.Seats())  // games choose at random when the time is over, but not those that are away
      if (const auto& offer = offers_[seat.id]; !offer.empty())
        Take(seat, offer[battle_.Random(std::uint32_t(offer.size()))]);
    for (Seat& seat : battle_.Seats())
      if (seat.camp == kPlayersCamp && seat.dead) battle_.Relive(seat);
    choiceEnds_ = overAt_ = 0;
    began_ = battle_.Frame();
    const MissionLevel& level = battle_.plan.level;
    strength_ += strength_ * level.growth / 100;
    boss_ = waves_.Next(strength_, (waves_.Count() + 1) % kBossEach ? 0 : strength_ * level.leader / 100);
    battle_.Score(0, std::uint32_t(waves_.Count()));  // the rewards depend on it
    battle_.ToAll(Begin(false));
    Broadcast(boss_ ? "ID_Endless_BossWave" : "ID_Endless_NextWave", std::to_string(waves_.Count()));
    battle_.ToAll(TSM_SPECIAL_HP_TYPE{.remoteID = boss_});
  }

  Battle& battle_;
  Waves waves_;
  std::vector<std::uint32_t> all_;
  std::map<std::uint32_t, std::vector<std::uint32_t>> offers_, held_;  // by seat
  int strength_ = 100;                                                 // percent of the first wave's hit points
  int began_ = 0;                                                      // frame in which the wave came
  int overAt_ = 0;          // frame in which the last enemy of the wave was destroyed; 0: not yet
  int choiceEnds_ = 0;      // frame; 0: there is nothing to choose
  std::uint32_t boss_ = 0;  // 0: none
};

}  // namespace

void EndlessRules(Battle& battle) {
  if (battle.plan.mode != EBattleMode::EBattleModeInfinite) return;
  const auto endless = std::make_shared<Endless>(battle);
  battle.On(
      [endless](Seat& from, const TCM_CHOOSE_SCENE_BUFF& request) { endless->Choose(from, request.buff_std_id); });
  battle.OnJoin([endless](Seat& newcomer) { endless->SendState(newcomer); });
  battle.OnHurt([endless](Damage& damage) { endless->Change(damage); });
  battle.OnDeath([endless](Seat& target, Seat& killer) { endless->Died(target, killer); });
  battle.OnRelive([endless](Seat& seat) { endless->Return(seat); });
  battle.EachFrame([endless] { endless->Step(); });
  battle.report = [endless](const BattleResult& result) { endless->Report(result); };
}
