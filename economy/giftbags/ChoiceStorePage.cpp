#include "economy/giftbags/GiftOfChoiceUILogic.h"
#include "economy/store/StorePage.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"

StorePage ChoiceStorePage() {
  return {.type = ENewStoreType::RenXuan,
          .name = "ID_RenXuan",
          .panel = ShopTab::Of<GiftOfChoiceUILogic>(),
          .open =
              [] {
                return GiftOfChoiceDatas::Ins().IsOpen() &&
                       FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::GiftOfChoice));
              },
          .began = [] { return EventBegan(EventId::GiftOfChoice); }};
}
