#include "AllHeaders.h"

// Components are registered by one library and found through another.
int main() {
    using namespace Norvale;
    initAvpackComponentLibrary();
    Memory::TSharedPtr<Component::CClient> client;
    return Component::CComponentHelper::getComponentFactory("Avpack", Component::ClassID::local,
                                                            Component::ServerInfo::none, client)
               ? 0
               : 1;
}
