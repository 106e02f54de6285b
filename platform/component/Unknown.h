#pragma once

#include "platform/infra/AtomicCount.h"
#include "platform/infra/String.h"
#include "platform/infra/Version.h"

namespace Norvale::Component {

// One user of components.
class CClient {};

// The base of every component interface. A component made by a factory belongs to the caller,
// who either puts it into a TComPtr or ends it with destroy.
class IUnknown {
  public:
    IUnknown();
    virtual ~IUnknown();
    IUnknown(const IUnknown&) = delete;
    IUnknown& operator=(const IUnknown&) = delete;

    virtual void destroy();  // the component deletes itself
    virtual Infra::CVersion getVersion() = 0;
    virtual int addRef();
    virtual int release();  // the last one destroys the component

    // For whom the next calls are made. Set by TComPtr.
    void setAsCurrentUser(CClient* client) { m_currentUser = client; }
    CClient* currentUser() const { return m_currentUser; }

  private:
    Infra::CAtomicCount m_references{0};
    CClient* m_currentUser = nullptr;
};

// The base of the factories. Each interface adds its own `create`.
class IFactoryUnknown {
  public:
    virtual ~IFactoryUnknown() = default;

    virtual const char* clsid() = 0;  // ClassID::local

  protected:
    // Makes this factory findable in the whole process. A name that is taken stays with its
    // factory: false. A factory unregisters itself before it ends.
    bool registerFactory(const Infra::CString& name);
    void unregisterFactory(const Infra::CString& name);
};

}  // namespace Norvale::Component
