#pragma once

#include <poll.h>

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

// One place where a thread waits for all its sockets. The caller of `Turn` runs their handlers; all other operations
// may be called from any thread.
class IoLoop {
public:
  // Something to wait for. Only the turning thread calls it.
  class Source {
  public:
    virtual ~Source() = default;
    virtual pollfd Wanted() = 0;  // what to wait for now; a descriptor below 0 takes the source out of the loop
    virtual void Ready(short events) = 0;
  };

  IoLoop();
  ~IoLoop();
  IoLoop(const IoLoop&) = delete;
  IoLoop& operator=(const IoLoop&) = delete;

  void Add(std::shared_ptr<Source> source);
  void Post(std::function<void()> work);             // runs in the next turn
  void At(double time, std::function<void()> work);  // runs in the first turn after this time of `Clock::Now`
  void Wake();                                       // what a source waits for has changed

  // Waits until something happens, at most this many milliseconds (-1: forever), and handles it.
  void Turn(int milliseconds);
  void Clear();  // drops sources and pending work

private:
  int Wait(int milliseconds);
  void RunPosted();

  std::mutex lock_;  // guards the next three
  std::vector<std::shared_ptr<Source>> added_;
  std::vector<std::function<void()>> posted_;
  std::multimap<double, std::function<void()>> timed_;

  std::vector<std::shared_ptr<Source>> sources_;
  std::vector<pollfd> polled_;
  std::atomic<bool> woken_ = false;
  int wakeFd_;
};

// Runs a loop until it is destroyed. The loop's memory stays as long as sockets refer to it.
class IoThread {
public:
  IoThread();
  ~IoThread();
  const std::shared_ptr<IoLoop>& Loop() const { return loop_; }

private:
  std::shared_ptr<IoLoop> loop_ = std::make_shared<IoLoop>();
  std::jthread thread_;
};
