#pragma once

#include <string_view>

namespace upgrade {

class Upgrade;

// Certifications of works were rows with two amounts (obrcer). Each becomes a document that certifies
// what has been added since the phase before, linked to the invoices that bill it. Rows that cannot be
// converted stay as they are, for the next time.
void convert_certifications(Upgrade& upgrade);

// What the rules of documents read, to be checked first: the steps of some of these tables come later.
inline constexpr std::string_view certification_tables =
    "obrcer, con, conest, obr, obrctr, cli, concnt, auxtra, condir, cliobrpag, auxcob, auxefc, auxcue, "
    "auxcueban, cua, cen, auxprolin, amc, amcpro, auxtar, tarcli, procli, relelecar, "
    "alm, iva, entrec, rec, auxeio, pro, divmon, divcam, cer, cerpro, cerrec, cerprodes, dvf, dvfpro";

} // namespace upgrade
