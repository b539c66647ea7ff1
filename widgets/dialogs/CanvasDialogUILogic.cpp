/*
 * Adds the second text and the heading to the common OK and Cancel dialog. On loading, each class
 * finds its own labels before its base runs; on reloading, the base goes first.
 */
#include "widgets/dialogs/CanvasDialogUILogic.h"

void CanvasDialogUILogic::LoadResource() {
  need("DialogDesc", mDialogDescSubTmp);
  UpdateActive(mDialogDescSubTmp, false);
  OkCancelDialog::LoadResource();
}

void CanvasDialogUILogic::ReloadDatas() {
  OkCancelDialog::ReloadDatas();
  if (mData) UpdateLabel(mDialogDescSubTmp, mData->Desc2);
}

void CanvasDialogExUILogic::LoadResource() {
  need("DialogTitleDesc", mTitle);
  CanvasDialogUILogic::LoadResource();
}

void CanvasDialogExUILogic::ReloadDatas() {
  CanvasDialogUILogic::ReloadDatas();
  if (!mData) return;
  UpdateLabel(mTitle, mData->TitleEx);
  UpdateActive(mDialogDescSubTmp, !mData->Desc2.empty());
  PlaceButtons(135, -140);
}
