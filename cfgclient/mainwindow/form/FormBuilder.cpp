#include "cfgclient/mainwindow/form/FormBuilder.h"

#include <QAbstractButton>
#include <QCoreApplication>
#include <QScrollArea>

void Look::apply(QWidget& widget) const {
    if (min.width() > 0 || min.height() > 0) widget.setMinimumSize(min);
    if (max.width() > 0) widget.setMaximumWidth(max.width());
    if (max.height() > 0) widget.setMaximumHeight(max.height());
    QSizePolicy policy = widget.sizePolicy();
    if (horizontal) policy.setHorizontalPolicy(*horizontal);
    if (vertical) policy.setVerticalPolicy(*vertical);
    widget.setSizePolicy(policy);
}

Look Look::across(QSizePolicy::Policy policy) const {
    Look look = *this;
    look.horizontal = policy;
    return look;
}

Look Look::down(QSizePolicy::Policy policy) const {
    Look look = *this;
    look.vertical = policy;
    return look;
}

Look atLeast(int width, int height) {
    return {.min = {width, height}};
}
Look exactly(int width, int height) {
    return {.min = {width, height}, .max = {width, height}};
}
Look fixedAtLeast(int width, int height) {
    return {
        .min = {width, height}, .horizontal = QSizePolicy::Fixed, .vertical = QSizePolicy::Fixed};
}

void FormTexts::translate() const {
    for (const Text& text : m_texts) {
        QString shown =
            *text.source ? QCoreApplication::translate("QMainDialog", text.source) : QString();
        if (auto* label = qobject_cast<QLabel*>(text.widget)) label->setText(shown);
        if (auto* button = qobject_cast<QAbstractButton*>(text.widget)) button->setText(shown);
        if (auto* group = qobject_cast<QGroupBox*>(text.widget)) group->setTitle(shown);
    }
}

void FormBuilder::finish(QWidget* widget, const char* name, const char* text, const Look& look) {
    widget->setObjectName(QString::fromLatin1(name));
    look.apply(*widget);
    if (text) m_texts.add(widget, text);
}

FormRow& FormRow::space(int width) {
    m_layout->addItem(new QSpacerItem(width, 20, QSizePolicy::Fixed, QSizePolicy::Minimum));
    return *this;
}

FormRow& FormRow::fill(int width, QSizePolicy::Policy policy) {
    m_layout->addItem(new QSpacerItem(width, 20, policy, QSizePolicy::Minimum));
    return *this;
}

FormColumn::FormColumn(FormBuilder& builder, QWidget* parent)
    : m_builder(builder), m_parent(parent), m_layout(new QVBoxLayout(parent)) {
    m_layout->setSpacing(6);
    m_layout->setContentsMargins(11, 11, 11, 11);
}

FormRow FormColumn::row(int spacing) {
    auto* layout = new QHBoxLayout;
    layout->setSpacing(spacing);
    m_layout->addLayout(layout);
    return {m_builder, m_parent, layout, m_looks};
}

FormColumn FormColumn::group(QGroupBox*& member, const char* name, const char* title,
                             const Look& look) {
    m_layout->addWidget(m_builder.create(m_parent, member, name, title, look));
    FormColumn inside(m_builder, member);
    inside.setLooks(m_looks);
    // Low margins: the fullest pages would not fit the window's height otherwise.
    inside.layout()->setContentsMargins(11, 2, 11, 5);
    return inside;
}

void FormColumn::banner(const char* stripName, QLabel*& member, const char* name, const char* text,
                        const Look& look) {
    QWidget* strip = nullptr;
    m_layout->addWidget(m_builder.create(m_parent, strip, stripName, nullptr, look));
    strip->setStyleSheet("background-color: rgb(195, 195, 195);");
    FormColumn inside(m_builder, strip);
    inside.layout()->addWidget(
        m_builder.create(strip, member, name, text, Look{.horizontal = QSizePolicy::Expanding}));
}

void FormColumn::space(int height) {
    m_layout->addItem(new QSpacerItem(20, height, QSizePolicy::Minimum, QSizePolicy::Fixed));
}

void FormColumn::fill(int height, int stretch) {
    m_layout->addItem(new QSpacerItem(20, height, QSizePolicy::Minimum, QSizePolicy::Expanding));
    if (stretch) m_layout->setStretch(m_layout->count() - 1, stretch);
}

FormColumn scrolledColumn(FormBuilder& builder, QWidget* page) {
    auto* area = new QScrollArea(page);
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setWidget(new QWidget);
    auto* layout = new QVBoxLayout(page);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(area);
    return {builder, area->widget()};
}

void addAddresses(FormColumn& group, const AddressTexts& texts,
                  std::initializer_list<AddressWidgets> rows) {
    const char* ipText = texts.firstIp;
    for (const AddressWidgets& row : rows) {
        group.row()
            .space(10)
            .add(row.ipLabel, row.ipLabelName, ipText, exactly(84, 20))
            .add(row.ip, row.ipName, nullptr, exactly(169, 20))
            .space(20)
            .add(row.portLabel, row.portLabelName, texts.port,
                 Look{.min = {0, 20}, .max = {84, 20}, .horizontal = QSizePolicy::Minimum})
            .add(row.port, row.portName, nullptr, exactly(169, 20))
            .fill();
        ipText = texts.ip;
    }
}

void addLooseAddresses(FormColumn& group, const AddressTexts& texts,
                       std::initializer_list<AddressWidgets> rows) {
    const char* ipText = texts.firstIp;
    for (const AddressWidgets& row : rows) {
        group.row()
            .add(row.ipLabel, row.ipLabelName, ipText, {}, 1)
            .add(row.ip, row.ipName, nullptr, {}, 2)
            .fill()
            .add(row.portLabel, row.portLabelName, texts.port, {}, 1)
            .add(row.port, row.portName, nullptr, {}, 1);
        ipText = texts.ip;
    }
}
