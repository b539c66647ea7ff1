#pragma once

#include "base/Callback.h"
#include "state/lobby/login/LoginData.h"

#include <memory>

class TcpSocket;

// Measures how fast a server answers: about once a second, by a connection to one of its gateways.
class SelectSvrManager {
public:
  static constexpr int kNoAnswer = 9999;  // ms

  // From now on `callback` gets milliseconds. An earlier measurement is cancelled.
  void StartCheckSvrDelay(LoginData::Server server, TFunctionCallback<int> callback);
  void EndCheckSvrDelay() { *this = {}; }
  void Update();  // each frame

private:
  class Attempt;
  void Begin();
  void End(int milliseconds);

  LoginData::Server server_;
  TFunctionCallback<int> callback_;
  std::shared_ptr<Attempt> attempt_;
  std::shared_ptr<TcpSocket> socket_;
  double next_ = 0;  // when the next one begins, or the running one times out
};
