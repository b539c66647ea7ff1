#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <optional>
#include <string>

// Parameters of dialogs. Texts are already localised; an empty caption removes that button.

struct DialogData {
  std::string Desc = {};
  std::string OKStr = {};
  VoidFunctionCallback OKCallback = {};  // once the dialog is closed
  std::string CancelStr = {};
  VoidFunctionCallback CancelCallback = {};
  // For × and the Back key, if they mustn't do what the Cancel button says. An empty callback only closes the dialog.
  std::optional<VoidFunctionCallback> CloseCallback = {};
  std::string Title = {};    // makes it a CDNDialogUILogic
  std::string Desc2 = {};    // smaller text, for dialogs with a title
  std::string TitleEx = {};  // heading over a battle
};

// OK can be pressed after this many seconds.
struct TimeDiaLogData : DialogData {
  float mProTime = 0;
};

enum class DialogClikeType : std::int32_t { E_Normal, E_ClickOK, E_ClickCancel };

// An OK button, and a box that silences the question for the rest of the day.
struct DialogCheckParam {
  int Check = 0;  // 1: ticked
  std::string DialogDes = {};
  std::string DialogToggleLabel = {};
  Callback<void(DialogClikeType, int check)> ClickCallBack = {};
};

// Asks for a text. Without captions the buttons say OK and Cancel.
struct DiaLogInputData {
  std::string mDesStr = {};
  TFunctionCallback<const std::string&> mOnOKCallBack = {};
  VoidFunctionCallback mOnCancelCallBack = {};
  std::string mOKStr = {}, mCancelStr = {};
};

// Room for a long text below a heading.
struct BigDialogData {
  std::string mTitle = {}, mDesc = {}, mOKStr = {};
  VoidFunctionCallback mOKCallback = {};
  std::string mCancelStr = {};
  VoidFunctionCallback mCancelCallback = {};
};

// A text that explains something.
struct RuleDesParam {
  std::string Title = {}, Rule = {};
};
