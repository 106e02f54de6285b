#pragma once

namespace opt_net {
class CQtClientNetExceptNotify;
}

// The windows that the user meets: the login dialog until the login succeeds or the user
// leaves, then the main window until it is closed. The open one hears of lost connections.
void runWindows(opt_net::CQtClientNetExceptNotify& notifier);
