#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_ROLE.h"
#include "state/garage/items/ItemManager.h"
#include "tests/rig/Meanings.h"
#include "tests/rig/UiRig.h"

// A UiRig in the lobby that also plays the server and records the game's requests:
//
//   PlayerRig ui;
//   ui.Have(1001, 50);                                    // 50 units of steel
//   ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1200);      // the player's balance
//   ui.Click("BuyButton");
//   EXPECT_EQ(ui.Sent<TCM_ITEM_QUICKBUY>()->Num, 3u);
//   ui.Receive(TSM_ITEMPACK_ERROR{.error = 316});
class PlayerRig : public UiRig {
public:
  explicit PlayerRig(std::vector<SubsystemRow> more = {}) : UiRig(std::move(more)) {
    lobby_.RegisteStageEvents(AllLobbyMessages());
    NetTap::Ins().sent = [this](SocketType, const MessageObject& message) {
      meanings_.Check(proto::Sender::Client, message);
      sent.push_back(message);
    };
  }

  // Handles a record as if it came from the server.
  template <class T> void Receive(T record) {
    EventSubsystem::InnerProcessMessage(NetProtocolManager::MessageOf(std::move(record)));
    Step();
  }
  void Have(std::uint32_t item, std::uint32_t count) {
    PROTO_ITEMPACK::stItem stack;
    stack.ItemID = stack.ItemStdID = item;
    stack.Num = count;
    if (ItemManager::GetItemCountOnly(item) == 0) {
      PROTO_ITEMPACK::TSM_ITEMPACK_ADD added;
      added.Item.Make() = stack;
      Receive(std::move(added));
    } else {
      PROTO_ITEMPACK::TSM_ITEMPACK_UPDATE changed;
      changed.Item.Make() = stack;
      Receive(std::move(changed));
    }
  }
  void Pay(PROTO_ITEMPACK::CurrencyType type, std::uint32_t amount) {
    Receive(PROTO_ROLE::TSM_CURRENCY_UPDATE{.type = std::uint32_t(type), .value = amount});
  }

  // The last record of this class that the game has sent since the last call; null if there is none.
  template <class T> std::shared_ptr<const T> Sent() {
    std::shared_ptr<const T> last;
    for (const MessageObject& message : std::exchange(sent, {}))
      if (const auto record = message.template Rec<T>()) last = record;
    return last;
  }
  std::vector<MessageObject> sent;

private:
  IStageEventProcessor lobby_;
  Meanings meanings_;
};
