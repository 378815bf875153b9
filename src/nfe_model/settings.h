// Settings of a set of electronic documents: how they are issued, sent and stored.
#pragma once

#include <QDate>
#include <QString>

#include "nfe_model/enumerations.h"

class TGeralConf {
  public:
    TcnvTipoEmissao FormaEmissao = teNormal;
    TcnvModeloDF ModeloDF = moNFe;
    TcnvVersaoDF VersaoDF = ve200;
    bool Salvar = false, AtualizarXMLCancelado = true, ExibirErroSchema = true;
    bool RetirarAcentos = true, ValidarDigest = false;
    QString PathSchemas, IdToken, Token;

    int FormaEmissaoCodigo() const;  // 1 for teNormal
    int ModeloDFCodigo() const;      // 55 for moNFe

    // With its closing "\"; the program's folder until another one is set.
    QString PathSalvar() const;
    void setPathSalvar(const QString& folder) { savePath = folder; }
    // A text without any of the marks counts for nothing (see TGeradorOpcoes).
    QString FormatoAlerta() const;
    void setFormatoAlerta(const QString& format) { alertFormat = format; }

    // Writes an XML in UTF-8 to the folder in its name, else to the given one, else to PathSalvar, and
    // creates the folder. Throws an ENFeException when it can't.
    void Save(const QString& name, const QString& xml, const QString& folder = {}) const;

  private:
    QString savePath, alertFormat;
};

class TWebServicesConf {
  public:
    bool Visualizar = false, Salvar = false, AjustaAguardaConsultaRet = false;
    TcnvTipoAmbiente Ambiente = taHomologacao;
    QString ProxyHost, ProxyPort, ProxyUser, ProxyPass;
    unsigned AguardarConsultaRet = 0;

    int AmbienteCodigo() const;  // 2 for taHomologacao
    const QString& UF() const { return state; }
    int UFCodigo() const;  // 35 for SP
    // Throws an ENFeException for anything but one of the 27 states.
    void setUF(const QString& newState);
    int Tentativas() const { return attempts; }
    void setTentativas(int count) { attempts = count > 0 ? count : 5; }
    // In milliseconds, none or at least a second
    unsigned IntervaloTentativas() const { return interval; }
    void setIntervaloTentativas(unsigned time) { interval = time > 0 && time < 1000 ? 1000 : time; }

  private:
    QString state = "SP";
    int attempts = 5;
    unsigned interval = 0;
};

struct TCertificadosConf {
    QString NumeroSerie, SubjectName, CNPJ, Senha;
    QDate DataVenc;
};

struct TArquivosConf {
    bool Salvar = false, PastaMensal = false, AdicionarLiteral = false, EmissaoPathNFe = false;
    bool SalvarCCeCanEvento = false, SepararPorCNPJ = false, SepararPorModelo = false;
    bool SalvarApenasNFeProcessadas = false;
    QString PathNFe, PathCan, PathInu, PathDPEC, PathCCe, PathMDe, PathEvento;
};

struct TConfiguracoes {
    TGeralConf Geral;
    TWebServicesConf WebServices;
    TCertificadosConf Certificados;
    TArquivosConf Arquivos;
};
