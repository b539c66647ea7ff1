/*
 * Fills the pane for one mail: sender, text, date and attached items. A mail either carries its
 * own text or names a StdMailTemplate row, whose text is completed with the mail's parameters.
 */
#include "social/mail/EmailContent.h"

#include "base/Format.h"
#include "base/Lines.h"
#include "core/util/ParamText.h"
#include "core/util/TimeText.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <utility>

void EmailContent::LoadUI() {
  need("RewardView", mRewardList, 0, 1, EWrapDirection::LeftToR,
       ItemListNames{.list = "RewardGrid", .cell = "RewardItem"});
}

void EmailContent::ReloadDatas(MailDatas::Mail mail) {
  // The exchange stores the new id and yields the old one, so the text scrolls back only for a
  // different mail; a refresh of the same mail keeps the reader's place.
  if (std::exchange(mShown, mail.emailId) != mail.emailId)
    UpdateScrollViewReposition(Find<engine::ScrollView>("ContentView"));
  if (!mail.template_) {
    UpdateLabel("Sender", L(mail.from_rolename));
    UpdateLabel("Content", WithLines(L(mail.content)));
  } else {
    const auto* row = GetMetaData<StdMailTemplate>(mail.template_);  // null: removed from the tables
    UpdateLabel("Sender", row ? L(row->sender) : "");
    UpdateLabel("Content", row ? WithLines(L(GameUtil::StringParsing(L(row->content), mail.param_list))) : "");
  }
  UpdateLabel("LastTime", GameUtil::DateText(mail.create_time) + "       " + GameUtil::HourText(mail.create_time));

  constexpr std::string_view kAnyVersion = "v0.0.0.0";
  const bool limited = mail.version_min != kAnyVersion && mail.version_max != kAnyVersion;
  UpdateLabel("GiveTitle", limited ? Format(L("ID_MailGiveTitleVersion"), mail.version_min, mail.version_max)
                                   : L("ID_MailGiveTitle"));
  // While items are attached, the mail can be emptied but not deleted from here.
  const bool filled = !mail.items.empty();
  UpdateActive("RewardPart", filled);
  UpdateActive("GetRewardButton", filled);
  UpdateActive("DeleteButton", !filled);
  std::vector<std::shared_ptr<ItemData>> items;
  for (const PROTO_EMAIL::TItemInfo& one : mail.items) items.push_back(ItemData::CreatItemData(one.id, one.count));
  mRewardList->RefreshItems(items);
}
