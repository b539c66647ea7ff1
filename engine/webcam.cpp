#include "engine/webcam.h"

#include "engine/assets/asset.h"

#include <poll.h>
#include <zbar.h>

namespace engine {
namespace {

std::shared_ptr<const Texture> ToTexture(const zbar::zbar_image_t* image) {
  const auto width = zbar::zbar_image_get_width(image), height = zbar::zbar_image_get_height(image);
  // The loops below read one byte per pixel, so shorter data is refused.
  if (zbar::zbar_image_get_data_length(image) < std::size_t(width) * height) return nullptr;
  const auto* grey = static_cast<const std::uint8_t*>(zbar::zbar_image_get_data(image));
  auto picture = std::make_shared<Texture>();
  picture->width = int(width);
  picture->height = int(height);
  picture->mipmaps = false;
  picture->pixels.reserve(std::size_t(width) * height * 4);
  // The camera's rows begin at the top, the texture's at the bottom.
  for (unsigned y = height; y-- > 0;)
    for (unsigned x = 0; x < width; ++x) {
      const std::uint8_t level = grey[std::size_t(y) * width + x];
      picture->pixels.insert(picture->pixels.end(), {level, level, level, 255});
    }
  return picture;
}

}  // namespace

bool Webcam::Open() {
  if (standIn || device_) return true;
  const std::shared_ptr<zbar::zbar_video_t> video(zbar::zbar_video_create(), zbar::zbar_video_destroy);
  if (!video || zbar::zbar_video_open(video.get(), "") != 0 || zbar::zbar_negotiate_format(video.get(), nullptr) != 0 ||
      zbar::zbar_video_enable(video.get(), 1) != 0)
    return false;
  device_ = video;
  // Started last, since the thread reads the device as soon as it runs.
  thread_ = std::jthread([this](std::stop_token stop) { Film(stop); });
  return true;
}

void Webcam::Close() {
  // Asks the thread to stop and waits for it. This must come first: the thread uses the device
  // without owning it, and afterwards the picture needs no lock.
  thread_ = {};
  device_ = nullptr;
  picture_ = nullptr;
}

std::shared_ptr<const Texture> Webcam::Picture() {
  if (standIn) return standIn();
  const std::lock_guard guard(lock_);
  return picture_;
}

void Webcam::Film(std::stop_token stop) {
  constexpr unsigned long kGrey = 'Y' | '8' << 8 | '0' << 16 | '0' << 24;
  auto* const video = static_cast<zbar::zbar_video_t*>(device_.get());
  while (!stop.stop_requested()) {
    pollfd ready{zbar::zbar_video_get_fd(video), POLLIN, 0};
    constexpr int kPatience = 200;  // ms, so that closing never waits for a camera that has stopped
    // A timeout or an error leads back to the test for the stop request.
    if (poll(&ready, 1, kPatience) <= 0) continue;
    using Image = std::unique_ptr<zbar::zbar_image_t, void (*)(zbar::zbar_image_t*)>;
    const Image taken(zbar::zbar_video_next_image(video), zbar::zbar_image_destroy);
    if (!taken) return;  // the camera was disconnected
    const Image grey(zbar::zbar_image_convert(taken.get(), kGrey), zbar::zbar_image_destroy);
    if (!grey) continue;
    auto picture = ToTexture(grey.get());
    // Locked only after the conversion, so that Picture() hardly has to wait.
    const std::lock_guard guard(lock_);
    picture_ = std::move(picture);
  }
}

}  // namespace engine
