/*
 * Reads the lines of a guide dialogue from the tables and puts the player's name into their texts.
 */
#include "widgets/dialogs/GuideDialogData.h"

#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "tables/helpers.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/language/TextForControls.h"

std::string GuideDialogData::Desc_L() const {
  constexpr std::string_view kSelf = "{#selfname}";
  std::string text = TextForControls(SGDE->DialogueStr);
  const std::string& name = GlobalDatas::Datas().Name;
  // Searching goes on behind the inserted name, so a name that contains the placeholder can't
  // cause an endless loop.
  for (std::size_t at = 0; (at = text.find(kSelf, at)) != text.npos; at += name.size())
    text.replace(at, kSelf.size(), name);
  return text;
}

std::vector<GuideDialogData> GuideDialogDataHelper::GetGuideDialogData(int dialogueId) {
  return GetGuideDialogData(GetMetaData<StdGuideDialogue>(dialogueId));
}
std::vector<GuideDialogData> GuideDialogDataHelper::GetGuideDialogData(const StdGuideDialogue* row) {
  std::vector<GuideDialogData> lines;
  if (!row) return lines;
  // Lines keep the order of the ids in desc, and ids without a row are left out, so SGDE is set in
  // each line returned.
  for (const std::int32_t id : ReadIds(row->desc, "|"))
    if (const auto* line = GetMetaData<StdGuideDialogueExpand>(id)) lines.push_back({line});
  return lines;
}
