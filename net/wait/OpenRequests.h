#pragma once

#include "core/event/MessageObject.h"
#include "core/state/RunDatas.h"
#include "protocol/tables.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// The requests to the lobby's server that have no answer yet, for `NetSubsystem::Send` and AnswerWait.
class OpenRequests : public RunDatas<OpenRequests> {
public:
  struct Wait {
    std::function<void()> end;
    int open = 0;  // requests without an answer
  };

  // False for a repetition: the last request of its area is the same and waits for its answer, or was sent within the
  // last second and never gets one. So whoever has chosen another page can return to the first at once.
  bool Add(const MessageObject& request);
  // For everything that `send` requests; null if it requests nothing. `end` is called after the other listeners of the
  // last answer, unless the result is destroyed before.
  std::shared_ptr<Wait> During(const std::function<void()>& send, std::function<void()> end);
  bool Any(double seconds) const;  // of those sent within the last `seconds`

private:
  struct Request {
    proto::CommandId id;
    std::string content;
    double sent;  // of Clock::Now
    bool hasAnswer;
    bool lost = false;                       // with the connection: it may be sent again
    std::vector<std::weak_ptr<Wait>> waits;  // all expired: nobody waits for the answer any more
  };

  void RemoveOld();
  void Listen(proto::CommandId message);
  void OnMessage(const MessageObject& message);

  std::vector<Request> requests_;                // the oldest first
  std::vector<std::shared_ptr<Wait>> sendsFor_;  // a wait may surround the one of a store
};
