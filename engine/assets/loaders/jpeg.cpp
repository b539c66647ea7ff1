/*
 * Converts between JPEG bytes and textures with TurboJPEG. Both directions work bottom-up, so the
 * first row in memory is the lowest of the picture. The Jpeg wrapper frees the handle also when
 * Check throws.
 */
#include "engine/assets/loaders/image.h"
#include "engine/image.h"

#include <turbojpeg.h>
#include <stdexcept>

namespace engine {
namespace {

class Jpeg {
public:
  explicit Jpeg(tjhandle handle) : handle_(handle) {}
  ~Jpeg() { tjDestroy(handle_); }
  Jpeg(const Jpeg&) = delete;
  Jpeg& operator=(const Jpeg&) = delete;
  operator tjhandle() const { return handle_; }
  void Check(int result) const {  // warnings count as errors: the library only warns about truncated files
    if (result != 0) throw std::runtime_error(tjGetErrorStr2(handle_));
  }

private:
  tjhandle handle_;
};

}  // namespace

std::shared_ptr<Texture> DecodeJpeg(std::span<const std::uint8_t> bytes) {
  const Jpeg jpeg(tjInitDecompress());
  const auto size = static_cast<unsigned long>(bytes.size());
  int width = 0, height = 0, subsampling = 0, space = 0;
  // The header comes first, since the pixel buffer must have its full size before the library
  // writes into it.
  jpeg.Check(tjDecompressHeader3(jpeg, bytes.data(), size, &width, &height, &subsampling, &space));
  auto picture = NewPicture(width, height);
  jpeg.Check(
      tjDecompress2(jpeg, bytes.data(), size, picture->pixels.data(), width, 0, height, TJPF_RGBA, TJFLAG_BOTTOMUP));
  return picture;
}

std::vector<std::uint8_t> EncodeJpeg(const Texture& picture, int quality) {
  const Jpeg jpeg(tjInitCompress());
  const bool grey = picture.channels == 1;
  const int sampling = grey ? TJSAMP_GRAY : TJSAMP_420;
  // The largest size that the result can have. The library may not reallocate the buffer, because
  // the vector owns it, so it has to be big enough from the start.
  std::vector<std::uint8_t> bytes(tjBufSize(picture.width, picture.height, sampling));
  unsigned char* out = bytes.data();
  auto size = static_cast<unsigned long>(bytes.size());
  jpeg.Check(tjCompress2(jpeg, picture.pixels.data(), picture.width, 0, picture.height, grey ? TJPF_GRAY : TJPF_RGBA,
                         &out, &size, sampling, Clamp(quality, 1, 100), TJFLAG_BOTTOMUP | TJFLAG_NOREALLOC));
  // The library has replaced `size` by the length really written.
  bytes.resize(size);
  return bytes;
}

}  // namespace engine
