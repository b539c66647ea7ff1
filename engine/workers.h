#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

class Engine;

// Threads for work that would hold up a frame. What the work returns runs on the main thread, at the end of a frame.
class Workers {
public:
  using Finish = std::function<void()>;
  explicit Workers(Engine& engine);
  ~Workers();  // waits for the work that runs, drops the rest

  void Run(std::function<Finish()> work);

  // For runs that must be reproducible: a frame ends only when all its work is done.
  bool waits = false;

private:
  struct Work {
    std::uint64_t number;  // work that ends in one frame finishes in the order of the requests
    std::function<Finish()> run;
  };
  void Loop(std::stop_token stop);
  void FinishAll();

  std::mutex lock_;
  std::condition_variable_any changed_;
  std::deque<Work> waiting_;
  std::map<std::uint64_t, Finish> finished_;
  std::uint64_t nextNumber_ = 0;
  int running_ = 0;
  std::vector<std::jthread> threads_;  // last: they end before the rest goes
};

}  // namespace engine
