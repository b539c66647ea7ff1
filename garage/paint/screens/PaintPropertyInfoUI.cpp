/*
 * Fills the details of a paint: its look, bonuses, suits and the actions that its ownership
 * permits. ReloadDatas is the entry; with a paint it shows all of this, without one just the suit
 * recommended for the vehicle, and both ways end in ShowSuits. Each SuitItem then compares the
 * suit with the paints on the vehicle to colour its levels and its special effect. A tap on a
 * piece travels through the OnSelect callbacks to whoever set the panel's own. The buttons act on
 * mPaint, which each reload replaces first.
 */
#include "garage/paint/screens/PaintPropertyInfoUI.h"

#include "base/Format.h"
#include "engine/ui/markup.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/properties/PropShowProperty.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>
#include <utility>

class PaintRemouldUILogic;
class TimeDialogUILogic;

namespace {

std::vector<PropShowProperty> PropertysOf(std::int64_t props, std::int64_t convert) {
  return VehiclePropertyManager::GetPropertys(GetMetaData<StdFightProp>(props), GetMetaData<StdFightConvert>(convert));
}

// Gives an empty text for no returns, and leaves out items without a row in the table. ReloadDatas
// hides its label when the text is empty.
std::string TextOf(const std::optional<Items>& returns) {  // "Tins of paint × 2"
  std::string text;
  for (const ItemCount& one : returns.value_or(Items()))
    if (const auto* item = GetMetaData<StdItem>(one.id))
      AppendAnd(text, Format("{0} × {1}", L(item->item_name), one.count));
  return text;
}

// One piece of a suit. A tap selects it.
class SuitPiece : public ChoiceCell<const StdPaint*> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const StdPaint* paint, bool worn) {
    mTData = paint;
    UpdateTexture("PiecePicture", PaintUIHelper::GetPaintPicture(*paint));
    UpdateActive("PieceWorn", worn);
    // Fades the pieces for which the store has no owned paint. This is a separate check from the
    // permanent ownership that ReloadDatas requires for its buttons.
    UpdateAlpha(Find<engine::Widget>("PiecePicture"), PaintDataManager::Ins().GetOwnPaint(paint->id) ? 1 : 0.35f);
  }
};

}  // namespace

class PaintPropertyInfoUI::SuitItem : public Cell<const StdPaintingSuit*> {
public:
  using Cell<const StdPaintingSuit*>::Cell;
  TFunctionCallback<const StdPaint*> OnSelect;
  void LoadUI() override {
    need("PieceGrid", mPieces);
    // OnSelect is read when a piece is created, not here, so it has to be set before the first
    // piece appears.
    mPieces.OnNew([this](SuitPiece& cell) { cell.OnSelect = OnSelect; });
  }
  // `reshaped`: the vehicle's name if a complete suit can change its model, otherwise empty.
  void Show(const StdPaintingSuit& suit, const std::vector<std::uint32_t>& worn, const std::string& reshaped) {
    std::vector<const StdPaint*> pieces;
    for (const std::uint32_t id : PaintsOf(suit))
      if (const auto* paint = GetMetaData<StdPaint>(id)) pieces.push_back(paint);
    // Both numbers are taken before the list is moved away below. Paints without a row aren't in
    // `all`: if a suit names four and one is unknown, two worn pieces give "2/3".
    const int count = PiecesWorn(suit, worn), all = int(pieces.size());
    UpdateLabel("SuitLabel", Format("{0} {1}/{2}", L(suit.name), count, all));
    UpdateActive("razi_ui_qiandao_zuhe", count == all);
    // The callback holds its own copy of `worn`, so it doesn't depend on how long the caller's
    // list lives.
    mPieces.Show(std::move(pieces), [worn](SuitPiece& cell, const StdPaint* paint) {
      cell.Show(paint, std::ranges::count(worn, std::uint32_t(paint->id)) > 0);
    });
    std::string levels;
    // Writes a line for each bonus, so a level with two bonuses takes two lines. With three pieces
    // worn, the lines of a level for two are "good" and those of a level for four are "dim".
    for (const PaintSuitLevel& level : LevelsOf(suit))
      for (const PropShowProperty& one : PropertysOf(level.props, level.convert)) {
        const std::string line = Format(L("ID_NameAndValue"), Format(L("ID_Paint_Piece"), level.pieces),
                                        Format("{0} {1}", one.PropName(), one.AttrFormatValueUI()));
        levels += (levels.empty() ? "" : "\n") +
                  engine::InColor(line, UICommonUtil::Ink(count >= level.pieces ? "good" : "dim"));
      }
    UpdateLabel("SuitLevels", levels);
    ShowEffect(suit, worn, reshaped);
  }

private:
  // What enough pieces bring besides their bonuses: another model for some vehicles, or a skill.
  void ShowEffect(const StdPaintingSuit& suit, const std::vector<std::uint32_t>& worn, const std::string& reshaped) {
    const bool isModel = suit.TriggerType == kSuitChangesModel;
    const auto* skill = suit.TriggerType == kSuitHasSkill ? GetMetaData<StdScience>(suit.TriggerSkill) : nullptr;
    // There must be something to say, either a skill found in the table or a text. A change of
    // model also needs the vehicle's name, which is empty for vehicles whose model can't change.
    const bool shown = (skill || !suit.TriggerLanguage.empty()) && (!isModel || !reshaped.empty());
    UpdateActive("SuitShape", shown);
    if (!shown) return;
    const std::string text = Format(L(suit.TriggerLanguage), reshaped);
    // A new model depends on the paints as the store's Shown gives them, a skill on the paints
    // that are really worn. The same suit could therefore be active by one measure and not by the
    // other.
    const bool active = SuitTakesEffect(suit, isModel ? PaintDataManager::Ins().Shown(worn) : worn);
    UIBase::UpdateLabel(Find<engine::Label>("SuitShape"),
                        !skill         ? text
                        : text.empty() ? L(skill->name)
                                       : Format("{0} ({1})", text, L(skill->name)),
                        UICommonUtil::Ink(active ? "good" : "dim"));
  }
  CellList<SuitPiece> mPieces;
};

void PaintPropertyInfoUI::LoadUI() {
  need("PropertyGrid", mPropertyItems);
  need("SuitGrid", mSuitItems);
  mSuitItems.OnNew(
      [this](SuitItem& cell) { cell.OnSelect = {*this, [this](const StdPaint* paint) { OnSelect(paint); }}; });
  need("BreakButton").click(this, &PaintPropertyInfoUI::OnClickBreakButton);
  need("CloneButton").click(this, &PaintPropertyInfoUI::OnClickCloneButton);
  need("SourceButton").click(this, &PaintPropertyInfoUI::OnClickSourceButton);
}

void PaintPropertyInfoUI::ReloadDatas(const StdPaint* paint, const AVehicle& vehicle) {
  // The scroll view is repositioned only for another paint, so a reload of the same one doesn't
  // disturb the player's reading.
  if (std::exchange(mPaint, paint) != paint) UpdateScrollViewReposition("InfoView");
  const auto* suit = GetMetaData<StdPaintingSuit>(vehicle.VehicleData()->recommend_suit);
  UpdateActive(RootObj, paint || suit);
  const std::string returns = paint ? TextOf(DuplicateReturns(*paint)) : "";
  UpdateActive("BreakInfoLabel", !returns.empty());
  UpdateLabel("BreakInfoLabel",
              Format(L(paint && BreakReturns(*paint) ? "ID_PaintBreakDes" : "ID_PaintAgainDes"), returns));
  for (const char* part : {"InfoHead", "PropertyGrid"}) UpdateActive(part, paint != nullptr);
  UpdateActive("RecommendedLabel", !paint);
  if (!paint) {
    for (const char* part : {"CurUsePaintLabel", "ExtraVehicleName", "Actions"}) UpdateActive(part, false);
    UpdateLabel("RecommendedLabel", Format(L("ID_Paint_Recommended"), L(vehicle.VehicleData()->name)));
    return ShowSuits(suit ? std::vector{suit} : std::vector<const StdPaintingSuit*>(), vehicle);
  }
  const PaintDataManager& store = PaintDataManager::Ins();
  const auto id = std::uint32_t(paint->id);
  // Null if the table has no such paint; then the label is hidden, just as when the paint has its
  // own look.
  const auto* look = GetMetaData<StdPaint>(store.GetShowPaintID(id));
  UpdateLabel("InfoName", L(paint->paint_name));
  UpdateSprite("InfoQuality", UICommonUtil::GetQuality2(paint->painting_quality));
  UpdateActive("CurUsePaintLabel", look && look != paint);
  UpdateLabel("CurUsePaintLabel", look && look != paint ? Format(L("ID_PaintUsePaintTip"), L(look->paint_name)) : "");
  const std::string extra = PaintUIHelper::GetExtraName(*paint);
  UpdateActive("ExtraVehicleName", !extra.empty());
  UpdateLabel("ExtraVehicleName", Format(L("ID_Paint_Extra"), extra));
  mPropertyItems.Show(PropertysOf(paint->fightpropid, paint->fightconvertid),
                      [](ValueRow& row, const PropShowProperty& one) { row.Show(one); });
  auto suits = SuitsWith(*paint);  // without those that one paint completes, and what follows them
  // Cuts at the first suit whose TriggerCounting is 1: counts of 4, 2, 1, 3 leave 4 and 2. Without
  // such a suit find returns the end and nothing is erased. The result therefore depends on the
  // order in which SuitsWith lists them.
  suits.erase(std::ranges::find(suits, 1, &StdPaintingSuit::TriggerCounting), suits.end());
  ShowSuits(std::move(suits), vehicle);

  // Breaking and changing the look need permanent ownership, while the source is offered only
  // without it, so SourceButton never appears beside the other two. The comparison with Mascot
  // relies on the order of EPaintType: types after it can't change their look.
  const bool own = store.CheckIsForeveryHave(id), breaks = own && BreakReturns(*paint);
  const bool looks = own && paint->type <= int(EPaintType::Mascot);
  const bool found = !own && paint->get_resouce > 0;
  UpdateActive("Actions", breaks || looks || found);
  UpdateActive("BreakButton", breaks);
  UpdateActive("CloneButton", looks);
  UpdateActive("SourceButton", found);
  if (found) UpdateLabel("SourceName", L(Format("ID_SourceName_{0}", paint->get_resouce)));
}

void PaintPropertyInfoUI::ShowSuits(std::vector<const StdPaintingSuit*> suits, const AVehicle& vehicle) {
  const StdVehicle& row = *vehicle.VehicleData();
  // The name is passed on only if the vehicle has a PaintVehicle entry; an empty one makes
  // ShowEffect hide a change of model.
  mSuitItems.Show(std::move(suits),
                  [worn = vehicle.PaintIds, reshaped = row.PaintVehicle.empty() ? "" : L(row.name)](
                      SuitItem& cell, const StdPaintingSuit* suit) { cell.Show(*suit, worn, reshaped); });
}

// This can't be undone, so the dialog's button only works after some seconds, if the paint has any.
void PaintPropertyInfoUI::OnClickBreakButton() {
  if (!mPaint) return;
  SoundReplace::PlayUISound("点击卸载");
  TimeDiaLogData question;
  const bool lendsLook = mPaint->type <= int(EPaintType::Mascot);  // themes and paints for weapons don't
  question.Desc = Format(L(lendsLook ? "ID_Paint_BreakOk_Desc" : "ID_Paint_BreakOk_Gone"), L(mPaint->paint_name),
                         TextOf(BreakReturns(*mPaint)));
  question.OKStr = L("ID_Paint_Break");
  // Keeps the id instead of reading mPaint later, since a reload could select another paint while
  // the dialog is open. The paint that is broken is the one named in the question.
  question.OKCallback = {*this, [id = std::uint32_t(mPaint->id)] {
                           NetSubsystem::Send(PROTO_PAINTING::TCM_BREAK_PAINTINGS{.id_list = {id}});
                         }};
  question.CancelStr = L("ID_Cancel");
  // With a BreakProtect of 0 the plain dialog is enough; with 5 the timed one gets 5 seconds.
  if (mPaint->BreakProtect < 1) return UIHelper::PushDialog(question);
  question.mProTime = float(mPaint->BreakProtect);
  UISubsystem::PushUIPlugin<TimeDialogUILogic>(nullptr, question);
}

void PaintPropertyInfoUI::OnClickCloneButton() {
  // Nothing happens while the recommended suit is shown, as mPaint is null then. The screen
  // receives just the id and looks up the row itself.
  if (mPaint) UISubsystem::PushUIPlugin<PaintRemouldUILogic>(nullptr, mPaint->id);
}

void PaintPropertyInfoUI::OnClickSourceButton() {
  if (mPaint) UICommon::ShowQuickUI({mPaint->get_resouce});
}
