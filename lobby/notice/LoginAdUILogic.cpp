/*
 * Walks through the current adverts one at a time and closes the screen when none is left.
 * ReloadDatas and the close button both lead to LoadNext, which looks for an advert from mIndex on
 * and hands it to LoadData. LoadData keeps a copy in mAdvert, and the link button and the toggle
 * act on that copy.
 */
#include "lobby/notice/LoginAdUILogic.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "lobby/notice/NoticeLink.h"
#include "lobby/notice/NoticePicture.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"

#include <algorithm>

using Notice = NoticeModuleManager::Notice;

namespace {

std::string DismissedKey(const Notice& advert) { return TodayKey(Format("ShowAdsOnce_{0}", advert.record_id)); }
bool IsDismissed(const Notice& advert) { return GamePrefs::GetIntValue(DismissedKey(advert)) == 1; }

// The first current advert from `index` on that the player hasn't dismissed.
const Notice* NextAds(int& index) {
  // Dismissed adverts move the caller's index on. With 1 dismissed among current adverts 0 to 2,
  // closing 0 makes it 1 and the loop makes it 2.
  const auto& adverts = NoticeModuleManager::Ins();
  const Notice* advert = adverts.GetNextAds(index);
  while (advert && IsDismissed(*advert)) advert = adverts.GetNextAds(++index);
  return advert;
}

}  // namespace

// An empty list isn't due either, since all_of is true for it.
bool LoginAdUILogic::IsDue() { return !std::ranges::all_of(NoticeModuleManager::Ins().GetAdsList(), IsDismissed); }

void LoginAdUILogic::LoadResource() {
  ClosesWith("CloseButton", &LoginAdUILogic::OnClickCloseBut);
  need("GotoButton").click(this, &LoginAdUILogic::OnClickImage);
  need("Toggle", mShowToggle);
  if (mShowToggle) mShowToggle->onChange = {this, &LoginAdUILogic::OnClickToggle};
}

void LoginAdUILogic::ReloadDatas() {
  if (!IsCovered()) mIndex = 0;  // otherwise the player returns from where an advert has led
  LoadNext();
}

void LoginAdUILogic::LoadNext() {
  const Notice* advert = NextAds(mIndex);
  advert ? LoadData(*advert) : UISubsystem::CloseUI(this);
}

void LoginAdUILogic::LoadData(const Notice& advert) {
  mAdvert = advert;
  // Stricter than the board: an advert with the value "0" gets no button, even for a gift bag or
  // shop.
  UpdateActive("GotoButton", NoticeLink::IsThere(advert) && advert.link_value != "0");
  UIHelper::SetToggleValue(mShowToggle, false);
  ShowNoticePicture(Find<engine::Picture>("AdsTexture"), advert.background);
}

void LoginAdUILogic::OnClickCloseBut() {
  ++mIndex;
  LoadNext();
}

void LoginAdUILogic::OnClickImage() {
  if (mAdvert.link_type == PROTO_ACTIVITY::ELINK_URL) Services::Ins().PointEvent("拍脸图点击", mAdvert.link_value);
  NoticeLink::Follow(mAdvert);
}

void LoginAdUILogic::OnClickToggle(Ref<engine::UIToggle> toggle) {
  // A set toggle stores the 1 that IsDismissed looks for; clearing it again stores 0, and the
  // advert counts once more.
  GamePrefs::SetIntValue(DismissedKey(mAdvert), toggle->Value());
}
