#include "nfe_model/document_set.h"

#include "nfe_model/errors.h"
#include "nfe_model/note_reader.h"

static QStringList elements(TLeitor& file, const XmlName& name) {
    QStringList found;
    for (int item = 1; !file.rExtrai(1, name, item).isEmpty(); ++item) found << file.Grupo().toString();
    return found;
}

// Each note of a file with what stands anywhere in it about that note.
static QStringList notesIn(TLeitor& file) {
    const QStringList notes = elements(file, u"NFe");
    if (notes.size() < 2) return {file.Arquivo()};
    const QStringList protocols = elements(file, u"protNFe"),
                      events = elements(file, u"retEvento") + elements(file, u"retCancNFe");
    QStringList texts;
    for (const QString& note : notes) {
        const qsizetype start = note.indexOf("Id=") + 7;
        const QString key = note.mid(start, 44);
        texts << "<nfeProc>" + note + protocols.filter(key).join("") + events.filter(key).join("") +
                     "</nfeProc>";
    }
    return texts;
}

void TNFeComponente::TNotasFiscais::LoadFromFile(const QString& path) {
    TLeitor file;
    if (!file.CarregarArquivo(path)) throw ENFeException("Não foi possível ler o arquivo " + path);
    for (const QString& text : notesIn(file)) {
        auto note = std::make_unique<TNotaFiscal>();
        TNFeR reader(note->NFe);
        reader.Leitor.setArquivo(text);
        reader.LerXml();
        note->XML = text;
        notes.push_back(std::move(note));
    }
}

TNFeDANFEClass& TNFeComponente::TNotasFiscais::printer() const {
    if (!owner.DANFE()) throw ENFeException("Não há impressão de DANFE escolhida.");
    return *owner.DANFE();
}

void TNFeComponente::TNotasFiscais::Imprimir() const {
    printer().ImprimirDANFE();
}

void TNFeComponente::TNotasFiscais::ImprimirPDF() const {
    printer().ImprimirDANFEPDF();
}

void TNFeComponente::setDANFE(TNFeDANFEClass* newPrintout) {
    if (printout == newPrintout) return;
    TNFeDANFEClass* const former = printout;
    printout = newPrintout;
    if (former && former->NFeComponente() == this) former->setNFeComponente(nullptr);
    if (printout) printout->setNFeComponente(this);
}
