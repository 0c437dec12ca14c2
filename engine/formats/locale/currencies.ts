// With which sign the money of a region is written.

const signs: Readonly<Record<string, string>> = {
  $: 'US CA AU NZ MX AR CL CO SG HK TW EC SV PR',
  '€': 'AT BE BG CY DE EE ES FI FR GR HR IE IT LT LU LV MC ME MT NL PT SI SK SM VA XK',
  '£': 'GB GI',
  '¥': 'JP CN',
  '₩': 'KR',
  '₹': 'IN',
  '₽': 'RU',
  '₺': 'TR',
  '₴': 'UA',
  '₪': 'IL',
  '₫': 'VN',
  '฿': 'TH',
  '₱': 'PH',
  '₦': 'NG',
  R$: 'BR',
  CHF: 'CH LI',
  kr: 'SE NO DK IS',
  zł: 'PL',
  Kč: 'CZ',
  Ft: 'HU',
  lei: 'RO',
  R: 'ZA',
  Rp: 'ID',
  RM: 'MY',
};

const byRegion = new Map(
  Object.entries(signs).flatMap(([sign, regions]) =>
    regions.split(' ').map(region => [region, sign] as const),
  ),
);

const byLocale = new Map<string, string | undefined>();

/** Nothing for a region that isn't known: a typed "$" stays one there. */
export function currencySign(locale: string): string | undefined {
  if (!byLocale.has(locale)) byLocale.set(locale, signOf(locale));
  return byLocale.get(locale);
}

function signOf(locale: string): string | undefined {
  try {
    return byRegion.get(new Intl.Locale(locale).maximize().region ?? 'US');
  } catch {
    return undefined;
  }
}
