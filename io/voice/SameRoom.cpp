#include "io/voice/SameRoom.h"

#include <algorithm>
#include <cmath>

extern "C" {
#include <libavutil/tx.h>
}

namespace {

constexpr std::size_t kCoarse = 6;  // samples that are averaged to one, since 8 kHz are enough
constexpr std::size_t kCoarseRate = 48000 / kCoarse, kCoarsePiece = kCoarseRate / 50;
constexpr std::size_t kSaid = kCoarseRate;       // the last second of the other player's voice is searched for …
constexpr std::size_t kHeard = 2 * kCoarseRate;  // … in the last two seconds from the microphone
constexpr std::int64_t kLatest = 25;             // pieces by which data may arrive later than the fastest
constexpr int kTransform = 16384;                // samples; enough for both

constexpr int kInterval = 25, kEnough = 4;  // pieces between two comparisons; comparisons before a decision
constexpr float kSmoothing = 0.85f;         // weight of the previous comparisons
constexpr float kSure = 9, kUnsure = 5;     // random matches rarely reach 6, players in the same room 12
constexpr float kMinVolume = 0.003f;        // volume below which a player counts as silent

void AddCoarse(std::vector<float>& to, std::span<const float> piece, std::size_t most) {
  for (std::size_t i = 0; i + kCoarse <= piece.size(); i += kCoarse) {
    float sum = 0;
    for (const float sample : piece.subspan(i, kCoarse)) sum += sample;
    to.push_back(sum / kCoarse);
  }
  if (to.size() > most) to.erase(to.begin(), to.end() - std::ptrdiff_t(most));
}

bool Speaks(std::span<const float> said) {
  float sum = 0;
  for (const float sample : said) sum += sample * sample;
  return std::sqrt(sum / float(said.size())) > kMinVolume;
}

}  // namespace

struct SameRoom::Transforms {
  Transforms() {
    const float scale = 1;
    av_tx_init(&there_, &go_, AV_TX_FLOAT_FFT, 0, kTransform, &scale, AV_TX_UNALIGNED);
    av_tx_init(&back_, &comeBack_, AV_TX_FLOAT_FFT, 1, kTransform, &scale, AV_TX_UNALIGNED);
  }
  ~Transforms() {
    av_tx_uninit(&there_);
    av_tx_uninit(&back_);
  }
  Transforms(const Transforms&) = delete;
  Transforms& operator=(const Transforms&) = delete;

  Waves Pitches(std::span<const float> samples) const {
    Waves in(kTransform), out(kTransform);
    std::ranges::copy(samples, in.begin());
    go_(there_, out.data(), in.data(), sizeof(in[0]));
    return out;
  }
  Waves Back(Waves pitches) const {
    Waves out(kTransform);
    comeBack_(back_, out.data(), pitches.data(), sizeof(out[0]));
    return out;
  }

private:
  AVTXContext *there_ = nullptr, *back_ = nullptr;
  av_tx_fn go_ = nullptr, comeBack_ = nullptr;
};

SameRoom::SameRoom() : transforms_(std::make_unique<Transforms>()) {}
SameRoom::~SameRoom() = default;

void SameRoom::AddMicrophone(std::span<const float> piece) {
  AddCoarse(heard_, piece, kHeard + std::size_t(kLatest) * kCoarsePiece);
  ++count_;
}

void SameRoom::Compare(std::uint32_t user, std::uint32_t number, std::span<const float> piece) {
  Other& other = others_[user];
  const std::uint32_t pause = std::min<std::uint32_t>(number - other.number - 1, kSaid / kCoarsePiece);
  other.said.resize(other.said.size() + pause * kCoarsePiece);
  other.number = number;
  AddCoarse(other.said, piece, kSaid);

  // The latency varies, so pieces are compared by their numbers, which follow the clocks of the two microphones.
  const std::int64_t late = count_ - number - other.offset;
  if (late < 0 || late > kLatest || other.delays.empty()) {
    other.offset = count_ - number;
    other.looks = 0;
    other.delays.assign(kHeard - kSaid, 0);
    return;
  }
  const std::size_t end = heard_.size() - std::min(heard_.size(), std::size_t(late) * kCoarsePiece);
  if (++other.fresh < kInterval || other.said.size() < kSaid || end < kHeard || !Speaks(other.said)) return;
  other.fresh = 0;
  const float found = Look(other, std::span(heard_).subspan(end - kHeard, kHeard));
  if (++other.looks >= kEnough) other.here = found > (other.here ? kUnsure : kSure);
}

// How far the best delay between the two signals stands out among all. All frequencies have the same weight, so that
// neither the volume nor the acoustics of the room matter.
float SameRoom::Look(Other& other, std::span<const float> heard) const {
  constexpr std::size_t kLowest = 200 * kTransform / kCoarseRate, kHighest = 3400 * kTransform / kCoarseRate;
  const Waves here = transforms_->Pitches(heard), there = transforms_->Pitches(other.said);
  Waves both(kTransform);
  for (std::size_t i = kLowest; i < kHighest; ++i) {
    const std::complex<float> product = here[i] * std::conj(there[i]);
    both[i] = product / std::max(std::abs(product), 1e-12f);
  }
  const Waves now = transforms_->Back(std::move(both));
  float most = 0, all = 0;
  for (std::size_t i = 0; i < other.delays.size(); ++i) {
    other.delays[i] = other.delays[i] * kSmoothing + now[i];
    const float fits = std::norm(other.delays[i]);
    most = std::max(most, fits);
    all += fits;
  }
  return std::sqrt(most * float(other.delays.size()) / std::max(all, 1e-12f));
}
