#pragma once

#include "state/crew/members/MemberDataManager.h"
#include "state/garage/properties/PropShowProperty.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ValueRow.h"

struct StdMember;

// The sprites "S1" to "S5" of a crew member's card.
void ShowMemberStars(const Ref<engine::Node>& card, const StdMember& row);
std::string SmallFaceOf(const StdMember& row);  // for what is smaller than a card

// A bonus that a stage unlocks; dark until then.
class MemberBuffer : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  // `member`: ID of the member who has this stage. An effect plays when a promotion unlocks the bonus.
  void Show(const UnLockMemberBufferStruct& bonus, int stage, const std::string& member = {});

private:
  void OnHold(Ref<engine::Node>, bool held);  // a card has only room for the icon
  std::string mName, mValue, mIcon;
};

// A crew member, in a `MemberCard` of a layout or in any object with its widgets.
class MemberBigCard : public LooseCell<MemberDataManager::Member> {
public:
  explicit MemberBigCard(Ref<engine::Node> object, bool clickable = true) : LooseCell(std::move(object), clickable) {}
  TFunctionCallback<MemberDataManager::Member> OnSelect;  // a tap on the card

  void LoadUI() override;
  void ReloadDatas(MemberDataManager::Member member) override;
  void OnClickItem(Ref<engine::Node>) override { OnSelect(mTData); }

private:
  CellList<ValueRow> mPropertyItems;
  CellList<MemberBuffer> mListBufferItem;
};

// A possible replacement: a tap on the button sends the request.
class MemberCandidate : public MemberBigCard {
public:
  explicit MemberCandidate(Ref<engine::Node> object) : MemberBigCard(std::move(object), false) {}
  void LoadUI() override;

private:
  void OnClickReplace();
};

// An inactive member, with a checkbox for dismissal.
class MemberLeaveCard : public MemberBigCard {
public:
  explicit MemberLeaveCard(Ref<engine::Node> object) : MemberBigCard(std::move(object), false) {}
  TFunctionCallback<MemberDataManager::Member> OnTick;
  void LoadUI() override;
  void SetSelectActive(bool ticked) { UpdateActive("SelectSprite", ticked); }

private:
  void OnSelectThisMember() { OnSelect(mTData); }
  void OnSelectDismiss() { OnTick(mTData); }
};
