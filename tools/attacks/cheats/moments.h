#pragma once

// Each message that games send in battles, at moments when its player may do nothing, and about vehicles that they
// don't drive: the server alone hears it, and nothing may move, fire, or lose a point. Prints what does; returns how
// often.
int TryMoments();
