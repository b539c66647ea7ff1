#pragma once

#include "base/Callback.h"
#include "engine/component.h"
#include "engine/ui/widget.h"
#include "engine/video/film.h"

#include <memory>
#include <string_view>

// The film behind the login screen, repeated, in the pictures below this node. "Datas/media_filter_device" lists the
// devices that show `LoginBG` instead: one model per line, or All.
class MediaPlayerController final : public engine::Component {
public:
  static constexpr std::string_view kName = "MediaPlayerController";
  Ref<engine::Widget> LoginBG;
  static void Describe(auto& v) { v("LoginBG", &MediaPlayerController::LoginBG); }

  void Init(TFunctionCallback<bool> OnInitFinished = {});  // with whether the film plays
  void OnUpdate() override;

  static bool MayPlay(std::string_view filter, std::string_view device);

private:
  void Show(bool plays);

  std::shared_ptr<const engine::Film> film_;
  std::unique_ptr<engine::FilmReader> reader_;
  double time_ = 0;  // s
};
