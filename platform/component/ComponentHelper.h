#pragma once

#include "platform/component/ComPtr.h"

namespace Norvale::Component {

// Where a component runs. All run in the caller's process.
struct ClassID {
    static constexpr const char* local = "Local";
};
enum class ServerInfo { none };

// How a component is made:
//     Memory::TSharedPtr<CClient> client;
//     IFactoryUnknown* factory = CComponentHelper::getComponentFactory(
//         "Avpack", ClassID::local, ServerInfo::none, client);
//     if (factory)
//         packager = CComponentHelper::makeComponentObject(
//             static_cast<IAvpack::IFactory*>(factory)->create("ts"), client);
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

}  // namespace Norvale::Component
