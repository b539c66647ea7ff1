/*
 * Decodes whole sound files from memory into interleaved float samples with libsndfile, which
 * reads through the callbacks of Reader. LoadSound runs IsCut before it opens the file, then
 * collects the samples block by block.
 */
#include "engine/assets/store.h"

#include <sndfile.h>
#include <cstring>
#include <stdexcept>

namespace engine {
namespace {

// Lets libsndfile read from memory.
struct Reader {
  std::span<const std::uint8_t> bytes;
  sf_count_t at = 0;

  static sf_count_t Length(void* self) { return sf_count_t(static_cast<Reader*>(self)->bytes.size()); }
  static sf_count_t Tell(void* self) { return static_cast<Reader*>(self)->at; }
  static sf_count_t Seek(sf_count_t offset, int from, void* self) {
    Reader& in = *static_cast<Reader*>(self);
    const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? in.at : Length(self);
    // The position stays between 0 and the length, so the rest that Read computes from it is never
    // negative.
    return in.at = Clamp<sf_count_t>(start + offset, 0, Length(self));
  }
  static sf_count_t Read(void* out, sf_count_t count, void* self) {
    Reader& in = *static_cast<Reader*>(self);
    count = Clamp<sf_count_t>(count, 0, Length(self) - in.at);
    std::memcpy(out, in.bytes.data() + in.at, std::size_t(count));
    in.at += count;
    return count;
  }
};

// Whether the file is truncated, which the library doesn't report. A WAV file starts with its length, and the last page
// of an Ogg file is marked.
bool IsCut(std::span<const std::uint8_t> bytes) {
  const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  if (text.starts_with("RIFF") && text.size() >= 8) {
    std::uint32_t length = 0;
    for (int i = 0; i < 4; ++i) length |= std::uint32_t(bytes[std::size_t(4 + i)]) << i * 8;
    // The stored length leaves out the first 8 bytes: a file of 1000 bytes says 992. Cut to 900
    // bytes, it has 892 left, which is less. Extra bytes at the end are accepted.
    return text.size() - 8 < length;
  }
  const std::size_t page = text.rfind("OggS");
  // Byte 5 of a page header holds flags, and 4 marks the last page of a stream. A header cut
  // before that byte counts as truncated too. Data that starts with neither mark is never reported
  // as cut.
  return text.starts_with("OggS") && (page + 5 >= text.size() || !(bytes[page + 5] & 4));
}

std::shared_ptr<Asset> LoadSound(const AssetFile& file) {
  if (IsCut(file.bytes)) throw std::runtime_error("the end is missing");
  Reader reader{file.bytes};
  SF_VIRTUAL_IO io{&Reader::Length, &Reader::Seek, &Reader::Read, nullptr, &Reader::Tell};
  SF_INFO info{};
  // The reader is declared earlier and so outlives the handle that points to it.
  const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound(sf_open_virtual(&io, SFM_READ, &info, &reader), &sf_close);
  if (!sound) throw std::runtime_error(sf_strerror(nullptr));

  auto clip = std::make_shared<SoundClip>();
  clip->channels = info.channels;
  clip->rate = info.samplerate;
  std::vector<float> block(std::size_t(info.channels) * 4096);  // the length in the header can't be trusted
  // A frame has one sample for each channel: a last block of 100 stereo frames adds 200 samples.
  while (const sf_count_t frames = sf_readf_float(sound.get(), block.data(), 4096))
    clip->samples.insert(clip->samples.end(), block.begin(), block.begin() + frames * info.channels);
  if (clip->samples.empty()) throw std::runtime_error("no sound in it");
  return clip;
}

std::shared_ptr<Asset> Silence() {
  auto clip = std::make_shared<SoundClip>();
  clip->samples.resize(std::size_t(clip->rate / 10));
  return clip;
}

}  // namespace

constinit const AssetKind SoundClip::kKind{"sound", {".ogg", ".wav"}, &LoadSound, &Silence};

}  // namespace engine
