/*
 * Turns the lobby server's item messages into changes of the bag, of the batch of obtained items
 * and of the screens. BEGIN empties the bag and INIT fills it; afterwards single messages add,
 * delete or update stacks. Gains are also put into ObtainBatch, which COLLECT_BEGIN opens and
 * COLLECT_END closes for display. Handlers change the bag before they raise events, and raise the
 * general changed event last, so listeners see the final state.
 */
#include "state/garage/items/ItemPackMessages.h"

#include "core/Services.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemToasts.h"
#include "state/garage/items/ObtainItemData.h"

using namespace PROTO_ITEMPACK;

std::span<const StageMessage> ItemPackMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ITEM;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ITEM, SM_ITEMPACK_BEGIN, [](const MessageObject&) { ItemManager::ClearItem(); }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_INIT,
       [](const TSM_ITEMPACK_INIT& pack) {
         ItemManager::AddItem(pack.Item);
         ItemPackEvents::Ins().changed();
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_ADD,
       [](const TSM_ITEMPACK_ADD& added) {
         ItemManager::AddItem(*added.Item);
         ObtainBatch::Ins().Add(ItemData::Received(added, *added.Item));
         ItemPackEvents::Ins().OnReceiveAddItem();
         ItemPackEvents::Ins().changed();
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_DEL,
       [](const TSM_ITEMPACK_DEL& gone) {
         ItemManager::DelItem(gone.ItemID);
         // The argument is empty because the stack has already left the bag.
         ItemPackEvents::Ins().OnReceiveDeleteItem({});
         ItemPackEvents::Ins().changed();
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_UPDATE,
       [](const TSM_ITEMPACK_UPDATE& changed) {
         // Only growth counts as obtained: a stack that shrinks, keeps its count or is unknown
         // yields 0 and adds nothing to the batch.
         if (const std::uint32_t more = ItemManager::UpdateItem(*changed.Item))
           ObtainBatch::Ins().Add(ItemData::Received(changed, changed.Item->ItemStdID, more));
         ItemPackEvents::Ins().OnReceiveUpdateItem();
         ItemPackEvents::Ins().OnReceiveDeleteItem(*changed.Item);
         ItemPackEvents::Ins().changed();
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_COLLECT_BEGIN, [](const MessageObject&) { ObtainBatch::Ins().Begin(); }},
      // These items never enter the bag, they are only shown.
      {CMD_TYPE_ITEM, SM_ITEMPACK_AUTO_ADD,
       [](const TSM_ITEMPACK_AUTO_ADD& added) {
         // No event is raised, since the bag hasn't changed.
         ObtainBatch::Ins().Add(ItemData::Received(added, added.ItemStdID, added.Num));
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_COLLECT_END,
       [](const MessageObject& Msg) {
         // The message may come without a record; the default show type is used then.
         const auto end = Msg.Rec<TSM_ITEMPACK_COLLECT_END>();
         ObtainBatch& batch = ObtainBatch::Ins();
         if (!batch.End(end ? end->type : std::uint32_t(emItemShowType_Default))) return;
         const auto& mayShow = ItemPackEvents::Ins().CheckIsCanShowObtainItemDialog;
         // Without a listener the batch is shown at once. A listener can hold it back, for which
         // End has to run first, so that it's asked about the finished batch.
         if (!mayShow || mayShow(batch.Obtain)) ObtainEvents::Ins().showBatch();
       }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_ERROR,
       [](const TSM_ITEMPACK_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_USE, [](const TSM_ITEMPACK_USE& used) { ItemPackEvents::Ins().OnUsed(used); }},
      {CMD_TYPE_ITEM, SM_ITEMPACK_SELL_ADD, [](const TSM_ITEMPACK_SELL_ADD& sold) { ItemToasts::ShowSold(sold); }},
  };
  return kMessages;
}
