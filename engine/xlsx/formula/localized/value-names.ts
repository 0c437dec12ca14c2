// What truth values and errors are called where formulas aren't English. Files keep the English names.

type Pair = readonly [english: string, local: string];

export const germanBooleans: readonly Pair[] = [
  ['TRUE', 'WAHR'],
  ['FALSE', 'FALSCH'],
];

export const germanErrors: readonly Pair[] = [
  ['#N/A', '#NV'],
  ['#VALUE!', '#WERT!'],
  ['#REF!', '#BEZUG!'],
  ['#NUM!', '#ZAHL!'],
  ['#SPILL!', '#ÜBERLAUF!'],
  ['#CALC!', '#KALK!'],
];

const pairs: Readonly<Record<string, readonly Pair[]>> = { de: [...germanBooleans, ...germanErrors] };

const local = namesOf(([from, to]) => [from, to]);
const english = namesOf(([to, from]) => [from, to]);

function namesOf(order: (pair: Pair) => Pair): ReadonlyMap<string, ReadonlyMap<string, string>> {
  return new Map(Object.entries(pairs).map(([language, all]) => [language, new Map(all.map(order))]));
}

/** A truth value or an error, given by its English name, as the language writes it. */
export const localValueName = (name: string, language = 'en'): string =>
  local.get(language)?.get(name) ?? name;

/** The English name of a typed truth value or error; any other text as it is. */
export const englishValueName = (typed: string, language = 'en'): string =>
  english.get(language)?.get(typed.toUpperCase()) ?? typed;
