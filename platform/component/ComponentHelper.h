#pragma once

#include "platform/component/ComPtr.h"

namespace Norvale::Component {

// Where a component runs. All run in the caller's process.
struct ClassID {
    static constexpr const char* local = "Local";
};
enum class ServerInfo { none };

// Finds factories and takes their components into care. See makeComponent.
class CComponentHelper {
  public:
    // The factory registered under the name, and a client for its components; null for none.
    static IFactoryUnknown* getComponentFactory(const Infra::CString& name, const char* classId,
                                                ServerInfo server,
                                                Memory::TSharedPtr<CClient>& client);

    template <class T>
    static TComPtr<T> makeComponentObject(T* component, Memory::TSharedPtr<CClient> client) {
        return TComPtr<T>(component, std::move(client));
    }
};

// A component as its users make it, by the name of its factory and the types that the factory
// wants:
//     auto packager = makeComponent<IAvpack>("Avpack", "ts");
// Empty when the factory isn't there.
template <class Interface, class... Types>
TComPtr<Interface> makeComponent(const char* factoryName, const Types&... types) {
    Memory::TSharedPtr<CClient> client;
    IFactoryUnknown* factory = CComponentHelper::getComponentFactory(factoryName, ClassID::local,
                                                                     ServerInfo::none, client);
    if (!factory) return {};
    return CComponentHelper::makeComponentObject(
        static_cast<typename Interface::IFactory*>(factory)->create(types...), client);
}

}  // namespace Norvale::Component
