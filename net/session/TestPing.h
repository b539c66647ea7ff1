#pragma once

#include "net/session/NetSession.h"

#include <optional>

// Measures how long a server takes to answer, apart from the frames of this side.
class TestPing {
public:
  static bool IsServerReady(const MessageObject& message);  // of a lobby or battle server: it may be pinged from now on
  void Send(NetSession& session);

  // Seconds from the last ping to this message, when it is the answer.
  std::optional<double> Answer(const MessageObject& message, double arrived) const;

private:
  double sent_ = 0;
};
