// Queries of tables that other functions write and that have no maintenance of their own. Nothing is changed.
#pragma once

void CONTAEND_CONSULTA();  // further addresses of customers and suppliers
void FATURPAR_CONSULTA();  // instalments of orders
void FATUROPE_CONSULTA();  // text lines of orders, quotes and work orders
void FATURPEM_CONSULTA();  // products and services of orders and quotes
void CONTBLOG_CONSULTA();  // the accounting entries that each document has made
void CONTBLXX_CONSULTA();  // the entries that wait for the accounting module
