// CPU time of a full screen per frame, without a display: 600 widgets, half of them texts.
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/render/build_list.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_list.h"
#include "engine/ui/scroll/scroll_view.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

// Each cell has a background, an icon, three texts and a button with its caption.
std::string FullScreen() {
  std::string text = "Full grid fill page cell=210x80 gap=6\n";
  // Seven widgets per cell, counting the cell's own box and the button's caption: 86 * 7 = 602.
  for (int i = 0; i < 86; ++i)
    text += "  Cell" + std::to_string(i) + R"( box look=row
    Icon   sprite 60x60 dock=l off=8,0 look=tp_zaiju_tanke
    Name   label title 120x26 dock=tl off=76,4 "=Heavy tank"
    Level  label small dim 60x20 dock=bl off=76,6 "=Level 12"
    Price  label accent 60x24 dock=r off=6,0 "=1250"
    Buy    button main 56x28 dock=br off=6,4 "=Buy"
)";
  return text;
}

// The engine is declared first, so it exists before the nodes are made and outlives them. The step
// in the constructor keeps the cost of the first frame out of the timed loops.
struct Scene {
  Engine engine;
  Ref<Node> canvas = Node::New("Camera");
  Ref<Node> root;
  Scene() {
    canvas->Add<Canvas>();
    Module<Layouts>().Put("Full", FullScreen());
    root = Module<Layouts>().Make("Full", canvas);
    engine.Step(0.03);
  }
};

void Frame(benchmark::State& state) {
  Scene scene;
  for (auto _ : state) scene.engine.Step(0.03);
  // Counted after the loop, so that it costs no measured time. The draw figures are those of the
  // last frame.
  std::vector<Ref<Widget>> widgets;
  scene.root->Collect(widgets);
  state.counters["widgets"] = double(widgets.size());
  state.counters["draws"] = double(CurrentFrame().ui.commands.size());
  state.counters["vertices"] = double(CurrentFrame().ui.vertices.size());
}
BENCHMARK(Frame)->Unit(benchmark::kMillisecond);

// The same with every text changing in each frame.
void FrameWithNewTexts(benchmark::State& state) {
  Scene scene;
  std::vector<Ref<Label>> labels;
  scene.root->Collect(labels);
  int number = 0;
  for (auto _ : state) {
    // The number goes on rising over labels and frames, so no label ever gets the text it already
    // shows.
    for (const Ref<Label>& label : labels) label->SetText(std::to_string(++number));
    scene.engine.Step(0.03);
  }
}
BENCHMARK(FrameWithNewTexts)->Unit(benchmark::kMillisecond);

// The same while the mouse moves across the screen.
void FrameWithMouse(benchmark::State& state) {
  Scene scene;
  int place = 0;
  for (auto _ : state) {
    // Moves 7 units along the diagonal per frame and returns to the start after 100 frames.
    place = (place + 7) % 700;
    Module<Input>().FeedMouse({float(place), float(place)});
    scene.engine.Step(0.03);
  }
}
BENCHMARK(FrameWithMouse)->Unit(benchmark::kMillisecond);

// A list of 10,000 rows scrolls so fast that two rows change in each frame.
void FrameWithFastList(benchmark::State& state) {
  Engine engine;
  const Ref<Node> canvas = Node::New("Camera");
  canvas->Add<Canvas>();
  Module<Layouts>().Put("List", R"(List box fill page
  View scroll 600x700
    Rows list gap=6
      Row cell x64
        Icon sprite 50x50 dock=l off=8,0 look=tp_zaiju_tanke
        Name label title 300x30 dock=tl off=70,6
        Note label dim 300x26 dock=bl off=70,6
)");
  Module<Layouts>().Make("List", canvas);
  const Ref<ScrollList> list = canvas->GetBelow<ScrollList>();
  list->onFill = [](Node& cell, int, int index) {
    cell.GetBelow<Label>(Include::All)->SetText("Row " + std::to_string(index));
  };
  list->SetCount(10'000);
  float offset = 0;
  for (auto _ : state) {
    // A row takes 64 + 6 = 70, so 140 is two rows. The 10,000 rows are about 700,000 high; going
    // back to the top after 600,000 keeps the list from reaching its end, where nothing would
    // change any more.
    offset = offset > 600'000 ? 0 : offset + 140;
    list->View()->SetOffset({0, offset});
    engine.Step(0.03);
  }
  // Shows how many cells the list keeps for its 10,000 rows.
  state.counters["cells"] = double(list->CellCount());
}
BENCHMARK(FrameWithFastList)->Unit(benchmark::kMillisecond);

void MakeScreen(benchmark::State& state) {
  Scene scene;
  // Times building and destroying together. Destroying each screen at once keeps them from piling
  // up on the canvas, which still holds the scene's own screen.
  for (auto _ : state) DestroyNow(Module<Layouts>().Make("Full", scene.canvas));
}
BENCHMARK(MakeScreen)->Unit(benchmark::kMillisecond);

}  // namespace
