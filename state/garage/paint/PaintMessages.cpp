// Server messages about the player's paints.
#include "base/Format.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/LobbyNews.h"
#include "tables/rows_paint.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_PAINTING;

namespace {

// The message's list replaces the vehicle's whole list, so a paint that it leaves out is taken
// off.
void TakeWorn(const std::vector<TUsingPaintingInfo>& vehicles) {
  for (const TUsingPaintingInfo& worn : vehicles)
    if (const auto vehicle = VehicleDatas::Ins().Of(worn.vehicle_id)) vehicle->PaintIds = worn.painting_id;
}

// Screens may read the paints and vehicles as soon as they are called, so handlers call this last,
// after storing everything.
void ShowPaints() {
  PaintEvents::Ins().OnWorn();
  PaintEvents::Ins().OnReceivePaintUpdate();
}

void ReceivePaintList(const TSM_SEND_PAINTINGS& list) {
  PaintDataManager& paints = PaintDataManager::Ins();
  for (const TPaintingInfo& paint : list.paint_list) {
    const TPaintingInfo* known = paints.GetPaint(paint.painting_id);
    // A paint that the player had for a limited time and that now comes with another status has
    // run out, which is worth telling. Permanent ones, with an exp_time of 0, cause no news. The
    // comparison needs the old entry, so it has to come before AddPaint replaces it.
    const bool over = known && known->status == EPS_AlreadyHave && known->exp_time && paint.status != EPS_AlreadyHave;
    if (const auto* row = over ? GetMetaData<StdPaint>(paint.painting_id) : nullptr)
      LobbyNews::Ins().Tell(Format(L("ID_LoanOver"), L(row->paint_name)));
    paints.AddPaint(paint);
  }
  TakeWorn(list.using_list);
  ShowPaints();
}

// Entries for vehicle 0 say which paint each of the player's paints looks like.
void ReceivePaintUpdate(const TSM_UPDATE_PAINTING& update) {
  // Both lists belong together by position. If one is longer, its surplus is ignored: with 3
  // paints and 2 looks, the third paint keeps its look.
  for (const TUsingPaintingInfo& looks : update.paint_list)
    for (std::size_t i = 0;
         looks.vehicle_id == 0 && i < std::min(looks.painting_id.size(), looks.show_painting_id.size()); ++i)
      PaintDataManager::Ins().UpdatePaintInfo(looks.painting_id[i], looks.show_painting_id[i]);
  TakeWorn(update.paint_list);
  ShowPaints();
}

}  // namespace

std::span<const StageMessage> PaintMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_PAINTING;
  // The table must be static because the returned span only points to it.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_PAINTING, SM_SEND_PAINTINGS, HandledBy<ReceivePaintList>},
      {CMD_TYPE_PAINTING, SM_ADD_PAINTING,
       [](const TSM_ADD_PAINTING& added) {
         if (!added.paint) return;
         PaintDataManager::Ins().AddPaint(*added.paint);
         // Only a paint that comes with this message gets a red dot; the full list above is stored
         // without new ones.
         PaintDataManager::Ins().AddPaintRedPoint(added.paint->painting_id);
         PaintEvents::Ins().OnReceivePaintUpdate();
       }},
      {CMD_TYPE_PAINTING, SM_UPDATE_PAINTING, HandledBy<ReceivePaintUpdate>},
      {CMD_TYPE_PAINTING, SM_DELETE_PAINTING,
       [](const TSM_DELETE_PAINTING& gone) {
         PaintDataManager::Ins().DeletePaint(gone.id);
         // Deleting a paint also takes it off the vehicles, so OnWorn is due as well.
         ShowPaints();
       }},
      {CMD_TYPE_PAINTING, SM_ERROR, [](const TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
      {CMD_TYPE_PAINTING, SM_UPDATE_PAINTING_INFO,
       [](const TSM_UPDATE_PAINTING_INFO& update) {  // paints that the player has broken down
         // Only the step from owned to broken down is taken over; entries for unknown paints or
         // ones that aren't owned are skipped. As the new status isn't "owned", AddPaint removes
         // the red dot as well.
         for (const TPaintingInfo& paint : update.paint_list)
           if (const auto* known = PaintDataManager::Ins().GetPaint(paint.painting_id);
               paint.status == EPS_Breaked && known && known->status == EPS_AlreadyHave)
             PaintDataManager::Ins().AddPaint(paint);
         PaintEvents::Ins().OnReceivePaintUpdate();
       }},
  };
  return kMessages;
}
