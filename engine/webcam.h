#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <thread>

namespace engine {

struct Texture;

// The machine's first camera: Module<Webcam>(). Its pictures are grey.
class Webcam {
public:
  ~Webcam() { Close(); }
  bool Open();  // false if there is none, or another program uses it
  void Close();
  std::shared_ptr<const Texture> Picture();  // the newest; null until there is one

  // Takes the camera's place: for runs without a window, and machines that have none.
  std::function<std::shared_ptr<const Texture>()> standIn;

private:
  void Film(std::stop_token stop);

  std::mutex lock_;
  std::shared_ptr<const Texture> picture_;
  std::shared_ptr<void> device_;
  std::jthread thread_;
};

}  // namespace engine
