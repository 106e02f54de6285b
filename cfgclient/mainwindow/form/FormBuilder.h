#pragma once

#include <QBoxLayout>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QSize>
#include <QSizePolicy>
#include <QWidget>
#include <initializer_list>
#include <optional>
#include <type_traits>
#include <vector>

// A widget's member and its object name, which are the same word.
#define NAMED(member) member, #member

// Size and size policy of a widget; what isn't set stays as the widget has it.
struct Look {
    QSize min{};
    QSize max{};
    std::optional<QSizePolicy::Policy> horizontal{};
    std::optional<QSizePolicy::Policy> vertical{};

    void apply(QWidget& widget) const;
    Look across(QSizePolicy::Policy policy) const;
    Look down(QSizePolicy::Policy policy) const;
};
Look atLeast(int width, int height);
Look exactly(int width, int height);
Look fixedAtLeast(int width, int height);  // a minimum size that the layout doesn't stretch

// The texts of a form in its source language, to be set again when the language changes.
class FormTexts {
  public:
    void add(QWidget* widget, const char* text) { m_texts.push_back({widget, text}); }
    void translate() const;

  private:
    struct Text {
        QWidget* widget;
        const char* source;
    };
    std::vector<Text> m_texts;
};

// Creates the named widgets of a form. Every widget belongs to its parent in the window.
class FormBuilder {
  public:
    explicit FormBuilder(FormTexts& texts) : m_texts(texts) {}

    template <typename W>
    W* create(QWidget* parent, W*& member, const char* name, const char* text = nullptr,
              const Look& look = {}) {
        member = new W(parent);
        finish(member, name, text, look);
        return member;
    }

  private:
    void finish(QWidget* widget, const char* name, const char* text, const Look& look);

    FormTexts& m_texts;
};

// How the fields of a page look: a label with the line edit or the choice behind it.
struct FieldLooks {
    Look label{}, edit{}, choice{};
};

// One row of widgets, left to right.
class FormRow {
  public:
    FormRow(FormBuilder& builder, QWidget* parent, QHBoxLayout* layout,
            const FieldLooks& looks = {})
        : m_builder(builder), m_parent(parent), m_layout(layout), m_looks(looks) {}

    // A label and its input, in the page's looks.
    template <typename W>
    FormRow& field(QLabel*& label, const char* labelName, const char* text, W*& input,
                   const char* inputName) {
        return add(label, labelName, text, m_looks.label)
            .add(input, inputName, nullptr,
                 std::is_same_v<W, QComboBox> ? m_looks.choice : m_looks.edit);
    }

    template <typename W>
    FormRow& add(W*& member, const char* name, const char* text = nullptr, const Look& look = {},
                 int stretch = 0) {
        m_layout->addWidget(m_builder.create(m_parent, member, name, text, look), stretch);
        return *this;
    }
    FormRow& space(int width);
    FormRow& fill(int width = 40, QSizePolicy::Policy policy = QSizePolicy::Expanding);

    QHBoxLayout* layout() const { return m_layout; }

  private:
    FormBuilder& m_builder;
    QWidget* m_parent;
    QHBoxLayout* m_layout;
    FieldLooks m_looks;
};

// Rows, group boxes and spaces below one another: a page or the inside of a group box.
class FormColumn {
  public:
    FormColumn(FormBuilder& builder, QWidget* parent);

    // For the fields and group boxes added from now on.
    void setLooks(const FieldLooks& looks) { m_looks = looks; }

    FormRow row(int spacing = 6);
    // A row of one field, at the left.
    template <typename W>
    void field(QLabel*& label, const char* labelName, const char* text, W*& input,
               const char* inputName) {
        row().field(label, labelName, text, input, inputName).fill();
    }
    FormColumn group(QGroupBox*& member, const char* name, const char* title,
                     const Look& look = {});
    // The grey strip at the top of a page that tells what the page is for.
    void banner(const char* stripName, QLabel*& member, const char* name, const char* text,
                const Look& look = {});
    // A switch at the right edge, last on its page.
    template <typename W>
    void startRow(W*& member, const char* name, const char* text) {
        row().fill().add(member, name, text);
    }
    void space(int height);
    void fill(int height = 40, int stretch = 0);

    QVBoxLayout* layout() const { return m_layout; }
    QWidget* parent() const { return m_parent; }
    FormBuilder& builder() const { return m_builder; }

  private:
    FormBuilder& m_builder;
    QWidget* m_parent;
    QVBoxLayout* m_layout;
    FieldLooks m_looks;
};

// The column of a page that is higher than the window's space for it.
FormColumn scrolledColumn(FormBuilder& builder, QWidget* page);

// The widgets of an address and its port, which stand in one row.
struct AddressWidgets {
    QLabel*& ipLabel;
    const char* ipLabelName;
    QLineEdit*& ip;
    const char* ipName;
    QLabel*& portLabel;
    const char* portLabelName;
    QLineEdit*& port;
    const char* portName;
};
// The first address is labelled apart from the others.
struct AddressTexts {
    const char *firstIp, *ip, *port;
};
void addAddresses(FormColumn& group, const AddressTexts& texts,
                  std::initializer_list<AddressWidgets> rows);
// The same, sharing the width of the page.
void addLooseAddresses(FormColumn& group, const AddressTexts& texts,
                       std::initializer_list<AddressWidgets> rows);
