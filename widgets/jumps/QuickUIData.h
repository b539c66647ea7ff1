/*
 * Numbers the destinations of jumps and pairs such a number with an optional parameter for the
 * screen. A number is the key of a StdQuickJump row, and up to 108 it mostly serves as the id of
 * the function to unlock as well. Changing a value here therefore changes both the destination and
 * the unlock check.
 */
#pragma once

#include "base/Param.h"

#include <cstdint>

// Places that buttons, tasks, notices and sources of items lead to: rows of StdQuickJump, which may have more.
enum QuickUIType : std::int32_t {
  QUI_None = 0,
  QUI_NormalBattle = 1,
  QUI_HighLadderBattle = 2,
  QUI_Shop_Materials = 3,
  QUI_Shop_Militarysupplies = 4,
  QUI_Task_Ach = 5,
  QUI_Sign = 6,
  QUI_VehicleDetail = 7,
  QUI_Storage = 8,
  QUI_RD = 9,
  QUI_GoldPurchaseShop = 10,
  QUI_ElementShop = 11,
  QUI_HighLadderShop = 12,
  QUI_DayTask = 13,
  QUI_MilitaryReward = 14,
  QUI_Silver = 15,
  QUI_ChallengeTask = 16,
  QUI_Friends = 17,
  QUI_ShouChong = 18,
  QUI_YueKa = 19,
  QUI_JiJin = 20,
  QUI_JunTuan = 21,
  QUI_Team = 22,
  QUI_68Card = 23,
  QUI_98Card = 24,
  QUI_Lottery = 25,
  Turntable = 26,
  QUI_Skill = 27,
  QUI_ArmySchool = 28,
  QUI_VehicleFactory = 29,
  QUI_ActiveFun = 30,
  // The numbers have gaps, such as 31 to 33. With the fixed underlying type, a row's id without a
  // name here is still a valid value.
  QUI_Carnival = 34,
  QUI_Vip = 35,
  QUI_Coating = 36,
  QUI_Welfare = 38,
  QUI_RereshShop = 42,
  QUI_Member = 43,
  QUI_TimedBag1 = 44,
  QUI_TimedBag2 = 45,
  QUI_TimedBag3 = 46,
  QUI_TimedBag4 = 47,
  QUI_Legion_Welfare = 48,
  QUI_Legion_Shop = 49,
  QUI_Closed_Activity = 50,
  QUI_MedalLottery = 55,
  QUI_198LifeCard = 57,
  QUI_PVE = 58,
  QUI_MainLineTask = 59,
  QUI_BattleSelectEnter = 60,
  QUI_PVEDefendAthera = 61,
  QUI_SolderFriend = 62,
  QUI_FightDrop = 65,
  QUI_BattlePass = 68,
  QUI_RD_ArmoredCar = 70,
  QUI_Subscription = 72,
  QUI_Pageant = 74,
  QUI_Recharge = 76,
  QUI_Treasure = 77,
  QUI_CLimbTower = 86,
  QUI_Career = 94,
  QUI_CareerBp = 95,
  QUI_GiftPack = 96,
  QUI_CommandRoom = 98,
  QUI_SupplyShop = 99,
  QUI_TradeShop = 107,
  // The last id that can stand for a function itself; later ones take theirs from the row.
  QUI_MemberClub = 108,
  QUI_JunWuShop = 128,
  QUI_JunGongShop = 129,
  QUI_RaridiShop = 135
};

// A jump that a player asks for.
struct QuickUIData {
  std::int32_t UIID = QUI_None;
  Param ObjParam = {};  // for the screen, instead of the row's parameter
};
