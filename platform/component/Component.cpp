#include <cstring>
#include <map>
#include <mutex>

#include "platform/component/ComponentHelper.h"
#include "platform/infra/Singleton.h"

namespace Norvale::Component {
namespace {

struct Registry {
    std::mutex mutex;
    std::map<Infra::CString, IFactoryUnknown*> factories;
};
constinit Infra::Singleton<Registry> s_registry;

}  // namespace

IUnknown::IUnknown() = default;

IUnknown::~IUnknown() = default;

void IUnknown::destroy() {
    delete this;
}

int IUnknown::addRef() {
    return ++m_references;
}

int IUnknown::release() {
    int left = --m_references;
    if (left == 0) destroy();
    return left;
}

bool IFactoryUnknown::registerFactory(const Infra::CString& name) {
    Registry* registry = s_registry.instance();
    std::lock_guard lock(registry->mutex);
    return registry->factories.emplace(name, this).second;
}

void IFactoryUnknown::unregisterFactory(const Infra::CString& name) {
    Registry* registry = s_registry.instance();
    std::lock_guard lock(registry->mutex);
    auto found = registry->factories.find(name);
    if (found != registry->factories.end() && found->second == this)
        registry->factories.erase(found);
}

IFactoryUnknown* CComponentHelper::getComponentFactory(const Infra::CString& name,
                                                       const char* classId, ServerInfo,
                                                       Memory::TSharedPtr<CClient>& client) {
    Registry* registry = s_registry.instance();
    std::lock_guard lock(registry->mutex);
    auto found = registry->factories.find(name);
    if (found == registry->factories.end() || std::strcmp(found->second->clsid(), classId) != 0)
        return nullptr;
    client.reset(new CClient);
    return found->second;
}

}  // namespace Norvale::Component
