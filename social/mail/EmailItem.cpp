/*
 * Draws one row of the mail list: subject, state icon, mark for the opened mail and time left.
 * Show hands the mail to the cell first, as SetLastTime reads it from mTData and can then be
 * called alone to refresh the time.
 */
#include "social/mail/EmailItem.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

namespace {

std::string SubjectOf(const MailDatas::Mail& mail) {
  if (!mail.template_) return L(mail.title);
  const auto* row = GetMetaData<StdMailTemplate>(mail.template_);
  return row ? L(row->title) : "";
}

const char* SignOf(const MailDatas::Mail& mail) {
  const bool filled = !mail.items.empty();
  if (MailDatas::IsUnread(mail)) return filled ? "uj_icon6" : "uj_icon2";
  return filled ? "uj_icon8" : "uj_icon4";
}

// Only the largest unit; days are rounded.
std::string TimeLeft(std::int64_t seconds) {
  using Clock::kDay, Clock::kHour, Clock::kMinute;
  // Adding half a day makes 1.5 days show as 2 and 1.4 days as 1. Hours and minutes are cut
  // instead: 7199 seconds show as 1 hour.
  if (seconds >= kDay) return Format(L("ID_TimeSpaced"), (seconds + kDay / 2) / kDay, L("ID_Day"));
  if (seconds >= kHour) return Format(L("ID_TimeSpaced"), seconds / kHour, L("ID_Hour"));
  if (seconds >= kMinute) return Format(L("ID_TimeSpaced"), seconds / kMinute, L("ID_Minute"));
  // An expired mail gives a negative number here and shows 0 seconds.
  return Format(L("ID_TimeSpaced"), std::max<std::int64_t>(seconds, 0), L("ID_Second"));
}

}  // namespace

void EmailItem::Show(const MailDatas::Mail& mail, bool opened) {
  ReloadDatas(mail);
  UpdateLabel("EmailName", SubjectOf(mail));
  UpdateSprite("StateSprite", SignOf(mail));
  UpdateActive("Opened", opened);
  SetLastTime();
}

void EmailItem::SetLastTime() {
  const std::int64_t left = std::int64_t(mTData.expire_time) - GlobalDatas::Datas().CurServerTime();
  UpdateLabel("LastTime", Format(L("ID_Tip_Value"), L("ID_RemainingTime"), TimeLeft(left)));
}
