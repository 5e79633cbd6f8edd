#pragma once

#include "business/record_fields.hpp"

// What a commercial document, its lines and its surcharges hold: members are called like the
// columns of their tables (dvf, dvfpro and dvfrec for sales invoices).
namespace business {

struct DocumentHeader {
    int ide = 0;
    int tip = 0;         // concept type: document_types.hpp
    int cla = 0;         // class
    bool tipalq = false; // a rental invoice
    int estped = 0;      // whether all lines are ordered,
    int estser = 0;      // delivered
    int estfac = 0;      // and invoiced

    // The customer or supplier, as it was when the document was made
    int entide = 0;
    std::string entcod, entres, entref;       // code, name, its own reference
    std::string entciftip, entcifpai, entcif; // tax id with its type and country
    std::string empcif;                       // the company's tax id
    bool ivareq = false;                      // pays the equivalence surcharge
    bool ivadif = false;                      // deferred VAT

    int fecdoc = 0, fecrec = 0; // dates of the document and of its reception
    int eioide = 0;             // dispatch method
    std::string eiotex;
    int eitide = 0; // transport agency and its tracking
    std::string eittra;
    int traconide = 0, tracamide = 0, traremide = 0; // driver, lorry, trailer

    int pagide = 0; // payment form with its text and formula
    std::string pagtex, pagfor;
    int efeide = 0;    // bill type
    int cypnatide = 0; // nature of the collection or payment
    int cueide = 0;    // account of the entity

    // Totals: of the lines, after discounts, discounts, surcharges; taxable base, VAT, both, after
    // retentions, to pay; the last five in the document's currency
    double impbru = 0, impnet = 0, impdes = 0, imprec = 0;
    double totbas = 0, totiva = 0, totdoc = 0, tot = 0, totpag = 0;
    double totbasdiv = 0, totivadiv = 0, totdocdiv = 0, totdiv = 0, totpagdiv = 0;
    // Production of a certification: from the beginning and of its period, then with coefficients
    double totproori = 0, totpropar = 0, totprcori = 0, totprcpar = 0;
    int bul = 0; // packages
    double pes = 0, volum = 0;
    std::string paclis;

    int ppoide = 0;                         // associated quote
    int cenide = 0, caaide = 0, ivaide = 0; // cost centre, analytic account, VAT
    std::string tex, texent;                // remarks, and those of the entity
    int almide = 0, obride = 0;             // warehouse, work
    int ctride = 0, expide = 0, fas = 0;    // contract, its file, phase of the work
    std::string periodo;
    int ano = 0, mes = 0;
    int empide = 0; // employee
    int ageide = 0; // agent and commission
    double agecom = 0;
    int fecent = 0, feclim = 0, horlim = 0, hor = 0; // delivery, limit and hour

    int docoritip = 0;  // is a source document
    int docoriide = 0;  // the previous source document
    int prforitip = 0;  // comes from a pro-forma
    int pasori = 0;     // was made from whole documents
    int pasdeside = 0;  // the document that this one was passed to as a whole
    std::string divcod; // currency; empty: the company's own
    double divcam = 0;  // exchange rate
    bool albsin = false, noentp = false, clifin = false, nofac = false; // without prices, no partial
                                                                        // deliveries, for the final
                                                                        // customer, never invoiced
    int emppreide = 0, empconide = 0;                                   // who prepares and who checks
    int cocide = 0;                                                     // type of purchase contract
    int ceride = 0;                                                     // certification that is invoiced
    int docrelide = 0;                                                  // related document
    int tipsininv = 0;                                                  // moves no stock
    int tipgenpro = 0, modproqui = 0;                                   // pro-formas of a contract
    int prmide = 0;                                                     // promotion
    int cveide = 0, alqide = 0, alqfec = 0, cvpide = 0,
        cvpfec = 0;                         // contracts of sale, rental, periodic sale
    int pexide = 0, pdpide = 0, aoside = 0; // budget file, department, area
    std::string refarc;
    int delide = 0; // delegation

    // Bank: the company's account, or the entity's
    int banide = 0, bantipide = 0, banban = 0, bansuc = 0;
    std::string ban, bandig, bancue;
    int facoriide = 0; // invoice that a credit note takes back
    int mndide = 0;    // SEPA mandate
    std::string numregcon;
    int tipctr = 0, tipgar = 0; // kind of contract and guarantee
    double impavr = 0;

    // Names, contacts and addresses: of the entity, for the delivery, for the payment
    std::string diremp1, dircon1, dirdir1, diremp2, dircon2, dirdir2, diremp3, dircon3, dirdir3;
};

struct LineRecord {
    int ide = 0;
    int proide = 0;                           // product
    double pre = 0;                           // price after discounts
    double vmg = 0;                           // value of a free sample
    double can = 0;                           // quantity
    double tar = 0;                           // price before discounts
    std::string dto;                          // "10 5"
    double tot = 0;                           // amount
    int fec = 0, pla = 0;                     // expected date and term
    std::string res;                          // description
    int nueusa = 0;                           // new or used
    int edilin = 0;                           // edit state
    std::string tex, texcom;                  // long description, comment
    int cueide = 0, envide = 0, almide = 0;   // account, container, warehouse
    int ageide = 0, ageide2 = 0, ageide3 = 0; // agents with their commissions
    double ageimp = 0, agecal = 0, agecom = 0;
    double ageimp2 = 0, agecal2 = 0, agecom2 = 0;
    double ageimp3 = 0, agecal3 = 0, agecom3 = 0;
    int ivaide = 0; // VAT, with its amount and that of the equivalence surcharge
    double ivacuo = 0, reqcuo = 0;
    int cuoman = 0;                // 1: VAT typed by hand, 2: the amount too
    double prepma = 0, prepco = 0; // average and cost price
    bool actpco = false;           // the cost price was typed by hand
    int lintip = 0;                // 1 and 3 are texts and do not count
    int cenide = 0, caaide = 0;    // cost centre, analytic account
    int obride = 0, paride = 0;    // work and its item
    std::string cod2, refent;      // other code, the entity's reference
    int numlin = 0, item = 0;
    int garfec = 0; // guarantee
    bool gardes = false;
    std::string unimed;
    int natide = 0, ivaope = 0; // nature of the product, kind of operation for VAT
    std::string ao;
    int perfini = 0, perffin = 0; // period of accrual
    int anades = 0;               // has analytic rows of its own
    double serdes = 0;            // quantity with serial numbers or batches
    double canmed = 0;
    int anexo = 0, fecimp = 0;
    std::string ico, pac;
    int desesp = 0; // special breakdown

    // Where the line comes from
    int docoritip = 0, docoriide = 0, linoriide = 0;
    std::string docoricod;
    // and how much of it went on to orders, deliveries and invoices, or was cancelled
    double canped = 0, canser = 0, canfac = 0, cancan = 0;

    // Documents valued from the beginning of the work: the line before, its quantities and amounts
    int canorilin = 0;
    double canoriant = 0, canoriori = 0;
    double imporiant = 0, imporiori = 0, imporiantdiv = 0, imporioridiv = 0;
    double impproant = 0, impproori = 0, imppropar = 0, impprooridiv = 0, imppropardiv = 0;
    double totimpret = 0;

    int taride = 0;                   // tariff that gave the price
    double tardiv = 0, totdiv = 0;    // price and amount in the document's currency
    int dcpproide = 0, dvpproide = 0; // lines of purchase and sales orders that belong together
    double dias = 0;                  // days of a rental
    int fec1 = 0, fec2 = 0, ctaoriide = 0, alqide = 0;
    int comide = 0, comlinide = 0; // comparison of offers
    int dncide = 0, dncproide = 0; // purchase planning
    int rqsproide = 0, rev = 0;    // requisition
    std::string rqscod, rqsres;
    int famide = 0;
    std::string famcod, famres;
    int ortproide = 0; // work order
    double cansub = 0;

    // A purchase delivery's line of the contract
    double ORIcan = 0, ORIcanser = 0, ORIpre = 0, ORItot = 0, ORItar = 0, ORItardiv = 0, ORItotdiv = 0;
    std::string ORIdto;
};

// A surcharge, discount or retention on the whole document.
struct SurchargeRecord {
    int ide = 0;
    int recide = 0;                // its concept
    int reccla = 0;                // class: what it does to the totals
    double bas = 0, cuo = 0;       // base and amount
    int valdef = 0;                // 0 and 1: valpor counts, 2: valcan
    double valpor = 0, valcan = 0; // rate, fixed amount
    int valmod = 0;
    int valfij = 0; // 1: base typed by hand, 2: amount, 3: both
    std::string tex;
    int cueide = 0, ivaide = 0;
    double ivacuo = 0, reqcuo = 0;
    int refide = 0, frasupide = 0, item = 0;
};

} // namespace business
