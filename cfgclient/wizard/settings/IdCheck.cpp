#include "cfgclient/wizard/settings/IdCheck.h"

#include <set>

#include "cfgclient/shell/FieldEdits.h"

const char* findIdFault(const QString& cmsHost, std::vector<QLineEdit*> ids) {
    if (cmsHost.isEmpty() || cmsHost == "0" || cmsHost == "0.0.0.0")
        return "CMSIP can't be 0 or empty.";
    std::erase_if(ids, isLocked);
    std::set<QString> used;
    for (QLineEdit* id : ids) used.insert(id->text());
    if (used.contains("") || used.contains("0")) return "ID can't be 0 or empty.";
    return used.size() < ids.size() ? "ID conflicts." : nullptr;
}
