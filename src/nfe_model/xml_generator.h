// Writes the text of an XML document, group by group and field by field.
#pragma once

#include <QString>
#include <QStringList>
#include <QVariant>

#include "nfe_model/enumerations.h"

inline constexpr char defaultAlertFormat[] = "TAG:%TAGNIVEL% ID:%ID%/%TAG%(%DESCRICAO%) - %MSG%.";

struct TGeradorOpcoes {
    bool SomenteValidar = false;  // fields raise their alerts but are not written
    bool RetirarEspacos = true;
    bool RetirarAcentos = true;
    bool IdentarXML = false;  // one element a line, indented
    int TamanhoIdentacao = 3;
    bool SuprimirDecimais = false;               // whole amounts without decimals
    bool TagVaziaNoFormatoResumido = true;       // <x/> in place of <x></x>
    QString FormatoAlerta = defaultAlertFormat;  // with %TAGNIVEL%, %TAG%, %ID%, %MSG% and %DESCRICAO%
};

// Nothing that is written fails: what is missing, too short, too long or wrong is written as it is and
// becomes a readable alert. The document is good when there is none at its end.
//
// With a layout for it the generator also fills records of a text file. A line of the layout is
// "<I01>I|CPROD¨|XPROD¨|": it is repeated for each group written with the ID I01, and its fields are filled
// in.
class TGerador {
  public:
    QString ArquivoFormatoXML, ArquivoFormatoTXT;
    QStringList ListaDeAlertas;
    QStringList LayoutArquivoTXT;
    TGeradorOpcoes Opcoes;
    QString Prefixo;                               // of the element names, for the ...NFSe routines
    QString IgnorarTagNivel, IgnorarTagIdentacao;  // beginnings of tags: "|Transforms|/Reference|"

    // The tag without its angle brackets: `det nItem="1"`, "/det".
    void wGrupo(const QString& tag, const QString& id = {}, bool indent = true);
    void wGrupoNFSe(const QString& tag, const QString& id = {}, bool indent = true);

    // An element. The lengths are those of the written text, without the point of a decimal; a mandatory
    // field has 1 occurrence and is written even when it is empty.
    void wCampo(TcnvTipoCampo type, const QString& id, const QString& tag, int min, int max, int occurrences,
                const QVariant& value, const QString& description = {});
    void wCampoNFSe(TcnvTipoCampo type, const QString& id, const QString& tag, int min, int max,
                    int occurrences, const QVariant& value, const QString& description = {});

    // Numbers of companies and persons, whose check digits are verified; abroad the element stays empty.
    void wCampoCNPJCPF(const QString& cnpjId, const QString& cpfId, const QString& number,
                       int country = 1058);
    void wCampoCNPJ(const QString& id, const QString& cnpj, int country, bool mandatory);
    void wCampoCPF(const QString& id, const QString& cpf, int country, bool mandatory);

    void wTexto(const QString& text) { ArquivoFormatoXML += text; }
    // Without a message there is no alert.
    void wAlerta(const QString& id, const QString& tag, const QString& description, const QString& message);

    // Removes the records in which nothing was filled and the marks of the layout, and sets in the document's
    // key.
    void gtAjustarRegistros(const QString& key);

    // To a file (a stored path): the XML in UTF-8, the records in page 1252.
    [[nodiscard]] bool SalvarArquivo(const QString& path, TcnvFormatoGravacao fileFormat = fgXML) const;

  private:
    // What an element holds; empty for no value, which an optional 0 is too. Integers are filled to the
    // length.
    QString contentOf(TcnvTipoCampo type, const QVariant& value, int length, bool optional) const;
    void write(const QString& element);
    void closeTag(const QString& name);
    void gtNivel(const QString& id);
    void gtCampo(const QString& tag, const QString& content);

    QString openTags;             // "<infNFe><det>", for the alerts
    int level = 0;                // of indentation
    qsizetype currentRecord = 0;  // where the records of the last group begin
};
