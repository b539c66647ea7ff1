#pragma once

#include "engine/ui/widget.h"
#include "protocol/PROTO_TITLE.h"

#include <cstdint>
#include <span>
#include <string>

struct StdTitle;

// A player's portrait with frame and background (data/ui/common/PlayerHead.ui), and their title (TitlePlate.ui). Any
// row, card or screen can contain both or one of them:
//
//   TitleHeadControl(RootObj).ReloadTitleHeadData(who.about);  // a summary, or the roster's `titles`
class TitleHeadControl {
public:
  explicit TitleHeadControl(Ref<engine::Node> root) : RootObj(std::move(root)) {}

  // Rows of StdTitle; 0: they wear none.
  void ReloadTitleHeadData(std::uint32_t title, std::uint32_t head, std::uint32_t frame, std::uint32_t ground) const;
  void ReloadTitleHeadData(std::span<const std::uint32_t> worn) const;  // of each kind the last one counts
  template <class Summary>
  requires requires(const Summary& about) { about.head_pic; }
  void ReloadTitleHeadData(const Summary& about) const {
    ReloadTitleHeadData(about.title, about.head_pic, about.head_frame, about.background);
  }

  void ReloadTitleData(const StdTitle* title) const;
  void ReloadHeadData(const StdTitle* head) const;  // null: shows the layout's replacement, such as their rank
  void ReloadHeadFrameData(const StdTitle* frame) const;
  void ReloadHeadBackGroundData(const StdTitle* ground) const;

  static const StdTitle* OfKind(std::span<const std::uint32_t> worn, PROTO_TITLE::ETitleType kind);  // null: none
  static std::string PictureOf(const StdTitle& title);  // whatever its kind

private:
  bool Show(const char* picture, const StdTitle* title) const;
  void PlayEffect(const char* place, const StdTitle* title, const char* name, float scale) const;
  Ref<engine::Node> RootObj;
};
