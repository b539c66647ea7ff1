#pragma once

#include "base/Callback.h"
#include "core/event/MessageObject.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <span>
#include <string>

class VehicleBase;

// Events of the battle for everything that displays it: kill feed, damage numbers, death panel, map, sounds. Vehicles
// and arena are up to date when they are raised.
//
//   BattleEvents::Ins().died += {*this, [this](const BattleEvents::Death& death) { Add(death); }};
//
// Targets are removed with their owner, so panels subscribe when they are bound and never unsubscribe. Tests and the
// tutorial raise the same events.
struct BattleEvents : RunDatas<BattleEvents> {
  // Hit points changed, or a shot did no damage.
  struct Hit {
    Ref<VehicleBase> vehicle, hitter;  // the hitter may be missing
    int change = 0;                    // of hit points; below 0: damage
    // slotID: one of these, or the slot of a part. What a shield absorbs takes nothing from the vehicle.
    static constexpr int kHull = -1, kShield = -2;
    PROTO_ARENA_LOGIC::TSynHP record = {};
    int Slot() const { return int(record.slotID); }
  };
  struct Death {
    Ref<VehicleBase> vehicle, killer;  // the same for a fall; the killer may have left
    PROTO_ARENA_LOGIC::TSM_DIE record = {};
  };
  struct Streak {
    Ref<VehicleBase> vehicle, target;
    int effect = 0;  // 1 a kill, 2 the first of the battle, 3 and 4 the second and third in a row
  };

  Callback<void(Ref<VehicleBase>)> fired;
  Callback<void(const Hit&)> hit;
  Callback<void(const Death&)> died;
  Callback<void(const Streak&)> streak;
  Callback<void(Ref<VehicleBase>, const std::string& text)> tip;  // shown above the vehicle; a text id
  VoidFunctionCallback score;                                     // GameArenaManager's scores and flags have changed
  // Of the own vehicle: damage, hits, kills and so on, by the numbers of EBattleStat.
  Callback<void(std::span<const PROTO_ARENA_LOGIC::TStat>)> stats;
  Callback<void(const std::string& name)> pickedUp;  // the player has taken this item of a race
  VoidFunctionCallback roster;                       // kills, deaths and loading of the players have changed

  Callback<void(const PROTO_ARENA_LOGIC::TSM_BATTLE_BROADCAST_CONTENT&)> notice;
  Callback<void(const PROTO_ARENA_LOGIC::TSM_CHAT&)> chat;
  Callback<void(const PROTO_ARENA_LOGIC::TSM_CAMP_BOARDCAST&)> sign;  // on the map
  // The server has checked whether the own vehicle is stuck: 0 all is well, 1 it was moved.
  Callback<void(int state)> positionChecked;

  VoidFunctionCallback reportArrived;  // the player's own result, which the lobby will show

  // Of one battle mode only: the message as it came. `progress` of a race, a convoy or a tower; `reported` the results.
  Callback<void(const MessageObject&)> progress, reported;
};
