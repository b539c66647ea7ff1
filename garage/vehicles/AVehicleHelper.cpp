/*
 * Adds up a vehicle's score from table rows and picks the sprite names for its type and quality.
 * The functions keep no state, and ids without a row, ranks out of range and unlisted types yield
 * 0 or an empty name.
 */
#include "garage/vehicles/AVehicleHelper.h"

#include "tables/enums.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/looks/Quality.h"
#include "ui/looks/Vehicles.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

template <class Row> float ScoreOf(int id, int rank) {
  const Row* row = GetMetaData<Row>(id);
  if (!row || rank < 1 || rank > 5) return 0;
  return std::array{row->score_rank1, row->score_rank2, row->score_rank3, row->score_rank4,
                    row->score_rank5}[std::size_t(rank - 1)];
}

}  // namespace

float AVehicleHelper::GetVehicleScore(int stdVehicleID, int rank) {
  constexpr int kParts = 4;
  float score = ScoreOf<StdVehiclePropScore>(stdVehicleID, rank);
  // Part rows are keyed by the vehicle's id with the part number as last digit: vehicle 12 has 121
  // to 124.
  for (int part = 1; part <= kParts; ++part) score += ScoreOf<StdPartsPropScore>(stdVehicleID * 10 + part, rank);
  return float(std::nearbyint(double(score) * 10) / 10);
}

std::string AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(int type, int researchType) {
  using enum EVehicleType;
  // Indexed by researchType: 3 gives "2", and both 4 and 7 give "3".
  constexpr std::array<std::string_view, 8> kSuffixes{"", "", "", "2", "3", "4", "5", "3"};
  const bool known = std::ranges::count(std::array{Vehicle_Razi, Vehicle_Helicopter, Vehicle_Vavova, Vehicle_Artillery},
                                        EVehicleType(type)) > 0;
  const bool suffixed = researchType >= 0 && researchType < int(kSuffixes.size());
  return known ? UICommonUtil::GetVehicleType(type, suffixed ? kSuffixes[std::size_t(researchType)] : "") : "";
}

std::string AVehicleHelper::GetVehicleQualitySpriteNameByqlev(int rank) {
  // Rank 0 shares the sprite of rank 1; -1 and 6 get none.
  return rank < 0 || rank > 5 ? "" : UICommonUtil::GetQuality2(std::max(rank, 1));
}
