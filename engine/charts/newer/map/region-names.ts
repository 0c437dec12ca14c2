// Which region a text in a cell means: its name in a common language, or its code.
import { textLanguage } from '#types/tr.ts';
import { type KnownRegion, knownRegions } from './known-regions.ts';

const languages = ['de', 'fr', 'es', 'it', 'pt', 'nl', 'pl'];

/** Other names under which people know them, by code. */
const aliases: Readonly<Record<string, string>> = {
  US: 'USA|United States of America|America',
  GB: 'UK|Great Britain|Britain',
  AE: 'UAE',
  CD: 'Congo Kinshasa|Democratic Republic of the Congo|DR Congo|Zaire',
  CG: 'Congo|Republic of the Congo',
  CI: 'Ivory Coast',
  CV: 'Cape Verde',
  CZ: 'Czech Republic',
  HK: 'Hong Kong',
  IR: 'Islamic Republic of Iran',
  KP: 'DPRK|Democratic Peoples Republic of Korea',
  KR: 'Korea|Republic of Korea',
  LA: 'Lao PDR',
  MK: 'Macedonia',
  MM: 'Burma',
  MO: 'Macau|Macao',
  NL: 'Holland',
  PS: 'Palestine',
  RU: 'Russian Federation',
  SY: 'Syrian Arab Republic',
  SZ: 'Swaziland',
  TL: 'East Timor',
  TR: 'Turkey',
  TZ: 'United Republic of Tanzania',
  VA: 'Vatican|Holy See',
  VN: 'Viet Nam',
};

/** What remains of a name when it is written in another way. */
const plain = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/&/g, ' and ')
    .replace(/\b(?:the|st|saint)\b/g, ' ')
    .replace(/[^\p{L}\p{N}]+/gu, '');

type Names = ReadonlyMap<string, KnownRegion>;

const allCountries = knownRegions.filter(region => !region.country);

/** By language; codes and other names are under "". */
const countryNames = new Map<string, Names>();

function countriesIn(language: string): Names {
  const known = countryNames.get(language);
  if (known) return known;
  const namesOf = language ? namesIn(language) : codesAndAliases;
  // The first one keeps a name that two have.
  const names = new Map(
    allCountries.toReversed().flatMap(region => namesOf(region).map(name => [plain(name), region] as const)),
  );
  countryNames.set(language, names);
  return names;
}

const codesAndAliases = ({ code, other }: KnownRegion) => [
  code,
  other!,
  ...(aliases[code]?.split('|') ?? []),
];

function namesIn(language: string): (region: KnownRegion) => readonly string[] {
  try {
    const names = new Intl.DisplayNames([language], { type: 'region' });
    return ({ code }) => [names.of(code) ?? code];
  } catch {
    return () => [];
  }
}

/** Each further language is looked into only for names that the others don't know. */
function countryNamed(name: string, language: string): KnownRegion | undefined {
  if (!name) return undefined;
  for (const each of ['', 'en', language, ...languages]) {
    const found = countriesIn(each).get(name);
    if (found) return found;
  }
  return undefined;
}

const stateNames = new Map<string, Names>();

function statesOf(country: string): Names {
  const known = stateNames.get(country);
  if (known) return known;
  const all = knownRegions.filter(region => region.country === country);
  const names = new Map(
    all.flatMap(region => [region.name!, region.code].map(name => [plain(name), region] as const)),
  );
  stateNames.set(country, names);
  return names;
}

const withStates = [...new Set(knownRegions.flatMap(({ country }) => country ?? []))];

/** The countries whose states are known, as the window's language calls them. */
export function countriesWithStates(): string {
  const names = new Intl.DisplayNames([textLanguage()], { type: 'region' });
  return new Intl.ListFormat(textLanguage()).format(withStates.map(code => names.of(code) ?? code));
}

/**
 * The regions that these texts mean. "CA" is Canada among countries and California among states, so that all of them
 * decide together; `within` names the countries to which they belong, where cells beside them tell that.
 */
export function regionsNamed(
  texts: readonly string[],
  within: readonly (string | undefined)[] = [],
  language = 'en',
): readonly (KnownRegion | undefined)[] {
  const names = texts.map(plain);
  const countries = names.map(name => countryNamed(name, language));
  const states = withStates.map(country => names.map(name => statesOf(country).get(name)));
  const found = (regions: readonly unknown[]) => regions.filter(Boolean).length;
  const likely = states.reduce((best, each) => (found(each) > found(best) ? each : best), countries);
  return names.map((name, index) => {
    const country = countryNamed(plain(within[index] ?? ''), language);
    const state = country && statesOf(country.code).get(name);
    return state ?? likely[index] ?? countries[index];
  });
}
