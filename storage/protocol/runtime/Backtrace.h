#pragma once

#include "platform/infra/Function.h"

// What the storage client does on signals. A fatal one writes a report into the storage log
// (signal, stack, memory map), closes the log and ends the process; SIGUSR1 and SIGUSR2 run
// triggers. Triggers and report run on a thread of their own, so they may take locks that the
// interrupted thread holds. A stack overflow is reported when it comes on the thread that installed
// the handlers or on a thread of this library; others need an Infra::SignalStack for that.
namespace Norvale::ZELK {

using SignalTrigger = Infra::TFunction1<void, int>;  // called with the signal

// Installs the handlers, once; does nothing in a Java virtual machine, which has its own.
void norvaleBacktraceInit();

// Run in the order of their registration.
void registerSigUSR1Trigger(SignalTrigger trigger);
void registerSigUSR2Trigger(SignalTrigger trigger);

// Runs on the first SIGINT, the first SIGQUIT and the first SIGTERM, in place of the report; the
// process goes on. There is only one.
void registerExitSigTrigger(SignalTrigger trigger);

}  // namespace Norvale::ZELK
