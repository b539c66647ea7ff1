#pragma once

#include "state/activities/ActivityDatas.h"
#include "state/activities/centre/ActivityLines.h"
#include "ui/Screen.h"
#include "widgets/offers/Countdown.h"
#include "widgets/rewards/RewardBar.h"

#include <memory>
#include <string>

// Shows the picture of an event, ActivityDatas::PictureOf.
void ShowActivityPicture(const Ref<engine::Picture>& widget, const std::string& picture);

// The page of one event in the activity centre, to the right of its list. ActivityPageSet.h maps types of events to
// classes; other screens can use it too.
//
// Its layout has an ActivityHead (data/ui/activities) with the event's picture, name and time, which this class fills.
// Derived classes fill the rest:
//
//   class ActivityRankAwardLogic : public ActivityPage {
//     void LoadResource() override { ActivityPage::LoadResource(); … }
//     void ReloadDatas() override { ActivityPage::ReloadDatas(); if (const Activity* event = Event()) … }
//   };
class ActivityPage : public Screen {
public:
  using Activity = ActivityDatas::Activity;
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& activity) override;   // the event's ID
  void ReloadDatas() override;                   // also called when the event's data change
  bool showsPicture = true;                      // false: its screen has one
  virtual bool IsBusy() const { return false; }  // true while an animation runs, so that the activity centre stays open

protected:
  const Activity* Event() const;  // null if the event no longer exists
  bool IsOpen() const;            // it can be played now
  std::uint32_t mActivity = 0;

private:
  void ClaimBox(std::uint32_t box);
  std::shared_ptr<Countdown> mLeft;
  std::shared_ptr<BoxItemBase> mBox;
  AnswerWait mBoxWait;
};
