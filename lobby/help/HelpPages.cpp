/*
 * Turns groups of row ids into the contents of the help pages. A page receives them in
 * RefreshIntroduceInfo, looks up the rows and passes them to its cells, which LoadResource must
 * have bound before. HelpFixedPage pairs ids with named places by position, the fourth and fifth
 * pages show a list of any length, and the sixth shows maps that start a drive when clicked.
 * TitleInfoBase draws the text rows on all pages but the last.
 */
#include "lobby/help/HelpPages.h"

#include "battle/stage/RunMapStageEvent.h"
#include "core/stage/StageSubsystem.h"
#include "resources/GamePathHelper.h"
#include "scene/SceneSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

// The rows of one group; ids without a row are left out.
template <class Row> std::vector<const Row*> RowsOf(const std::vector<std::int32_t>& ids) {
  // Ids 3, 9, 7 without a row 9 give the rows 3 and 7, so a list shows no gap.
  std::vector<const Row*> rows;
  for (const std::int32_t id : ids)
    if (const Row* row = GetMetaData<Row>(id)) rows.push_back(row);
  return rows;
}
template <class Row> std::vector<const Row*> FirstGroup(const HelpContent& content) {
  // Lists use the first group alone; the test keeps empty content from being indexed.
  return content.empty() ? std::vector<const Row*>() : RowsOf<Row>(content[0]);
}

}  // namespace

void TitleInfoBase::LoadUI() {
  mFrame = RootObj->Get<engine::Sprite>();
  // Taken before ReloadDatas can replace the sprite, as the layout's own frame could not be found
  // again afterwards.
  if (mFrame) mOwnFrame = mFrame->sprite;
}

void TitleInfoBase::ReloadDatas(const StdContentInfo* titleInfo) {
  constexpr int kFirst = 1, kUntitled = 4;  // contentType; others are hidden
  // No row counts as type 0, which is outside 1 to 4 and so hides the cell.
  const int type = titleInfo ? int(titleInfo->contentType) : 0;
  SetActive(type >= kFirst && type <= kUntitled);
  if (!titleInfo) return;
  const bool titled = type != kUntitled;
  UpdateLabel("TopTitleLabel", titled ? L(titleInfo->titleName) : "");
  UIHelper::UpdateSprite(GetUIComponet<engine::Sprite>(RootObj, "TopTitleBg"), titled ? titleInfo->titleBg : "");
  // The cell may still wear the frame of the row it showed before, so a row without one has to put
  // the cell's own back.
  UpdateSprite(mFrame, titleInfo->frameBg.empty() ? mOwnFrame : titleInfo->frameBg);
  // The explanation and the icon are optional parts of a layout; a cell without them shows its
  // title and frame.
  if (const auto text = GetUIComponet<engine::Label>(RootObj, "IntroduceInfo"))
    UpdateLabel(text, HelpDataManager::GetHelpExplainInfo(titleInfo->ExplainInfo));
  if (const auto icon = GetUIComponet<engine::Picture>(RootObj, "ItemIcon"))
    UIHelper::UpdateTexture(icon, GamePathHelper::GetBattleIcon(titleInfo->contentIcon),
                            !titleInfo->contentIcon.empty());
}

void HelpFixedPage::LoadResource() {
  for (const auto& places : mPlaces) {
    // mCells mirrors mPlaces, so [group][i] means the same place in both. The call appends, and a
    // second one would add the groups again behind the first.
    auto& cells = mCells.emplace_back();
    for (const std::string_view place : places) need(place, cells.emplace_back());
  }
}
void HelpFixedPage::RefreshIntroduceInfo(const HelpContent& introduceInfos) {
  // The shorter side bounds each loop: 14 ids for 12 places fill the 12 and leave out the last
  // two. Unlike in RowsOf, an id without a row keeps its position; its cell gets null and hides,
  // and the ids after it stay at their own places.
  for (std::size_t group = 0; group < std::min(mCells.size(), introduceInfos.size()); ++group)
    for (std::size_t i = 0; i < std::min(mCells[group].size(), introduceInfos[group].size()); ++i)
      mCells[group][i]->ReloadDatas(GetMetaData<StdContentInfo>(introduceInfos[group][i]));
}

// The position in this list decides which id a place gets, so the order has to match that of the
// ids in the content.
HelpFirstIntroduceUILogic::HelpFirstIntroduceUILogic()
    : HelpFixedPage({{"TitleInfoMinimap", "TitleInfoHP", "TitleInfoJoystick", "TitleInfoSet", "TitleInfoRecord",
                      "TitleInfoTeam", "TitleInfoAim", "TitleInfoArms", "TitleInfoSignal", "TitleInfoVoice",
                      "TitleInfoAimBtn", "TitleInfoFire"}}) {}
// Two groups: the first fills the five places of the left page, the second the three of the right.
HelpSecondIntroduceUILogic::HelpSecondIntroduceUILogic()
    : HelpFixedPage({{"LeftPageTitleInfo", "Control1TitleInfo", "ControlLeftTitleInfo", "ControlCenterTitleInfo",
                      "ControlRightTitleInfo"},
                     {"RightPageTitleInfo", "ControlTopTitleInfo", "ControlDownTitleInfo"}}) {}
HelpThirdIntroduceUILogic::HelpThirdIntroduceUILogic()
    : HelpFixedPage(
          {{"TopPageTitleInfo", "Control1TitleInfo", "Control2TitleInfo", "Control3TitleInfo", "Control4TitleInfo"}}) {}

void HelpFirstIntroduceUILogic::LoadResource() {
  HelpFixedPage::LoadResource();
  UpdateTexture("DisplayPicture", "GUI/Help/display");
}

void HelpFirstKeysIntroduceUILogic::LoadResource() {
  // Skips the direct base on purpose: its version would load the picture with touch controls.
  HelpFixedPage::LoadResource();
  UpdateTexture("DisplayPicture", "GUI/Help/display_keys");
}
void HelpFirstKeysIntroduceUILogic::RefreshIntroduceInfo(const HelpContent& introduceInfos) {
  HelpFixedPage::RefreshIntroduceInfo(introduceInfos);
  // Comes after the refresh, in which the cell sets its own visibility and could appear again.
  UpdateActive("TitleInfoAimBtn", false);  // the scope has no button
}

void HelpFourthIntroduceUILogic::LoadResource() {
  HelpFifthIntroduceUILogic::LoadResource();
  need("PageTitleInfo", mPageTitleInfo);
}
void HelpFourthIntroduceUILogic::RefreshIntroduceInfo(const HelpContent& introduceInfos) {
  // Without a first id there is nothing to split off below; the list is emptied.
  if (introduceInfos.empty() || introduceInfos[0].empty()) return HelpFifthIntroduceUILogic::RefreshIntroduceInfo({});
  const auto& ids = introduceInfos[0];
  mPageTitleInfo->ReloadDatas(GetMetaData<StdContentInfo>(ids[0]));
  // Ids 40, 41, 42 make 40 the title and pass on one group with 41 and 42; a lone 40 leaves the
  // list empty.
  HelpFifthIntroduceUILogic::RefreshIntroduceInfo({{ids.begin() + 1, ids.end()}});
}

void HelpFifthIntroduceUILogic::RefreshIntroduceInfo(const HelpContent& introduceInfos) {
  mItems.Show(FirstGroup<StdContentInfo>(introduceInfos), &TitleInfoBase::ReloadDatas);
}

void HelpSixTemplateUILogic::RefreshIntroduceInfo(const HelpContent& introduceInfos) {
  auto maps = FirstGroup<StdHelpClientMap>(introduceInfos);
  // The null in front becomes the tutorial's card, so the grid has that card even when there are
  // no maps.
  maps.insert(maps.begin(), nullptr);
  mMaps.Show(maps, &MapItemProfile::ReloadDatas);
}
void MapItemProfile::ReloadDatas(const StdHelpClientMap* map) {
  // Kept for OnClickItem, which tells the tutorial from a map by it.
  mTData = map;
  UpdateLabel("MapnameLabel", L(map ? map->MapName : "ID_HelpTutorial"));
  UpdateTexture("MapTexture", GamePathHelper::GetSceneScaleMapByName(
                                  map ? map->SceneName : std::string(SceneSubsystem::GuideSceneName)));
}
void MapItemProfile::OnClickItem(Ref<engine::Node>) {
  if (mTData)
    RunMapStageEvent::Enter(std::to_string(mTData->protoID));  // several rows may begin at different places of a map
  else
    StageSubsystem::EnterGuideStage();
}
