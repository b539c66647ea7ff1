/*
 * Filters loudspeaker echo and noise out of microphone samples with WebRTC's audio processing. Two
 * builds of CleaningSteps cover the library's older and newer interfaces; the rest is common to
 * both. Clean cuts its input into 10 ms steps and, for each, shows the library what was played
 * before what was recorded.
 */
#include "io/voice/EchoCanceller.h"

#include <vector>

#if __has_include(<webrtc/modules/audio_processing/include/audio_processing.h>)  // Debian 12
#include <webrtc/modules/audio_processing/include/audio_processing.h>

using Steps = std::unique_ptr<webrtc::AudioProcessing>;

static Steps CleaningSteps() {
  webrtc::Config config;
  config.Set<webrtc::ExtendedFilter>(new webrtc::ExtendedFilter(true));  // for delays of up to 120 ms
  Steps steps(webrtc::AudioProcessing::Create(config));
  steps->echo_cancellation()->Enable(true);
  // More than the least would also silence players who speak during a battle's sounds.
  steps->echo_cancellation()->set_suppression_level(webrtc::EchoCancellation::kLowSuppression);
  steps->noise_suppression()->Enable(true);
  steps->high_pass_filter()->Enable(true);
  return steps;
}
#else
#include <modules/audio_processing/include/audio_processing.h>

using Steps = rtc::scoped_refptr<webrtc::AudioProcessing>;

static Steps CleaningSteps() {
  webrtc::AudioProcessing::Config config;
  config.echo_canceller.enabled = config.noise_suppression.enabled = config.high_pass_filter.enabled = true;
  Steps steps(webrtc::AudioProcessingBuilder().Create());
  steps->ApplyConfig(config);
  return steps;
}
#endif

namespace {

constexpr int kSamples = 48000;
// 480 samples, the 10 ms that WebRTC processes per call.
constexpr std::size_t kStep = kSamples / 100;
constexpr int kUsualDelay = 40;  // ms between a played sound and its echo

}  // namespace

// Lives as long as the canceller, because the library adapts to the echo from call to call.
struct EchoCanceller::Work {
  const Steps steps = CleaningSteps();
  const webrtc::StreamConfig mono{kSamples, 1};
  std::vector<float> played;
};

EchoCanceller::EchoCanceller() : work_(std::make_unique<Work>()) {}
// Defined here, where Work is complete; the unique_ptr couldn't delete it in the header.
EchoCanceller::~EchoCanceller() = default;

void EchoCanceller::Clean(std::span<float> said, std::span<const float> played) {
  // A rest shorter than 480 samples stays unprocessed. `played` must be at least as long as
  // `said`, since it is read at the same positions without a check.
  for (std::size_t at = 0; at + kStep <= said.size(); at += kStep) {
    // Copied because the library writes its output back into the buffer, and `played` is const.
    work_->played.assign(played.begin() + std::ptrdiff_t(at), played.begin() + std::ptrdiff_t(at + kStep));
    float *loudspeakers = work_->played.data(), *microphone = said.data() + at;
    work_->steps->ProcessReverseStream(&loudspeakers, work_->mono, work_->mono, &loudspeakers);
    // The older interface expects the delay anew before each ProcessStream while echo cancellation
    // is on.
    work_->steps->set_stream_delay_ms(kUsualDelay);
    work_->steps->ProcessStream(&microphone, work_->mono, work_->mono, &microphone);
  }
}
