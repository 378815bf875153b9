// Asks whether to change the version, offers a backup first, and then shows how the change gets on.
#pragma once

#include <QElapsedTimer>
#include <QProgressBar>
#include <QPushButton>
#include <QTimer>

#include "platform/ui/form.h"

class TFRMTROCAVERSAO : public Form {
  public:
    TFRMTROCAVERSAO();

    // Stays on the screen without its question; from now on nothing closes it.
    void showWorking();
    void showFinished();
    void APRESENTA_TEXTOdaTROCA(const QString& text);

    void INICIALIZA(int total);
    void SO_CONTA();  // cheap enough for every record
    void ENCERRA_CONTADOR();

    void reject() override;

  private:
    void TMRVERSAOTimer();
    void paint();

    CONTROL(QLabel, Image1);
    CONTROL(QLabel, LBLTEXTOdaTROCA);
    CONTROL(
        QLabel, Label1,
        "Como alguns arquivos serão recriados neste processo é necessário ter um BACKUP atualizados dessas informações.");
    CONTROL(QLabel, LBLATENCAO1, "ATENÇÃO. Este processo não poderá ser interrompido.");
    CONTROL(QLabel, LBLATENCAO2, "Se isto ocorrer, poderá ser necessário o BACKUP.");
    CONTROL(QPushButton, BTNBACKUP, "   &Efetua um Backup de Segurança");
    CONTROL(QLabel, LBLBACKUP, "Se você já tiver o BACKUP responda afirmativamente a pergunta abaixo :");
    CONTROL(QLabel, GRPCONFIRMACAO, "Continua com a troca de versão ?");
    CONTROL(QProgressBar, ANMTROCAVERSAO);
    CONTROL(QProgressBar, PRBBARRA);

    QTimer TMRVERSAO;
    QElapsedTimer m_sincePainted;
    int m_counted = 0;
    bool m_isWorking = false, m_isRed = false;
};
