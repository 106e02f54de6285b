#pragma once

namespace Norvale::ZELK {

// Whether "TimeCost[...]" lines tell, at error level, how long files, strips and pieces took.
bool isTimeCostLogged();

// Takes it from the environment: GET_TIME_COST is set, to any value. Not logged before that.
void readTimeCostSetting();

}  // namespace Norvale::ZELK
