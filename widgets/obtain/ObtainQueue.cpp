#include "widgets/obtain/ObtainQueue.h"

#include "base/Clock.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "scene/SceneSubsystem.h"
#include "state/garage/items/ObtainItemData.h"
#include "ui/UISubsystem.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

class LiteObtainItemUILogic;
class ObtainItemUILogic;

namespace {

// Not if another screen has covered it, such as the room of a team that the player has joined: what they get there
// opens it again, over that screen.
bool IsOpen(const ScreenType* screen) {
  const Ref<UIBase> ui = UISubsystem::GetUI(*screen);
  return ui && UISubsystem::IsExistUI(ui) && !UISubsystem::IsClosing(ui) && !ui->IsCovered();
}

// What opens now would disappear with its scene, or lie below the loading screen.
bool ChangesScene() { return SceneSubsystem::IsSwitching() || UIHelper::IsLoading(); }

}  // namespace

// Items for which it is too early are shown by the main screen, also those that waited here when a battle began.
void ObtainQueue::Show(const ScreenType& screen, std::shared_ptr<ObtainItemData> items, UIHelper::Opened opened) {
  if (ObtainedEarlier::IsTooEarly() || ChangesScene()) return ObtainedEarlier::Ins().Add(std::move(items));
  Unseen::Told();
  constexpr double kLongest = 3;  // seconds after which a screen that hasn't opened is given up
  const bool comes = coming_ > 0 && Clock::Now() - coming_ < kLongest;
  if (comes || IsOpen(&kScreenType<ObtainItemUILogic>) || IsOpen(&kScreenType<LiteObtainItemUILogic>))
    return waiting_.push_back({&screen, std::move(items), std::move(opened)});
  coming_ = Clock::Now();
  UISubsystem::PushUIPlugin(screen, std::move(opened), std::move(items));
}

void ObtainQueue::ShowNext() {
  if (waiting_.empty()) return;
  Batch next = std::move(waiting_.front());
  waiting_.pop_front();
  Show(*next.screen, std::move(next.items), std::move(next.opened));
}

void ShowObtainItemUILogic() {
  const ObtainBatch& batch = ObtainBatch::Ins();
  if (!batch.Obtain) return;
  if (batch.ShowType == PROTO_ITEMPACK::emItemShowType_Style1)
    ObtainQueue::Ins().Show(kScreenType<LiteObtainItemUILogic>, batch.Obtain);
  else if (batch.ShowType == PROTO_ITEMPACK::emItemShowType_Default)
    UIHelper::ShowObtainItem(batch.Obtain);
}
