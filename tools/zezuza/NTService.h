#pragma once

#include <string>

#include "platform/windows/RegistryStore.h"
#include "platform/windows/ServiceControl.h"
#include "tools/zezuza/CommandLine.h"
#include "tools/zezuza/ServiceStatus.h"

// A program that runs as a service of this machine or by hand, and that installs, removes,
// starts and stops itself as one. Derived classes do the work in Run until Stop is called.
class CNTService {
  public:
    // `name` is the service's, for people and for the service manager.
    explicit CNTService(std::string name) : m_name(std::move(name)) {}
    virtual ~CNTService() = default;

    // Whether the service manager started the program.
    bool isService() const { return m_status.isService(); }
    // Does what the command line asks for and returns when that is done: false when it failed.
    bool ParseCommandLine(const CommandLine& line);

  protected:
    // `shown` when a person started it, who may see it.
    virtual void Run(bool shown) = 0;
    // Makes Run return. Called on another thread.
    virtual void Stop() = 0;
    virtual void LogEvent(const std::string& /*text*/) {}

    ServiceStatus& status() { return m_status; }

  private:
    bool RunDispatcher();
    bool RunInteractive(bool faceless);

    bool Install(const std::string& account);
    bool Uninstall();
    bool StartRunning();
    bool StopRunning();
    bool AddEventLogSource(const std::string& messageFile, uint32_t types);
    bool RemoveEventLogSource();

    std::string unitFile() const;
    bool createUnit(const std::string& program, const std::string& account, std::string& error);
    bool openManager();
    bool openService();
    bool stopAndWait();

    std::string m_name;
    ServiceStatus m_status;
    windows::ServiceControl m_services;
    windows::RegistryStore m_registry;
};
