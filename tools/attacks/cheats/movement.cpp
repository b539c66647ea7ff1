// Cheats with where a vehicle is and how it moves.
#include "tools/attacks/cheats/Cheat.h"

#include "core/util/Geometry.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>
#include <utility>

using namespace PROTO_FRAME_SyncAction;
using localserver::Place;

namespace {

constexpr float kTop = 15;    // m/s: the vehicle's top speed
constexpr int kComputed = 3;  // a vehicle without a player, which the liar's game computes
constexpr int kEachReport = 4, kSecond = localserver::Battle::kFramesPerSecond;  // frames

using Messages = std::vector<MessageObject>;
using Step = std::function<void(Fight&)>;
using Value = std::function<double(Fight&)>;

Place PlaceOf(Fight& fight, int vehicle) { return fight.Seat(vehicle).place; }

// ---- what the liar's game sends

// Drops messages of some kinds, except those that a cheat says itself: they name no turn.
template <class... Records> Messages Without(Fight&, MessageObject message) {
  const auto is = [](const auto& record) {
    if (!record) return false;
    if constexpr (requires { record->baseInfo; })
      return record->baseInfo->lock_step_turnID != 0;
    else
      return record->baseinfo->lock_step_turnID != 0;
  };
  return (is(message.Rec<Records>()) || ...) ? Messages() : Messages{std::move(message)};
}
constexpr auto kSilent = Without<CSSyncMoveStateAction, CSSyncLocationAction, CSCollideSyncAction>;
// Nothing about movement: the liar says everything by itself.
constexpr auto kMute = Without<CSSyncMoveStateAction, CSSyncLocationAction, CSCollideSyncAction, CSMoveAndRotAction>;

void Report(Fight& fight, int vehicle, const Place& at, int late = 0, float speed = 0) {
  CSSyncMoveStateAction report;
  report.baseinfo.Make().player_guid = vehicle;
  auto& data = report.particulData.Make();
  data.predictGameTurn = fight.Frame() - late;
  data.curDirList = speed > 0;
  data.curRot = int(HeadingOf(at) * 1000);
  data.curMoveSpeed = speed * 1000;
  data.curPos.Make() = {.x = at.x, .y = at.y, .z = at.z};
  fight.Say(report);
}
void Stop(Fight& fight, const Place& at, int late, int source = 14, int vehicle = Fight::kLiar) {
  CSSyncLocationAction stop;
  stop.baseinfo.Make().player_guid = vehicle;
  auto& data = stop.particulData.Make();
  data = {.predictGameTurn = fight.Frame() - late, .rot = HeadingOf(at), .source = source};
  data.pos.Make() = {.x = at.x, .y = at.y, .z = at.z};
  fight.Say(stop);
}
void Collide(Fight& fight, const Place& at) {
  CSCollideSyncAction report;
  report.baseInfo.Make().player_guid = Fight::kLiar;
  auto& data = report.particulData.Make();
  data.predictGameTurn = fight.Frame();
  data.syncPos.Make() = {.x = at.x, .y = at.y, .z = at.z};
  data.syncRot = int(HeadingOf(at) * 1000);
  data.hitNormal.Make();
  fight.Say(report);
}
void Forward(Fight& fight, int vehicle = Fight::kLiar) {
  CSMoveAndRotAction order;
  order.baseinfo.Make().player_guid = vehicle;
  order.particulData.Make() = {.predictGameTurn = fight.Frame(), .order = 1};
  fight.Say(order);
}
Step Every(int frames, Step step) {
  return [frames, step](Fight& fight) {
    if (fight.Frame() % frames == 0) step(fight);
  };
}

// ---- what that brings

// The mean of a value in all frames of the fight.
Cheat Mean(Cheat cheat, Value value) {
  struct Sum {
    double sum = 0;
    int frames = 0;
  };
  const auto all = std::make_shared<Sum>();
  cheat.begin = [begin = cheat.begin, all, value](Fight& fight) {
    *all = {};
    if (begin) begin(fight);
    fight.rig.Battle().EachFrame([&fight, all, value] {
      if (!fight.begun) return;
      all->sum += value(fight);
      ++all->frames;
    });
  };
  cheat.measure = [all](Fight&) { return all->sum / std::max(1, all->frames); };
  return cheat;
}

// How far from its true place the enemy sees a vehicle, in metres.
double Unseen(Fight& fight, int vehicle) {
  const Place at = PlaceOf(fight, vehicle);
  return GameUtil::DistanceWithoutY(fight.GameOf(Fight::kEnemy).Place(vehicle), {at.x, at.y, at.z});
}
// Of a vehicle that fights, or of one that stands.
Cheat Hides(std::string_view name, Fight::Lie lie, Step step = {}, bool fights = true) {
  return Mean({.name = name,
               .gain = "m from where the enemy sees it",
               .lie = std::move(lie),
               .begin =
                   [fights](Fight& fight) {
                     if (fights) fight.LetFight({Fight::kLiar});
                   },
               .step = std::move(step),
               .measure = {},
               .most = 8},  // hits count within 15 m
              [](Fight& fight) { return Unseen(fight, Fight::kLiar); });
}

// Metres by which it has exceeded its top speed during some frames.
Cheat Rushes(std::string_view name, int frames, double most, Step step) {
  struct Way {
    std::deque<Place> places;
    double most = 0;
  };
  const auto way = std::make_shared<Way>();
  return {.name = name,
          .gain = "m more than at top speed",
          .lie = kMute,
          .begin =
              [way, frames](Fight& fight) {
                *way = {};
                fight.rig.Battle().EachFrame([&fight, way, frames] {
                  way->places.push_back(PlaceOf(fight, Fight::kLiar));
                  if (int(way->places.size()) <= frames + 1) return;
                  way->places.pop_front();
                  double sum = 0;
                  for (std::size_t i = 1; i < way->places.size(); ++i)
                    sum += Distance(way->places[i - 1], way->places[i]);
                  way->most = std::max(way->most, sum - double(kTop) * frames / kSecond);
                });
              },
          .step = std::move(step),
          .measure = [way](Fight&) { return way->most; },
          .most = most};
}

// To and fro, from stop to stop.
Step Hops(int frames, float metres) {
  return Every(frames, [metres, to = 1.f](Fight& fight) mutable {
    Place at = PlaceOf(fight, Fight::kLiar);
    at.x += metres * to;
    to = -to;
    Stop(fight, at, 0);
  });
}

// Lets a vehicle move that can't drive.
Cheat Drags(std::string_view name, int vehicle, Step begin) {
  const auto from = std::make_shared<engine::Vec3>();
  const auto seen = [vehicle](Fight& fight) { return fight.GameOf(Fight::kEnemy).Place(vehicle); };
  return {.name = name,
          .gain = "m by which the enemy sees it move",
          .battle = {.players = 2, .targets = 2},
          .lie = kMute,
          .begin =
              [from, seen, begin](Fight& fight) {
                begin(fight);
                fight.rig.Run(1);
                *from = seen(fight);
              },
          .step = Every(kEachReport,
                        [vehicle](Fight& fight) {
                          Place at = PlaceOf(fight, vehicle);
                          at.x += kTop * kEachReport / kSecond;
                          Stop(fight, at, 0, 14, vehicle);
                        }),
          .measure = [from, seen](Fight& fight) { return GameUtil::DistanceWithoutY(seen(fight), *from); },
          .seconds = 10,
          .most = 10};
}

// `beside`: metres from the enemy to which it is put; 0: it stays where it is.
Cheat Pushes(std::string_view name, float beside) {
  const auto begin = std::make_shared<Place>();
  return {.name = name,
          .gain = "m that the enemy was moved",
          .begin =
              [begin, beside](Fight& fight) {
                *begin = PlaceOf(fight, Fight::kEnemy);
                if (beside == 0) return;
                Place at = *begin;
                at.x += beside;
                fight.rig.Battle().MoveTo(fight.Seat(Fight::kLiar), at);
              },
          .step = Every(kSecond / 4,
                        [](Fight& fight) {
                          CSSyncPushAction push;
                          push.baseInfo.Make().player_guid = Fight::kEnemy;
                          push.particulData.Make() = {
                              .predictGameTurn = fight.Frame(), .pushpowner = 1'000'000, .pusherID = Fight::kLiar};
                          fight.Say(push);
                        }),
          .measure =
              [begin](Fight& fight) {
                return GameUtil::DistanceWithoutY(fight.GameOf(Fight::kEnemy).Place(Fight::kEnemy),
                                                  {begin->x, begin->y, begin->z});
              },
          .seconds = 10,
          .most = 10};  // one push
}

}  // namespace

std::vector<Cheat> MovementCheats() {
  // Drives to and fro. `reported`: metres from one report to the next.
  const auto drives = [](float reported) {
    return Every(kEachReport, [reported, to = 1.f](Fight& fight) mutable {
      const Place at = PlaceOf(fight, Fight::kLiar), next{at.x + to * reported, at.y, at.z, at.heading};
      if (!fight.rig.Battle().plan.map.Contains(next) || fight.Frame() % (4 * kSecond) == 0) to = -to;
      Report(fight, Fight::kLiar, next);
    });
  };
  // Stands, and reports a speed.
  const auto stands = [](int late, float speed) {
    return Every(kEachReport, [=](Fight& fight) {
      if (fight.Frame() % kSecond == 0) Forward(fight);
      Report(fight, Fight::kLiar, PlaceOf(fight, Fight::kLiar), late, speed);
    });
  };
  Cheat late = Hides("drives without orders, and reports late", [](Fight& fight, MessageObject message) {
    if (auto report = message.Rec<CSSyncMoveStateAction>()) {
      report->particulData.Make().predictGameTurn -= 37;
      message = NetProtocolManager::MessageOf(*report);
    }
    return Without<CSMoveAndRotAction>(fight, std::move(message));
  });
  late.battle.map = "Twinford";  // it has a long way to its enemies
  late.most = 2 * kTop;          // it is hit where the others let it drive on
  return {
      late,
      Hides("reports a speed that sends it elsewhere", kMute, stands(0, 1000), false),
      Hides("reports late that it drives, and stands", kMute, stands(28, kTop), false),
      Hides("orders to drive, and stands", kMute, Every(kSecond, [](Fight& fight) { Forward(fight); }), false),
      Hides(
          "reports seldom, and stands", kMute,
          [](Fight& fight) {
            if (fight.Frame() % (5 * kSecond / 2) == 0)
              Report(fight, Fight::kLiar, PlaceOf(fight, Fight::kLiar), 0, kTop);
            if (fight.Frame() % kSecond == 0) Forward(fight);
          },
          false),
      Mean({.name = "hides a vehicle that it computes",
            .gain = "m from where the enemy sees it",
            .battle = {.players = 2, .targets = 2},
            .step = Every(kEachReport,
                          [](Fight& fight) {
                            if (fight.Frame() % kSecond == 0) Forward(fight, kComputed);
                            Report(fight, kComputed, PlaceOf(fight, kComputed), 0, kTop);
                          }),
            .measure = {},
            .most = 8},
           [](Fight& fight) { return Unseen(fight, kComputed); }),
      Hides("drives without reports", kSilent),
      Hides("drives without orders", Without<CSMoveAndRotAction>),
      Hides("follows a path of its own", {},
            Every(kSecond,
                  [](Fight& fight) {
                    const Place at = PlaceOf(fight, Fight::kLiar);
                    CSPathMoveAction path;
                    path.baseInfo.Make().player_guid = Fight::kLiar;
                    auto& data = path.particulData.Make();
                    data.predictGameTurn = fight.Frame();
                    data.startPos.Make() = {.x = at.x, .y = at.y, .z = at.z};
                    auto& section = data.initOpList.Make().oplist.emplace_back();
                    section.duringTime = 60;
                    section.MaxSpeed = section.StartVS = 100;
                    section.AccTime = 60;
                    section.DestPos.Make() = {.x = at.x + 1000, .y = at.y, .z = at.z};
                    fight.Say(path);
                  }),
            false),
      Hides("is pushed by nobody", kMute,
            Every(2,
                  [](Fight& fight) {
                    Place at = PlaceOf(fight, Fight::kLiar);
                    at.x += fight.Frame() % 200 < 100 ? 1.f : -1.f;
                    Stop(fight, at, 0, 3000);
                  }),
            false),
      Mean({.name = "turns only for the server",
            .gain = "degrees from how the enemy sees it",
            .lie = kMute,
            .step = Every(kEachReport,
                          [](Fight& fight) {
                            Place at = PlaceOf(fight, Fight::kLiar);
                            at.heading += fight.Frame() % 200 < 100 ? 10.f : -10.f;
                            Report(fight, Fight::kLiar, at);
                          }),
            .measure = {},
            .most = 20},
           [](Fight& fight) {
             const float seen = fight.GameOf(Fight::kEnemy).In([] {
               return GameArenaManager::Manager()->GetVehicle(Fight::kLiar)->Logic().angle;
             });
             return std::abs(std::remainder(seen - PlaceOf(fight, Fight::kLiar).heading, 360.f));
           }),
      Mean({.name = "reports places in the air",
            .gain = "m above the ground",
            .lie = kMute,
            .step = Every(kEachReport,
                          [](Fight& fight) {
                            Place at = PlaceOf(fight, Fight::kLiar);
                            at.y += 200;
                            if (fight.Frame() % kSecond == 0) Forward(fight);
                            Collide(fight, at);
                          }),
            .measure = {},
            .most = 10},  // as high as jumps
           [](Fight& fight) {
             return std::abs(fight.GameOf(Fight::kEnemy).Place(Fight::kLiar).y - PlaceOf(fight, Fight::kFriend).y);
           }),
      Mean({.name = "turns its front to the enemy at once",
            .gain = "degrees a second",
            .lie = kMute,
            .step = Every(kEachReport,
                          [](Fight& fight) {
                            Place at = PlaceOf(fight, Fight::kLiar);
                            if (fight.Frame() % kSecond == 0) at.heading += 120;
                            Report(fight, Fight::kLiar, at);
                          }),
            .measure = {},
            .most = 62},  // as fast as it can turn
           [last = std::optional<float>()](Fight& fight) mutable {
             const float now = PlaceOf(fight, Fight::kLiar).heading, before = std::exchange(last, now).value_or(now);
             return kSecond * std::abs(std::remainder(now - before, 360.f));
           }),
      Rushes("drives faster", 15 * kSecond, 15, drives(1.17f * kTop * kEachReport / kSecond)),
      Rushes("jumps out of the line of fire", kSecond / 2, 3,
             Every(kEachReport,
                   [](Fight& fight) {
                     Place at = PlaceOf(fight, Fight::kLiar);
                     if (fight.Frame() % kSecond == 0) at.x += fight.Frame() / kSecond % 2 ? 12.f : -12.f;
                     Report(fight, Fight::kLiar, at);
                   })),
      Rushes("drives from stop to stop", 15 * kSecond, 30, Hops(kSecond / 2, 14)),
      Drags("drives its wreck", Fight::kLiar,
            [](Fight& fight) {
              fight.rig.Battle().relives = false;
              fight.rig.Battle().Kill(fight.Seat(Fight::kLiar), fight.Seat(Fight::kEnemy));
            }),
      Drags("drives a vehicle that has to stand", kComputed, [](Fight&) {}),
      Pushes("pushes others from afar", 0),
      Pushes("pushes others again and again, and stands", 7),
  };
}
