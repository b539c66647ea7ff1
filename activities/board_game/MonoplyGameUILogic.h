#pragma once

#include "activities/board_game/MonoplyPanels.h"
#include "engine/routine.h"
#include "protocol/PROTO_RICHMAN.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <memory>
#include <optional>
#include <vector>

// A field of the board.
class MGBlock : public Cell<PROTO_RICHMAN::TRichmanCell> {
public:
  using Cell<PROTO_RICHMAN::TRichmanCell>::Cell;
  void ReloadDatas(PROTO_RICHMAN::TRichmanCell cell) override;
  void ShowThrow(std::uint32_t eyes);  // the throw that leads here; none if it isn't 1 to 6
  void Fade(float alpha) { UpdateAlpha(RootObj->Get<engine::Widget>(), alpha); }
  void SetPosition(engine::Vec2 at) { UpdatePosition(RootObj, {at.x, at.y, 0}); }
  engine::Vec3 ObjlocalPosition() const { return RootObj->LocalPosition(); }
};

// The board: the player throws the die, the token walks from place to place, and the panel of the reached place opens.
class MonoplyGameUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;
  bool IsOutdated() const override;

private:
  bool IsMoving() const { return move_ && !move_->Done(); }
  void Stop();
  void SetBlockPosition();
  void LayArrows();
  void ShowWay();
  void PutToken();
  void Follow(bool atOnce);

  void onClickGO();
  void OnThrown();
  void OnReceiveRichmanMoveResultCallback(const PROTO_RICHMAN::TSM_RICHMAN_MOVE_RESULT& move);
  void Roll(engine::Routine& steps, std::uint32_t thrown);
  void Step(engine::Routine& steps, std::uint32_t to);
  void Arrive();
  void OnNewBoard();
  void LayNewBoard();
  bool Fade(double passed);
  std::uint32_t EventHere() const;
  void GoToCellTask();
  void Settle();
  void UpdateThrowButtonState();
  void BuyDice();
  void OnBack();

  std::unique_ptr<PlayerCurrencyUI> playerCurrencyUI_;
  std::vector<std::shared_ptr<MGBlock>> blockList_;
  Ref<engine::Node> target_;
  Ref<engine::ScrollView> scrollview_;
  Ref<engine::Button> goButton_;
  Ref<MonoplySubEventUILogic> subEventUI_;
  Ref<MonoplySubRandomUILogic> subRandomUI_;
  Ref<MonoplySubToastUILogic> subToastUI_;
  std::optional<engine::Routine> move_;  // set while the token moves
  std::uint32_t goal_ = 0;               // index of the place where the token stops
  bool arrives_ = false;                 // it will trigger the event there
  AnswerWait throw_;                     // the token will move as soon as the server answers
  AnswerWait buying_;                    // dice that the player has bought are on their way
  bool finished_ = false;                // the last board is still shown: its end is being celebrated
};
