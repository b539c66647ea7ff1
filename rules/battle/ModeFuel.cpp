#include "rules/battle/ModeFuel.h"

#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"

bool ModeFuel::IsNeeded(const StdTeamMode& mode) {
  switch (EMatchMode(mode.battle_mode)) {
    case EMatchMode::EMatchModePVEEscort:
    case EMatchMode::EMatchModePVEDefend:
    case EMatchMode::EMatchModeNormalScuffle:
    case EMatchMode::EMatchModeInfinite: return true;
    default: return false;
  }
}

std::int64_t ModeFuel::CostOf(const StdTeamMode& mode) {
  // The endless mode costs what its card says, as modes without a choice of difficulty do.
  if (IsNeeded(mode) && EMatchMode(mode.battle_mode) != EMatchMode::EMatchModeInfinite) return mode.Cost_Energy;
  const auto* card = GetMetaData<StdRoomMatchMode>(mode.battle_mode);
  return card ? card->cost_energy : 0;
}
