// The tables of the whole program, one component for each, in groups that open and close together.
// Each is one open file with one cursor that all routines share.
#pragma once

#include "platform/tables/table.h"

// A group of tables. Its components register themselves in their order.
class DataModule {
  public:
    const QList<Table*>& tables() const { return m_tables; }

    // The groups that DBCLOSEGERAL closes, in its order: all but the one of the auxiliary table.
    static const QList<DataModule*>& all();

    // The component for a table by its file's name, extension or not; the monthly files share one. Null:
    // none.
    static Table* find(const QString& fileName);

  private:
    friend class ModuleTable;
    QList<Table*> m_tables;
};

// A table component: knows its file's name and its number in the catalogue; its folder is set before it is
// opened.
class ModuleTable : public Table {
  public:
    ModuleTable(DataModule* owner, const char* fileName, int number = 0);
};

struct TDMARQUIVOS : DataModule {
    ModuleTable TBARQINS{this, "", 64};
    ModuleTable TBRECONLAN{this, "RECONLAN.DBF"};
    ModuleTable TBRECONSUS{this, "RECONSUS.DBF"};
    ModuleTable TBRECONHLA{this, "RECONHLA.DBF"};
    ModuleTable TBRECONLBA{this, "RECONLBA.DBF"};
    ModuleTable TBRECONTTR{this, "RECONTTR.DBF"};
    ModuleTable TBCHEQUHCH{this, "CHEQUHCH.DBF"};
    ModuleTable TBCHEQUCHE{this, "CHEQUCHE.DBF"};
    ModuleTable TBCHEQUAHC{this, "CHEQUAHC.DBF"};
    ModuleTable TBATIVOBEM{this, "ATIVOBEM.DBF"};
    ModuleTable TBATIVOBAI{this, "ATIVOBAI.DBF"};
    ModuleTable TBATIVOtgc{this, "ATIVOGRU.DBF"};
    ModuleTable TBCHEQUFAV{this, "CHEQUFAV.DBF"};
    ModuleTable TBZUNOPINS{this, "ZUNOPINS.DBF"};
    ModuleTable TBZUNOPLOG{this, "ZUNOPLOG.DBF"};
    ModuleTable TBZUNOPLAY{this, "ZUNOPLAY.DBF"};
    ModuleTable TBZUNOEMPR{this, "ZUNOEMPR.DBF"};
    ModuleTable TBZUNOPUSU{this, "ZUNOPUSU.DBF"};
    ModuleTable TBCHEQUINS{this, "CHEQUINS.DBF", 64};
    ModuleTable TBZUNOUEMP{this, "ZUNOUEMP.ADT"};
    ModuleTable TBEMPREINS{this, "EMPREINS.ADT"};
    ModuleTable TBZUNOULOG{this, "ZUNOULOG.ADT"};
    ModuleTable TBZUNOPTXT{this, "ZUNOPTXT.ADT"};
    ModuleTable TBRECONINS{this, "RECONINS.DBF"};
};

struct TDMGERAL : DataModule {
    ModuleTable TBAUXILIAR{this, ""};
};

struct TDMCONTAS : DataModule {
    ModuleTable TBCONTAAFI{this, "CONTAAFI.DBF"};
    ModuleTable TBCONTAAGE{this, "CONTAAGE.DBF"};
    ModuleTable TBCONTAAGR{this, "CONTAAGR.DBF"};
    ModuleTable TBCONTABAN{this, "CONTABAN.DBF"};
    ModuleTable TBCONTACCC{this, "CONTACCC.DBF"};
    ModuleTable TBCONTACLI{this, "CONTACLI.DBF"};
    ModuleTable TBCONTACOM{this, "CONTACOM.DBF"};
    ModuleTable TBCONTACON{this, "CONTACON.DBF"};
    ModuleTable TBCONTACOT{this, "CONTACOT.DBF"};
    ModuleTable TBCONTAEND{this, "CONTAEND.DBF"};
    ModuleTable TBCONTAESC{this, "CONTAESC.DBF"};
    ModuleTable TBCONTAFOR{this, "CONTAFOR.DBF"};
    ModuleTable TBCONTAFUS{this, "CONTAFUS.DBF"};
    ModuleTable TBCONTAGER{this, "CONTAGER.DBF"};
    ModuleTable TBCONTAHCO{this, "CONTAHCO.DBF"};
    ModuleTable TBCONTAINS{this, "CONTAINS.DBF", 64};
    ModuleTable TBCONTAMOE{this, "CONTAMOE.DBF"};
    ModuleTable TBCONTAMUN{this, "CONTAMUN.DBF"};
    ModuleTable TBCONTAMVC{this, "CONTAMVC.DBF"};
    ModuleTable TBCONTASER{this, "CONTASER.DBF"};
    ModuleTable TBCONTASUS{this, "CONTASUS.DBF"};
    ModuleTable TBCONTATCC{this, "CONTATCC.DBF"};
    ModuleTable TBCONTATCO{this, "CONTATCO.DBF"};
    ModuleTable TBCONTAATL{this, "CONTATOT.DBF"};
    ModuleTable TBCONTAACO{this, "CONTAACO.ADT"};
    ModuleTable TBCONTADSC{this, "CONTADSC.ADT"};
    ModuleTable TBCONTAPRJ{this, "CONTAPRJ.ADT"};
    ModuleTable TBCONTAADM{this, "CONTAADM.ADT"};
    ModuleTable TBCONTACPD{this, "CONTACPD.ADT"};
    ModuleTable TBCONTAORC{this, "CONTAORC.ADT"};
    ModuleTable TBCONTARFI{this, "CONTARFI.ADT"};
    ModuleTable TBCONTAARE{this, "CONTAARE.ADT"};
    ModuleTable TBCONTAETC{this, "CONTAETC.ADT"};
    ModuleTable TBCONTAHCP{this, "CONTAHCP.ADT"};
    ModuleTable TBCONTATPR{this, "CONTATPR.ADT"};
    ModuleTable TBCONTATRD{this, "CONTATRD.ADT"};
    ModuleTable TBCONTATRF{this, "CONTATRF.ADT"};
};

struct TDMLIVROS : DataModule {
    ModuleTable TBLIVROEST{this, "LIVROEST.DBF"};
    ModuleTable TBLIVROFIS{this, "LIVROFIS.DBF"};
    ModuleTable TBLIVROINV{this, "LIVROINV.DBF"};
    ModuleTable TBLIVROIRF{this, "LIVROIRF.DBF"};
    ModuleTable TBLIVROMER{this, "LIVROMER.DBF"};
    ModuleTable TBLIVRODOC{this, "LIVRON01.DBF"};
    ModuleTable TBLIVRONSS{this, "LIVRONSS.DBF"};
    ModuleTable TBLIVROOBS{this, "LIVROOBS.DBF"};
    ModuleTable TBLIVROsmu{this, "LIVROSER.DBF"};
    ModuleTable TBLIVROTOT{this, "LIVROTOT.DBF"};
    ModuleTable TBLIVROTOV{this, "LIVROTOV.DBF"};
    ModuleTable TBLIVROaid{this, "LIVROAID.ADT"};
    ModuleTable TBLIVROcte{this, "LIVROCTE.ADT"};
    ModuleTable TBLIVROINS{this, "LIVROINS.DBF", 64};
};

struct TDMCTGERAL : DataModule {
    ModuleTable TBCONTBCEN{this, "CONTBCEN.DBF"};
    ModuleTable TBCONTBDEM{this, "CONTBDEM.DBF"};
    ModuleTable TBCONTBH00{this, "CONTBH00.DBF"};
    ModuleTable TBCONTBHIS{this, "CONTBHIS.DBF"};
    ModuleTable TBCONTBINS{this, "CONTBINS.DBF", 64};
    ModuleTable TBCONTBINT{this, "CONTBINT.DBF"};
    ModuleTable TBCONTBLXX{this, "CONTBL01.DBF"};
    ModuleTable TBCONTBDIG{this, "CONTBLAN.DBF"};
    ModuleTable TBCONTBLOG{this, "CONTBLOG.DBF"};
    ModuleTable TBCONTBLOT{this, "CONTBLOT.DBF"};
    ModuleTable TBCONTBLPA{this, "CONTBLPA.DBF"};
    ModuleTable TBCONTBPLA{this, "CONTBPLA.DBF"};
    ModuleTable TBCONTBRAT{this, "CONTBRAT.DBF"};
    ModuleTable TBCONTBCSC{this, "CONTBSAL.DBF"};
    ModuleTable TBCONTBDET{this, "CONTBDET.ADT"};
    ModuleTable TBCONTBTEC{this, "CONTBTEC.ADT"};
};

struct TDMESTOQUE : DataModule {
    ModuleTable TBESTOQclf{this, "ESTOQCLF.DBF"};
    ModuleTable TBESTOQexp{this, "ESTOQEXP.DBF"};
    ModuleTable TBESTOQfab{this, "ESTOQFAB.DBF"};
    ModuleTable TBESTOQins{this, "ESTOQINS.DBF", 64};
    ModuleTable TBESTOQloc{this, "ESTOQLOC.DBF"};
    ModuleTable TBESTOQmat{this, "ESTOQMAT.DBF"};
    ModuleTable TBESTOQmov{this, "ESTOQMOV.DBF"};
    ModuleTable TBESTOQsal{this, "ESTOQSAL.DBF"};
    ModuleTable TBESTOQuni{this, "ESTOQUNI.DBF"};
    ModuleTable TBESTOQtma{this, "ESTOQTMA.DBF"};
    ModuleTable TBESTOQtri{this, "ESTOQTRI.ADT"};
    ModuleTable TBESTOQgru{this, "ESTOQGRU.ADT"};
    ModuleTable TBESTOQred{this, "ESTOQRED.ADT"};
    ModuleTable TBESTOQtde{this, "ESTOQTDE.ADT"};
    ModuleTable TBESTOQdep{this, "ESTOQDEP.ADT"};
    ModuleTable TBESTOQbar{this, "ESTOQBAR.ADT"};
    ModuleTable TBESTOQhmo{this, "ESTOQHMO.DBF"};
    ModuleTable TBESTOQmpr{this, "ESTOQMPR.ADT"};
    ModuleTable TBESTOQpre{this, "ESTOQPRE.ADT"};
    ModuleTable TBESTOQcre{this, "ESTOQCRE.ADT"};
    ModuleTable TBESTOQpdc{this, "ESTOQPDC.ADT"};
    ModuleTable TBESTOQpsc{this, "ESTOQPSC.ADT"};
    ModuleTable TBESTOQobc{this, "ESTOQOBC.ADT"};
    ModuleTable TBESTOQctc{this, "ESTOQCTC.ADT"};
    ModuleTable TBESTOQppc{this, "ESTOQPPC.ADT"};
    ModuleTable TBESTOQsol{this, "ESTOQSOL.ADT"};
};

struct TDMORCAM : DataModule {
    ModuleTable TBORCAMTCU{this, "ORCAMTCU.ADT"};
    ModuleTable TBORCAMPRO{this, "ORCAMPRO.ADT"};
    ModuleTable TBORCAMTXT{this, "ORCAMTXT.ADT"};
    ModuleTable TBORCAMFUN{this, "ORCAMFUN.ADT"};
    ModuleTable TBORCAMlic{this, "ORCAMLIC.ADT"};
    ModuleTable TBORCAMFAS{this, "ORCAMFAS.ADT"};
    ModuleTable TBORCAMCUS{this, "ORCAMCUS.ADT"};
    ModuleTable TBORCAMAPO{this, "ORCAMAPO.ADT"};
    ModuleTable TBORCAMSUP{this, "ORCAMSUP.ADT"};
    ModuleTable TBORCAMctr{this, "ORCAMCTR.ADT"};
    ModuleTable TBORCAMatv{this, "ORCAMATV.ADT"};
    ModuleTable TBORCAMSOF{this, "ORCAMSOF.ADT"};
    ModuleTable TBORCAMARQ{this, "ORCAMARQ.ADT"};
    ModuleTable TBORCAMATR{this, "ORCAMATR.ADT"};
    ModuleTable TBORCAMman{this, "ORCAMMAN.ADT"};
    ModuleTable TBORCAMcat{this, "ORCAMCAT.ADT"};
    ModuleTable TBORCAMSCA{this, "ORCAMSCA.ADT"};
    ModuleTable TBORCAMATI{this, ""};
    ModuleTable TBORCAMDIS{this, "ORCAMDIS.DBF"};
};

struct TDMMALA : DataModule {
    ModuleTable TBARQATUAL{this, "", 171};
    ModuleTable TBMALAPRIN{this, "CONTATOS.DBF", 172};
    ModuleTable TBMALAAUX{this, "MALAAUX.DBF"};
    ModuleTable TBMALACAD{this, "MALACAD.DBF"};
    ModuleTable TBMALAtta{this, "MALATXT.DBF"};
    ModuleTable TBMALAETI{this, "MALAETI.DBF"};
    ModuleTable TBMALATRA{this, "MALATRA.DBF"};
};

struct TDMFATURA : DataModule {
    ModuleTable TBFATURHPE{this, "FATURHPE.DBF"};
    ModuleTable TBFATUROPE{this, "FATUROPE.DBF"};
    ModuleTable TBFATURPAR{this, "FATURPAR.DBF"};
    ModuleTable TBFATURPED{this, "FATURPED.DBF"};
    ModuleTable TBFATURPEM{this, "FATURPEM.DBF"};
    ModuleTable TBFATURors{this, "FATURSER.DBF"};
    ModuleTable TBFATURTCP{this, "FATURTCP.DBF"};
    ModuleTable TBFATURTRA{this, "FATURTRA.DBF"};
    ModuleTable TBFATURTSE{this, "FATURTSE.DBF"};
    ModuleTable TBFATURVEN{this, "FATURVEN.DBF"};
    ModuleTable TBFATURCCM{this, "FATURCCM.ADT"};
    ModuleTable TBFATUREQU{this, "FATUREQU.ADT"};
    ModuleTable TBFATURCTV{this, "FATURCTV.ADT"};
    ModuleTable TBFATURCAR{this, "FATURCAR.ADT"};
    ModuleTable TBFATURHCT{this, "FATURHCT.ADT"};
};

extern TDMARQUIVOS DMARQUIVOS;
extern TDMGERAL DMGERAL;
extern TDMCONTAS DMCONTAS;
extern TDMLIVROS DMLIVROS;
extern TDMCTGERAL DMCTGERAL;
extern TDMESTOQUE DMESTOQUE;
extern TDMORCAM DMORCAM;
extern TDMMALA DMMALA;
extern TDMFATURA DMFATURA;
