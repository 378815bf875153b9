// A window that only shows the current record of a table.
//
//   struct TFRMFATURPARMOSTRA : RecordView {
//       TFRMFATURPARMOSTRA() : RecordView(DMFATURA.TBFATURPAR) {
//           body().row("Vencimento", value("VECTOPAR"), "Valor", amount("VALLIQPAR"));
//           body().row("Registro", recordPlace());
//       }
//   };
#pragma once

#include "framework/codes/code_decoder.h"
#include "platform/tables/table.h"
#include "platform/ui/form.h"

// Each value stands in a field that can be copied from, called "LBL" and its column or name.
class RecordView : public Form {
  protected:
    explicit RecordView(const Table& record);

    // As its type is shown: texts as they are, amounts with two decimals, dates in full.
    QWidget& value(const char* column, const char* name = nullptr);
    QWidget& amount(const char* column, const char* picture = "@E 9999,999,999.99");
    QWidget& amount(const char* name, double value, const char* picture = "@E 9999,999,999.99");
    QWidget& rate(const char* column) { return amount(column, "@E 99.99"); }
    // The code of a column in words.
    template <class Direction>
    QWidget& decoded(const char* column, const CodeDecoder<Direction>& decoder, Direction direction) {
        return shown(column, decoder(direction, m_record.text(column)).toString().trimmed());
    }
    // When and by whom, called after the column of the day.
    QWidget& stamp(const char* day, const char* user);
    // "15 de 230", called LBLREGISTRO.
    QWidget& recordPlace();

    QWidget& shown(const char* name, const QString& text, int length = 0);
    QWidget& lines(const char* name, const QStringList& lines);
    // A text without a frame.
    QWidget& label(const char* name, const QString& text, const QColor& color = {});

    const Table& m_record;
};
