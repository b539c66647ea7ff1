#pragma once

#include "rules/economy/Prices.h"

#include <map>

struct StdFirstrecharge;
struct StdFirstrechargeAward;

// Some payments give rewards on several days, each of which is claimed separately.
namespace FirstPayments {

std::map<int, const StdFirstrechargeAward*> AwardsOf(const StdFirstrecharge& offer);  // by their days, from 1 on
Items ItemsOf(const StdFirstrechargeAward& award);

}  // namespace FirstPayments
