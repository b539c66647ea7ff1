#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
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

private:
  void Loop(std::stop_token stop);
  void FinishAll();

  std::mutex lock_;
  std::condition_variable_any changed_;
  std::deque<std::function<Finish()>> waiting_;
  std::vector<Finish> finished_;
  std::vector<std::jthread> threads_;  // last: they end before the rest goes
};

}  // namespace engine
