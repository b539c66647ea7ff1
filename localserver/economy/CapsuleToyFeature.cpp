/*
 * Runs the capsule event, in which a player pays tickets for capsules and stops when the reward
 * seems good enough. The whole round sits packed in one counter for each run of the event:
 * PlayCapsule unpacks it, changes it and packs it again, and ClaimRound or UnclaimedRound sets it
 * to 0 for the next round. Tickets come from the daily gift, from reading the rules and from packs
 * sold through Charges.
 */
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Shops.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_GASHAPON.h"
#include "rules/economy/CapsuleRules.h"
#include "rules/lobby/Errors.h"

#include <algorithm>

using namespace localserver;

namespace {

using namespace CapsuleRules;
using PROTO_GASHAPON::TSM_GASHAPON_INFO;

constexpr char kCapsules[] = "capsules";
constexpr int kColours = 10;
constexpr Source kQuietly{.show = PROTO_ITEMPACK::emItemShowType_None};

// A round at the machine: each capsule of the window's colour adds its stars. Stored as one number.
struct CapsuleRound {
  int level = 0;                                           // stars: they decide the reward if the player stops now
  int window = 0;                                          // its colour; 0: none yet
  int lastColour = 0, lastStar = 0, colour = 0, star = 0;  // of the previous and the current capsule
  bool over = false;                                       // a capsule of another colour has ended it

  // Each number gets 4 bits and so must stay within 0 to 15; a larger one would spill into its
  // neighbour. Colours go up to 10, and PlayCapsule caps the level at kTopLevel.
  static constexpr int kBits = 4;
  std::int64_t Packed() const {
    std::int64_t packed = over;
    // The level goes in last and ends up in the lowest bits, with over above all the others. Level
    // 3 with window 7 and zeros elsewhere gives 7 * 16 + 3 = 115.
    for (const int one : {star, colour, lastStar, lastColour, window, level}) packed = packed << kBits | one;
    return packed;
  }
  static CapsuleRound Of(std::int64_t packed) {
    CapsuleRound round;
    // Reads in the reverse order of Packed, from the lowest bits up; the two lists must be changed
    // together. A counter of 0 gives a fresh round.
    for (int* one : {&round.level, &round.window, &round.lastColour, &round.lastStar, &round.colour, &round.star}) {
      *one = int(packed & ((1 << kBits) - 1));
      packed >>= kBits;
    }
    // After six numbers have been shifted out, only the flag is left.
    round.over = packed != 0;
    return round;
  }
};

std::optional<Run> CapsuleRun(const Player& player) { return player.lobby.Part<Activities>().Now(player, kCapsules); }
Run NeedCapsules(const Player& player, bool plays = false) {
  player.Need(FunctionType::CapsuleToyPrint);
  return player.lobby.Part<Activities>().Need(player, kCapsules, plays);
}
int MachineOf(const Run& run) { return std::max(run.param, 1); }
// Tied to the start of the run, so a round from an earlier run isn't continued.
Counter RoundOf(const Player& player, const Run& run) { return player.Tally("capsules.round", run.begin); }

// The level must not exceed kTopLevel, or the unsigned BonusLeftCount would wrap around. The
// command tells the client whether this answers a play or a claim.
MessageObject RoundInfo(const CapsuleRound& round, PROTO_GASHAPON::SVR_CMD command, bool claimed) {
  MessageObject message = NetProtocolManager::MessageOf(TSM_GASHAPON_INFO{
      .StarLevel = std::uint32_t(round.level),
      .IsFirstRound = round.level < kSafeFrom,
      .BonusLeftCount = std::uint32_t(kTopLevel - round.level),
      .LastGashaponInfo = PROTO_GASHAPON::stOneGashapon{.color = std::uint32_t(round.lastColour),
                                                        .star = std::uint32_t(round.lastStar)},
      .CurGashaponInfo =
          PROTO_GASHAPON::stOneGashapon{.color = std::uint32_t(round.colour), .star = std::uint32_t(round.star)},
      .IsGetReward = claimed,
      .IsEnd = round.over});
  message.Cmd = command;
  return message;
}

// ---- two tickets a day

void GiveDailyTickets(const Player& player) {
  constexpr int kADay = 2;
  const auto run = CapsuleRun(player);
  // Returns quietly instead of refusing, because this also runs at the change of day, without any
  // request from the player.
  if (!run || !run->IsOn() || !player.MayUse(FunctionType::CapsuleToyPrint)) return;
  // Both SendCapsules and the new day call this, and the counter keeps the second call on the same
  // day from giving again.
  Counter given = player.Tally("capsules.daily", Period::Day);
  if (given) return;
  given = 1;
  player.Give({TicketItem(), kADay}, kQuietly);
}

void SendCapsules(const Player& player) {
  const auto run = CapsuleRun(player);
  if (!run) return player.Send(PROTO_GASHAPON::TSM_ACTIVITY_INFO{});  // it may have been closed early
  GiveDailyTickets(player);
  player.Send(PROTO_GASHAPON::TSM_ACTIVITY_INFO{.ShowTime = std::uint64_t(run->shown),
                                                .BeginTime = std::uint64_t(run->begin),
                                                .RewardTime = std::uint64_t(run->showEnd),
                                                .EndTIme = std::uint64_t(run->end),
                                                .ActivityID = std::uint32_t(MachineOf(*run))});
  player.Send(RoundInfo(CapsuleRound::Of(RoundOf(player, *run)), PROTO_GASHAPON::SM_GASHAPON_INFO, false));
}

// ---- a round

void PlayCapsule(Player& player, const PROTO_GASHAPON::TCM_GASHAPON_PLAY& request) {
  const Run run = NeedCapsules(player, true);
  Counter kept = RoundOf(player, run);
  CapsuleRound round = CapsuleRound::Of(kept);
  const bool safe = request.mode == PROTO_GASHAPON::emPlayMode_Protected;
  const auto* price = PriceAt(MachineOf(run), round.level);
  // Protection can't be chosen below kSafeFrom. A round that is over has to be claimed before the
  // next capsule.
  if (round.over || !price || (safe && round.level < kSafeFrom)) throw Refused(eSign_NotNow);
  if (const int tickets = safe ? price->ProtectCurrencyNum : price->CurrencyNum) player.Pay({TicketItem(), tickets});
  constexpr std::uint32_t kOtherColour = 4;  // prizes with a lower `row` have the window's colour, and `row` stars
  // Each level draws from a pool of its own, such as capsules3 at level 3.
  const auto stars =
      player.lobby.Part<Draws>().Take(player, Format("capsules{0}", round.level), 1, run.begin).front().row;
  const bool same = stars < kOtherColour;
  // The current capsule becomes the previous one before it is overwritten below.
  round.lastColour = round.colour;
  round.lastStar = round.star;
  // Lies between 1 and 9, one less than the number of colours, which the shift below depends on.
  const int next = int((kept + player.role + Clock::UnixTime()) % (kColours - 1)) + 1;  // which colour doesn't matter
  // The first capsule fixes the window's colour for the whole round, even if it doesn't match it
  // itself.
  if (!round.window) round.window = next;
  // Moves on from the window's colour by 1 to 9 places around the ring of 10, so it can't land on
  // the same colour. Window 8 with next 5 gives 12 % 10 + 1 = 3.
  round.colour = same ? round.window : (round.window + next - 1) % kColours + 1;
  round.star = same ? int(stars) : 0;
  if (same) {
    round.level = std::min(round.level + round.star, kTopLevel);
  } else {
    round.over = true;
    // Without protection the level drops to 1 and not to 0, because ClaimRound refuses level 0.
    // With protection the level is kept, but the round ends all the same.
    round.level = safe ? round.level : 1;
  }
  kept = round.Packed();
  player.Answer(std::vector{RoundInfo(round, PROTO_GASHAPON::SM_GASHAPON_INFO, false)});
}

// Works in the middle of a round as well as after its end, since the level alone decides the
// reward.
void ClaimRound(Player& player, const PROTO_GASHAPON::TCM_GASHAPON_GET_REWARD& request) {
  const Run run = NeedCapsules(player);
  Counter kept = RoundOf(player, run);
  const CapsuleRound round = CapsuleRound::Of(kept);
  const auto* award = AwardAt(MachineOf(run), round.level);
  if (round.level < 1 || !award) throw Refused(eSign_NotNow);
  const auto choice = ChoicesOf(*award);
  // Choices are numbered from 1. An award without choices takes only index 0, and then all its
  // bonuses are given.
  if (choice.empty() ? request.ChooseIndex != 0 : request.ChooseIndex < 1 || request.ChooseIndex > choice.size())
    throw Refused(eRoom_NotForSale);
  player.Give(choice.empty() ? BonusesOf(*award) : Items{choice[request.ChooseIndex - 1]});
  kept = 0;
  CapsuleRound empty;
  // The stored round is already a fresh one; only the message still says whether the claimed round
  // had ended by itself.
  empty.over = round.over;
  player.Send(RoundInfo(empty, PROTO_GASHAPON::SM_SEND_REWARD_RES, true));
}

// The reward that a round has reached when the event ends; if there is a choice, the first one that the player doesn't
// own yet.
Items UnclaimedRound(const Player& player, const Run& run) {
  Counter kept = RoundOf(player, run);
  const auto* award = AwardAt(MachineOf(run), CapsuleRound::Of(kept).level);
  // Cleared only after the level has been read, and even if there is no award, so nothing is left
  // to claim twice.
  kept = 0;
  if (!award) return {};
  const auto choice = ChoicesOf(*award);
  if (choice.empty()) return BonusesOf(*award);
  const auto isNew = [&player](const ItemCount& one) { return !Shops::HasAlready(player, {one}); };
  const auto chosen = std::ranges::find_if(choice, isNew);
  // If the player owns all the choices, the first one is given anyway.
  return {chosen == choice.end() ? choice.front() : *chosen};
}

}  // namespace

// The capsule machine: each further capsule can raise the reward, or lose most of it.
void CapsuleToyFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  events.On(kCapsules, {.unclaimed = UnclaimedRound});
  events.OnSend(SendCapsules);
  lobby.OnNewDay([](Player& player) { GiveDailyTickets(player); });
  lobby.On(PlayCapsule);
  lobby.On(ClaimRound);
  // Players who have read the rules get some tickets, once in each run.
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_GASHAPON, PROTO_GASHAPON::CM_GASHAPON_CLOSE_TIPS, [](Player& player) {
    constexpr int kGift = 3;
    const Run run = NeedCapsules(player);
    Counter read = player.Tally("capsules.read", run.begin);
    // The gift needs a run that is on and a first reading; otherwise the answer still goes out,
    // with a count of 0.
    const bool first = !read && run.IsOn();
    if (first) {
      read = 1;
      player.Give({TicketItem(), kGift});
    }
    player.Send(PROTO_GASHAPON::TSM_SEND_GIFT_RES{.count = first ? std::uint32_t(kGift) : 0});
  });
  // Only check asks whether the event can be played. give doesn't ask again, so a sale that passed
  // the check still brings its tickets if the event closes in between.
  lobby.Part<Charges>().AddSeller({.tag = "capsules.*",
                                   .check =
                                       [](const Player& player, const Sale& sale) {
                                         NeedCapsules(player, true);
                                         const auto* pack = PackOf(sale.item.activity_tag);
                                         // An unknown tag is offered with 0 tickets, and give then
                                         // hands out nothing.
                                         return Offered{{{TicketItem(), pack ? pack->Num : 0}}};
                                       },
                                   .give =
                                       [](Player& player, const Sale& sale) {
                                         const auto* pack = PackOf(sale.item.activity_tag);
                                         if (pack) player.Give({TicketItem(), pack->Num});
                                       }});
}
