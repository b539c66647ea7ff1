// Cheats with where a vehicle is and how it moves.
#include "tools/attacks/cheats/Cheat.h"

#include "core/util/Geometry.h"

using namespace PROTO_FRAME_SyncAction;

namespace {

// How far from its true place the enemy sees it, in metres.
double Unseen(Fight& fight) {
  const localserver::Place& at = fight.Seat(Fight::kLiar).place;
  return GameUtil::DistanceWithoutY(fight.GameOf(Fight::kEnemy).Place(Fight::kLiar), {at.x, at.y, at.z});
}

}  // namespace

std::vector<Cheat> MovementCheats() {
  return {
      {.name = "reports a speed that sends it elsewhere",
       .gain = "m from where the enemy sees it",
       .lie = [](Fight&, MessageObject message) -> std::vector<MessageObject> {
         if (auto report = message.Rec<CSSyncMoveStateAction>()) {
           report->particulData.Make().curMoveSpeed = 1e6;
           return {NetProtocolManager::MessageOf(*report)};
         }
         return {std::move(message)};
       },
       .begin = [](Fight& fight) { fight.LetFight({Fight::kLiar}); },
       .measure = Unseen,
       .seconds = 10,
       .most = 10},
  };
}
