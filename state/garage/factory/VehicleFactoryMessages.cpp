/*
 * Applies the server's vehicle factory messages to VehicleFactoryManager and then tells the
 * screens through VehicleFactoryEvents. The manager is updated first and OnChanged comes last, so
 * listeners read the new state. The finds of a search go out between the two, through ShowFinds.
 * An exchange message changes nothing in the manager but still raises OnChanged, because the
 * pieces that the player holds may have changed.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "state/garage/items/ObtainItemData.h"

#include <vector>

// The factory's screen mounts the parts and stores the rest, if the player hasn't closed it yet.
static void ShowFinds(const std::vector<PROTO_VEHICLE_FACTORY::TSALVAGE>& finds) {
  // A listener takes over the finds completely: the general display of obtained items below is
  // used only when nobody has set OnFound.
  if (const auto& work = VehicleFactoryEvents::Ins().OnFound) return work(finds);
  using PROTO_VEHICLE_FACTORY::TSALVAGE;
  ObtainEvents::Ins().show(ObtainItemData::CreatObtainItemData(finds, &TSALVAGE::item_id, &TSALVAGE::item_count));
}

std::span<const StageMessage> VehicleFactoryMessages() {
  using namespace PROTO_VEHICLE_FACTORY;
  using namespace PROTO_CMD_TYPE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_VEHICLEFACTORY, SM_VEHICLEFACTORY,
       [](const TSM_VEHICLEFACTORY& list) {
         VehicleFactoryManager::Ins().TakeList(list);
         VehicleFactoryEvents::Ins().OnChanged();
       }},
      {CMD_TYPE_VEHICLEFACTORY, SM_FACTORY_UPDATE,
       [](const TSM_FACTORY_UPDATE& update) {
         // Without a factory the whole message is dropped, including its count of free searches,
         // and OnChanged isn't raised.
         if (!update.factory) return;
         VehicleFactoryManager::Ins().Update(*update.factory);
         VehicleFactoryManager::Ins().mCurrentSalvage_count_free = update.salvage_count_free;
         // The player may have looked at another factory meanwhile, and finds are only sent once.
         VehicleFactoryManager::Ins().mCurrentFactoryId = update.factory->factory_id;
         if (!update.factory->salvage_list.empty()) ShowFinds(update.factory->salvage_list);
         VehicleFactoryEvents::Ins().OnChanged();
       }},
      {CMD_TYPE_VEHICLEFACTORY, SM_SALVAGE_ORDER_END,
       [](const TSM_SALVAGE_ORDER_END& ended) {
         // Unlike above, a missing factory only skips the update here; the screens are refreshed
         // in either case.
         if (ended.factory) VehicleFactoryManager::Ins().Update(*ended.factory);
         VehicleFactoryEvents::Ins().OnChanged();
       }},
      {CMD_TYPE_VEHICLEFACTORY, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
      {CMD_TYPE_EXCHANGE, PROTO_EXCHANGE::SM_EXCHANGE,
       [](const MessageObject&) { VehicleFactoryEvents::Ins().OnChanged(); }},
  };
  return kMessages;
}
