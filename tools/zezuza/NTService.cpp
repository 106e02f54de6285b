#include "tools/zezuza/NTService.h"

#include <stdio.h>

#include "tools/zezuza/SignalThread.h"

using namespace std::chrono_literals;

bool CNTService::ParseCommandLine(const CommandLine& line) {
    switch (line.action) {
        case CommandLine::Action::RunDispatcher:
            return RunDispatcher();
        case CommandLine::Action::Install:
            return Install(line.account);
        case CommandLine::Action::Uninstall:
            return Uninstall();
        case CommandLine::Action::Start:
            return StartRunning();
        case CommandLine::Action::Stop:
            return StopRunning();
        case CommandLine::Action::Console:
            return RunInteractive(false);
        case CommandLine::Action::Faceless:
            return RunInteractive(true);
    }
    return false;
}

// The service manager's stop control is SIGTERM.
bool CNTService::RunDispatcher() {
    SignalThread controls({SIGTERM}, [this](int) { Stop(); });
    if (m_status.SetStatus(ServicePhase::StartPending, 3000ms))
        Run(false);
    else
        LogEvent("SetServiceStatus() failed");
    m_status.SetStatus(ServicePhase::Stopped, 3000ms);
    return true;
}

// In a console Ctrl+C and Ctrl+\ end it. Without a face it goes on when its user logs off,
// and ends with the system.
bool CNTService::RunInteractive(bool faceless) {
    if (faceless) {
        SignalThread controls({SIGTERM, SIGHUP}, [this](int signal) {
            if (signal == SIGTERM) Stop();
        });
        Run(false);
        return true;
    }
    printf("Debugging %s.\n", m_name.c_str());
    fflush(stdout);
    SignalThread controls({SIGINT, SIGQUIT, SIGTERM}, [this](int) {
        printf("Stopping %s.\n", m_name.c_str());
        fflush(stdout);
        Stop();
    });
    Run(true);
    return true;
}
