/*
 * Describes the store page for gifts of choice. It is open only while at least one gift is offered
 * and the player has unlocked the function; its start follows the gifts' event.
 */
#include "economy/giftbags/GiftOfChoiceUILogic.h"
#include "economy/store/StorePage.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"

StorePage ChoiceStorePage() {
  return {.type = ENewStoreType::RenXuan,
          .name = "ID_RenXuan",
          .panel = ShopTab::Of<GiftOfChoiceUILogic>(),
          .open =
              [] {
                return GiftOfChoiceDatas::Ins().IsOpen() &&
                       FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::GiftOfChoice));
              },
          .began = [] { return EventBegan(GiftOfChoiceDatas::Ins().Event()); }};
}
