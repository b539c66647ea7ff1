/*
 * Dresses a portrait and a title plate in the items that a player wears, all of them rows of
 * StdTitle. Both ReloadTitleHeadData overloads find one row for each kind, by id or by searching a
 * mixed list, and pass it or null to the four single methods. These set the pictures through Show
 * and, for title and frame, an animated effect through PlayEffect. The object holds nothing but
 * the root node, so it can be made for a single call.
 */
#include "widgets/people/TitleHeadControl.h"

#include "base/Format.h"
#include "engine/ui/fx.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"

#include <ranges>

using namespace PROTO_TITLE;

namespace {

// A node is looked up as such, and everything else as a component on the node of that name.
template <class T> Ref<T> Part(const Ref<engine::Node>& root, const char* name) {
  if constexpr (std::same_as<T, engine::Node>)
    return UIBinding::GetUIGameObject(root, name);
  else
    return UIBinding::GetUIComponet<T>(root, name);
}

}  // namespace

// Searches from the back, so the last match wins: if 5 and 7 in {5, 9, 7} are of the wanted kind,
// the row of 7 is returned. Ids without a table row are skipped.
const StdTitle* TitleHeadControl::OfKind(std::span<const std::uint32_t> worn, ETitleType kind) {
  for (const std::uint32_t id : std::views::reverse(worn))
    if (const StdTitle* row = GetMetaData<StdTitle>(id); row && row->Type == kind) return row;
  return nullptr;
}

std::string TitleHeadControl::PictureOf(const StdTitle& title) {
  switch (title.Type) {
    case eTitleType_Title: return GamePathHelper::GetTitleNameTextureBgPath(title.Stunt);
    case eTitleType_HeadFrame: return GamePathHelper::GetHeadFrameNameTextureBgPath(title.Stunt);
    case eTitleType_Backgroud: return GamePathHelper::GetBackGroundSmallTextureBgPath(title.Stunt);
    // Portraits come here, along with any kind that has no case of its own.
    default: return GamePathHelper::GetMemberPath(title.Stunt);
  }
}

void TitleHeadControl::ReloadTitleHeadData(std::uint32_t title, std::uint32_t head, std::uint32_t frame,
                                           std::uint32_t ground) const {
  ReloadTitleData(GetMetaData<StdTitle>(title));
  ReloadHeadData(GetMetaData<StdTitle>(head));
  ReloadHeadFrameData(GetMetaData<StdTitle>(frame));
  ReloadHeadBackGroundData(GetMetaData<StdTitle>(ground));
}

void TitleHeadControl::ReloadTitleHeadData(std::span<const std::uint32_t> worn) const {
  ReloadTitleData(OfKind(worn, eTitleType_Title));
  ReloadHeadData(OfKind(worn, eTitleType_HeadPic));
  ReloadHeadFrameData(OfKind(worn, eTitleType_HeadFrame));
  ReloadHeadBackGroundData(OfKind(worn, eTitleType_Backgroud));
}

// Passes an empty path on as well, so that a picture from an earlier call doesn't remain. The
// result tells whether there is a picture, which ReloadHeadData needs for its fallback.
bool TitleHeadControl::Show(const char* picture, const StdTitle* title) const {
  const std::string path = title && !title->Stunt.empty() ? PictureOf(*title) : "";
  UIHelper::UpdateTexture(Part<engine::Picture>(RootObj, picture), path);
  return !path.empty();
}

void TitleHeadControl::ReloadTitleData(const StdTitle* title) const {
  const auto plate = Part<engine::Node>(RootObj, "PreviewTitle");
  // Layouts without a title plate are valid, and nothing is done for them.
  if (!plate) return;
  UISetters::UpdateActive(plate, title != nullptr);
  if (!title) return;
  Show("TitleBgSprite", title);
  // The label is emptied unless ShowName is 1, since it may still have the name of an earlier
  // title.
  UISetters::UpdateLabel(Part<engine::Label>(plate, "TitleNameLabel"), title->ShowName == 1 ? L(title->Titlename) : "");
  PlayEffect("TitleEffect", title, "razi_ui_UserInfoFrame_chenghao{0}", 1 / 263.f);
}

void TitleHeadControl::ReloadHeadData(const StdTitle* head) const {
  const bool shown = Show("HeadInfo", head);
  UISetters::UpdateActive(Part<engine::Node>(RootObj, "PreviewHeadNormal"), !shown);
}

void TitleHeadControl::ReloadHeadFrameData(const StdTitle* frame) const {
  Show("HeadFrameInfo", frame);
  PlayEffect("HeadFrameEffect", frame, "razi_ui_UserInfoFrame_HeadBg{0}_da", 1 / 104.f);
}

void TitleHeadControl::ReloadHeadBackGroundData(const StdTitle* ground) const {
  Show("HeadBackGround", ground);
  const auto big = Part<engine::Picture>(RootObj, "BackGroundBigTexture");
  // The small and the big background come from the same Stunt but different paths, so the big one
  // needs its own test for an empty value.
  const bool shown = ground && !ground->Stunt.empty();
  UIHelper::UpdateTexture(big, shown ? GamePathHelper::GetBackGroundBigTextureBgPath(ground->Stunt) : "");
}

// Only large views have an object for the effect. `scale`: for each unit of the title's or portrait's width.
void TitleHeadControl::PlayEffect(const char* place, const StdTitle* title, const char* name, float scale) const {
  const auto holder = Part<engine::Node>(RootObj, place);
  if (!holder) return;
  // The row's ID completes the effect's name; an empty name means that no effect should play.
  const std::string wanted = title && title->ShowStunt == 1 ? Format(name, title->ID) : "";
  const Ref<engine::Node> playing = holder->Child(0);
  // The same effect goes on playing instead of starting again at each reload. Any other is removed
  // first, which leaves child 0 to the new one, where the next call looks for it.
  if (playing && playing->name == wanted) return;
  if (playing) engine::DestroyNow(playing);
  const Ref<engine::Node> effect = wanted.empty() ? Ref<engine::Node>() : engine::MakeEffect(wanted);
  if (!effect) return;
  effect->SetParent(holder, engine::Keep::Local);
  const auto shown = holder->Parent() ? holder->Parent()->Get<engine::Widget>() : nullptr;
  // The size follows the width of the holder's parent: for a title, 526 units * 1 / 263 doubles
  // the effect. If the parent has no widget the factor is 0, and nothing can be seen.
  effect->SetLocalScale(effect->LocalScale() * scale * (shown ? shown->size.x : 0));
}
