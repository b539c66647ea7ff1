#pragma once

#include "engine/math/types.h"
#include "ui/uibase.h"

#include <cstdint>
#include <vector>

// Small trails that fly over all screens: from a reward to the currency that it adds to, from a task to its progress.
// Several that start together get an index each, from 0 on, and follow one another, `apart` seconds between two.
//
//   TrailingUILogic::PlayTrailingAnimation(cell, bar.GetIconTrans(CurrencyType_Gold), CurrencyType_Gold, 0);
class TrailingUILogic : public UIBase {
public:
  using Object = Ref<engine::Node>;
  // Gold, silver and fuel have a trail; anything else flies unseen. Places are those of the world.
  static void PlayTrailingAnimation(const Object& from, const Object& to, std::int32_t currency, int index,
                                    float apart = 0.1f);
  static void PlayTrailingAnimation(engine::Vec3 from, engine::Vec3 to, std::int32_t currency, int index,
                                    float apart = 0.1f);
  static void PlayTrailingSpecialAnimation(const Object& from, const Object& to, int index);
  static void StopTrailingAnimation();  // all of them, also those that wait for this screen to be made

  void Init(Ref<UIBase> Owner, Object UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  void OnOwnerUIClose() override { StopTrailingAnimation(); }  // the places that they fly between are gone
  void LoadResource() override;

protected:
  void OnUpdate(float DeltaTime) override;

private:
  struct TweenItem {
    Object object;
    float left = 0;  // seconds that it is still in use
    void Stop();
  };
  void Play(engine::Vec3 from, engine::Vec3 to, std::int32_t currency, float delay);

  static inline bool IsPlay = false;  // one was started since the last stop
  Object mTweenTmp;
  std::vector<TweenItem> mTweenItem;  // flights that are over are used again
};
