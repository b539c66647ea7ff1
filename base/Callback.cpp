#include "base/Callback.h"

#include <algorithm>
#include <functional>
#include <iterator>

bool CallbackTargets::Target::operator==(const Target& other) const {
  return code == other.code || code->Same(*other.code);
}

CallbackTargets::CallbackTargets(const Code* code, const Tracked* owner) {
  Target target{.code = std::shared_ptr<const Code>(code)};
  if ((target.owned = owner != nullptr)) target.life = owner->Life();
  list_ = std::make_shared<const List>(1, std::move(target));
}

void CallbackTargets::Add(const CallbackTargets& added) {
  if (!added.list_) return;
  auto next = std::make_shared<List>();
  if (const auto living = Living()) *next = *living;
  next->insert(next->end(), added.list_->begin(), added.list_->end());
  list_ = std::move(next);
}

void CallbackTargets::Remove(const CallbackTargets& removed) {
  const auto living = Living();
  if (!living || !removed.list_) return;
  const auto found = std::ranges::find_end(*living, *removed.list_);
  if (found.empty()) return;
  auto next = std::make_shared<List>(living->begin(), found.begin());
  next->insert(next->end(), found.end(), living->end());
  list_ = next->empty() ? nullptr : std::move(next);
}

bool CallbackTargets::AnyAlive() const { return list_ && std::ranges::any_of(*list_, &Target::Alive); }

std::shared_ptr<const CallbackTargets::List> CallbackTargets::Living() const {
  if (list_ && !std::ranges::all_of(*list_, &Target::Alive)) {
    auto living = std::make_shared<List>();
    std::ranges::copy_if(*list_, std::back_inserter(*living), &Target::Alive);
    list_ = living->empty() ? nullptr : std::move(living);
  }
  return list_;
}

bool CallbackTargets::operator==(const CallbackTargets& other) const {
  return list_ && other.list_ ? *list_ == *other.list_ : list_ == other.list_;
}
