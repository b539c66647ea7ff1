/*
 * Gives LoginDatas a second name under which stores can derive from it.
 */
#pragma once

#include "core/state/LoginDatas.h"

template <class S> using MergedDatas = LoginDatas<S>;
