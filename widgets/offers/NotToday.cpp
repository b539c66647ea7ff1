/*
 * Remembers for the day that the player doesn't want to be asked again, either through a checkbox
 * on a screen or through a dialog in front of an action. Both store the choice under `TodayKey`,
 * where `IsSet` finds it.
 */
#include "widgets/offers/NotToday.h"

#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "engine/ui/controls/toggle.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

bool NotToday::IsSet(std::string_view setting) { return GamePrefs::GetIntValue(TodayKey(setting)) == 1; }

void NotToday::Ask(std::string setting, std::string question, VoidFunctionCallback yes) {
  if (IsSet(setting)) return yes();
  UIHelper::PushCheckDialog(
      {.DialogDes = std::move(question),
       .DialogToggleLabel = L("ID_TodayDontShow"),
       .ClickCallBack = [setting = std::move(setting), yes = std::move(yes)](DialogClikeType click, int check) {
         // Leaves before the box is stored, so ticking it and then cancelling changes nothing.
         if (click != DialogClikeType::E_ClickOK) return;
         GamePrefs::SetIntValue(TodayKey(setting), check == 1);
         yes();
       }});
}

void NotToday::LoadUI() {
  if (const auto toggle = RootObj->Get<engine::UIToggle>())
    toggle->onChange += {*this, [this](const Ref<engine::UIToggle>& changed) {
                           if (!mSetting.empty()) GamePrefs::SetIntValue(TodayKey(mSetting), changed->Value());
                         }};
}

void NotToday::Show(std::string setting, bool shown) {
  // While this is empty, `onChange` stores nothing. Otherwise setting the toggle below could write
  // the new value under the setting shown before.
  mSetting.clear();
  if (const auto toggle = RootObj->Get<engine::UIToggle>()) toggle->SetValue(IsSet(setting));
  mSetting = std::move(setting);
  UpdateActive(RootObj, shown);
}
