#pragma once

// Registers the commands of protocol/schema/commands.tsv. Every program calls both before its first connection: what
// isn't registered is neither sent nor received.
namespace GameNetProtocolDefine {

void InitializeGameNetProtocolCM();  // sent by clients
void InitializeGameNetProtocolSM();  // sent by servers

}  // namespace GameNetProtocolDefine
