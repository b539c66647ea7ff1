/*
 * Shows the notices of one page as a list and the chosen one beside it. Opening the board, the
 * page buttons, the manager's changed event and the check each second lead to ShowPage, which
 * refills mNotices and the cells and then picks a notice. OnClickNoticeItem fills the right side,
 * both for a tap on a cell and for ShowPage's own pick. mLastChoicedNotice carries the choice over
 * a refill, so the reader stays with a notice as long as the page lists it.
 */
#include "lobby/notice/NewNoticeUILogic.h"

#include "base/Lines.h"
#include "lobby/notice/NoticeLink.h"
#include "lobby/notice/NoticePicture.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"

#include <algorithm>
#include <utility>

using Notice = NoticeModuleManager::Notice;

class NewNoticeUILogic::NoticeItem : public Cell<Notice> {
public:
  explicit NoticeItem(Ref<engine::Node> object) : Cell<Notice>(std::move(object), true) {}

  void ReloadDatas(Notice notice) override {
    using namespace PROTO_ACTIVITY;
    UpdateLabel("Title", L(notice.name));
    UpdateActive("Tag", notice.status != ESTATUS_NONE);
    // Any status other than none, recommended or new is shown as hot.
    UpdateLabel("TagText", L(notice.status == ESTATUS_RECOMMEND ? "ID_NoticeRecommend"
                             : notice.status == ESTATUS_NEW     ? "ID_NoticeNEW"
                                                                : "ID_NoticeHot"));
    mTData = std::move(notice);
  }
  void Choose(bool chosen) { UpdateEnabled(RootObj->Get<engine::Button>(), !chosen); }
  void OnClickItem(Ref<engine::Node>) override { onClickNoticeItem(mTData); }

  TFunctionCallback<const Notice&> onClickNoticeItem;
};

void NewNoticeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ActivityWrap", mNoticeList);
  mNoticeList.OnNew(
      [this](NoticeItem& item) { item.onClickNoticeItem = {this, &NewNoticeUILogic::OnClickNoticeItem}; });
  need("ChoicenessActivity").click(this, &NewNoticeUILogic::OnClickChoicenessBut);
  need("DailyActivity").click(this, &NewNoticeUILogic::OnClickDailyBut);
  need("LinkButton").click(this, &NewNoticeUILogic::OnClickLinkButton);
  NoticeModuleManager::Ins().changed += {*this, [this] {
                                           if (IsVisible()) ShowPage(mPage);
                                         }};
}

// The board opens with what is new on it. Players who return from where a notice has led find it again.
void NewNoticeUILogic::ReloadDatas() {
  if (IsCovered()) return ShowPage(mPage);
  mLastChoicedNotice.reset();
  // Taken before ShowPage, which calls Seen: after that the manager may no longer report it as
  // news.
  const auto news = NoticeModuleManager::Ins().News();
  ShowPage(news && news->notice_type == NT_Daily ? NT_Daily : NT_Choiceness);
  if (!news) return;
  // With the choice reset above, ShowPage has picked the first notice of the page; this moves the
  // choice to the new one.
  OnClickNoticeItem(*news);
  BringIntoSight(mNoticeList.List(),
                 std::ranges::find(mNotices, news->record_id, &Notice::record_id) - mNotices.begin());
}

// Some notices begin and end at midnight.
void NewNoticeUILogic::EverySecond() {
  // Ids are compared in order, so the page is rebuilt only when a notice has come, gone or moved.
  if (!std::ranges::equal(NoticesOn(mPage), mNotices, {}, &Notice::record_id, &Notice::record_id)) ShowPage(mPage);
}

std::vector<Notice> NewNoticeUILogic::NoticesOn(ENoticePageType page) const {
  auto notices = NoticeModuleManager::Ins().GetNoticeList();
  std::erase_if(notices, [&](const Notice& notice) { return !IsOn(page, notice); });
  return notices;
}

void NewNoticeUILogic::ShowPage(ENoticePageType page) {
  const bool samePage = std::exchange(mPage, page) == page;
  NoticeModuleManager::Ins().Seen();
  mNotices = NoticesOn(page);
  UpdateEnabled(Find<engine::Button>("ChoicenessActivity"), page != NT_Choiceness);
  UpdateEnabled(Find<engine::Button>("DailyActivity"), page != NT_Daily);
  UpdateActive("NullDes", mNotices.empty());
  UpdateActive("Right", !mNotices.empty());
  mNoticeList.Show(
      mNotices,
      [this](NoticeItem& item, const Notice& notice) {
        item.ReloadDatas(notice);
        // This still goes by the earlier choice while ShowPage runs. OnClickNoticeItem below then
        // marks the cells again.
        item.Choose(mLastChoicedNotice && notice.record_id == mLastChoicedNotice->record_id);
      },
      samePage ? kKeepPlace : WrapReload());
  // An empty page leaves the choice alone, so a player who looks at one and goes back finds the
  // same notice chosen. A page with other notices replaces the choice with its first.
  if (mNotices.empty()) return;
  const auto chosen = std::ranges::find_if(mNotices, [this](const Notice& notice) {
    return mLastChoicedNotice && notice.record_id == mLastChoicedNotice->record_id;
  });
  OnClickNoticeItem(chosen == mNotices.end() ? mNotices.front() : *chosen);
}

void NewNoticeUILogic::OnClickNoticeItem(const Notice& notice) {
  // Holds a copy, because the argument can be an element of mNotices, which the next ShowPage
  // replaces.
  const auto before = std::exchange(mLastChoicedNotice, notice);
  // The same id again means a refresh: the text may be new, but the reader keeps their place in
  // it. Another notice starts at the top.
  const bool readsOn = before && before->record_id == notice.record_id;
  mNoticeList.Each([&notice](NoticeItem& item, int) { item.Choose(item.ItemDatas().record_id == notice.record_id); });
  const bool text = notice.background.empty();
  UpdateActive("RightTextObj", text);
  UpdateActive("RightBGObj", !text);
  UpdateActive("LinkButton", NoticeLink::IsThere(notice));
  if (!text) return ShowNoticePicture(Find<engine::Picture>("Texture"), notice.background);
  UpdateLabel("RightTitle", L(notice.title));
  UpdateLabel("Content", WithLines(L(notice.content)));
  if (!readsOn) UpdateScrollViewReposition("ContentView");
}

// Needs a chosen notice; OnClickNoticeItem stores it before it shows this button.
void NewNoticeUILogic::OnClickLinkButton() { NoticeLink::Follow(*mLastChoicedNotice); }
