#pragma once

// When passive skills act, and what they do: columns of StdScience, explained in PassiveRules.cpp.
namespace localserver::passive {

enum Trigger { kHits, kIsHit, kDestroys, kIsWeak };                                                 // actionid2
enum Effect { kGivesBuff = 1, kRepairs = 5, kReflects, kReducesDamage, kReloads, kReturnsRounds };  // actionid1

}  // namespace localserver::passive
