// The time to draw a complete frame at 1280 × 720, off-screen: terrain, 20 vehicles, trees and particles. The goal with
// the software renderer is 33 ms. PICTURES=folder in the environment also saves the frames there.
#include "base/Clock.h"
#include "base/Files.h"
#include "engine/image.h"
#include "engine/render/build_list.h"
#include "engine/render/settings.h"
#include "engine_gl/display.h"
#include "tests/bench/battle_scene.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace {

using namespace battle_scene;

void Write(Display& display, const std::string& name) {
  if (const char* folder = std::getenv("PICTURES"))
    GameUtil::SaveByteToFile(std::string(folder) + "/" + name + ".png", EncodePng(*display.ReadBack()));
}

void PictureOfABattle(benchmark::State& state) {
  static const auto display = Display::Headless(1280, 720);
  Battle battle;
  Module<RenderSettings>().shadows = state.range(0);
  battle.View().post.grading = state.range(1);
  battle.View().post.bloom = state.range(1) ? 0.5f : 0;
  for (int i = 0; i < 3; ++i) display->Draw(CurrentFrame());  // without uploads and shader compilation
  double fastest = 1e9;                                       // the most reliable value on a machine with other work
  for (auto _ : state) {
    state.PauseTiming();
    battle.Step();
    state.ResumeTiming();
    const double start = Clock::Now();
    display->Draw(CurrentFrame());
    benchmark::DoNotOptimize(display->ReadBack());
    fastest = std::min(fastest, (Clock::Now() - start) * 1000);
  }
  state.counters["fastest_ms"] = fastest;
  Write(*display, "battle" + std::to_string(state.range(0)) + std::to_string(state.range(1)));
}
BENCHMARK(PictureOfABattle)
    ->ArgNames({"shadows", "effects"})
    ->Args({0, 0})
    ->Args({1, 0})
    ->Args({1, 1})
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

}  // namespace
