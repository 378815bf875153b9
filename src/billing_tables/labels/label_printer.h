// Prints address labels of four lines, row by row, on the stock that the user has chosen.
//
//   TemiETIQUETAS labels;  // the definitions and the module's installation record are open
//   labels.oPRINT.run({.title = title, .header = opccabecSEM_CABECALHO}, [&] {
//       if (!labels.ETI_MONTACOMBOBOX(CMBNOMEETI)) return false;
//       for (...each customer...)
//           if (!labels.ETI_EMITE(labels.CLIFOR_PREPERA_CAMPOS(endCOBRANCA, customers))) break;
//       labels.ETI_ENCERRA();
//       return true;
//   });
#pragma once

#include <array>

#include "framework/reports/text_report.h"

class QComboBox;

// Whom a label is for.
struct LabelAddress {
    QString ETI_1aL_RAZSOCDES = {}, ETI_1aL_CARGO = {};  // the definition says which one is printed,
    QString CODTRATAM = {};                              // or this salutation, if their table is open
    QString ETI_2aL_VARIOS = {};
    QString ETI_3aL_ENDERECO = {};
    QString ETI_4aL_CEP = {}, ETI_4aL_CIDADE = {}, ETI_4aL_ESTADO = {};
};

class TemiETIQUETAS {
  public:
    TznPRINT oPRINT;

    // Offers the definitions, and takes the one used last. False, after a message, when there is none.
    [[nodiscard]] bool ETI_MONTACOMBOBOX(QComboBox& box);
    // Takes another one. Labels of the one before are finished first, since they need other paper.
    void POSICIONA_ETIQUETA(const QString& name);

    // The label of the customer or supplier on whom the table stands, with that address of his (TendQUAL) or
    // else the principal one.
    LabelAddress CLIFOR_PREPERA_CAMPOS(int whichAddress, Table& party) const;
    bool ISLISTACODIGO = false;  // his code follows his name
    enum SecondLine { Contact, Telephone, Group, Observation, Nothing };
    SecondLine SEGLINETI = Contact;

    // Adds a label; an envelope is asked for first, and may be left out. False: the user wants no more.
    [[nodiscard]] bool ETI_EMITE(const LabelAddress& address);
    int labelsAdded() const { return m_added; }  // without envelopes that were left out
    void ETI_ENCERRA() { printRow(); }           // the last row, however full

  private:
    using Label = std::array<QString, 4>;
    struct Stock {
        QString NOMEETI = {}, PRIME = {};
        bool isEnvelope = false;
        int NUMCOLETI = 1, NUMLINETI = 1;  // labels side by side, rows on a sheet
        int TAMLINETI = 0, COLINIETI = 1, PULAINIETI = 0;
        int COLUNA = 0, LINHA = 0;  // gaps

        int columnOf(int label) const { return COLINIETI + label * (TAMLINETI + COLUNA); }
    };
    static Stock currentStock();
    Label ETI_PREPARA_MATRIZ_COM_LINHAS(const LabelAddress& address) const;
    bool isEnvelopeReady(const Label& label) const;
    void printRow();

    Stock m_stock;
    QList<Label> m_row;
    int m_rowsOnSheet = 0, m_added = 0;
};
