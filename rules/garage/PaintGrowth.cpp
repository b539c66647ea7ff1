#include "protocol/PROTO_PAINTING.h"
#include "rules/garage/PaintRules.h"
#include "rules/growth/Improvements.h"
#include "tables/enums.h"
#include "tables/rows_paint.h"
#include "tables/store.h"

#include <algorithm>

static PropertySource PaintSource(const StdPaint& paint) {
  switch (EPaintType(paint.type)) {
    case EPaintType::Flag: return PropertySource::S_Flag;
    case EPaintType::Applique: return PropertySource::S_Applique;
    case EPaintType::Mascot: return PropertySource::S_Mascot;
    default: return PropertySource::S_Paint;
  }
}

// Adds the paints and decals on the vehicle, and the bonuses of paint suits for the number of their pieces. The record
// is the server's list for this vehicle.
void PaintGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_PAINTING::TUsingPaintingInfo& worn : setup.All<PROTO_PAINTING::TUsingPaintingInfo>()) {
    std::vector<const StdPaintingSuit*> suits;  // each counts once
    for (const std::uint32_t id : worn.painting_id) {
      const auto* paint = GetMetaData<StdPaint>(id);
      if (!paint) continue;
      ImproveByRow(shares, PaintSource(*paint), paint->fightpropid, paint->fightconvertid);
      for (const StdPaintingSuit* suit : SuitsWith(*paint))
        if (!std::ranges::count(suits, suit)) suits.push_back(suit);
    }
    for (const StdPaintingSuit* suit : suits) {
      for (const PaintSuitLevel& level : LevelsOf(*suit))
        if (PiecesWorn(*suit, worn.painting_id) >= level.pieces)
          ImproveByRow(shares, PropertySource::S_Suit, level.props, level.convert);
      if (suit->TriggerType == kSuitHasSkill && SuitTakesEffect(*suit, worn.painting_id))
        shares.Grant(std::uint32_t(suit->TriggerSkill));
    }
  }
}
