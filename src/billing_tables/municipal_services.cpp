#include "billing_tables/municipal_services.h"

const Register LIVROSMU{
    .table = DMLIVROS.TBLIVROsmu,
    .nameColumn = "NOMESMU",
    .notInformed = "CÓDIGO DO SERVIÇO MUNICIPAL NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO SERVIÇO MUNICIPAL INEXISTENTE NA TABELA DE SERVIÇOS MUNICIPAIS: %1",
    .alreadyExists = {},
    .columns = {{"Serviço", "CODSERSMU", 110},
                {"Município", "CODMUNSMU", 80},
                {"Faturamento", "CODFATSMU", 90},
                {"% ISS", "ALIQISSSMU", 60},
                {"Descrição", "NOMESMU", 350}}};
