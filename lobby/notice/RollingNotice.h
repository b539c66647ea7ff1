#pragma once

#include "core/state/LoginDatas.h"
#include "ui/Screen.h"

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

// A short text that scrolls over the lobby once: a row of StdNotice with the values for its gaps, or with 0 the first
// value alone.
struct Bulletin {
  std::uint32_t TemplateID = 0;
  std::vector<std::string> ParamList;
  std::string RoleID;  // the player it is about
  double Until = 0;    // Clock::Now() from which it is no longer true; 0: never
};

// Empty if it can't be shown, such as for an unknown item.
std::string TextOf(const Bulletin& bulletin);

struct RollingDataManager : LoginDatas<RollingDataManager> {
  struct Queue {
    std::deque<Bulletin> waiting;
    void Receive(Bulletin bulletin);  // the player's own come first; ignored until a rank unlocks bulletins
  };
  Queue players, system;
  Ref<engine::Node> runs;  // the bar whose bulletin began first; none once the scene has destroyed it
};

// The bar on which they run, above the lobby's screens.
class RollingNotice : public Screen {
public:
  static void ShowAll();  // both bars, when the lobby's main screen opens

  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;

protected:
  void OnUpdate(float DeltaTime) override;
  virtual RollingDataManager::Queue& Queue() { return RollingDataManager::Ins().players; }

private:
  bool Begin(const std::string& text);
  void FindRoom();
  float Way() const;  // from the bar's middle to where the text is out of sight

  Ref<engine::Node> mBackground;
  Ref<engine::Label> mTextLabel;
  float mPlace = 0, mSpeed = 0;  // of the label's middle, in units
  bool mIsShow = false;
  bool mShares = false;    // its place with the other bar
  bool mIsSecond = false;  // the other bar's bulletin began first
  engine::Vec2 mOnMain;    // its offset on a wide main screen
};

class RollingSystemNotice final : public RollingNotice {
  RollingDataManager::Queue& Queue() override { return RollingDataManager::Ins().system; }
};
