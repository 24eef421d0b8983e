#include "app/shell/client/RunRules.h"

namespace merivo {

bool RunRules::MayStartRun() { return true; }
bool RunRules::HasTimeLeft() { return true; }

}
