/*
 * Walks the protocol's command tables and enters each row into the registry for sending or
 * receiving, depending on its sender. The names take the client's view: what a server sends counts
 * as received.
 */
#include "net/codec/GameNetProtocolDefine.h"

#include "net/codec/NetProtocolManager.h"
#include "protocol/tables.h"

namespace GameNetProtocolDefine {

void InitializeGameNetProtocolCM() {
  for (const proto::Area* area : proto::Areas())
    for (const proto::Command& row : area->commands)
      if (row.sender == proto::Sender::Client) NetProtocolManager::AddSndProtocol(row.type, row.command, row.record);
}

void InitializeGameNetProtocolSM() {
  for (const proto::Area* area : proto::Areas())
    for (const proto::Command& row : area->commands)
      if (row.sender == proto::Sender::Server) NetProtocolManager::AddRcvProtocol(row.type, row.command, row.record);
}

}  // namespace GameNetProtocolDefine
