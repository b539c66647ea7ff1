/*
 * Decodes films from memory with the FFmpeg libraries, which are opened at the first use. Creating
 * a reader goes through the whole file once: the sound is decoded completely, while the packets of
 * the pictures are kept compressed. Pictures are then decoded as time advances, always one ahead,
 * and the newest one due is converted into a single texture that is used again and again. Errors
 * while opening are thrown as exceptions; damaged packets later on are skipped.
 */
#include "engine/video/film.h"

#include "engine/assets/store.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <dlfcn.h>

#include <cstring>
#include <optional>
#include <stdexcept>
#include <string>

namespace engine {
namespace {

// Loads the libraries with the first film: they depend on eighty others, which would double the start-up time of every
// program that uses the engine.
void* Open(const char* library, int version) {
  // The major version is that of the headers used here: the code reads fields of the library's
  // structs directly, and their layout holds only within one major version.
  const std::string name = std::string("lib") + library + ".so." + std::to_string(version);
  if (void* opened = dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL)) return opened;
  throw std::runtime_error("there is no " + name);
}
template <class F> F* Find(void* library, const char* name) {
  if (void* found = dlsym(library, name)) return reinterpret_cast<F*>(found);
  throw std::runtime_error(std::string("there is no ") + name);
}
struct Libraries {
  // The handles must stay above the functions, since members are initialised in the order of their
  // declaration and each function is looked up in its handle.
  void* avutil = Open("avutil", LIBAVUTIL_VERSION_MAJOR);
  void* avcodec = Open("avcodec", LIBAVCODEC_VERSION_MAJOR);
  void* avformat = Open("avformat", LIBAVFORMAT_VERSION_MAJOR);
  void* swresample = Open("swresample", LIBSWRESAMPLE_VERSION_MAJOR);
  void* swscale = Open("swscale", LIBSWSCALE_VERSION_MAJOR);
// The type comes from the header's declaration, so calls through the pointer are checked like
// direct ones. The "::" is needed because the member has the same name as the function.
#define TAKE(library, name) decltype(::name)* name = Find<decltype(::name)>(library, #name)
  TAKE(avutil, av_frame_alloc);
  TAKE(avutil, av_frame_free);
  TAKE(avutil, av_freep);
  TAKE(avutil, av_malloc);
  TAKE(avutil, av_log_set_level);
  TAKE(avcodec, av_packet_alloc);
  TAKE(avcodec, av_packet_free);
  TAKE(avcodec, avcodec_find_decoder);
  TAKE(avcodec, avcodec_alloc_context3);
  TAKE(avcodec, avcodec_free_context);
  TAKE(avcodec, avcodec_parameters_to_context);
  TAKE(avcodec, avcodec_open2);
  TAKE(avcodec, avcodec_send_packet);
  TAKE(avcodec, avcodec_receive_frame);
  TAKE(avformat, avformat_alloc_context);
  TAKE(avformat, avformat_open_input);
  TAKE(avformat, avformat_close_input);
  TAKE(avformat, avformat_find_stream_info);
  TAKE(avformat, av_find_best_stream);
  TAKE(avformat, av_read_frame);
  TAKE(avformat, avio_alloc_context);
  TAKE(avformat, avio_context_free);
  TAKE(swresample, swr_alloc_set_opts2);
  TAKE(swresample, swr_init);
  TAKE(swresample, swr_free);
  TAKE(swresample, swr_get_out_samples);
  TAKE(swresample, swr_convert);
  TAKE(swscale, sws_getCachedContext);
  TAKE(swscale, sws_freeContext);
  TAKE(swscale, sws_scale);
#undef TAKE
};
// Loads at the first call, once even with several threads. If a library or function is missing,
// the exception passes through and the next call tries again.
const Libraries& Av() {
  static const Libraries all;
  return all;
}

// Only copies the bytes. Whether they are a film shows when a FilmReader is made of them.
std::shared_ptr<Asset> LoadFilm(const AssetFile& file) {
  auto film = std::make_shared<Film>();
  film->bytes.assign(file.bytes.begin(), file.bytes.end());
  return film;
}
std::shared_ptr<Asset> NoFilm() { return std::make_shared<Film>(); }

// Most of the library's functions that free something take the address of the pointer.
template <auto Free> struct FreePointer {
  // The parameter is a copy of the pointer, so it has an address to hand over; the library sets
  // that copy to null.
  template <class T> void operator()(T* it) const { (Av().*Free)(&it); }
};
using Packet = std::unique_ptr<AVPacket, FreePointer<&Libraries::av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, FreePointer<&Libraries::av_frame_free>>;
using File = std::unique_ptr<AVFormatContext, FreePointer<&Libraries::avformat_close_input>>;
using SoundConverter = std::unique_ptr<SwrContext, FreePointer<&Libraries::swr_free>>;
using Scaler = std::unique_ptr<SwsContext, decltype([](SwsContext* it) { Av().sws_freeContext(it); })>;
using Io = std::unique_ptr<AVIOContext, decltype([](AVIOContext* it) {
                             // The library may have replaced the buffer it was given, so the one
                             // to free is taken from the context. Freeing the context doesn't free
                             // the buffer.
                             Av().av_freep(&it->buffer);
                             Av().avio_context_free(&it);
                           })>;

void Check(int result, const char* what) {
  if (result < 0) throw std::runtime_error(what);
}

// Lets the library read from memory.
struct Source {
  const std::vector<std::uint8_t>& bytes;
  std::size_t at = 0;

  // The place never passes the end, so the subtraction can't wrap. The end must be reported as
  // AVERROR_EOF, not as 0 bytes.
  static int Read(void* self, std::uint8_t* out, int count) {
    Source& in = *static_cast<Source*>(self);
    const std::size_t taken = std::min(std::size_t(count), in.bytes.size() - in.at);
    if (taken == 0) return AVERROR_EOF;
    std::memcpy(out, in.bytes.data() + in.at, taken);
    in.at += taken;
    return int(taken);
  }
  static std::int64_t Seek(void* self, std::int64_t offset, int from) {
    Source& in = *static_cast<Source*>(self);
    const auto size = std::int64_t(in.bytes.size());
    // A question for the size only; the place must not move.
    if (from & AVSEEK_SIZE) return size;
    // With 1000 bytes, an offset of -100 from SEEK_END leads to 900. The end itself, 1000, is a
    // valid place; the next read there reports the end.
    const std::int64_t place = offset + (from == SEEK_CUR ? std::int64_t(in.at) : from == SEEK_END ? size : 0);
    if (place < 0 || place > size) return -1;
    in.at = std::size_t(place);
    return place;
  }
};

// One of a film's streams: packets in, frames out.
class Decoder {
public:
  // Without a stream of this type the index stays negative, which no packet's index equals, and
  // the codec stays null; users test the codec for this.
  Decoder(const AVFormatContext& file, AVMediaType type) {
    index = Av().av_find_best_stream(const_cast<AVFormatContext*>(&file), type, -1, -1, nullptr, 0);
    if (index < 0) return;
    const AVStream& stream = *file.streams[index];
    // With a time base of 1/90000, the timestamp 180000 means 2 seconds.
    unit = av_q2d(stream.time_base);
    const AVCodec* known = Av().avcodec_find_decoder(stream.codecpar->codec_id);
    if (!known) throw std::runtime_error("there is no decoder for its format");
    codec.reset(Av().avcodec_alloc_context3(known));
    Check(Av().avcodec_parameters_to_context(codec.get(), stream.codecpar), "its format is damaged");
    codec->thread_count = 2;
    Check(Av().avcodec_open2(codec.get(), known, nullptr), "its format is damaged");
  }

  // Skips damaged packets. Null marks the end.
  void Give(const AVPacket* packet) { Av().avcodec_send_packet(codec.get(), packet); }
  // Null when the decoder needs another packet, has reached its end or failed; callers go on with
  // the next packet in each case.
  Frame Take() {
    Frame frame(Av().av_frame_alloc());
    if (Av().avcodec_receive_frame(codec.get(), frame.get()) < 0) frame.reset();
    return frame;
  }

  int index = -1;
  double unit = 0;  // seconds per unit of its timestamps
  std::unique_ptr<AVCodecContext, FreePointer<&Libraries::avcodec_free_context>> codec;
};

// Decodes the sound to stereo at the mixer's sample rate.
class SoundTrack {
public:
  explicit SoundTrack(const AVFormatContext& file) : decoder(file, AVMEDIA_TYPE_AUDIO) {
    if (!decoder.codec) return;
    clip->channels = 2;
    AVCodecContext& codec = *decoder.codec;
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    SwrContext* made = nullptr;
    Check(Av().swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_FLT, clip->rate, &codec.ch_layout, codec.sample_fmt,
                                   codec.sample_rate, 0, nullptr),
          "its sound is damaged");
    // Owned before it is initialised, so that it is freed if the next check throws.
    converter_.reset(made);
    Check(Av().swr_init(made), "its sound is damaged");
  }

  void Give(const AVPacket* packet) {
    // Takes out all frames after each packet, since a decoder with waiting frames may refuse the
    // next packet.
    decoder.Give(packet);
    while (const Frame frame = decoder.Take()) Add(frame->extended_data, frame->nb_samples);
    // At the end the converter still holds some samples back; a call without input gets them out.
    if (!packet) Add(nullptr, 0);
  }

  Decoder decoder;
  std::shared_ptr<SoundClip> clip = std::make_shared<SoundClip>();

private:
  // Makes room for the most that can come, then cuts the clip to what came. Counts are per
  // channel, hence the 2: with room for 1056 and 1024 made, the clip grows by 2112 floats and
  // shrinks to 2048 new ones. The pointer is taken after the resize, which may move the samples.
  void Add(std::uint8_t** samples, int count) {
    const std::size_t before = clip->samples.size();
    const int room = std::max(Av().swr_get_out_samples(converter_.get(), count), 0);
    clip->samples.resize(before + std::size_t(room) * 2);
    auto* to = reinterpret_cast<std::uint8_t*>(clip->samples.data() + before);
    const int made = Av().swr_convert(converter_.get(), &to, room, const_cast<const std::uint8_t**>(samples), count);
    clip->samples.resize(before + std::size_t(std::max(made, 0)) * 2);
  }
  SoundConverter converter_;
};

}  // namespace

constinit const AssetKind Film::kKind{"film", {".mp4"}, &LoadFilm, &NoFilm};

struct FilmReader::Streams {
  // Needs the film only while it runs: the packets own their data and the decoder has its own copy
  // of the format. The locals are destroyed in reverse order, so the file is closed before the
  // reader and the source it uses.
  explicit Streams(const Film& film) {
    Av().av_log_set_level(AV_LOG_QUIET);  // the caller reports errors
    Source source{film.bytes};
    constexpr int kBlock = 1 << 16;
    // The buffer must come from the library's own allocator, because the library may free or
    // replace it.
    const Io io(Av().avio_alloc_context(static_cast<unsigned char*>(Av().av_malloc(kBlock)), kBlock, 0, &source,
                                        &Source::Read, nullptr, &Source::Seek));
    AVFormatContext* opened = Av().avformat_alloc_context();
    opened->pb = io.get();
    Check(Av().avformat_open_input(&opened, nullptr, nullptr, nullptr), "it is no film");  // frees `opened` if it fails
    const File file(opened);
    Check(Av().avformat_find_stream_info(opened, nullptr), "it is no film");
    pictures.emplace(*opened, AVMEDIA_TYPE_VIDEO);
    if (!pictures->codec) throw std::runtime_error("it has no pictures");

    SoundTrack track(*opened);
    // Each round needs a new packet, since those of the pictures are moved into the list. Any
    // error while reading ends the loop just as the end of the file does.
    for (Packet packet(Av().av_packet_alloc()); Av().av_read_frame(opened, packet.get()) >= 0;
         packet.reset(Av().av_packet_alloc())) {
      if (packet->stream_index == pictures->index)
        packets.push_back(std::move(packet));
      else if (packet->stream_index == track.decoder.index)
        track.Give(packet.get());
    }
    // Gets out what the decoder and the converter still hold.
    if (track.decoder.codec) track.Give(nullptr);
    if (!track.clip->samples.empty()) sound = std::move(track.clip);
    texture->wrap = TextureWrap::Clamp;
    texture->mipmaps = false;
  }

  // Asks for a frame before giving more, as one packet may yield none or several. With 3 packets,
  // the counter gives them at 0 to 2 and the end mark at 3; at 4 nothing is left and the result is
  // null.
  Frame Next() {
    while (true) {
      if (Frame frame = pictures->Take()) return frame;
      if (given > packets.size()) return {};
      pictures->Give(given < packets.size() ? packets[given].get() : nullptr);
      ++given;
    }
  }

  void Show(const AVFrame& frame) {
    // The call either returns the old scaler or frees it and makes another, so ownership is
    // released to it first.
    scaler.reset(Av().sws_getCachedContext(scaler.release(), frame.width, frame.height, AVPixelFormat(frame.format),
                                           frame.width, frame.height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr,
                                           nullptr));
    if (!scaler) return;
    texture->width = frame.width;
    texture->height = frame.height;
    const int row = frame.width * 4;
    texture->pixels.resize(std::size_t(row) * std::size_t(frame.height));
    // Starts at the last row in memory and steps backwards. For 640x480 a row has 2560 bytes, and
    // the film's top row goes to byte 1226240.
    std::uint8_t* const to[] = {texture->pixels.data() + std::size_t(row) * std::size_t(frame.height - 1)};
    const int step[] = {-row};  // textures begin at the bottom
    Av().sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, to, step);
    // The texture object stays the same, so only this number tells that its content changed.
    ++texture->revision;
  }

  std::optional<Decoder> pictures;
  std::vector<Packet> packets;
  std::size_t given = 0;  // packets given to the decoder; one more marks the end
  Frame next;             // decoded in advance
  Scaler scaler;
  std::shared_ptr<Texture> texture = std::make_shared<Texture>();
  std::shared_ptr<const SoundClip> sound;
};

FilmReader::FilmReader(const Film& film) : streams_(std::make_unique<Streams>(film)) {
  streams_->next = streams_->Next();
}
// Defined here because the pointer can delete Streams only where that type is complete.
FilmReader::~FilmReader() = default;

// With pictures at 0, 0.04 and 0.08 s, a first call for 0.05 decodes all three, shows the second
// and keeps the third in advance. Pictures that are passed over are decoded, since later ones may
// build on them, but not converted. The first picture is shown even before it is due, so that the
// texture isn't empty.
std::shared_ptr<const Texture> FilmReader::PictureAt(double time) {
  Streams& all = *streams_;
  const auto due = [&] { return double(all.next->best_effort_timestamp) * all.pictures->unit <= time; };
  Frame seen;
  while (all.next && (due() || (!seen && all.texture->pixels.empty()))) seen = std::exchange(all.next, all.Next());
  if (seen) all.Show(*seen);
  return all.texture;
}

bool FilmReader::Over() const { return !streams_->next; }
std::shared_ptr<const SoundClip> FilmReader::Sound() const { return streams_->sound; }

}  // namespace engine
