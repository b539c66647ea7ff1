#pragma once

#include "social/crew/MemberDataManager.h"
#include "ui/count/CountControler.h"
#include "ui/growth/GrowthPanel.h"

// What makes somebody of a crew better. The panels lie over what MemberHandleSubUILogic tells about him.
class MemberGrowthPanel : public GrowthPanel {
public:
  void ShowMember(MemberDataManager::Member member);

protected:
  // With his face, and what changes for him.
  void ShowNext(const MemberData& next, Growth growth);
  MemberDataManager::Member mMemberData;
};

// One kind of what he can learn from, and how many of it he shall get.
class MemberNeedItem : public Cell<> {
public:
  using Cell<>::Cell;
  VoidFunctionCallback AddDelbutHandler;  // another number

  void LoadUI() override;
  void Init(const std::uint32_t& item);
  void SetFull(bool full) { mPicker.RefreshSelectAddBtnUpper(full); }  // he can't learn more
  PROTO_MEMBER::TItem GetIitem() const;
  std::int64_t Exp() const;

private:
  void OnPicked(std::uint32_t);
  std::shared_ptr<ItemData> mItemdata;
  std::shared_ptr<PublicItemUI> mItem;
  SelectInputControler mPicker;
};

// Levels, for manuals.
class MemberLevelUpExpend : public MemberGrowthPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnPaid() override;
  void OnUpdate(float DeltaTime) override;
  void OnAddDelBtnhandle();
  std::int64_t CalculateTotalAddExp() const;
  void ShowExp();

  CellList<MemberNeedItem> mListNeedItem;
  float ExpFromValue = 0, ExpToValue = 0;  // the bar, in levels: it runs after what is chosen
};

// Stages, for badges or for others like him.
class MemberStageUpExpend : public MemberGrowthPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnPaid() override { Send({}); }
  void OnSelectMemberCardItem();
  void Send(std::vector<std::string> others);
};
