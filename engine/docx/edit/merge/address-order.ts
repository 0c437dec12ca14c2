// Where a letter goes decides whether the postal code stands before the town or behind it.
import { languageNumbered } from '#formats/locale/language-ids.ts';

const CODE_FIRST = new Set(
  'AT BE BG CH CZ DE DK EE ES FI FR GR HR HU IS IT LI LT LU MX NL NO PL PT RO RS SE SI SK TR'.split(' '),
);
const OTHERS = 'US GB CA AU IE NZ IN ZA BR JP CN KR RU'.split(' ');

const regionOf = (language: string): string => language.slice(language.indexOf('-') + 1);

let names: ReadonlyMap<string, string> | undefined;

/** Countries by their codes, and by their names in English and in their own language, in small letters. */
function countryNames(): ReadonlyMap<string, string> {
  names ??= new Map([
    ...[...CODE_FIRST, ...OTHERS].flatMap(region => {
      const { language } = new Intl.Locale(`und-${region}`).maximize();
      const named = [region, ...['en', language].flatMap(each => nameOf(region, each) ?? [])];
      return named.map(name => [name.toLowerCase(), region] as const);
    }),
    ['usa', 'US'],
    ['uk', 'GB'],
  ]);
  return names;
}

const nameOf = (region: string, language: string) =>
  new Intl.DisplayNames([language], { type: 'region', fallback: 'none' }).of(region);

/** Whether an address has its code first: by its country, or else by the number of a language. */
export function hasCodeFirst(country: string, language = '1033'): boolean {
  const region =
    countryNames().get(country.trim().toLowerCase()) ??
    regionOf(languageNumbered(Number(language)) ?? 'en-US');
  return CODE_FIRST.has(region);
}

/**
 * The pattern of an address block with the code in front of the town, if both stand in one line. Other programs write line
 * ends into the groups, where they go with an empty part.
 */
export function withCodeFirst(pattern: string): string {
  const [town, code] = [/<<[^<>]*_CITY_[^<>]*>>/.exec(pattern), /<<[^<>]*_POSTAL_[^<>]*>>/.exec(pattern)];
  if (!town || !code || code.index < town.index) return pattern;
  const between = pattern.slice(town.index, code.index);
  if (/[\r\n]/.test(between)) return pattern;
  const lineEnds = code[0].replace(/[^\r\n]/g, '');
  const behind = pattern.slice(code.index + code[0].length);
  return `${pattern.slice(0, town.index)}<<_POSTAL_ >>${between}${lineEnds}${behind}`;
}
