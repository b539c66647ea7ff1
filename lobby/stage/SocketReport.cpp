/*
 * Condenses the state of a failed session into one text, which goes both to the log and, with the
 * number of received bytes, into a "SocketError" event.
 */
#include "base/Format.h"
#include "core/Services.h"
#include "engine/log.h"
#include "lobby/stage/DepotStageEvent.h"

// Writes the reasons of a lost connection into the log, for server operators. Players don't see them.
void DepotStageEvent::ReportFailure(NetSession& session) {
  // Every socket type except the arena's is reported as "Depot".
  const std::string slot = session.NetSocketType == SocketType::Socket_Arena ? "Arena" : "Depot";
  const SocketState socket = session.GetSocketState();
  const int connected = session.GetSocketConnectFlag(), closed = int(socket.mCloseFlag);
  // A gate timeout wins over the connect flag. With close flag 3 on the lobby's socket it gives
  // "timeout:[Depot_3]"; a session in state 2 with connect flag 1 and no timeout gives
  // "[2_1_Depot]".
  std::string text = session.IsGateTimeOut() ? Format("timeout:[{0}_{1}]", slot, closed)
                     : connected             ? Format("[{0}_{1}_{2}]", int(session.CurrentState), connected, slot)
                                 : Format("discon:[{0}_False_{1}_{2}]", int(session.CurrentState), slot, closed);
  if (socket.bInitStateError) text += "\n I:" + socket.mInitStateErrorMsg;
  if (socket.bSendStateError) text += "\n S:" + socket.mSendStateErrorMsg;
  // The close message is added only together with a receive error.
  if (socket.bReceiveStateError) text += "\n R:" + socket.mReceiveStateErrorMsg + "\n Close:" + socket.mCloseMsg;
  const TPACK_HEAD head = session.GetReceiveHead();
  text += Format("\n st:{0} rt:{1} rtex:{2}\n gf:{3} pf:{4}\n cmdtype:{5} command:{6}\n failcount: {7}",
                 socket.mLastSendTime, socket.mLastReceiveTime, socket.mLastReceiveTimeEx, session.GetGateFlagCount(),
                 session.GetPingpongFlagCount(), int(head.btCmdType), int(head.btCommand),
                 session.GetProcessGateWayFailedCount());
  engine::LogWarning("The line to the {0} server has failed: {1}", slot, text);
  Services::Ins().PointEvent("SocketError", Format("{0}Server_R{1}|{2}", slot, session.GetReceiveByteLenght(), text));
}
