#pragma once

#include "net/wait/AnswerWait.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "ui/Screen.h"
#include "widgets/count/CountControler.h"
#include "widgets/growth/CostView.h"
#include "widgets/skills/SkillText.h"

#include <array>
#include <set>
#include <utility>

// A skill of the guild in the list: how far it is, or how long its next level takes.
class LegionSkillItem : public LooseCell<> {
public:
  explicit LegionSkillItem(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  TFunctionCallback<std::uint32_t> OnSelect;  // a tap on it: its id

  void Show(const StdBianconeriskills& skill, bool chosen);
  void OnClickItem(Ref<engine::Node>) override { OnSelect(skillID_); }
  std::uint32_t SkillID() const { return skillID_; }
  void PlayDonateParticle(bool gold);  // it has gained from a donation

private:
  std::uint32_t skillID_ = 0;
};

// A donation for the selected skill, or a way to speed up its next level.
class LegionDonateOperation : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  VoidFunctionCallback OnDonate;

  void LoadUI() override;
  void ShowDonation(std::uint32_t kind, const GuildSkills::Skill& skill);
  void ShowSpeedUp(std::uint32_t kind, const GuildSkills::Skill& skill);
  void KeepPace(std::uint32_t kind, const GuildSkills::Skill& skill);  // each second: less time takes fewer speed-ups
  void Hide() { UpdateActive(RootObj, false); }
  void StartAnew() { countFor_ = {}; }  // with the next visit
  void PlayDonateParticle(bool play);
  std::uint32_t DonateDataID() const { return donateDataID_; }  // id of the table's row that is shown
  std::uint32_t Count() const;

private:
  void OnCount(std::uint32_t);
  void Pay() { OnDonate(); }

  std::uint32_t donateDataID_ = 0;
  const StdBianconeriskillsCD* speedUp_ = nullptr;  // null: a donation
  int needed_ = 0;                                  // speed-ups that are enough for the next level
  std::shared_ptr<CostView> cost_;
  CountControler counts_;
  std::pair<std::uint32_t, std::uint32_t> countFor_;  // the skill, and the speed-ups used so far: each begins with one
};

// The guild's page of skills, which help each member in their battles.
class LegionSkillSubUI final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void EverySecond() override;
  void OnSkillsChanged();
  void ClickSkillItem(std::uint32_t skill);
  void ShowSkills();
  void OnClickDonate(std::size_t place);

  std::uint32_t checkSkill_ = 0;
  struct Donation {
    std::uint32_t skill = 0;
    const StdBianconeriskillsdonation* row = nullptr;  // null: there is no donation without an answer
    std::uint32_t before = 0;                          // how many of this kind they had given today
  };
  std::array<Donation, 2> donations_;  // by their places in operations_
  std::set<std::uint32_t> counting_;   // skills whose next level is on its way
  CellList<LegionSkillItem> legionSkillItemList_;
  std::shared_ptr<SkillText> checkSkillItemInfo_;
  std::shared_ptr<LegionDonateOperation> operations_[2];
  AnswerWait giving_;  // holds both: the first gift may complete the level, and the second would be refused
};
