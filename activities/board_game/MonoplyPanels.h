#pragma once

#include "engine/routine.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_RICHMAN.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

#include <cstdint>
#include <optional>

struct StdRichmanCell;

// Base of the panels that open over the board for the place that the token has reached.
class MonoplyPanel : public Screen {
public:
  VoidFunctionCallback OnLeft;  // the player has closed it

protected:
  const PROTO_RICHMAN::TRichmanCell* Cell() const;  // the place of the token; null if there is no board
  const StdRichmanCell* Row() const;                // the event of the current place
  void Close();
};

// The event of a place: a battle or a payment. The token stays until the player completes it or gives up.
class MonoplySubEventUILogic : public MonoplyPanel {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnTotoTask();
  void OnGetHelpTask();
  void OnCancleTask();
  void OnRewardCell();
  void OnAnswer();
  CellList<PublicItemUI> items_;
  AnswerWait wait_;
  bool helped_ = false;  // reinforcements were asked for
};

// Announces that the token moves forward, back or to the start, or that the player throws again. A tap confirms.
class MonoplySubToastUILogic : public MonoplyPanel {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
};

// One of the possible events of a hidden place. The server has already decided which one it is.
class RandomItem : public Cell<const StdRichmanCell*> {
public:
  using Cell<const StdRichmanCell*>::Cell;
  void ReloadDatas(const StdRichmanCell* row) override;
  void SelectState(bool on) { UpdateActive("Chosen", on); }
  void SetDrawn(bool drawn);  // it flashes
};
class MonoplySubRandomUILogic : public MonoplyPanel {
public:
  VoidFunctionCallback OnDrawn;                       // the player has seen the result
  bool CanReflesh() const override { return false; }  // would undo the draw
  void LoadResource() override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnRandom();
  void OnSure();
  CellList<RandomItem> randomItems_;
  std::optional<engine::Routine> draw_;
};
