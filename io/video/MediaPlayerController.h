#pragma once

#include "base/Callback.h"
#include "engine/component.h"
#include "engine/ui/widget.h"
#include "engine/video/film.h"

#include <memory>
#include <string_view>

// A film behind the login, again and again: in the pictures below this node, which fill the screen.
// "Datas/media_filter_device" tells which devices show `LoginBG` instead: a model a line, or All.
class MediaPlayerController final : public engine::Component {
public:
  static constexpr std::string_view kName = "MediaPlayerController";
  Ref<engine::Widget> LoginBG;
  static void Describe(auto& v) { v("LoginBG", &MediaPlayerController::LoginBG); }

  void Init(TFunctionCallback<bool> OnInitFinished = {});  // tells whether the film plays
  void OnUpdate() override;

  static bool MayPlay(std::string_view filter, std::string_view device);

private:
  void Show(bool plays);

  std::shared_ptr<const engine::Film> film_;
  std::unique_ptr<engine::FilmReader> reader_;
  double time_ = 0;  // s
};
