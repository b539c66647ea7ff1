/*
 * Ties the item messages of the lobby server to handlers that change ItemManager and then notify
 * the screens through ItemPackEvents. BEGIN empties the store and INIT adds to it, both without
 * raising an event here. A message whose record can't be read is ignored.
 */
#include "garage/items/ItemPackMessages.h"

#include "garage/items/ItemManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "ui/UIHelper.h"

using namespace PROTO_ITEMPACK;

std::span<const StageMessage> ItemPackMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ITEM;
  // Static, because the returned span refers to this table after the function has ended.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ITEM, SM_ITEMPACK_BEGIN, [](const MessageObject&) { ItemManager::ClearItem(); }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_INIT,
       [](const MessageObject& Msg) {
         if (const auto pack = Msg.Rec<TSM_ITEMPACK_INIT>()) ItemManager::AddItem(pack->Item);
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_ADD,
       [](const MessageObject& Msg) {
         const auto added = Msg.Rec<TSM_ITEMPACK_ADD>();
         if (!added) return;
         // The store changes before the event is raised, so listeners that read ItemManager find
         // the new state. The handlers below keep the same order.
         ItemManager::AddItem(*added->Item);
         ItemPackEvents::Ins().OnReceiveAddItem();
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_DEL,
       [](const MessageObject& Msg) {
         const auto gone = Msg.Rec<TSM_ITEMPACK_DEL>();
         if (!gone) return;
         ItemManager::DelItem(gone->ItemID);
         // The argument is an empty item, so listeners can't tell from it which stack went.
         ItemPackEvents::Ins().OnReceiveDeleteItem({});
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_UPDATE,
       [](const MessageObject& Msg) {
         const auto changed = Msg.Rec<TSM_ITEMPACK_UPDATE>();
         if (!changed) return;
         ItemManager::UpdateItem(*changed->Item);
         ItemPackEvents::Ins().OnReceiveUpdateItem();
         ItemPackEvents::Ins().OnReceiveDeleteItem(*changed->Item);
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_ERROR,
       [](const MessageObject& Msg) {
         if (const auto refused = Msg.Rec<TSM_ITEMPACK_ERROR>()) UIHelper::ShowSvrReceiveErrorMsg(refused->error);
       }},
  };
  return kMessages;
}
