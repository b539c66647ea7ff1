#include "engine/ui/scroll/follow_end.h"

#include "engine/engine.h"
#include "engine/ui/shown.h"

namespace engine {

void FollowEnd::Look() {
  const Ref<ScrollView> view = Node().Get<ScrollView>();
  seen_ = view->ShowsEnd();
  offset_ = view->Offset();
}

void FollowEnd::OnLateUpdate() {
  const Ref<ScrollView> view = Node().Get<ScrollView>();
  if (!view) return;
  Module<WidgetLayer>().Arrange();  // widgets that were shown or filled in this frame get their size
  const bool rests = !view->Moving() && view->Offset() == offset_;
  if (seen_ && rests && !view->ShowsEnd()) view->SetOffset(view->LargestOffset());
  Look();
}

}  // namespace engine
