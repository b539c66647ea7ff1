/*
 * Fills a popup with the battle pass's advertised items and a picture. LoadResource binds the
 * nodes, ShowUI subscribes to reward updates before it shows the screen, and ReloadDatas reads the
 * pass afresh on each call, so an update replaces what was displayed.
 */
#include "activities/pass/BattlePassAdUILogic.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "state/activities/pass/BattlePassManager.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

class BattlePassAdUILogic::AdvertItem : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override { mItem = MakeCell<PublicRewardItem>(0, Find<engine::Node>("Item")); }
  void Show(const StdItem* item) {
    mItem->RefreshRewardInfo(int(item->id), 1);
    UpdateLabel("Label", L(item->item_name));
  }

private:
  std::shared_ptr<PublicRewardItem> mItem;
};

void BattlePassAdUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Items", mItems);
}

void BattlePassAdUILogic::ShowUI(const Param& param) {
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BattlePassAdUILogic::ReloadDatas);  // the next season's
  Screen::ShowUI(param);
}

void BattlePassAdUILogic::ReloadDatas() {
  constexpr int kPicture = 5;
  const BattlePassManager& pass = BattlePassManager::Of(PassKind::Battle);
  // Without this table row the texture is left as it is, while the items are still shown.
  if (const auto* picture = GetMetaData<StdBattlepassParams>(kPicture))
    UpdateTexture("AdTexture", GamePathHelper::GetVehicleTexturePath(Format(picture->Content, pass.CurAcivityid)));
  mItems.Show(pass.AdvertItems(), &AdvertItem::Show);
}
