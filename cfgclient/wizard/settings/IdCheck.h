#pragma once

#include <QLineEdit>
#include <vector>

// What is wrong with the address of the CMS and the IDs of the modules that the server has, as a
// text to be translated; null when nothing is.
const char* findIdFault(const QString& cmsHost, std::vector<QLineEdit*> ids);
