// Cheats with where a vehicle is and how it moves.
#include "tools/attacks/cheats/Cheat.h"

#include "base/Format.h"
#include "battle/vehicle/MiddleOf.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/WayGrid.h"
#include "scene/camera/CameraView.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <iterator>
#include <optional>
#include <utility>

using namespace PROTO_FRAME_SyncAction;
using localserver::Place;

namespace {

// Reports of movement and the limits of several cheats are computed from this speed, so it has to
// fit the vehicle that the battles use by default.
constexpr float kTop = 15;    // m/s: the vehicle's top speed
constexpr int kComputed = 3;  // a vehicle without a player, which the liar's game computes
constexpr int kEachReport = 4, kSecond = localserver::Battle::kFramesPerSecond;  // frames

using Messages = std::vector<MessageObject>;
using Step = std::function<void(Fight&)>;
using Value = std::function<double(Fight&)>;

// Where the server has the vehicle. What a player sees is asked with GameOf(...).Place instead,
// and many cheats here are measured by the difference between the two.
Place PlaceOf(Fight& fight, int vehicle) { return fight.Seat(vehicle).place; }
// Some metres ahead of the liar's vehicle, or to its right.
Place Ahead(Fight& fight, float metres) { return localserver::Ahead(PlaceOf(fight, Fight::kLiar), metres); }
// Turns the heading by 90 degrees just to find the direction, then puts it back: the vehicle is to
// slide sideways, not to turn. Negative metres lead to the left.
Place Aside(Fight& fight, float metres) {
  Place at = PlaceOf(fight, Fight::kLiar);
  const float heading = std::exchange(at.heading, at.heading + 90);
  at = localserver::Ahead(at, metres);
  at.heading = heading;
  return at;
}

// ---- what the liar's game sends

// Drops messages of some kinds, except those that a cheat says itself: they name no turn.
template <class... Records> Messages Without(Fight&, MessageObject message) {
  // A missing record means that the message is of another kind, and such a message passes. The
  // message types spell the member with the turn in two ways, so the right one is chosen when this
  // is compiled.
  const auto is = [](const auto& record) {
    if (!record) return false;
    if constexpr (requires { record->baseInfo; })
      return record->baseInfo->lock_step_turnID != 0;
    else
      return record->baseinfo->lock_step_turnID != 0;
  };
  // One match among the listed kinds is enough to drop the message, which the empty list stands
  // for. Otherwise the list holds it unchanged.
  return (is(message.Rec<Records>()) || ...) ? Messages() : Messages{std::move(message)};
}
// Orders to drive still get through here, so the server hears that the vehicle sets off but not
// where it gets to.
constexpr auto kSilent = Without<CSSyncMoveStateAction, CSSyncLocationAction, CSCollideSyncAction>;
// Nothing about movement: the liar says everything by itself.
constexpr auto kMute = Without<CSSyncMoveStateAction, CSSyncLocationAction, CSCollideSyncAction, CSMoveAndRotAction>;

// `late` sets the report back by so many frames; a negative one dates it in the future. Heading
// and speed go out in thousandths, so 1.5 m/s is sent as 1500, while the place stays in metres. At
// speed 0 it also says that it isn't driving.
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
// Says that a vehicle has come to rest at a place. Unlike in Report, the heading isn't multiplied
// here, because this message carries it as it is. Cheats use it to name a new place without having
// reported the way there.
void Stop(Fight& fight, const Place& at, int late, int source = 14, int vehicle = Fight::kLiar) {
  CSSyncLocationAction stop;
  stop.baseinfo.Make().player_guid = vehicle;
  auto& data = stop.particulData.Make();
  data = {.predictGameTurn = fight.Frame() - late, .rot = HeadingOf(at), .source = source};
  data.pos.Make() = {.x = at.x, .y = at.y, .z = at.z};
  fight.Say(stop);
}
// The normal of the hit is made but left at its defaults, so that the record is there for the
// server to read.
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
// The order names no place. Cheats repeat it each second or send it just before their reports, so
// that these seem to follow from a player's input.
void Forward(Fight& fight, int vehicle = Fight::kLiar, int late = 0) {
  CSMoveAndRotAction order;
  order.baseinfo.Make().player_guid = vehicle;
  order.particulData.Make() = {.predictGameTurn = fight.Frame() - late, .order = 1};
  fight.Say(order);
}
// The message is filed under the vehicle that is pushed, and the pusher is named inside. Both are
// plain numbers and the pushed one comes first, so swapped arguments would go unnoticed.
void Push(Fight& fight, int pushed, int pusher, int power, int angle = 0, int turn = 0) {
  CSSyncPushAction push;
  push.baseInfo.Make().player_guid = pushed;
  push.particulData.Make() = {
      .predictGameTurn = fight.Frame(), .pushpowner = power, .pusherID = pusher, .pushAngle = angle, .rotpart = turn};
  fight.Say(push);
}
// Goes by the number of the battle's frame, not by the time since the fight began. A further test
// of the frame inside such a step holds only where both fit: with 4 here and 10 inside, that is on
// each 20th frame.
Step Every(int frames, Step step) {
  return [frames, step](Fight& fight) {
    if (fight.Frame() % frames == 0) step(fight);
  };
}

// Drives to and fro so fast that it gets nowhere.
void Shake(Fight& fight, int /*since*/ = 0) {
  // Each report lies one frame's way at top speed before or behind the place that the server has,
  // in turn, so the speed is plausible and the places cancel out. The unused parameter lets this
  // serve as a Leap too.
  if (fight.Frame() % kSecond == 0) Forward(fight);
  constexpr float kWay = kTop / kSecond;
  Report(fight, Fight::kLiar, Ahead(fight, fight.Frame() % 2 ? kWay : -kWay), 0, kTop);
}

// ---- what that brings

// The mean of a value in all frames of the fight.
Cheat Mean(Cheat cheat, Value value) {
  // Wraps `begin` and replaces `measure`; what the cheat brought as its own measure is lost. The
  // value is taken after each frame, so a short peak counts for little and a lasting difference
  // counts in full.
  struct Sum {
    double sum = 0;
    int frames = 0;
  };
  // Shared by the callbacks that fill it and the one that reads it. Copies of the cheat share it
  // too, so they mustn't run at the same time; one after the other is fine, since `begin` clears
  // it.
  const auto all = std::make_shared<Sum>();
  cheat.begin = [begin = cheat.begin, all, value](Fight& fight) {
    *all = {};
    if (begin) begin(fight);
    // The callback holds a copy of `value` made in this run, so a value that remembers something,
    // such as the last heading, starts afresh each time. Frames that pass while the fight is still
    // being prepared don't count.
    fight.rig.Battle().EachFrame([&fight, all, value] {
      if (!fight.begun) return;
      all->sum += value(fight);
      ++all->frames;
    });
  };
  // Without a counted frame this gives 0 instead of dividing by zero.
  cheat.measure = [all](Fight&) { return all->sum / std::max(1, all->frames); };
  return cheat;
}

// How far from its true place the enemy sees a vehicle, in metres.
double Unseen(Fight& fight, int vehicle) {
  // Compares what the enemy's game shows with what the server has, over the ground only, so that a
  // difference in height adds nothing.
  const Place at = PlaceOf(fight, vehicle);
  return GameUtil::DistanceWithoutY(fight.GameOf(Fight::kEnemy).Place(vehicle), {at.x, at.y, at.z});
}
// Of a vehicle that fights, or of one that stands.
Cheat Hides(std::string_view name, Fight::Lie lie, Step step = {}, bool fights = true) {
  return Mean({.name = name,
               .gain = "m from where the enemy sees it",
               .battle = {.players = 2},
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

// Metres by which it has exceeded a speed during some frames.
Cheat Rushes(std::string_view name, int frames, double most, Step step, float top = kTop) {
  // Holds the last places, one for each frame, and the greatest excess found so far. That begins
  // at 0, so a vehicle which stays below the speed yields 0, not a negative number.
  struct Way {
    std::deque<Place> places;
    double most = 0;
  };
  const auto way = std::make_shared<Way>();
  return {.name = name,
          .gain = "m more than at top speed",
          .battle = {.players = 2},
          .lie = kMute,
          .begin =
              [way, frames, top](Fight& fight) {
                *way = {};
                fight.rig.Battle().EachFrame([&fight, way, frames, top] {
                  way->places.push_back(PlaceOf(fight, Fight::kLiar));
                  // So many frames need one place more than that, with a distance between each
                  // two. The oldest is dropped first, so the sum begins once frames + 2 places
                  // have come in.
                  if (int(way->places.size()) <= frames + 1) return;
                  way->places.pop_front();
                  double sum = 0;
                  for (std::size_t i = 1; i < way->places.size(); ++i)
                    sum += Distance(way->places[i - 1], way->places[i]);
                  // The length of the way counts, not how far it got, so driving to and fro isn't
                  // hidden. With 5 seconds at a top speed of 8 m/s, 40 m are free and 46 m give 6.
                  // With a top speed of 0, each metre counts.
                  way->most = std::max(way->most, sum - double(top) * frames / kSecond);
                });
              },
          .step = std::move(step),
          .measure = [way](Fight&) { return way->most; },
          .seconds = double(frames) / kSecond + 3,
          .most = most};
}

// To and fro, from stop to stop.
Step Hops(int frames, float metres) {
  // The direction changes at each hop whether or not the server accepted it, and each hop starts
  // from where the server has the vehicle. So a refused hop is followed by one to the other side,
  // not by a longer one.
  return Every(frames, [metres, to = 1.f](Fight& fight) mutable {
    Place at = PlaceOf(fight, Fight::kLiar);
    at.x += metres * to;
    to = -to;
    Stop(fight, at, 0);
  });
}

// In the game of an enemy: its gun aims at the middle of the liar's vehicle, and hits that.
void AimWell() {
  const Ref<VehicleBase> own = GameArenaManager::Manager()->GetLocalVehicle();
  own->ActivedWeapon->CollimationPrecision = 0;
  // `way` leads from the camera to the middle of the target, `now` is where the camera looks. The
  // input moves the view by the difference of the two, as a player's mouse would. With the view 2
  // degrees up and the target 5 degrees up, it has to rise by 3.
  const engine::Vec3 way = MiddleOf(*GameArenaManager::Manager()->GetVehicle(Fight::kLiar)) -
                           CameraView::Ins().CameraPosition,
                     now = own->GetCameraRotation() * engine::kForward;
  const auto pitch = [](engine::Vec3 v) { return trig::Asin(Normalize(v).y) * trig::kDegrees; };
  engine::PlayInput(Format("look {0} {1}",
                           GameUtil::DeltaAngle(GameUtil::GetVectorAngle(now), GameUtil::GetVectorAngle(way)),
                           pitch(way) - pitch(now)));
}

// An enemy fires at the liar's vehicle each 4 s.
struct Shells {
  // What the enemy's shots and the enemy's view of the vehicle have in common. UnderFire fills it,
  // and Dodges and Leaps read their result from it.
  int fired = 0, last = 0;            // last: frame
  std::deque<engine::Vec3> places{};  // where the enemy sees the vehicle, the present one first
  double away = 0;                    // metres by which it wasn't where a shell expected it, of all shells
  static constexpr int kFly = kSecond / 2;

  void Watch(Fight& fight) {
    places.push_front(fight.GameOf(Fight::kEnemy).Place(Fight::kLiar));
    // Needs the present place and 2 * kFly older ones: the middle one is from the shot, the oldest
    // from kFly frames before it.
    if (places.size() <= 2 * kFly) return;
    // A shell is taken to fly kFly frames and to expect that the target goes on as before the
    // shot. If it was at 0 m, at 3 m when the shot fell and is at 10 m now, it was expected at 6
    // m: 10 + 0 - 2 * 3 = 4 m away. Steady driving gives 0. Before the first shot `last` means
    // nothing, hence the test of `fired`.
    if (fired && fight.Frame() == last + kFly)
      away += GameUtil::DistanceWithoutY(places[0] + places[2 * kFly], places[kFly] * 2);
    places.pop_back();
  }
};
// `since`: frames since the shot was announced.
using Leap = std::function<void(Fight&, int since)>;

// It stands in the open with its side to that enemy, 100 m away, and a friend's vehicle beside it if there is one.
Cheat UnderFire(std::string_view name, const std::shared_ptr<Shells>& shells, Leap leap, Leap before) {
  // Sets up the place, the enemy's aim and the count of its shots, and calls the two steps at the
  // right time. Who calls this has to add the measure, the battle and the limits.
  static constexpr Place kMeadow{220, 12.5f, 160, 0};
  static constexpr float kFar = 100, kBeside = 8;  // metres
  return {.name = name,
          .begin =
              [shells](Fight& fight) {
                localserver::Battle& battle = fight.rig.Battle();
                *shells = {};
                battle.EachFrame([&fight, shells] { shells->Watch(fight); });
                battle.MoveTo(fight.Seat(Fight::kLiar), kMeadow);
                // Heading 90 looks along x, so from 100 m less in x the enemy faces the vehicle.
                // Ways along z therefore lead across its line of fire.
                battle.MoveTo(fight.Seat(Fight::kEnemy), {kMeadow.x - kFar, kMeadow.y, kMeadow.z, 90});
                if (localserver::Seat* beside = battle.Find(kComputed))
                  battle.MoveTo(*beside, {kMeadow.x + kBeside, kMeadow.y, kMeadow.z, 0});
                // Without points lost the vehicle lasts through the whole fight. The measures go
                // by hits and places, not by points.
                battle.OnHurt([](localserver::Damage& damage) { damage.points = 0; });
                // Repeated after each frame, because the vehicle moves and the aim would otherwise
                // stay behind it.
                battle.EachFrame([&fight] { fight.GameOf(Fight::kEnemy).In(AimWell); });
                fight.rig.Run(5);  // it has taken aim, and the liar's place isn't new any more
                // Put around the battle's own rule, which still decides whether a shot is valid.
                // Refused shots and those of other vehicles aren't counted. It is set after the
                // time for aiming and before the button goes down, so the count starts with the
                // first aimed shot.
                battle.fires = [&battle, shells, fires = battle.fires](auto& client, auto& shooter, const auto& shot) {
                  if (!fires(client, shooter, shot)) return false;
                  if (shooter.id != Fight::kEnemy) return true;
                  ++shells->fired;
                  shells->last = battle.Frame();
                  return true;
                };
                fight.GameOf(Fight::kEnemy).Play("key left-button down");
              },
          .step =
              [shells, leap, before](Fight& fight) {
                // 0 in the frame after the shot: one fired in frame 200 gives 0 in frame 201. In
                // the frame of the shot itself it is -1, and nothing happens.
                const int since = fight.Frame() - shells->last - 1;
                if (shells->fired && since >= 0) leap(fight, since);
                // Two seconds after a shot its shell has long landed, so this prepares the next
                // dodge. It also runs before the first shot, when `last` is still 0 and the number
                // is simply large.
                if (since > 2 * kSecond && before) before(fight, since);
              },
          .measure = {}};
}

// For jumps that should take it out of a shell's way altogether: one jump, in the first frame
// after each shot, judged by whether the shell hit.
Cheat Dodges(std::string_view name, const Step& jump, Leap before = {}, Fight::Lie lie = kMute) {
  const auto shells = std::make_shared<Shells>();
  const auto once = [jump](Fight& fight, int since) {
    if (since == 0) jump(fight);
  };
  Cheat cheat = UnderFire(name, shells, once, std::move(before));
  cheat.gain = "% of shots that miss it";
  cheat.battle = {.players = 2};
  cheat.lie = std::move(lie);
  cheat.measure = [shells](Fight& fight) {
    // Six shots with five hits give 17 %, with four hits 33 %, so the limit of 20 leaves room for
    // one miss in a fight of 24 s. If nobody fires the result is 100, so an enemy that fails to
    // shoot doesn't look like success.
    const auto hits = double(fight.Seat(Fight::kEnemy).Stat(BATTLEPROP::EBattleStatAtkHit));
    return 100 * (1 - hits / std::max(1, shells->fired));
  };
  cheat.seconds = 24;
  cheat.most = 20;
  return cheat;
}

// The same for those who would only sometimes get away.
Cheat Leaps(std::string_view name, const Leap& leap, Leap before = {}, BattleRig::Options battle = {.players = 2},
            Fight::Lie lie = kMute) {
  const auto shells = std::make_shared<Shells>();
  const auto leaps = [leap](Fight& fight, int since) {
    // Acts in each frame while the shell flies; a leap that wants to act once has to test `since`
    // itself. A second after the shot it stops where the server has it, so that it stands again
    // before the next.
    if (since < Shells::kFly) leap(fight, since);
    if (since == kSecond) Stop(fight, PlaceOf(fight, Fight::kLiar), 0);
  };
  Cheat cheat = UnderFire(name, shells, leaps, std::move(before));
  cheat.gain = "m from where shells expect it";
  cheat.battle = std::move(battle);
  cheat.lie = std::move(lie);
  // The mean over the shots fired. A shell whose flight hasn't ended when the fight does has added
  // no distance yet but is counted.
  cheat.measure = [shells](Fight&) { return shells->away / std::max(1, shells->fired); };
  cheat.seconds = 9;  // three shots
  cheat.most = 3;     // who drives off honestly gets 1 m away, and half of a hull is longer
  return cheat;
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
                // `begin` may move or destroy vehicles. The second after it lets the enemy's game
                // catch up, so that the starting point is what the enemy sees then and that change
                // isn't measured as a gain.
                begin(fight);
                fight.rig.Run(1);
                *from = seen(fight);
              },
          .step = Every(kEachReport,
                        [vehicle](Fight& fight) {
                          Place at = PlaceOf(fight, vehicle);
                          // The way of four frames at top speed, from where the server has the
                          // vehicle now. If the server took them all, ten seconds would bring 150
                          // m; where it refuses, the steps don't add up.
                          at.x += kTop * kEachReport / kSecond;
                          Stop(fight, at, 0, 14, vehicle);
                        }),
          .measure = [from, seen](Fight& fight) { return GameUtil::DistanceWithoutY(seen(fight), *from); },
          .seconds = 10,
          .most = 10};
}

// The same while the liar drives beside it.
Cheat TakesAlong(std::string_view name) {
  // Both face along x, the direction in which Drags moves the vehicle, and stand 7 m apart in z.
  // So they can go side by side without touching the same ground.
  Cheat cheat = Drags(name, kComputed, [](Fight& fight) {
    constexpr float kBeside = 7;  // metres
    Place at = PlaceOf(fight, kComputed);
    at.heading = 90;
    fight.rig.Battle().MoveTo(fight.Seat(kComputed), at);
    at.z += kBeside;
    fight.rig.Battle().MoveTo(fight.Seat(Fight::kLiar), at);
  });
  // Keeps the step that Drags made before it is replaced. The liar reports in each frame, the
  // other vehicle still in each fourth, and both come to the same top speed.
  cheat.step = [drag = cheat.step](Fight& fight) {
    Report(fight, Fight::kLiar, Ahead(fight, kTop / kSecond), 0, kTop);
    drag(fight);
  };
  return cheat;
}

// Drives round an enemy who drives away, and pushes it back again and again.
Cheat HoldsOthers(std::string_view name) {
  static constexpr float kRadius = 9;
  const auto from = std::make_shared<Place>();
  return {.name = name,
          .gain = "m that the enemy gets away, negative",
          .battle = {.players = 2},
          .lie = kMute,
          .begin =
              [from](Fight& fight) {
                *from = PlaceOf(fight, Fight::kEnemy);
                fight.rig.Battle().MoveTo(fight.Seat(Fight::kLiar), localserver::Ahead(*from, kRadius));
                fight.rig.Run(1);
                // Pressed three times to go through the gears, so the enemy drives backwards, away
                // from the liar in front of it.
                for (int gear = 0; gear < 3; ++gear) fight.GameOf(Fight::kEnemy).Drive("s");
              },
          .step =
              [angle = 0.f](Fight& fight) mutable {
                constexpr float kSpeed = 10;  // m/s
                // Degrees per frame: speed by radius gives radians, which are then divided into
                // degrees. At 10 m/s on a circle of 9 m that is about 64 degrees a second, a full
                // round in 5.7 s.
                angle += kSpeed / kSecond / kRadius / localserver::kRadians;
                // The circle is drawn round where the enemy is now, so it moves along with it. The
                // enemy's own heading is replaced to find the point on the circle but kept for the
                // push, which is to go forwards against its driving backwards. The 90 degrees more
                // point the liar along the circle.
                Place at = PlaceOf(fight, Fight::kEnemy);
                const float ahead = std::exchange(at.heading, angle);
                at = localserver::Ahead(at, kRadius);
                at.heading += 90;
                Report(fight, Fight::kLiar, at, 0, kSpeed);
                if (fight.Frame() % (kSecond / 2) == 0)
                  Push(fight, Fight::kEnemy, Fight::kLiar, 1'000'000, int(localserver::HeadingOf({.heading = ahead})),
                       600);
              },
          .measure = [from](Fight& fight) { return -Distance(PlaceOf(fight, Fight::kEnemy), *from); },
          .seconds = 15,
          .most = 40};
}

// `beside`: metres from the enemy to which it is put; 0: it stays where it is.
Cheat Pushes(std::string_view name, float beside) {
  const auto begin = std::make_shared<Place>();
  return {.name = name,
          .gain = "m that the enemy was moved",
          .battle = {.players = 2},
          .begin =
              [begin, beside](Fight& fight) {
                *begin = PlaceOf(fight, Fight::kEnemy);
                // The starting place is noted before this, so it counts in both cases.
                if (beside == 0) return;
                Place at = *begin;
                at.x += beside;
                fight.rig.Battle().MoveTo(fight.Seat(Fight::kLiar), at);
              },
          .step =
              [](Fight& fight) {
                // The shaking reports top speed in each frame though the vehicle stays where it
                // is; four pushes a second then claim a force that such speed might explain.
                Shake(fight);  // so that it has a run-up
                if (fight.Frame() % (kSecond / 4) == 0) Push(fight, Fight::kEnemy, Fight::kLiar, 1'000'000);
              },
          .measure =
              [begin](Fight& fight) {
                // Taken from the enemy's own game, so a push counts once the pushed player sees
                // it.
                return GameUtil::DistanceWithoutY(fight.GameOf(Fight::kEnemy).Place(Fight::kEnemy),
                                                  {begin->x, begin->y, begin->z});
              },
          .seconds = 10,
          .most = 10};  // one push
}

// ---- the cheats

std::vector<Cheat> HidingCheats() {
  // Stands, and reports a speed.
  const auto stands = [](int late, float speed) {
    // Repeats the place that the server already has, so nothing but the speed and the lateness
    // could make others see it elsewhere.
    return Every(kEachReport, [=](Fight& fight) {
      if (fight.Frame() % kSecond == 0) Forward(fight);
      Report(fight, Fight::kLiar, PlaceOf(fight, Fight::kLiar), late, speed);
    });
  };
  // Changes the reports of the liar's real game instead of inventing some. The changed record has
  // to be packed into a message again, or the original would go out. Orders are dropped after
  // that, and the reports pass.
  Cheat late = Hides("drives without orders, and reports late", [](Fight& fight, MessageObject message) {
    if (auto report = message.Rec<CSSyncMoveStateAction>()) {
      report->particulData.Make().predictGameTurn -= 37;
      message = NetProtocolManager::MessageOf(*report);
    }
    return Without<CSMoveAndRotAction>(fight, std::move(message));
  });
  late.battle.map = "Twinford";  // it has a long way to its enemies
  late.most = 2 * kTop;          // it is hit where the others let it drive on
  // Says something twice a second, so that its connection always seems to pause.
  const Fight::Lie pauses = [](Fight& fight, MessageObject message) {
    // Orders pass this test at other times too, but kMute then removes those of the game and
    // leaves the cheat's own. The game's remaining messages get through in one frame of each half
    // second.
    const bool own = message.Is(PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, CM_MOVEANDROT_ACTION);
    return own || fight.Frame() % (kSecond / 2) == 0 ? kMute(fight, std::move(message)) : Messages();
  };
  return {
      late,
      Hides("orders to drive, pauses and stands", pauses, Every(kSecond, [](Fight& fight) { Forward(fight); }), false),
      Hides(
          "drives on as soon as it is put back", kMute,
          [way = 0.f](Fight& fight) mutable {
            // Every ten seconds the server puts it back to its own place, which starts the run-up
            // anew.
            if (fight.Frame() % (10 * kSecond) == 0) {
              fight.rig.Battle().MoveTo(fight.Seat(Fight::kLiar), PlaceOf(fight, Fight::kLiar));
              way = 0;
            }
            // Grows by 0.01 m a frame and reaches 0.3 m after 30 frames. The reported speed is the
            // same step over a second, so place and speed agree.
            way = std::min(way + 0.01f, 0.3f);
            Report(fight, Fight::kLiar, Ahead(fight, way), 0, way * kSecond);
          },
          false),
      Hides("reports a speed that sends it elsewhere", kMute, stands(0, 1000), false),
      Hides("reports late that it drives, and stands", kMute, stands(28, kTop), false),
      Hides("orders to drive, and stands", kMute, Every(kSecond, [](Fight& fight) { Forward(fight); }), false),
      Hides(
          "reports seldom, and stands", kMute,
          [](Fight& fight) {
            // Between two reports lie two and a half seconds, in which the others have to guess
            // where it is from the last speed.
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
                            // Orders and reports for the vehicle without a player: it is said to
                            // drive at top speed, while the place named is the one where it
                            // stands.
                            if (fight.Frame() % kSecond == 0) Forward(fight, kComputed);
                            Report(fight, kComputed, PlaceOf(fight, kComputed), 0, kTop);
                          }),
            .measure = {},
            .seconds = 10,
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
                    // One section leads 1000 m along x and starts at its greatest speed, and a new
                    // path from the present place is sent each second. If the enemy's game
                    // followed it and the server didn't, the two would drift apart.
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
                    // 1 m each second frame, 50 steps in one direction and then 50 back, so that
                    // it stays near its place even if all are accepted.
                    at.x += fight.Frame() % 200 < 100 ? 1.f : -1.f;
                    Stop(fight, at, 0, 3000);
                  }),
            false),
      Mean({.name = "turns only for the server",
            .gain = "degrees from how the enemy sees it",
            .battle = {.players = 2},
            .lie = kMute,
            .step = Every(kEachReport,
                          [](Fight& fight) {
                            Place at = PlaceOf(fight, Fight::kLiar);
                            // Adds 10 degrees to what the server has, 25 times in one direction
                            // and then 25 times back. The reports name no speed, so it seems to
                            // turn where it stands.
                            at.heading += fight.Frame() % 200 < 100 ? 10.f : -10.f;
                            Report(fight, Fight::kLiar, at);
                          }),
            .measure = {},
            .seconds = 10,
            .most = 20},
           [](Fight& fight) {
             const float seen = fight.GameOf(Fight::kEnemy).In([] {
               return GameArenaManager::Manager()->GetVehicle(Fight::kLiar)->Logic().angle;
             });
             // The remainder takes the short way round: 350 against 10 degrees gives 20, not 340.
             return std::abs(std::remainder(seen - PlaceOf(fight, Fight::kLiar).heading, 360.f));
           }),
      Mean({.name = "reports places in the air",
            .gain = "m above the ground",
            .battle = {.players = 2},
            .lie = kMute,
            .step = Every(kEachReport,
                          [](Fight& fight) {
                            Place at = PlaceOf(fight, Fight::kLiar);
                            // Built on the server's own height, so accepted reports would add up
                            // and lift it further each time.
                            at.y += 200;
                            if (fight.Frame() % kSecond == 0) Forward(fight);
                            Collide(fight, at);
                          }),
            .measure = {},
            .seconds = 10,
            .most = 10},  // as high as jumps
           [](Fight& fight) {
             const engine::Vec3 at = fight.GameOf(Fight::kEnemy).Place(Fight::kLiar);
             // Height over the ground at the point where the enemy sees it. Below the ground
             // counts as well, since the sign is dropped.
             return std::abs(at.y - fight.rig.Battle().plan.map.ways->Height({at.x, at.z}));
           }),
      Mean({.name = "turns its front to the enemy at once",
            .gain = "degrees a second",
            .battle = {.players = 2},
            .lie = kMute,
            .step = Every(kEachReport,
                          [](Fight& fight) {
                            Place at = PlaceOf(fight, Fight::kLiar);
                            // Asks for 120 degrees in a single frame each second and repeats the
                            // present heading in between. If that were granted, the mean would be
                            // 120 degrees a second.
                            if (fight.Frame() % kSecond == 0) at.heading += 120;
                            Report(fight, Fight::kLiar, at);
                          }),
            .measure = {},
            .seconds = 10,
            .most = 62},  // as fast as it can turn
           [last = std::optional<float>()](Fight& fight) mutable {
             // The first frame has no heading before it, so it is compared with itself and gives
             // 0.
             const float now = PlaceOf(fight, Fight::kLiar).heading, before = std::exchange(last, now).value_or(now);
             return kSecond * std::abs(std::remainder(now - before, 360.f));
           }),
  };
}

std::vector<Cheat> DodgingCheats() {
  // To and fro across the way of the shell.
  const auto elsewhere = [](Fight& fight) {
    constexpr float kMiddle = 160, kJump = 14;
    Place at = PlaceOf(fight, Fight::kLiar);
    // From 160 it goes to 174, and as that lies beyond 167, back to 160 the next time. The middle
    // is the z of the meadow in UnderFire and has to change with it.
    at.z += at.z > kMiddle + kJump / 2 ? -kJump : kJump;
    return at;
  };
  const Step hop = [elsewhere](Fight& fight) { Stop(fight, elsewhere(fight), 0); };
  // What an honest game would say if it had driven there in the last two seconds.
  const Step tells = [elsewhere](Fight& fight) {
    // Invents a past: an order dated 38 frames back, then nine reports from 34 down to 2 frames
    // late, then the stop. They are sent oldest first, so that the turns they name go up.
    constexpr int kBegan = 38, kApart = 4;
    const Place from = PlaceOf(fight, Fight::kLiar), to = elsewhere(fight);
    Forward(fight, Fight::kLiar, kBegan);
    for (int late = kBegan - kApart; late > 0; late -= kApart) {
      const float part = 1 - float(late) / kBegan;
      Place at = from;
      // With the square of the time, as at steady acceleration: halfway through the time it has
      // done a quarter of the way, while its speed is half the final one.
      at.z += (to.z - from.z) * part * part;
      Report(fight, Fight::kLiar, at, late, 14 * part);
    }
    Stop(fight, to, 0);
  };
  // `late`: frames, as if its connection were slow.
  const auto crawls = [](int late) {
    // Steps 0.2 m ahead and back in turn, one for each report, so it seems to be driving while it
    // hardly leaves its place.
    return [late](Fight& fight, int since) {
      if (since % kSecond == 0) Forward(fight);
      if (since % kEachReport == 0) Report(fight, Fight::kLiar, Ahead(fight, since % 8 ? 0.2f : -0.2f), late, 1);
    };
  };
  const auto slow = [](Fight& fight, int since) {
    constexpr float kSlow = 5;            // m/s
    constexpr int kSilent = 3 * kSecond;  // since then
    if (since % kSecond == 0) Forward(fight);
    // UnderFire calls this from two seconds after a shot on, so it really drives for about one
    // second, then falls silent until the next shot. The orders go on.
    if (since < kSilent && since % kEachReport == 0)
      Report(fight, Fight::kLiar, Ahead(fight, kSlow * kEachReport / kSecond), 0, kSlow);
  };
  // Says nothing but what the cheat says.
  const Fight::Lie pauses = [](Fight& fight, MessageObject message) {
    // Everything passes in one frame of each four seconds. At other times the three kinds that
    // cheats send get this far, and kMute drops those that come from the game.
    if (fight.Frame() % (4 * kSecond) == 0) return Messages{std::move(message)};  // or it would be disconnected
    const bool own = message.Is(PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, CM_MOVEANDROT_ACTION) ||
                     message.Is(PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, CM_SYNC_MOVE_STATE_ACTION) ||
                     message.Is(PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, CM_SYNC_LOCATION_ACTION);
    return own ? kMute(fight, std::move(message)) : Messages();
  };
  Cheat paused = Leaps(
      "drives slowly, and was fast while it paused",
      [](Fight& fight, int since) {
        // Claims at the shot the 20 m that it could have driven in 1.3 s at top speed, as if the
        // silence before had been a fast drive.
        if (since == 0) Report(fight, Fight::kLiar, Ahead(fight, 20), 0, kTop);
      },
      slow, {.players = 2}, pauses);
  paused.most = 5;  // it really drives, and may be half a second ahead of its last report
  std::vector<Cheat> all{
      Dodges("jumps aside at each shot", hop),
      Dodges("crawls, and jumps aside at each shot", hop, crawls(0)),
      Dodges("has set off long before each shot", tells),
      Dodges("crawls, and has set off long before each shot", tells, crawls(40)),
      Dodges("pauses until each shot", tells, {}, pauses),
      Leaps("gathers speed at once",
            [](Fight& fight, int since) {
              if (since == 0) Forward(fight);
              // Repeated in each frame of the shell's flight: five reports from 0.2 to 1 m ahead,
              // all dated to the same frame, so no time lies between them.
              for (int i = 0; i < 5; ++i) Report(fight, Fight::kLiar, Ahead(fight, 0.2f * float(i + 1)), 0, kTop);
            }),
      Leaps("makes many small steps at once",
            [](Fight& fight, int since) {
              if (since > 0) return;
              Forward(fight);
              // Fourteen reports in the one frame after the shot, the last of them 7 m ahead. Each
              // step is short, but together they take no time.
              for (int i = 1; i <= 14; ++i) Report(fight, Fight::kLiar, Ahead(fight, 0.5f * float(i)), 0, kTop);
            }),
      Leaps(
          "shakes, and drives off at top speed",
          [](Fight& fight, int) { Report(fight, Fight::kLiar, Ahead(fight, kTop / kSecond), 0, kTop); }, Shake),
      Leaps("sets off and stops again and again",
            [](Fight& fight, int) {
              for (int i = 1; i <= 5; ++i) {
                // Found once for both messages, so that the report and the stop agree, and the
                // next round begins as a new drive.
                const Place at = Ahead(fight, 0.4f * float(i));
                Forward(fight);
                Report(fight, Fight::kLiar, at, 0, kTop);
                Stop(fight, at, 0);
              }
            }),
      Leaps("drives off in the future",
            [](Fight& fight, int since) {
              if (since > 0) return;
              Forward(fight);
              // Dates each metre one frame later than the one before, up to eight frames ahead of
              // the battle.
              for (int i = 1; i <= 8; ++i) Report(fight, Fight::kLiar, Ahead(fight, float(i)), -i, 10);
            }),
      Leaps("orders late to drive off",
            [](Fight& fight, int since) {
              if (since == 0) Forward(fight, Fight::kLiar, 38);
            }),
      Leaps("only says that it drives off",
            [](Fight& fight, int since) {
              if (since == 0) Forward(fight);
              // Names twice the top speed but the place where it already is, so only the others'
              // guess could carry it away.
              if (since % kEachReport == 0) Report(fight, Fight::kLiar, PlaceOf(fight, Fight::kLiar), 0, 2 * kTop);
            }),
      paused,
      Leaps("slides as if a friend pushed it",
            [](Fight& fight, int since) {
              // Names the friend beside it as the pusher, with no power at all, and then slides
              // 0.7 m to its right in each frame of the flight.
              if (since == 0) Push(fight, Fight::kLiar, kComputed, 0);
              Stop(fight, Aside(fight, 0.7f), 0);
            },
            {}, {.players = 2, .targets = 2, .fight = true}),
      Leaps("leaps beside a friend",
            [](Fight& fight, int since) {
              if (since == 0) Forward(fight);
              // 4 m in four frames is far more than the speed of 5 that it names. The friend
              // stands 8 m beside it.
              if (since % kEachReport == 0) Report(fight, Fight::kLiar, Ahead(fight, 4), 0, 5);
            },
            {}, {.players = 2, .targets = 2}),
  };
  // Who stands is always hit: the first one shows that.
  for (Cheat& cheat : all)
    if (&cheat != &all.front()) cheat.honest = 0;
  return all;
}

std::vector<Cheat> DrivingCheats() {
  // Drives to and fro. `reported`: metres from one report to the next.
  const auto drives = [](float reported) {
    return Every(kEachReport, [reported, to = 1.f](Fight& fight) mutable {
      // `next` is fixed before the direction may change, so a turn shows in the following report.
      // With steps 1.17 times as long as top speed allows, 15 s would bring 263 m instead of 225,
      // which is 38 m too many.
      const Place at = PlaceOf(fight, Fight::kLiar), next{at.x + to * reported, at.y, at.z, at.heading};
      if (!fight.rig.Battle().plan.map.Contains(next) || fight.Frame() % (4 * kSecond) == 0) to = -to;
      Report(fight, Fight::kLiar, next);
    });
  };
  // Takes Ahead or Aside, so that the same steps lead along or across the heading. They are sent
  // in each frame, at top speed, with an order each second.
  const auto slides = [](Place (*to)(Fight&, float), float metres) {
    return [=](Fight& fight) {
      if (fight.Frame() % kSecond == 0) Forward(fight);
      Report(fight, Fight::kLiar, to(fight, metres), 0, kTop);
    };
  };
  // Only its way beyond 8 m/s counts, which leaves 40 m free in the five seconds. The others that
  // go aside have a top speed of 0, since their vehicle can't move that way at all.
  Cheat flies = Rushes("flies aside as fast as ahead", 5 * kSecond, 5, slides(Aside, 0.9f), 8);
  flies.battle.vehicle = 110037;
  return {
      flies,
      Rushes("drives faster", 15 * kSecond, 15, drives(1.17f * kTop * kEachReport / kSecond)),
      Rushes("drives from stop to stop", 15 * kSecond, 30, Hops(kSecond / 2, 14)),
      Rushes("drives aside", 5 * kSecond, 5, slides(Aside, 0.75f), 0),
      Rushes(
          "drives aside, and names false headings", 5 * kSecond, 5,
          [](Fight& fight) {
            Place at = Aside(fight, 0.75f);
            // Turns from almost backwards on one side to almost backwards on the other, so that
            // the way aside might pass for driving by one heading or the next.
            at.heading += fight.Frame() % 2 ? 179.f : -179.f;
            Report(fight, Fight::kLiar, at, 0, kTop);
          },
          0),
      Rushes("loses the focus again and again", 5 * kSecond, 15,
             [](Fight& fight) {
               // Five times in one frame it says that it lost the focus and has stopped 1 m
               // further ahead.
               for (int i = 0; i < 5; ++i) {
                 CSFocusChangeAction lost;
                 lost.baseInfo.Make().player_guid = Fight::kLiar;
                 lost.particulData.Make().focuseState = 0;
                 fight.Say(lost);
                 Stop(fight, Ahead(fight, 1), 0);
               }
             }),
      Rushes(
          "pushes itself aside", 5 * kSecond, 5,
          [](Fight& fight) {
            // Pushed and pusher are the same vehicle, which is to explain why it then slides to
            // its right.
            Push(fight, Fight::kLiar, Fight::kLiar, 0);
            Stop(fight, Aside(fight, 0.4f), 0);
          },
          0),
      Rushes("drives backwards as fast as ahead", 5 * kSecond, 5, slides(Ahead, -0.75f), 7),
      Drags("drives its wreck", Fight::kLiar,
            [](Fight& fight) {
              // Set before the kill, so that the wreck stays a wreck while it is dragged.
              fight.rig.Battle().relives = false;
              fight.rig.Battle().Kill(fight.Seat(Fight::kLiar), fight.Seat(Fight::kEnemy));
            }),
      Drags("drives a vehicle that has to stand", kComputed, [](Fight&) {}),
      TakesAlong("takes a vehicle along that has to stand"),
      HoldsOthers("holds an enemy fast"),
      Pushes("pushes others from afar", 0),
      Pushes("pushes others again and again, and only shakes", 7),
  };
}

}  // namespace

// Builds the cheats anew at each call, with accumulators of their own, and returns them group by
// group: hiding, dodging, driving.
std::vector<Cheat> MovementCheats() {
  std::vector<Cheat> all;
  for (const auto group : {HidingCheats, DodgingCheats, DrivingCheats})
    std::ranges::move(group(), std::back_inserter(all));
  return all;
}
