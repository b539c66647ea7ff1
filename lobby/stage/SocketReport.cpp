#include "base/Format.h"
#include "core/Services.h"
#include "lobby/stage/DepotStageEvent.h"

namespace DepotStageEvent {

// For the publisher's eyes, and in short for a player who asks for help.
SocketReport Describe(NetSession& session, const std::string& server, const std::string& slot) {
  const SocketState socket = session.GetSocketState();
  const int connected = session.GetSocketConnectFlag(), closed = int(socket.mCloseFlag);
  SocketReport report{.tag = Format("{0}_R{1}", server, session.GetReceiveByteLenght()), .state = {}, .all = {}};
  report.state = session.IsGateTimeOut() ? Format("timeout:[{0}_{1}]", slot, closed)
                 : connected ? Format("[{0}_{1}_{2}]", int(session.CurrentState), connected, slot)
                             : Format("discon:[{0}_False_{1}_{2}]", int(session.CurrentState), slot, closed);
  report.all = report.state;
  if (socket.bInitStateError) report.all += "\n I:" + socket.mInitStateErrorMsg;
  if (socket.bSendStateError) report.all += "\n S:" + socket.mSendStateErrorMsg;
  if (socket.bReceiveStateError) report.all += "\n R:" + socket.mReceiveStateErrorMsg + "\n Close:" + socket.mCloseMsg;
  const TPACK_HEAD head = session.GetReceiveHead();
  report.all += Format("\n st:{0} rt:{1} rtex:{2}\n gf:{3} pf:{4}\n cmdtype:{5} command:{6}\n failcount: {7}",
                       socket.mLastSendTime, socket.mLastReceiveTime, socket.mLastReceiveTimeEx,
                       session.GetGateFlagCount(), session.GetPingpongFlagCount(), int(head.btCmdType),
                       int(head.btCommand), session.GetProcessGateWayFailedCount());
  return report;
}

}  // namespace DepotStageEvent
