#pragma once

#include "battle/vehicle/BattleEvents.h"
#include "engine/math/types.h"

enum class DamageTipType {
  Tip_Normal = 0,
  Tip_Crit = 1,
  Tip_Miss = 2,
  Tip_Xunbao = 3,
  Tip_ChuanJia = 4,
  Tip_Fire = 5,
  Tip_AddHP = 6,
  Tip_RocketHP = 7,
  Tip_EquipmentArmor = 10,
  Tip_Falldown = 11,
  Tip_Rocket_ChuanJia = 12,
  Tip_Rocket_Xunbao = 13,
  Tip_Rocket_PoJia = 14,
  Tip_Rocket_Crit = 15,
  Tip_Mine_ChuanJia = 16,
  Tip_Mine_Xunbao = 17,
  Tip_Mine_PoJia = 18,
  Tip_Mine_Crit = 19,
  Tip_Wudi = 20,
  Tip_WuXiao = 21,
  Tip_Buffer = 22,
  Tip_ShieldHp = 23,
  Tip_PoJia = 24,
  Tip_Tip = 30,
  Tip_ArmorAddHP = 31
};

// What a number over a hit vehicle looks like.
struct DamageTipLook {
  DamageTipType type;
  const char* text;  // its id; null: the number alone
  engine::Color color;
  float size = 1.25f;

  static const DamageTipLook& Of(DamageTipType type);
  std::string Text(int value) const;
};

// By the kind of damage and the weapon that did it.
DamageTipType GetDamageTipType(PROTO_ARENA_LOGIC::EDamageType damageType, std::uint32_t equipType);
DamageTipType GetDamageTipType(const BattleEvents::Hit& hit);
