/*
 * Holds what differs between the two passes, so that their screens can share code. Each PassLook
 * gathers text IDs, the currency, the shop, an order prefix and functions that open the related
 * screens. A screen gets its table from Look by its kind, and calls through it without knowing
 * which class will open.
 */
#include "activities/pass/BattlePassAdUILogic.h"
#include "activities/pass/BattlePassHelpUILogic.h"
#include "activities/pass/BattlePassMainUILogic.h"
#include "activities/pass/BattlePassTaskUILogic.h"
#include "activities/pass/BuyBattlePassUILogic.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "ui/UISubsystem.h"

using namespace PROTO_ITEMPACK;

namespace {

// Gives each screen class a plain function without arguments, whose address fits the pointers in
// PassLook and can be stored in a constexpr table.
template <class T> void OpenPassScreen() { UISubsystem::PushUIPlugin<T>(); }

constexpr PassLook kBattlePassLook{.title = "ID_BattlePass_Main_Tittle",
                                   .help = "ID_Help_BattlePass{0}",
                                   .helpPages = 3,
                                   .money = CurrencyType_BattlePass,
                                   .shop = EShopShowType::BattlePassUI,
                                   .order = "2|",
                                   .openTasks = OpenPassScreen<BattlePassTaskUILogic>,
                                   .openLevels = OpenPassScreen<BuyLevBattlePassUILogic>,
                                   .openHonour = OpenPassScreen<BuyHonBattlePassUILogic>,
                                   .openHelp = OpenPassScreen<BattlePassHelpUILogic>,
                                   .openAdvert = OpenPassScreen<BattlePassAdUILogic>};
// The career pass has no advert screen; LoadHelp relies on the null to hide the button.
constexpr PassLook kCareerPassLook{.title = "ID_CareerBp",
                                   .help = "ID_Help_CareerBp{0}",
                                   .helpPages = 2,
                                   .money = CurrencyType_CareerMoney,
                                   .shop = EShopShowType::CareerBattlePassUI,
                                   .order = "4|1|",
                                   .openTasks = OpenPassScreen<CareerBpTaskUILogic>,
                                   .openLevels = OpenPassScreen<CareerBuyLevBpUILogic>,
                                   .openHonour = OpenPassScreen<CareerBuyHonBpUILogic>,
                                   .openHelp = OpenPassScreen<CareerBpHelpUILogic>,
                                   .openAdvert = nullptr};

}  // namespace

// Every kind other than Career gets the battle pass's look.
const PassLook& PassScreen::Look() const { return mKind == PassKind::Career ? kCareerPassLook : kBattlePassLook; }

void PassScreen::LoadHelp() {
  need("HelpButton").click({*this, [this](const Ref<engine::Node>&) { Look().openHelp(); }});
  need("ViewButton").click({*this, [this](const Ref<engine::Node>&) { Look().openAdvert(); }});
  // The click handler calls openAdvert without a check, so the button must be hidden when the
  // pointer is null.
  UpdateActive("ViewButton", Look().openAdvert != nullptr);
}
