#include "framework/ui/dialogs/option_menu.h"

#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/ui/form.h"
#include "platform/ui/option_tree.h"

namespace {

class TFRMZNOPCAOcomTREE : public Form {
  public:
    TFRMZNOPCAOcomTREE(const QStringList& lines, bool canChoose) {
        constexpr int iconsAndScrollBar = 90;
        int width = 420;
        for (const QString& line : lines) {
            const QString text = line.section('|', 0, 0);
            width = std::max(width, TREOPCOES.fontMetrics().horizontalAdvance(text) + iconsAndScrollBar);
            if (text.startsWith("2)"))
                TREOPCOES.addSuboption(text.mid(2));
            else
                TREOPCOES.addOption(text.startsWith("1)") ? text.mid(2) : text);
        }
        TREOPCOES.setMinimumSize(std::min(width, 1000), 320);
        body().add(TREOPCOES);
        BTNOK.setText("&Escolha");
        BTNCANCELA.setText("&Saida");
        BTNOK.setVisible(canChoose);
        if (canChoose) connect(&TREOPCOES, &OptionTree::chosen, &BTNOK, &QPushButton::click);
    }
    CONTROL(OptionTree, TREOPCOES);

  protected:
    bool confirm() override {
        const int option = TREOPCOES.current();
        if (option >= 0 && !TREOPCOES.hasSuboptions(option)) return true;
        TznOBRVCL::MENSAGEM(option < 0
                                ? "NENHUMA OPÇÃO FOI SELECIONADA. ESCOLHA UMA DELAS, SE FOR O CASO."
                                : "A OPÇÃO ESCOLHIDA POSSUE SUB-ITENS. ESCOLHA UM DELES, SE FOR O CASO.",
                            somERRO);
        showField(TREOPCOES);
        return false;
    }
};

// Groups come before other options, accents make no difference.
bool comesBefore(const QString& first, const QString& second) {
    return SUBSTITUI_CARACTERES_ESPECIAIS(first).toUpper() < SUBSTITUI_CARACTERES_ESPECIAIS(second).toUpper();
}

}  // namespace

void TznOPCOES::AADD_VERIFICA_ANTES_DUPLICIDADE(const QString& option) {
    if (!oSTRLMENU.contains(option)) ADD_OPCAO(option);
}

bool TznOPCOES::MOSTRA_MENU() {
    vtOPCAOESCOLHIDA.clear();
    const int proposed = std::exchange(KOPCAOESCOLHIDA, -1);
    if (oSTRLMENU.isEmpty()) {
        REGISTRA("MOSTRA_MENU - Matriz vazia");
        return false;
    }
    if (std::exchange(KORDENA, ordNAO_CLASSIFICA) == ordCLASSIFICA)
        std::stable_sort(oSTRLMENU.begin(), oSTRLMENU.end(), comesBefore);
    REGISTRA(QString("MOSTRA_MENU - 1o): %1 - Default: %2 - Matriz: %3")
                 .arg(oSTRLMENU.first())
                 .arg(proposed)
                 .arg(oSTRLMENU.size()));

    TFRMZNOPCAOcomTREE window(oSTRLMENU, proposed != -1);
    window.setWindowTitle(CABEC.isEmpty() ? "Escolha a opção desejada" : CABEC);
    window.TREOPCOES.setCurrent(proposed - 1);
    if (!window.exec()) return false;
    KOPCAOESCOLHIDA = window.TREOPCOES.current() + 1;
    const QString& line = oSTRLMENU[KOPCAOESCOLHIDA - 1];
    if (line.contains('|'))
        vtOPCAOESCOLHIDA = line.section('|', 1);
    else
        vtOPCAOESCOLHIDA = line.startsWith("1)") || line.startsWith("2)") ? line.mid(2) : line;
    return !vtOPCAOESCOLHIDA.isEmpty();
}
