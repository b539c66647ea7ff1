/*
 * Reads and replaces the gear in an order number and leaves its command as it is.
 */
#include "battle/movement/Orders.h"

#include "battle/lockstep/MoveSettings.h"

int GetRealGear(int order) { return MoveSettings::Ins().s_bUseMutiplyGear ? int(std::uint32_t(order) >> 16) : -1; }

int GetOrderEvt(int gear, int order) {
  if (!MoveSettings::Ins().s_bUseMutiplyGear) return order;
  // Gear 3 and command 5 give 0x30005, whatever gear `order` had.
  return int(std::uint32_t(gear) << 16 | (std::uint32_t(order) & 0xFFFF));
}
