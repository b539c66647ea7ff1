/*
 * Fills the two kinds of cells on the title screen: the tabs and the items. ReloadDatas binds a
 * cell to its data in mTData and draws it; the smaller methods then refresh the choice or the time
 * left from mTData without a full reload.
 */
#include "social/titles/TitleSelectItem.h"

#include "base/Format.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/rows_social.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/TitleHeadControl.h"

using namespace PROTO_TITLE;

// The result completes a text id: eTitleType_HeadPic gives "E_Head", so the caption uses
// "ID_Title_E_Head". A kind without a case gets "E_Normal".
std::string_view TitleTableControl::NameOf(ETitleType kind) {
  switch (kind) {
    case eTitleType_Title: return "E_Title";
    case eTitleType_HeadPic: return "E_Head";
    case eTitleType_HeadFrame: return "E_HeadFrame";
    case eTitleType_Backgroud: return "E_HeadBackGround";
    case eTitleType_Theme: return "E_DepotTheme";
    case eTitleType_Broadcast: return "E_ArenaSkillEffect";
    case eTitleType_DieEffect: return "E_ArenaDeadEffect";
  }
  return "E_Normal";
}

void TitleTableControl::ReloadDatas(ETitleType kind) {
  mTData = kind;
  UpdateLabel("Caption", L(Format("ID_Title_{0}", NameOf(kind))));
  UpdateActive("RedTableSprite", TitleNameManager::Ins().HasNew(kind));
}
void TitleTableControl::RefreshBtnState(ETitleType chosen) { ShowChosen(chosen == mTData); }

void TitleSelectItem::ReloadDatas(const StdTitle* title) {
  mTData = title;
  const TitleNameManager& titles = TitleNameManager::Ins();
  const auto id = std::uint32_t(title->ID);
  const bool plate = title->Type == eTitleType_Title;
  UpdateActive("ItemIcon", !plate);
  if (!plate) UpdateTexture("ItemIcon", TitleHeadControl::PictureOf(*title));
  const TitleHeadControl shown(RootObj);
  // A title is drawn as a plate and anything else through the frame, so one of these two calls
  // gets null.
  shown.ReloadTitleData(plate ? title : nullptr);
  shown.ReloadHeadFrameData(plate ? nullptr : title);  // any kind can have the effect of frames here
  for (const char* effect : {"TitleEffect", "HeadFrameEffect"}) UpdateActive(effect, titles.IsGet(id));
  UpdateLabel("NameLabel", plate ? "" : L(title->Titlename));
  UpdateActive("Useidentification", titles.Worn(ETitleType(title->Type)) == id);
  UpdateActive("LockMask", !titles.IsGet(id));
  UpdateActive("RedSprite", titles.IsGet(id) && TitleNameManager::IsNew(id));  // they may have lost it unseen
  ShowTimeLeft();
}
// Runs at the end of ReloadDatas and again from the screen's EverySecond. It reads mTData without
// a check, so the cell must have been loaded before.
void TitleSelectItem::ShowTimeLeft() {
  const TitleNameManager& titles = TitleNameManager::Ins();
  const auto id = std::uint32_t(mTData->ID);
  UpdateActive("LimitLabel", titles.IsLimit(id));
  UpdateLabel("LimitLabel", titles.LimitLabel(id));
}
void TitleSelectItem::RefreshSelectInfo(std::uint32_t picked) {
  // Checks for null, so a cell that has no title yet just shows no frame.
  UpdateActive("SelectFrame", mTData && std::uint32_t(mTData->ID) == picked);
}
