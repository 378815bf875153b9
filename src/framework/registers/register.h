// The pattern of all registers: customers, areas, units, banks...
//
// How to add one. A register is a description in a source file of its own, and one line in its header. See
// parties/areas.cpp, which is complete.
//
//  1. The record (register_record.h): a class with a member for each column, which says what a new record
//     has there, whether it must be filled, and of which other register it holds a code. That is all it
//     needs to load, check and write. Checks of another kind stand in check().
//  2. The form (register_form.h): a class that puts the record's fields into rows. It includes, alters,
//     duplicates, and shows the record in the query.
//  3. The description, a constant with the name of the table: what messages say, the columns of the lists,
//     the criteria of the query, who else refers to its records, the listing.
//  4. The folder's menu_functions.cpp offers its windows to the main menu.
//
// Everybody then uses it by its name:
//
//   CONTAARE.DBSEEK(code, msgCOM_MENSAGEM, tpinfOPCIONAL)   CONTAARE.table is on the record found
//   CONTAARE.PESQNOME(code)                                 "12 - INDÚSTRIA"
//   CONTAARE.MANUT(); CONTAARE.CONSULTA(); CONTAARE.LISTA() for the main menu
//   CONTAARE.MANUT(&TXTCODAREA)                             to choose a code; forms do it by themselves
#pragma once

#include <functional>
#include <vector>

#include "framework/registers/listing.h"
#include "framework/state/options.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/packed_flags.h"
#include "framework/ui/query_form.h"
#include "platform/ui/table_grid.h"

class Form;
class QLineEdit;
enum class Sought;
struct PickList;

// In the texts of a register, {NOMEARE} stands for a column of the record that they are about.
struct Register {
    Table& table;
    const char* nameColumn;  // what its codes are called by

    // What the user is told about a code, for which "%1" may stand: there is none; it does not exist; a new
    // one does already.
    QString notInformed = {}, notFound = {}, alreadyExists = {};

    QString alreadyExistsWhenTyped = {};  // when leaving the field tells it in other words
    bool isKeyShared = false;             // several records may have one key; look-ups find the first
    QString ownerHasNone = {};  // in MANUT_DE(), when there is nothing to alter or delete; "%1" is his code

    // --- Maintenance and query ---

    int right = -1;                          // the right to include, alter and delete; -1: everybody's
    bool (*form)(TfmINCALT mode) = nullptr;  // openRegisterForm<record, form>
    bool isDuplicable = false;
    QList<GridColumn> columns = {};
    QList<GridColumn> queryColumns = {};  // of the query window, when it shows others
    QList<TKTBCONSULTAPOR> criteria = {};
    // Besides those that the record has codes of: tables that the routines of this register read.
    QList<Table*> relatedTables = {};
    void (*adaptList)(PickList& list) = nullptr;  // for a list that offers more than the usual one

    // --- Deletion ---

    bool isDeletable = true;  // false: records are corrected, never deleted
    struct Use {
        Table& table;
        QStringList columns;     // that hold the key of this register
        QString message;         // with columns of the record that refers to it
        QString condition = {};  // of the records that count: "TIPOCOMGER = 'R'"
        // For a column that holds more than one key: whether this is among them.
        bool (*isNamedIn)(const QString& stored, const QString& key) = nullptr;
    };
    std::vector<Use> usedBy = {};  // each use is shown and prevents the deletion
    bool showsFirstUseOnly = false;
    std::function<QString()> refuseDeletion = {};  // any other reason why the current record must stay
    std::function<bool()> confirmFirst = {};       // a question of its own before the usual one
    std::function<QString()> warning = {};         // stands in front of the question
    QString deletionQuestion = {};                 // "Confirma EXCLUSÃO da Área ? "; empty: the usual one
    QString deletionTitle = {};                    // "Código: {CODIGOARE}"; empty: the code
    QString deletionLog = {};                      // "Área: {CODIGOARE}"
    // After the user's yes, while nothing is locked yet: work on the network, and questions that come of it.
    std::function<bool()> beforeDeleting = {};
    // Deletes what belongs to the record. False, after the user was told: everything stays.
    std::function<bool()> deleteRelated = {};
    // After the deletion: what can't be taken back, such as a copy on the web.
    std::function<void(const QVariantList& key)> deleted = {};

    // --- Listing ---

    Listing listing = {};

    // --- What one does with a register ---

    // Puts the table on the record with this code. False, the reason in KMENS_GERAL, when there is none; an
    // empty code will do unless it is mandatory, and leaves the table where it is.
    [[nodiscard]] bool DBSEEK(const QString& code, TmsgOPCAO option = msgCOM_MENSAGEM,
                              TtpinfOBRIG mandatory = tpinfOBRIGATORIO) const;
    // The same by all columns of the key, without a word. Neither filter nor order of the table matter.
    [[nodiscard]] bool seek(const QVariantList& key) const;
    // For whoever reads on in any case: without such a record the table stands on none, and its columns are
    // empty, instead of on the former one.
    void seekOrNone(const QVariantList& key) const;
    [[nodiscard]] Sought seekAndLock(const QVariantList& key) const;  // and puts it into edit mode
    // Before many of them: with these, they take fewer calls over the network. See Table.
    void readAhead(const QList<QVariantList>& keys) const;
    void lockAhead(const QList<QVariantList>& keys) const;

    // Makes it a field for codes of this register: F8 offers them.
    void offerIn(Form& window, QLineEdit& field) const;
    // Nobody has to think of Caps Lock: a code that is known only in capitals gets them when its field is
    // left.
    void acceptSmallLetters(QLineEdit& field) const;
    QString asStored(const QString& typed) const;  // the same for a code; one that nobody has stays as it is
    // New codes get capitals, unless there is one in small letters: it is told then, for nobody could tell the
    // two apart.
    void takeNewCode(QLineEdit& field) const;

    // The name of a code for the screen and for reports; the table is on its record, or on none. An empty
    // code reads "<== Não informado", or nothing where it is optional.
    QString PESQNOME(const QString& code, TsdaGERAL output = sdaCOM_CODIGO,
                     TtpinfOBRIG mandatory = tpinfOBRIGATORIO) const;

    // The window in which the register is maintained. From a field of another form the user can choose a
    // record there, whose code, or the column named, goes into the field.
    void MANUT(QLineEdit* field = nullptr, const char* chosenColumn = nullptr) const;
    // The same for the records of one owner, by the columns that the key begins with: the prices of a
    // customer. New ones become his. The title ends in his code.
    void MANUT_DE(const QVariantList& owner, const QString& title, QLineEdit* field = nullptr) const;
    void CONSULTA_DE(const QVariantList& owner) const;
    void CONSULTA() const;
    void LISTA() const;
    void LISTA(const Listing& other) const;  // for registers with several listings

    PickList pickList() const;  // what MANUT() shows, for whoever narrows it

    // The steps of these windows, on the current record.
    void INCALT(TfmINCALT mode) const;
    void EXCLUSAO() const;
    void MOSTRA() const;

    // --- What it knows of its table ---

    QString name() const;             // "CONTAARE"
    QStringList keyColumns() const;   // of the main index; the name where there is none
    QVariantList currentKey() const;  // of the current record
    QVariantList owner() const;       // while MANUT_DE() runs: whose records these are
    bool isInUse() const;             // by this module

  private:
    bool isInOwnOrder() const;
    QString conditionOf(const QVariantList& owner) const;
};
