#include "io/voice/EchoCanceller.h"

#include <webrtc/modules/audio_processing/include/audio_processing.h>

#include <vector>

namespace {

constexpr int kSamples = 48000;
constexpr std::size_t kStep = kSamples / 100;
constexpr int kInitialDelay = 60;  // ms between a played sound and its echo: the first estimate

webrtc::AudioProcessing* ForAnyDelay() {
  webrtc::Config config;
  config.Set<webrtc::ExtendedFilter>(new webrtc::ExtendedFilter(true));
  config.Set<webrtc::DelayAgnostic>(new webrtc::DelayAgnostic(true));
  return webrtc::AudioProcessing::Create(config);
}

}  // namespace

struct EchoCanceller::Work {
  std::unique_ptr<webrtc::AudioProcessing> steps{ForAnyDelay()};
  const webrtc::StreamConfig mono{kSamples, 1};
  std::vector<float> played;
};

EchoCanceller::EchoCanceller() : work_(std::make_unique<Work>()) {
  webrtc::AudioProcessing& steps = *work_->steps;
  steps.echo_cancellation()->Enable(true);
  steps.echo_cancellation()->set_suppression_level(webrtc::EchoCancellation::kHighSuppression);
  steps.noise_suppression()->Enable(true);
  steps.high_pass_filter()->Enable(true);
}
EchoCanceller::~EchoCanceller() = default;

void EchoCanceller::Clean(std::span<float> said, std::span<const float> played) {
  for (std::size_t at = 0; at + kStep <= said.size(); at += kStep) {
    work_->played.assign(played.begin() + std::ptrdiff_t(at), played.begin() + std::ptrdiff_t(at + kStep));
    float *loudspeakers = work_->played.data(), *microphone = said.data() + at;
    work_->steps->ProcessReverseStream(&loudspeakers, work_->mono, work_->mono, &loudspeakers);
    work_->steps->set_stream_delay_ms(kInitialDelay);
    work_->steps->ProcessStream(&microphone, work_->mono, work_->mono, &microphone);
  }
}
