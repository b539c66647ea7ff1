#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>
#include <string>
#include <vector>

// The war of the camps, from the server. Screens redraw whenever it calls `changed`.
struct CampDatas : LoginDatas<CampDatas> {
  std::uint32_t mSelfCampID = 0;              // 1 to 3; 0: they have joined none
  std::uint32_t mCampBuyCountdown = 0;        // pennants are sold in this many last seconds
  bool raisesAlways = false;                  // they can be raised before that, but not after the war
  std::vector<std::uint32_t> mCampIntegrals;  // points of each camp
  VoidFunctionCallback changed;
  AnswerWait pennants;                               // some were raised or bought, and the bag doesn't show it yet
  VoidFunctionCallback OnReceiveCampIDSelfCallback;  // they belong to a camp now, or to none any more

  enum class Phase { None, Announced, Running, Over };
  static Phase PhaseNow();
  static const PROTO_ACTIVITY::TACTIVITY* Schedule();  // null: no war is on
  static std::int64_t EndOfPhase();                    // Unix time
  bool IsSale() const;                                 // pennants can be bought
  bool CanRaise() const;

  // How the war stands: text ids for the camp that leads alone, and for several with the same points.
  std::string Standing(const char* oneLeads, const char* level) const;

  static bool IsCamp(std::uint32_t camp) { return camp >= 1 && camp <= 3; }
  static std::string Name(std::uint32_t camp);    // in the player's language
  static std::string Emblem(std::uint32_t camp);  // path of the picture
};

namespace DepotStageEvent {

void SendToServerCampJoin();
void SendToServerCampBuyItem(std::uint32_t count);
void SendToServerCampBuyIntegral(int count);  // raises this many pennants
void SendToServerCampIntegralRef();           // asks for all points

}  // namespace DepotStageEvent
