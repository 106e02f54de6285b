#pragma once

#include <QDir>

// Makes the folders of all modules below `root`, which exists. The user is told of each that
// can't be made; the others are made all the same.
void CreateCacheFolders(QDir& dir, QString root);
