// What the forms of listings and labels ask alike.
#pragma once

#include "finance/windows/apportionment_ranges.h"
#include "framework/reports/selection_form.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/ranges.h"

// In the order of the numbers that the selections of these flags take.
inline const QStringList kSituations{"Ativo", "Inativo", "Independe"};
inline const QStringList kBlockings{"Sim", "Não", "Confirma pelo usuário", "Independente do bloqueio"};
inline const QStringList kContracts{"Independente", "Com cobrança", "Não tem cobrança"};
constexpr int kAnyBlocking = 3;

inline const QString kApportionmentsReversed = "CÓDIGO DA APROPRIAÇÃO INICIAL MAIOR QUE CÓDIGO FINAL.";

// Apportionment codes, typed into their mask.
class ApportionmentRange : public RangeField {
  public:
    using RangeField::RangeField;
    bool take() override { return m_codes.ALINHA_INTERVALO_CODTCC_EDITADO(first, last); }
    bool isOpen() const override { return m_codes.vtCODTCCxxx_EDITADOINI.isEmpty(); }
    QString inWords() const override {
        return isOpen() ? QString()
                        : rangeInWords(m_codes.vtCODTCCxxx_EDITADOINI.trimmed(),
                                       m_codes.vtCODTCCxxx_EDITADOFIN.trimmed());
    }
    bool contains(const QString& code) const { return m_codes.SELECIONA_CODTCCnoINTERVALO(code); }

  private:
    ApportionmentRanges m_codes;
};
