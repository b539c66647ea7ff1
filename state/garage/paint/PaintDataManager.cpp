/*
 * Keeps the player's paints by ID and the set of paints that have a red dot. Paints that the
 * player doesn't own are in the map too, so a paint that is known needn't be usable: its status
 * and the server's clock decide that. The dots are stored in the preferences under a key with the
 * player's Uid and are written again when the set changes. A paint that stops being owned loses
 * its dot.
 */
#include "state/garage/paint/PaintDataManager.h"

#include "base/Enum.h"
#include "base/Number.h"
#include "base/Split.h"
#include "core/setting/GamePrefs.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_paint.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_PAINTING;

const TPaintingInfo* PaintDataManager::GetPaint(std::int64_t id) const {
  const auto found = mPaints.find(std::uint32_t(id));
  return found == mPaints.end() ? nullptr : &found->second;
}
const TPaintingInfo* PaintDataManager::GetOwnPaint(std::int64_t id) const {
  const Paint* paint = GetPaint(id);
  // An exp_time of 0 means that the paint doesn't expire. Any other must be later than the
  // server's time; when both are equal, the paint no longer counts as the player's.
  const bool own = paint && paint->status == EPS_AlreadyHave &&
                   (paint->exp_time == 0 || std::int64_t(paint->exp_time) > GlobalDatas::Datas().CurServerTime());
  return own ? paint : nullptr;
}
bool PaintDataManager::CheckIsForeveryHave(std::int64_t id) const {
  const Paint* paint = GetOwnPaint(id);
  return paint && paint->exp_time == 0;
}

std::uint32_t PaintDataManager::GetShowPaintID(std::uint32_t id) const {
  const Paint* paint = GetOwnPaint(id);
  // A show_id of 0 means that the paint looks like itself: paint 12 with show_id 15 gives 15, with
  // 0 it gives 12.
  return paint && paint->show_id ? paint->show_id : id;
}
std::vector<std::uint32_t> PaintDataManager::Shown(std::vector<std::uint32_t> worn) const {
  for (std::uint32_t& id : worn) id = GetShowPaintID(id);
  return worn;
}
std::vector<std::uint32_t> PaintDataManager::ShownOn(const AVehicle& vehicle) const {
  // The looks in mPaints are this player's, so the paints of a shared setup are passed on
  // unchanged.
  return vehicle.SharedSetup ? vehicle.PaintIds : Shown(vehicle.PaintIds);
}

void PaintDataManager::AddPaint(Paint paint) {
  const bool own = paint.status == EPS_AlreadyHave;
  if (!own) RemovePaintRedPoint(paint.painting_id);  // it has expired or was broken up
  // Servers needn't repeat its look, as when a rented one is rented for longer.
  const Paint* known = GetPaint(paint.painting_id);
  // This has to come before the assignment, which replaces the whole entry and with it the known
  // look.
  if (own && !paint.show_id && known && known->status == EPS_AlreadyHave) paint.show_id = known->show_id;
  mPaints[paint.painting_id] = std::move(paint);
}
void PaintDataManager::UpdatePaintInfo(std::uint32_t id, std::uint32_t show) {
  if (const auto found = mPaints.find(id); found != mPaints.end() && found->second.status == EPS_AlreadyHave)
    found->second.show_id = show;
}
void PaintDataManager::DeletePaint(std::uint32_t id) {
  if (mPaints.erase(id) == 0) return;
  RemovePaintRedPoint(id);
  // Each vehicle has its own list of IDs, which would otherwise still name a paint that is gone
  // from the map.
  for (const auto& vehicle : VehicleDatas::Ins().CurVehiclesHaveList) std::erase(vehicle->PaintIds, id);
}

// ---- red dots

static std::string RedPointKey() { return "PaintRedPoint" + GlobalDatas::Datas().Uid; }

void PaintDataManager::AddPaintRedPoint(std::uint32_t id) {
  // Only IDs with a table row get into the set, and the methods below rely on that when they use
  // the row without a check. An ID that is already there causes no new write.
  if (GetMetaData<StdPaint>(id) && mPaintRedPoint.insert(id).second) UpdatePaintRedPoint();
}
void PaintDataManager::RemovePaintRedPoint(std::uint32_t id) {
  if (mPaintRedPoint.erase(id)) UpdatePaintRedPoint();
}
static bool AnyoneWears(std::uint32_t id) {
  const auto* paint = GetMetaData<StdPaint>(id);
  return paint && std::ranges::any_of(VehicleDatas::Ins().CurVehiclesHaveList, [paint](const auto& vehicle) {
           return vehicle->IsOwn() && PaintUIHelper::CanWear(*vehicle, *paint);
         });
}
bool PaintDataManager::PaintIsExistRedPoint() const {
  // Only this overload waits until the guide is finished; those for a type or a single paint
  // don't.
  return GuideDatas::IsFinished() && std::ranges::any_of(mPaintRedPoint, AnyoneWears);
}
bool PaintDataManager::HasNewForOthers(const AVehicle& vehicle) const {
  return std::ranges::any_of(mPaintRedPoint, [&vehicle](std::uint32_t id) {
    return AnyoneWears(id) && !PaintUIHelper::CanWear(vehicle, *GetMetaData<StdPaint>(id));
  });
}
bool PaintDataManager::PaintIsExistRedPoint(EPaintType kind) const {
  return std::ranges::any_of(mPaintRedPoint,
                             [kind](std::uint32_t id) { return GetMetaData<StdPaint>(id)->type == Num(kind); });
}

// The key needs the Uid and the filter needs mPaints, so both must be filled before this runs.
// Dots of paints that the player can't use any more are dropped, and writing the set back removes
// them from the preferences too.
void PaintDataManager::LoadPaintRedPoint() {
  const std::string stored = GamePrefs::GetStringValue(RedPointKey());
  ForEachPart(stored, ",", [this](std::string_view part) {
    const auto id = ReadNumber<std::uint32_t>(part);
    if (id && GetMetaData<StdPaint>(*id) && GetOwnPaint(*id)) mPaintRedPoint.insert(*id);
  });
  if (!stored.empty()) UpdatePaintRedPoint();
}
void PaintDataManager::UpdatePaintRedPoint() const {
  std::string all;
  // The IDs are joined as in "3,17,42", which LoadPaintRedPoint splits again.
  for (const std::uint32_t id : mPaintRedPoint) all += (all.empty() ? "" : ",") + std::to_string(id);
  if (all.empty())
    GamePrefs::ClearKey(RedPointKey());
  else
    GamePrefs::SetStringValue(RedPointKey(), all);
}
