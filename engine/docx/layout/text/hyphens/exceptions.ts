// Words that the patterns of a language divide wrongly, as dictionaries divide them.

/** How a word is divided, by its letters in lower case. */
type Divided = ReadonlyMap<string, string>;

const words = (text: string): Divided =>
  new Map(
    text
      .trim()
      .split(/\s+/)
      .map(word => [word.replaceAll('-', ''), word]),
  );

/** By the key of the language's patterns. */
export const exceptions: Readonly<Record<string, Divided>> = {
  'en-us': words(`
    ac-cu-sa-tive an-tip-o-des anal-y-ses anal-y-sis ana-lyze ana-lyzed ana-lyzer as-so-ciate as-so-ciates
    asymp-tot-ic at-trib-ute au-ton-o-mous back-scratcher bi-og-ra-phies cat-e-go-ries com-par-a-ble
    cus-tom-iz-able data-bases dec-li-na-tion dem-o-crat dem-o-crats dem-on-strate dem-on-stra-tion driver drivers
    ev-ery-one ev-ery-thing ev-ery-where grounds-keeper hy-poth-e-ses in-fra-red leg-is-la-tive life-span life-spans
    meth-od-ol-o-gy news-let-ter oblig-a-tory pa-ram-e-ter pa-ram-e-ters pe-des-tri-an phil-an-thropic phys-i-cist
    pol-i-cies pol-y-mer pro-cesses pro-ces-sor pro-ces-sors ra-dio-ac-tive ra-dio-ac-tiv-i-ty re-cog-ni-zance
    rec-og-ni-tion ref-or-ma-tion re-spond-ents ret-ri-bu-tion spokes-per-son sub-ex-pres-sion there-after wil-der-ness`),
  'en-gb': words('analy-sis ther-ap-ist women'),
  de: words(`
    alt-bau-er-hal-tung be-in-hal-ten be-in-hal-tet bein-halt berg-er-leb-nis druck-er-zeug-nis er-blas-ser
    gast-er-schei-nung spar-gel-der sprech-er-zie-hung tal-ent-wäs-se-rung teen-ager test-er-geb-nis test-er-geb-nis-se
    text-er-stel-lung ur-in-stinkt wach-stu-be`),
};

/** Documents from before Word 2013 divide these as dictionaries did then. */
export const olderExceptions: Readonly<Record<string, Divided>> = {
  'en-us': words('proc-esses proc-es-sor proc-es-sors statis-tics'),
};

/** In those documents, names are divided as they are spoken, whatever the same letters mean in lower case. */
export const capitalizedExceptions: Divided = words('au-gust con-cord na-tal po-lish tan-gier');

/** How many letters go on the next line at least; two in other languages. */
export const leastEnds: Readonly<Record<string, number>> = { 'en-us': 3, 'en-gb': 3, pt: 3, cs: 3 };
