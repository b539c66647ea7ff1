#include "widgets/offers/NotToday.h"

#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "engine/ui/controls/toggle.h"

bool NotToday::Wished(std::string_view setting) { return GamePrefs::GetIntValue(TodayKey(setting)) == 1; }
void NotToday::Wish(std::string_view setting, bool wished) { GamePrefs::SetIntValue(TodayKey(setting), wished); }

void NotToday::LoadUI() {
  if (const auto toggle = RootObj->Get<engine::UIToggle>())
    toggle->onChange += {*this, [this](const Ref<engine::UIToggle>& changed) {
                           if (!mSetting.empty()) GamePrefs::SetIntValue(TodayKey(mSetting), changed->Value());
                         }};
}

void NotToday::Show(std::string setting, bool shown) {
  mSetting.clear();
  if (const auto toggle = RootObj->Get<engine::UIToggle>()) toggle->SetValue(Wished(setting));
  mSetting = std::move(setting);
  UpdateActive(RootObj, shown);
}
