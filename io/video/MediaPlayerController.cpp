/*
 * Loops a film on the pictures below a node, or shows a still background where the device filter
 * forbids it. Init loads the filter and passes the verdict to the callback and then to Show, which
 * loads or drops the film. From then on OnUpdate does the work, and does nothing without a film.
 */
#include "io/video/MediaPlayerController.h"

#include "base/Guard.h"
#include "base/Split.h"
#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "resources/ResourceSubsystem.h"

#include <algorithm>

// A single line "All" forbids every device; other lines must equal the model exactly. Empty lines
// are ignored, so a blank one doesn't match a device without a model name.
bool MediaPlayerController::MayPlay(std::string_view filter, std::string_view device) {
  bool may = true;
  ForEachPart(filter, "\r\n",
              [&](std::string_view line) { may = may && line != "All" && (line.empty() || line != device); });
  return may;
}

void MediaPlayerController::Init(TFunctionCallback<bool> OnInitFinished) {
  ResourceSubsystem::LoadResourceAsyn<engine::TextAsset>(
      "Datas/media_filter_device", {*this, [this, OnInitFinished](const std::shared_ptr<engine::TextAsset>& filter) {
                                      // A filter that couldn't be loaded counts as a ban, so the
                                      // still background shows.
                                      const bool plays = filter && MayPlay(filter->text, engine::DeviceModel());
                                      OnInitFinished(plays);
                                      Show(plays);
                                    }});
}

void MediaPlayerController::Show(bool plays) {
  if (plays && Node().Children().empty()) engine::Node::New("Picture", &Node())->Add<engine::Picture>();
  for (engine::Node* child : Node().Children()) child->SetActive(plays);
  if (LoginBG) LoginBG->color.a = plays ? 0 : 1;
  film_ = plays ? engine::assets::Load<engine::Film>("Videos/cg1") : nullptr;
}

void MediaPlayerController::OnUpdate() {
  if (!film_) return;
  // Begins the first round and each repeat with a new reader at time 0. If there is no reader
  // afterwards, the film is dropped, so it isn't tried again in each frame.
  if (!reader_ || reader_->Over()) {
    time_ = 0;
    Guard("MediaPlayerController", [this] { reader_ = std::make_unique<engine::FilmReader>(*film_); });
    if (!reader_) return film_.reset();
  }
  const auto seen = reader_->PictureAt(time_);
  time_ += engine::Time().delta;
  std::vector<Ref<engine::Picture>> pictures;
  Node().Collect(pictures, engine::Include::Active);
  const auto canvas = engine::Canvas::Of(Node());
  const engine::Vec2 room = canvas ? canvas->Size() : engine::Vec2();
  const engine::Vec2 size{float(seen->width), float(seen->height)};
  for (const auto& picture : pictures) {
    picture->texture = seen;
    // The larger ratio covers both sides: a 1920x1080 film on a 1024x768 canvas is scaled by
    // 0.711, not 0.533, to about 1365x768.
    picture->size = size * std::max(room.x / size.x, room.y / size.y);  // fills the screen; the rest is cut off
  }
}
