#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <QAbstractButton>
#include <QApplication>
#include <QDir>
#include <QLabel>
#include <QScrollArea>
#include <QTranslator>
#include <QWidget>
#include <functional>

#include "cfgclient/shell/StartUp.h"
#include "cfgclient/shell/SystemUtil.h"

// Runs `show` once in each language of the client, with its look.
inline void inEachLanguage(const std::function<void(const QString& language)>& show) {
    ASSERT_EQ(chdir(GetModulePath().c_str()), 0);
    setLook();
    for (int id : {1033, 2052}) {
        LoadTranslators(translationFolder(static_cast<uint16_t>(id)));
        show(id == 1033 ? "English" : "Chinese");
        qDeleteAll(qApp->findChildren<QTranslator*>());
    }
}

// Leaves a picture of the window in PICTURE_FOLDER, for people to look at, and checks that no
// text in it is cut off.
inline void takePicture(QWidget& window, const QString& name) {
    window.show();
    QCoreApplication::processEvents();
    const int scale = static_cast<int>(window.devicePixelRatio() * 100);
    const QString folder = QString(PICTURE_FOLDER "/%1").arg(scale);
    QDir().mkpath(folder);
    EXPECT_TRUE(window.grab().save(folder + "/" + name + ".png"));

    for (QWidget* widget : window.findChildren<QWidget*>()) {
        auto* label = qobject_cast<QLabel*>(widget);
        auto* button = qobject_cast<QAbstractButton*>(widget);
        const QString text = label ? label->text() : button ? button->text() : QString();
        if (!widget->isVisible() || text.isEmpty()) continue;
        QSize needed = widget->sizeHint();
        if (label && label->wordWrap())
            needed = {widget->width(), widget->heightForWidth(widget->width())};
        EXPECT_TRUE(needed.width() <= widget->width() && needed.height() <= widget->height())
            << name.toStdString() << ": \"" << text.toStdString() << "\" needs " << needed.width()
            << " x " << needed.height() << " in " << widget->width() << " x " << widget->height();
        // What is scrolled out of sight can be scrolled back.
        QWidget* space = &window;
        for (QScrollArea* area : window.findChildren<QScrollArea*>())
            if (area->widget()->isAncestorOf(widget)) space = area->widget();
        const QRect inSpace(widget->mapTo(space, QPoint()), widget->size());
        EXPECT_TRUE(space->rect().contains(inSpace))
            << name.toStdString() << ": \"" << text.toStdString() << "\" reaches past the window";
    }
}
