#pragma once

#include <QLineEdit>
#include <vector>

// What is wrong with the address of the CMS and the modules' IDs, as a text to be translated;
// null when nothing is.
const char* findIdFault(const QString& cmsHost, const std::vector<QLineEdit*>& ids);
