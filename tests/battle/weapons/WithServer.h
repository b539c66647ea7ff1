/*
 * Adds both directions of the network to the battle fixture without a connection: a tap collects
 * what the client sends, and Receive passes a server record straight to the handler registered for
 * its command numbers.
 */
#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetSession.h"
#include "tests/battle/weapons/Shooting.h"

#include <gtest/gtest.h>

// The test plays the server: it receives what the client sends, and answers.
struct WithServer : Shooting {
  WithServer() {
    NetTap::Ins().sent = [this](SocketType, const MessageObject& message) { sent.push_back(message); };
  }
  template <class Record> static void Receive(Record record) {
    for (StageMessages* rows : AllBattleMessages())
      for (const StageMessage& row : rows())
        if (row.CmdType == Record::kRecord.cmdType && row.Cmd == Record::kRecord.cmd)
          return row.Func(NetProtocolManager::MessageOf(std::move(record)));
    ADD_FAILURE() << "no handler for " << Record::kRecord.name;
  }
  // A trap without a target gets its own position as target, so a test that needs another one must
  // set targetPos first.
  static void LayTrap(PROTO_ARENA_LOGIC::TTrap trap, engine::Vec3 at) {
    trap.pos.Make() = {.x = at.x, .y = at.y, .z = at.z};
    if (!trap.targetPos) trap.targetPos = trap.pos;
    Receive(PROTO_ARENA_LOGIC::TSM_NEW_TRAP{.traps = {std::move(trap)}});
  }
  // Leaves the collection as it is, so repeated calls return earlier records again, in the order
  // sent.
  template <class Record> std::vector<std::shared_ptr<const Record>> Sent() const {
    std::vector<std::shared_ptr<const Record>> found;
    for (const MessageObject& message : sent)
      if (const auto record = message.Rec<Record>()) found.push_back(record);
    return found;
  }
  std::vector<MessageObject> sent;
};
