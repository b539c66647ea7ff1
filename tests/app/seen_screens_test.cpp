// What players see when they look around in a screen, with its tabs, sub-pages and cells opened: no text or picture is
// missing, everything that its layout has appears sometimes, and each tap has an effect. Layouts mark with `optional`
// what may be empty or stay away (ui/README.md).
#include "engine/platform.h"
#include "engine/ui/part.h"
#include "engine/ui/preview.h"
#include "net/session/NetSession.h"
#include "tests/rig/AllScreens.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>
#include <string>

namespace {

using engine::Node;

// Each test opens a part of the screens.
constexpr std::size_t kShares = 8;

// All that can be seen, to find what a tap changes. What moves or counts by itself is left out once it is known.
class Sight {
public:
  static constexpr std::string_view kRipple = "razi_ui_razi_dianjikuosan";  // below each finger
  using Looks = std::map<std::string, std::string>;                         // by path
  static Looks Now() {
    Looks looks;
    for (const engine::ShownWidget& one : engine::ShownWidgets()) {
      const Node& node = one.widget->Node();
      if (one.alpha < 0.01f || node.name == kRipple) continue;
      const auto label = node.Get<engine::Label>();
      const auto picture = node.Get<engine::Picture>();
      const engine::Vec2 at = engine::ToScreen(node);
      const engine::Color& color = one.widget->color;
      looks[ScreenChecks::PathOf(node)] +=
          Format("{0} {1} {2},{3} {4} {5} {6} {7};", label ? label->Text() : std::string(ScreenChecks::LookOf(node)),
                 picture ? std::size_t(picture->texture.get()) : 0, int(at.x / 4), int(at.y / 4), int(color.r * 20),
                 int(color.g * 20), int(color.b * 20), int(one.alpha * 10));
    }
    return looks;
  }
  void Learn(const Looks& before, const Looks& now) { moving_.merge(Differing(before, now)); }
  bool Changes(const Looks& before, const Looks& now) const {
    return std::ranges::any_of(Differing(before, now), [&](const auto& path) { return !moving_.contains(path); });
  }

private:
  static std::set<std::string> Differing(const Looks& before, const Looks& now) {
    std::set<std::string> paths;
    for (const auto& [one, other] : {std::pair(&before, &now), std::pair(&now, &before)})
      for (const auto& [path, look] : *one)
        if (const auto same = other->find(path); same == other->end() || same->second != look) paths.insert(path);
    return paths;
  }
  std::set<std::string> moving_;
};

struct SeenScreens : testing::TestWithParam<std::size_t> {
  SeenScreens() : rig(0, {}, [] { engine::Module<engine::Samples>().wanted = true; }) {
    NetTap::Ins().sent += [this](SocketType, const MessageObject& message) {
      asked = Format("{0}/{1}", int(message.CmdType), int(message.Cmd));
    };
    engine::Module<engine::Desktop>().openAddress = [this](const std::string& page) {
      asked = page;
      return true;
    };
  }

  void Look(const ScreenType& type, const std::string& after) {
    Note(type);
    auto blanks = ScreenChecks::Blanks();
    if (blanks.empty()) return;
    rig.Step(1.5);  // some are filled by an answer of the server, or by an animation
    Note(type);
    const auto still = ScreenChecks::Blanks();
    for (const auto& [path, how] : blanks)
      if (still.contains(path) && reported.insert(ScreenChecks::WithoutDigits(path)).second)
        ADD_FAILURE() << path << ' ' << how << " after " << after;
  }

  // Which objects the screen's layout has, and which can be seen.
  void Note(const ScreenType& type) {
    for (const engine::ShownWidget& one : engine::ShownWidgets())
      if (const auto sample = one.widget->Node().Get<engine::Sample>(); sample && one.alpha >= 0.01f)
        seen.insert(ScreenChecks::WithoutDigits(sample->origin));
    if (AllScreens::IsOpen(type)) NoteLayout(*UISubsystem::GetUI(type)->GetGameObject());
  }
  void NoteLayout(const Node& node) {
    const auto sample = node.Get<engine::Sample>();
    if (sample && (sample->rare ? !alsoRare : sample->value == "off")) return;
    if (sample) made.insert(ScreenChecks::WithoutDigits(sample->origin));
    if (node.Get<engine::Part>()) return;  // what it shows depends on its user
    for (const Node* child : node.Children()) NoteLayout(*child);
  }

  void LookAround(const ScreenType& type) {
    constexpr int kMost = 60;
    constexpr std::size_t kOfEachKind = 8;
    AllScreens::KnownButtons known;
    std::map<std::string, bool> answered;  // by kind: the tab that is already chosen doesn't
    Look(type, "it has opened");
    Sight sight;
    for (int taps = 0; taps < kMost && (rig.ReturnTo(type) || rig.Open(type)); ++taps) {
      auto button = rig.NextButton(type, known, kOfEachKind);
      if (!button) {
        rig.Step(4);  // an animation may cover them
        Look(type, "an animation");
        button = rig.NextButton(type, known, kOfEachKind);
      }
      if (!button && rig.Open(type)) button = rig.NextButton(type, known, kOfEachKind);  // or a panel
      if (!button) break;
      const std::string name = button->node->name, kind = ScreenChecks::KindOf(*button->node);
      const bool looksSo = !answered[kind] && IsButton(*button->node);
      UISubsystem::DestoryClearUp<ToastUILogic>();  // the next one may say the same
      auto before = Sight::Now();
      if (looksSo) {
        rig.Step(0.5);
        auto later = Sight::Now();
        sight.Learn(before, later);
        before = std::move(later);
      }
      asked.clear();
      rig.Tap(button->pixel);
      rig.Step(0.5);
      if (looksSo) {
        const auto does = [&] {
          return !asked.empty() || !AllScreens::InHall() || sight.Changes(before, Sight::Now());
        };
        if (!does()) rig.Step(1.5);  // some ask somebody else first, or take a picture
        answered[kind] = does();
      } else {
        answered[kind] = true;
      }
      Look(type, "a tap on " + name);
    }
    for (const auto& [kind, does] : answered)
      if (!does && reported.insert(kind).second) ADD_FAILURE() << kind << " changes nothing when it is tapped";
  }
  // Those without `onClick` show something while they are held.
  static bool IsButton(const Node& node) {
    const auto sample = node.Get<engine::Sample>();
    const auto listener = node.Get<UIEventListener>();
    return node.Get<engine::Button>() && listener && listener->onClick && !(sample && sample->optional);
  }

  const bool alsoRare = std::getenv("RARE") != nullptr;
  std::string asked;  // the last request, or page that the browser has opened
  AllScreens rig;
  std::set<std::string> reported, made, seen;
};

TEST_P(SeenScreens, AreComplete) {
  for (const ScreenType* type : AllScreens::Part(GetParam(), kShares)) {
    SCOPED_TRACE(type->name);
    made.clear();
    seen.clear();
    if (rig.Open(*type)) LookAround(*type);
    for (const std::string& origin : made) {
      const auto above = origin.rfind('/');
      if (!seen.contains(origin) && (above == origin.npos || seen.contains(origin.substr(0, above))))
        ADD_FAILURE() << origin << " never appears";
    }
  }
}
INSTANTIATE_TEST_SUITE_P(, SeenScreens, testing::Range(std::size_t(0), kShares));

}  // namespace
