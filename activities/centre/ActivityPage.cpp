/*
 * Provides what the pages of events share: title, description, countdown, picture and reward box.
 * ShowUI stores the event's id, and ReloadDatas looks the event up anew each time, because it can
 * vanish from the data while its page is open. When the countdown ends, the page shows itself
 * again with the same id and so moves on from waiting to running to over.
 */
#include "activities/centre/ActivityPage.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "lobby/notice/NoticePicture.h"
#include "net/session/NetSubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <utility>
#include <vector>

using namespace PROTO_ACTIVITY;

namespace {

// Used for events without a picture. The carousel has the same ones.
std::string_view PictureOf(std::uint32_t type) {
  switch (type) {
    case EACTIVITY_EXCHANGE: return "boxes";
    case EACTIVITY_BUY: return "offer";
    case EACTIVITY_ENERGY: return "training";
    case EACTIVITY_LIBAOMA: return "capsules";
    case EACTIVITY_RANK: return "trophy";
    case EACTIVITY_LEGION: return "camps";
    default: return "centre";
  }
}

}  // namespace

// A name without a slash is a texture of the game: "offer" becomes GUI/Textures/Activityad/offer.
// Anything with a slash is left to ShowNoticePicture.
void ShowActivityPicture(const Ref<engine::Picture>& widget, const std::string& picture) {
  if (picture.find('/') == std::string::npos)
    NamedUI::SetPicture(widget, Format("GUI/Textures/Activityad/{0}", picture));
  else
    ShowNoticePicture(widget, picture);
}

const ActivityPage::Activity* ActivityPage::Event() const { return ActivityDatas::Ins().Find(mActivity); }
bool ActivityPage::IsOpen() const { return Event() && ActivityDatas::ActivityIsOpen(*Event()); }

void ActivityPage::LoadResource() {
  need("ActivityTime", mLeft);
  mLeft->OnEnd = {*this, [this] { ShowUI(Param(mActivity)); }};  // it begins or ends, and shows something else then
  need("BoxParent", mBox);
  mBox->OnClaim = {this, &ActivityPage::ClaimBox};
}

void ActivityPage::ShowUI(const Param& activity) {
  const auto id = std::uint32_t(activity.Int().value_or(0));
  // The id must be stored before Event() is used for the new event. Whether it differs from the
  // last one decides below if the views return to their top.
  const bool another = std::exchange(mActivity, id) != id;
  Listen(ActivityDatas::Ins().changed, &ActivityPage::ReloadDatas);
  Listen(ActivityLines::Ins().changed, &ActivityPage::ReloadDatas);
  Screen::ShowUI(activity);
  if (!another && GetRootOwner()->IsCovered()) return;  // the player returns, and reads on
  // Events of one type share their page: each begins at its top.
  std::vector<Ref<engine::ScrollView>> views;
  mRoot->Collect(views, engine::Include::All);
  for (const Ref<engine::ScrollView>& view : views) view->ResetPosition();
}

void ActivityPage::ReloadDatas() {
  const Activity* event = Event();
  UpdateActive("HttpBgTexture", event && showsPicture);
  if (!event) {  // it is over, but others of the same screen still run
    UpdateLabel("Title", L("ID_ActivityClosed"));
    UpdateLabel("ActivityDesc", "");
    UpdateActive("BoxParent", false);
    return mLeft->Until(0);
  }
  UpdateLabel("Title", L(event->activity_name));
  UpdateLabel("ActivityDesc", L(event->description));
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // With a start at 100 and an end at 200, the clock counts to 100 at time 50 and to 200 at time
  // 150. At 200 it gets 0, since the moment of the end already counts as over.
  if (now < event->start_time)
    mLeft->Until(event->start_time, "ID_TimeToStart");
  else
    mLeft->Until(event->end_time <= now ? 0 : event->end_time);
  const std::string picture = ActivityDatas::PictureOf(*event);
  // The event's own picture is preferred; the one for its type stands in if that is empty. Pages
  // with showsPicture off have hidden the widget above.
  if (showsPicture)
    ShowActivityPicture(Find<engine::Picture>("HttpBgTexture"),
                        picture.empty() ? std::string(PictureOf(event->activity_type)) : picture);
  const auto box = ActivityLines::Ins().BoxOf(mActivity);
  const bool shows = box && now < event->end_time;  // afterwards it can't be claimed
  UpdateActive("BoxParent", shows);
  if (!shows) return;
  mBox->Show(box->box, box->progress, true);
}

// Looks the box up again, since the data may have changed after it was drawn. Its exchanged flag
// selects the message: the same id travels as an exchange with count 1 or as a task whose reward
// is claimed. Both go through mBoxWait.
void ActivityPage::ClaimBox(std::uint32_t box) {
  const auto own = ActivityLines::Ins().BoxOf(mActivity);
  if (own && own->exchanged)
    mBoxWait.Send(TCM_ACTIVITY_EXCHANGE{.exchange_id = box, .exchange_count = 1});
  else
    mBoxWait.Send(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = box});
}
