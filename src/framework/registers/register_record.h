// One record of a register while it is worked on: its working fields, their defaults, checks and writing.
//
//   struct TmanCONTAARE : RegisterRecord {
//       TmanCONTAARE() : RegisterRecord(CONTAARE) {}
//       QString& campCODIGOARE = text("CODIGOARE");
//       QString& campNOMEARE = text("NOMEARE", {.mandatory = "NOME DA ÁREA NÃO FOI INFORMADO."});
//       QString& campCODVENARE = code("CODVENARE", FATURVEN, tpinfOBRIGATORIO);
//       bool& ISATIVA = yesNo(flg03ATIVA, {.whenNew = true});  // a place of the packed flag column
//   };
//   TmanCONTAARE area;
//   area.PREPVAR(fmINCLUSAO);
//   area.campNOMEARE = "INDÚSTRIA";
//   if (!area.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM)) log(KMENS_GERAL);
#pragma once

#include <deque>
#include <variant>

#include "framework/registers/register.h"

// Where a working field is stored: a column by its name, or a place of the flag column.
struct FieldPlace {
    FieldPlace(const char* name) : column(name) {}
    FieldPlace(const QString& name) : column(name) {}
    template <PackedFlag Flag>
    FieldPlace(Flag position) : column(columnOfFlags(position).name), flag(int(position)) {}
    QString column;
    int flag = 0;
};
struct FieldRules {
    QVariant whenNew = {};
    QString mandatory = {};  // the message when it is blank
    // Whether a text that is not blank is right, the reason in KMENS_GERAL. Forms also ask when it is typed.
    std::function<bool(const QString& text)> valid = {};
    // How the query shows a text, where that is not as it is stored: numbers with their dots and dashes.
    std::function<QString(const QString& text)> shown = {};
    bool isWithoutMarks = false;  // may be typed with dots and dashes, which are not stored
    bool isNeeded = false;        // the record must have it: valid() has the message for a blank one too
    bool isCheckedLater = false;  // when check() says so: checkField(campCCMCLI)
};

class RegisterRecord {
  public:
    explicit RegisterRecord(const Register& owner) : m_register(owner) {}
    virtual ~RegisterRecord() = default;
    RegisterRecord(const RegisterRecord&) = delete;
    RegisterRecord& operator=(const RegisterRecord&) = delete;

    // Fills the working fields: for fmINCLUSAO with what a new record has, else from the current record.
    // Classes with values in other tables load them after this.
    virtual void PREPVAR(TfmINCALT mode);

    // Checks the working fields and writes them with all that belongs to them, or nothing. Of a record that
    // was loaded, only those that have changed are written: another station may have changed others. After a
    // refusal, which is shown or left in KMENS_GERAL, faultyField() tells where it is.
    virtual bool MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option = msgCOM_MENSAGEM);
    // Only checks.
    bool CONSISTE(TfmINCALT mode, TmsgOPCAO option = msgCOM_MENSAGEM);
    const void* faultyField() const { return m_faulty; }

    Table& table() const { return m_register.table; }
    QList<Table*> tablesOfCodes() const;  // in which codes of this record are looked up

    // Whether the mode makes a new record.
    static bool isNew(TfmINCALT mode) { return mode == fmINCLUSAO || mode == fmDUPLICACAO; }

  protected:
    // The working fields. They are checked in the order in which they are declared.
    QString& text(const FieldPlace& place, const FieldRules& rules = {}) {
        return add<QString>(place, rules);
    }
    double& number(const FieldPlace& place, const FieldRules& rules = {}) {
        return add<double>(place, rules);
    }
    int& integer(const FieldPlace& place, const FieldRules& rules = {}) { return add<int>(place, rules); }
    QDate& date(const FieldPlace& place, const FieldRules& rules = {}) { return add<QDate>(place, rules); }
    bool& yesNo(const FieldPlace& place, const FieldRules& rules = {}) { return add<bool>(place, rules); }
    // A code of another register. With tpinfDEPENDE it is left to check() whether it must exist.
    QString& code(const FieldPlace& place, const Register& of, TtpinfOBRIG needed = tpinfOPCIONAL,
                  const FieldRules& rules = {});

    // Checks beyond those of the single fields, which have passed already:
    //
    //   if (campESTADO == "EX" && campPAIS == "1058") return refuse(campPAIS, "PRECISA SER DIFERENTE.");
    virtual bool check(TfmINCALT) { return true; }
    virtual bool checkFirst(TfmINCALT) { return true; }  // the same before the single fields
    template <class Value>
    bool refuse(const Value& field, const QString& message = KMENS_GERAL) {
        m_faulty = &field;
        m_message = message;
        return false;
    }

    // For fields that are checked later: their own rules, and whether codes are in their register.
    template <class Value>
    bool checkField(const Value& field) {
        return checkField(fieldOf(&field));
    }

    // Writes what belongs to the record in other tables; the table is on the record. False, after the user
    // was told: the whole record stays as it was. What cannot be taken back, such as a copy on the web, is
    // for an own MANUT_KMENS, after the one of this class.
    virtual bool writeRelated(TfmINCALT) { return true; }
    // There: whether another station had deleted the record, and what belonged to it.
    bool hasComeBack() const { return m_hasComeBack; }

    // Puts the checked record where it belongs: into its table, unless a class keeps it elsewhere.
    virtual bool write(TfmINCALT mode);
    // Before it writes: values that only mean something together, by their addresses. Who has changed one of
    // them writes all, as he saw them.
    void keepTogether(std::initializer_list<const void*> values);

    // Whether a working field is another one than PREPVAR has loaded; in a new record each is.
    template <class Value>
    bool hasChanged(const Value& field) const {
        return m_isNew || fieldOf(&field).loaded != QVariant(field);
    }

  private:
    friend class RegisterForm;
    struct Field {
        FieldPlace place;
        FieldRules rules;
        std::variant<QString, double, int, QDate, bool> value;
        QVariant loaded = {};
        QVariant written = {};  // since it was loaded
        QVariant shown = {};    // what its control began with
        bool isLeftAlone = false;
        const Register* codesOf = nullptr;
        TtpinfOBRIG needed = tpinfOPCIONAL;

        const void* address() const;
        QVariant variant() const;
        void set(const QVariant& newValue);
    };
    template <class Value>
    Value& add(const FieldPlace& place, const FieldRules& rules) {
        m_fields.push_back({.place = place, .rules = rules, .value = Value()});
        return std::get<Value>(m_fields.back().value);
    }
    const Field* findField(const void* value) const;
    const Field& fieldOf(const void* value) const;
    QVariant storedValue(const Field& field) const;
    Column columnOf(const Field& field) const;  // a flag's has the width of its place
    bool isKey(const Field& field) const;
    QVariantList key() const;

    void rememberRecord();
    void takeOwner();
    void startFromWritten(TfmINCALT mode);
    bool mayComeBack(TmsgOPCAO option);
    bool isTheLoadedOne() const;
    bool findLoaded() const;
    bool checkKey(TfmINCALT mode);
    bool checkFields();
    bool checkField(const Field& field);
    bool acceptsCode(const Field& field, const QString& code) const;  // else KMENS_GERAL has the reason
    bool refuseTwin();
    bool refuseField(const Field& field, const QString& message);
    void stamp(const char* user, const char* day);

    const Register& m_register;
    std::deque<Field> m_fields;  // never moves them
    bool m_isNew = true, m_mayComeBack = false, m_hasComeBack = false;
    quint32 m_loadedRecord = 0;
    QVariantList m_loadedKey;
    const void* m_faulty = nullptr;
    QString m_message;
};
