#pragma once

#include "ui/Screen.h"

class AnswerWait;
enum class EMatchMode : std::int32_t;
struct StdRoomMatchMode;

// The card of a mode that a player alone can choose. A click asks the server for a battle of that mode.
class MatchModeProfile : public Cell<const StdRoomMatchMode*> {
public:
  using Cell<const StdRoomMatchMode*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const StdRoomMatchMode* row) override;
  void OnSendSelectMatchMode();
  Ref<AnswerWait> wait;  // for the answer to the request

  static bool IsOpen(const StdRoomMatchMode& row);  // the player's rank lets them
  static bool CanRepeat(EMatchMode mode);  // they chose it last, also in an earlier run, and can fight in it now
  // Requests a battle. If there is something that players should know, they are asked first, and can cancel.
  static void Fight(std::uint32_t mode, const Ref<AnswerWait>& wait, const VoidFunctionCallback& requested,
                    const VoidFunctionCallback& cancelled);

private:
  void ShowEffect(bool shown);
};
