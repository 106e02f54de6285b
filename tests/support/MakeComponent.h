#pragma once

#include "platform/component/ComponentHelper.h"

// A component as its users make it; empty when the factory is not there.
template <class Interface>
Norvale::Component::TComPtr<Interface> makeComponent(const char* factoryName, const char* type) {
    using namespace Norvale::Component;
    Norvale::Memory::TSharedPtr<CClient> client;
    IFactoryUnknown* factory = CComponentHelper::getComponentFactory(factoryName, ClassID::local,
                                                                     ServerInfo::none, client);
    if (!factory) return {};
    return CComponentHelper::makeComponentObject(
        static_cast<typename Interface::IFactory*>(factory)->create(type), client);
}
