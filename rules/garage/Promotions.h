#pragma once

#include <functional>
#include <vector>

struct StdVechilePromote;
struct StdVechilePromotieTask;

// Some vehicles can be promoted to a better one, by tasks that the player does with them: steps of StdVechilePromote,
// with tasks of StdVechilePromotieTask.
namespace Promotions {

const StdVechilePromote* StepOf(int vehicle);  // null: it belongs to none
// Null after the last one. Only games of the last release read the column promotevchicleid.
const StdVechilePromote* NextOf(const StdVechilePromote& step);
std::vector<const StdVechilePromote*> GroupOf(const StdVechilePromote& step);  // in their order

std::vector<const StdVechilePromotieTask*> TasksOf(const StdVechilePromote& step);  // in their order, but for:
const StdVechilePromotieTask* LastOf(const StdVechilePromote& step);  // the promotion itself, with its reward

using Rewarded = std::function<bool(int task)>;
bool IsOpen(const StdVechilePromotieTask& task, const Rewarded& rewarded);  // those that go before it are done
bool IsDue(const StdVechilePromote& step, const Rewarded& rewarded);        // all tasks are, and it isn't promoted yet

}  // namespace Promotions
