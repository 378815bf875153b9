#include "orders/saving/booked_notes.h"

#include <algorithm>

#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/document_lines.h"
#include "fiscal_books/books/month_book.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "nfe_model/key_reading.h"
#include "orders/calculation/amounts.h"

namespace {

using Order = TmanFATURPED;
using Line = TTKTBPEMSERePRO;

Line lineOf(const TKTBMERSERePRO& item) {
    Line line;
    line.PEM_CODMATPEM = item.MER_CODMATMER;
    line.PEM_CODFISPEM = item.MER_CODFISMER;
    line.PEM_CODUNIPEM = item.MER_CODUNIMER;
    line.PEM_ISMOVESTPEM = item.MER_ISMOVESTMER;
    line.PEM_QTDITEPEM = item.MER_QTDITEMER;
    line.PEM_CUSUNIPEM = item.MER_CUSUNIMER;
    line.PEM_VALITEPEM = item.MER_VALITEMER;
    line.PEM_VALDESCPEM = item.MER_VALDESCMER;
    line.PEM_VALZIPIPEM = item.MER_VALZIPIMER;
    line.PEM_VALDCOMPEM = cents(item.MER_VALDESCMER - item.MER_VALZIPIMER);
    line.PEM_VALFRETPEM = item.MER_VALFRETMER;
    line.PEM_VALSEGUPEM = item.MER_VALSEGUMER;
    line.PEM_VALOUTRPEM = item.MER_VALOUTRMER;

    line.PEM_ISICMSINFORMADO = true;  // by the supplier
    line.PEM_ALIQICMPEM_AliquotaPropria = item.MER_ALIQICMMER_AliquotaPropria;
    line.PEM_INCICMPEM = item.MER_INCICMMER;
    line.PEM_ISEICMPEM = item.MER_ISEICMMER;
    line.PEM_VALICMPEM = item.MER_VALICMMER;
    line.PEM_TIPSTRCPEM = item.MER_TIPSTRCMER;
    line.PEM_STRPERPEM_IVAdoST = item.MER_STRPERMER_IVAdoST;
    line.PEM_INCSTRPEM = item.MER_INCSTRMER;
    line.PEM_VALSTRPEM = item.MER_VALSTRMER;
    line.PEM_ISIPIINFORMADO =  // or the books don't tell at which rate it was paid
        item.MER_NAOCREIPIM != 0 || item.MER_INCIPIMER + item.MER_ISEIPIMER + item.MER_OUTIPIMER == 0;
    line.PEM_ALIQIPIPEM = item.MER_ALIQIPIMER;
    line.PEM_VALIPIPEM = item.MER_VALIPIMER + item.MER_NAOCREIPIM;
    if (line.PEM_ALIQIPIPEM == 0)  // the books only tell that of a credit
        line.PEM_ALIQIPIPEM =
            FLOAT_ROUND(100 * ratio(line.PEM_VALIPIPEM, item.MER_VALITEMER - item.MER_VALDESCMER), 2);
    return line;
}

// Of the company's own sales. Its suppliers' codes aren't its own, nor the ICMS that they owed its state.
void takeOwnCodes(Line& line, const TKTBMERSERePRO& item) {
    line.PEM_CODNCMPEM = item.MER_CODNCMMER;
    line.PEM_CODCESTPEM = item.MER_CODCESTMER;
    line.PEM_CSTICMPEM = item.MER_CSTICMMER;
    line.PEM_CSOSNPEM = item.MER_CSOSNMER;
    line.PEM_CSTIPIPEM = item.MER_CSTIPIMER;
    line.PEM_CENQIPIPEM = item.MER_CENQIPIMER;
    line.PEM_VALZICMPEM = item.MER_VALZICMMER;
    line.PEM_VALDCOMPEM = cents(line.PEM_VALDCOMPEM - item.MER_VALZICMMER);
    line.PEM_AICMUFDPEM_AliquotaInterna = item.MER_AICMUFDMER_AliquotaInterna;
    line.PEM_PICMFCPPEM = item.MER_PICMFCPMER;
    line.PEM_VICMUFDPEM = item.MER_VICMUFDMER;
    line.PEM_VICMFCPPEM = item.MER_VICMFCPMER;
}

// Suppliers list a product by its lots. Here it is one line, at the price of all together.
void addGoods(TKTBPEMSERePRO& goods, const Line& line) {
    Line* known = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(goods, line.PEM_CODMATPEM);
    if (!known) {
        goods << line;
        return;
    }
    const bool areCounted =
        known->PEM_CODUNIPEM == line.PEM_CODUNIPEM && known->PEM_QTDITEPEM != 0 && line.PEM_QTDITEPEM != 0;
    const double price =
        known->PEM_CUSUNIPEM * known->PEM_QTDITEPEM + line.PEM_CUSUNIPEM * line.PEM_QTDITEPEM;
    for (double Line::*value :
         {&Line::PEM_QTDITEPEM, &Line::PEM_VALITEPEM, &Line::PEM_VALDESCPEM, &Line::PEM_VALDCOMPEM,
          &Line::PEM_VALFRETPEM, &Line::PEM_VALSEGUPEM, &Line::PEM_VALOUTRPEM, &Line::PEM_INCICMPEM,
          &Line::PEM_ISEICMPEM, &Line::PEM_VALICMPEM, &Line::PEM_INCSTRPEM, &Line::PEM_VALSTRPEM,
          &Line::PEM_VALIPIPEM})
        known->*value += line.*value;
    if (!areCounted) known->PEM_QTDITEPEM = 0;
    known->PEM_CUSUNIPEM = ratio(price, known->PEM_QTDITEPEM);
}

}  // namespace

bool isOfSupplier(const Cursor& document) {
    return document.text("TIPONFDOC") == "E" && ABREFLAG(document, flg13NFPROPRDOC) != "S";
}

QString partyOfDocument(const Cursor& document) {
    return isOfSupplier(document) ? TchaveNfeTRATA::EMITENTEdaCHAVE(document.text("IDENFEDOC"))
                                  : documentOfCustomer(document.text("CLIFORDOC"));
}

ReferencedNote bookedNote(const Cursor& record) {
    TmanLIVRODOC document;
    document.NUMNOTADOC = record.text("NUMNOTADOC");
    document.DATCONTDOC = record.date("DATCONTDOC");
    LIVROMER_LEITEM(document);
    ReferencedNote note{record.text("IDENFEDOC"), partyOfDocument(record),   record.text("CODFISDOC"),
                        record.text("TIPONFDOC"), record.text("REGITRIDOC"), {}};
    for (const TKTBMERSERePRO& item : std::as_const(document.KTBMERSERePRO)) {
        if (item.MER_INCICMMER + item.MER_ISEICMMER + item.MER_OUTICMMER == 0) continue;
        Line line = lineOf(item);
        if (!isOfSupplier(record)) takeOwnCodes(line, item);
        addGoods(note.goods, line);
    }
    return note;
}

void forEachDocument(int number, const std::function<bool(const Cursor&)>& goesOn) {
    constexpr int width = 15;
    const auto document = cursorByKey(DMLIVROS.TBLIVRODOC);
    DocumentsOfCompany own;
    for (QString spelt = QString::number(number); spelt.size() <= width; spelt.prepend('0'))
        for (bool found = document->seek(spelt); found && document->text("NUMNOTADOC") == spelt;
             found = document->next())
            if (own.has(*document) && !goesOn(*document)) return;
}

void forEachBookSince(const QDate& day, const std::function<bool()>& goesOn) {
    const QDate first(day.year(), day.month(), 1), last = std::min(znGERAL.DATADIA, first.addMonths(11));
    for (QDate month = first; month.isValid() && month <= last; month = month.addMonths(1))
        if (const TabrfecLIVRODOC book(month.month(), msgSEM_MENSAGEM); book && !goesOn()) return;
}
