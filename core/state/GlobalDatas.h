#pragma once

#include "base/Slots.h"
#include "base/Tracked.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace PROTO_MATCH {
struct TArenaAddress;
}

// What the client knows about the logged-in player: identity, possessions, the battle they are about to join, and the
// server's clock. Features keep their own data in stores that belong to it (LoginDatas.h).
class GlobalDatas : public Tracked {
public:
  GlobalDatas();
  ~GlobalDatas() override;

  static GlobalDatas& Datas();  // made on first use
  // Logout: calls LoginEvents::ends, then starts with an empty state. The old one is freed once the next scene is
  // loaded, because open screens may still use it.
  static void ClearDatas();

  template <class S> S& Of() { return stores_.Of<S>(); }

  // Identity.
  std::string Uid;  // the role id in every server record
  std::uint64_t RoleNumID = 0;
  std::string Name;
  std::uint32_t CreateTime = 0;  // Unix seconds
  std::uint32_t country = 0;
  std::string PCPassword;  // never stored
  bool IsSelf(std::string_view roleId) const { return !roleId.empty() && roleId == Uid; }

  // Military rank.
  std::uint32_t Militaryrank() const { return rank_; }
  void SetMilitaryrank(std::uint32_t rank);  // at most the highest of the table
  bool IsMilitaryUp = false;                 // a rank-up is still to be shown
  std::uint32_t MilitaryUpStart = 0;         // the first rank to show; 0: none

  // Balances.
  std::uint32_t Gold = 0, Silver = 0, Medals = 0, Military = 0, Original = 0, Honor = 0, SkillPoint = 0, Exp = 0,
                ArmyMoney = 0, CampManeuver = 0, Racing = 0, BattlePass = 0, ArmySkill = 0, ClimbTower = 0, Credit = 0,
                Richman = 0, Gashapon = 0, BluePrint = 0, CareerBp = 0, PaintCurrency = 0, ArmyBattle = 0,
                CommandRoom = 0, BlackGold = 0, ActivityPoints = 0, Exploit = 0, CommandPoint = 0;
  std::uint32_t* Balance(std::int32_t currency);  // by PROTO_ITEMPACK::CurrencyType; null when it has none here
  // Gold and silver only. Can tell the player what is missing.
  bool JudgeCurrencyenough(std::int64_t needCurrency, std::int32_t currency, bool IshowToast);
  bool CreditEnough() const;  // for a ladder battle

  // The battle to join or to watch.
  std::string BattleId, CheckCode;
  std::vector<PROTO_MATCH::TArenaAddress> ArenaAddresss;
  bool IsLookBattle = false, CanLookEnemy = false;
  int LookBattleRemote = 0;  // the vehicle that a spectator follows

  // Time. The server's in Unix seconds; the game's in seconds since the server first sent its time.
  std::int64_t CurServerTime() const;
  void SetCurServerTime(std::int64_t time, double sinceThen = 0);  // s since that second
  double CurGameTime() const;
  std::string CurServerVersion;
  static std::string GetOffTime(std::int64_t time);  // how long a player has been away, as text

  // ---- Nothing in the game calls what follows.
  bool IsRoleLvChange();  // since the last time it was asked

private:
  std::uint32_t rank_ = 0, seenRank_ = 0;
  std::int64_t serverTime_ = 0;
  double serverTimeSet_ = 0, firstTimeSet_ = -1;  // on GameManager::RealtimeSinceStartup
  Slots stores_;
};
