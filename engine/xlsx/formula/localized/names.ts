// Names of functions, truth values, errors and parts of tables in the language in which a person writes them.
import { takesFunctions } from '#xlsx/formula/language/function-names.ts';
import { germanNames } from './german-names.ts';

/** Languages with names of their own; in all others, formulas are English. */
export const formulaLanguages = ['en', 'de'] as const;

type Names = ReadonlyMap<string, string>;

/** From names in capitals to those of the other language. */
interface NameMaps {
  readonly functions: Names;
  readonly booleans: Names;
  readonly errors: Names;
  /** Such as `#Headers`. */
  readonly tableParts: Names;
}

interface Language {
  /** From English. */
  readonly local: NameMaps;
  readonly english: NameMaps;
}

type Pairs = Readonly<Record<keyof NameMaps, readonly (readonly [english: string, local: string])[]>>;

const languages = new Map<string, Language>([['de', languageOf(germanNames)]]);

function languageOf(pairs: Pairs): Language {
  return { local: mapsOf(pairs, 0, 1), english: mapsOf(pairs, 1, 0) };
}

function mapsOf({ functions, booleans, errors, tableParts }: Pairs, from: 0 | 1, to: 0 | 1): NameMaps {
  const names = (list: Pairs[keyof Pairs]): Names =>
    new Map(list.map(pair => [pair[from].toUpperCase(), pair[to]]));
  return {
    functions: names(functions),
    booleans: names(booleans),
    errors: names(errors),
    tableParts: names(tableParts),
  };
}

/** An English formula with the names of a language. */
export function localizeFunctionNames(formula: string, language: string | undefined): string {
  const maps = languages.get(language ?? '')?.local;
  return maps ? mapNames(formula, maps) : formula;
}

/** The English formula; names that the language doesn't know, such as English ones, stay. */
export function delocalizeFunctionNames(formula: string, language: string | undefined): string {
  const maps = languages.get(language ?? '')?.english;
  return maps ? mapNames(formula, maps) : formula;
}

/** What a function is called in a language, by its English name in capitals. */
export const localFunctionName = (name: string, language: string | undefined): string =>
  languages.get(language ?? '')?.local.functions.get(name) ?? name;

/** The English name, in capitals, of a function that is written in a language. */
export function englishFunctionName(name: string, language: string | undefined): string {
  const written = name.toUpperCase();
  return languages.get(language ?? '')?.english.functions.get(written) ?? written;
}

const quoted = /"(?:[^"]|"")*"?|'(?:[^']|'')*'?/y;
const word = /[\p{L}\p{M}\p{N}_.\\?]+/uy;
const storagePrefix = /^(?:_xlfn\.|_xlws\.)+/i;

function found(pattern: RegExp, text: string, at: number): string {
  pattern.lastIndex = at;
  return pattern.exec(text)?.[0] ?? '';
}

function mapNames(formula: string, { functions, booleans, errors, tableParts }: NameMaps): string {
  let text = '';
  /** The English names of the calls around. */
  const callers: string[] = [];
  for (let at = 0; at < formula.length; ) {
    const error = formula[at] === '#' ? errorAt(formula, at, errors) : undefined;
    if (error) {
      text += error.text;
      at += error.length;
      continue;
    }
    const run = found(quoted, formula, at) || (formula[at] === '[' ? bracketsAt(formula, at) : '');
    if (run) {
      text += formula[at] === '[' ? mapTableParts(run, tableParts) : run;
      at += run.length;
      continue;
    }
    const name = found(word, formula, at);
    if (!name) {
      const sign = formula[at++];
      if (sign === '(') callers.push('');
      else if (sign === ')') callers.pop();
      text += sign;
      continue;
    }
    const next = formula[at + name.length];
    const isQualified = formula[at - 1] === '!';
    if (next === '(' && !isQualified) {
      const prefix = storagePrefix.exec(name)?.[0] ?? '';
      const plain = name.slice(prefix.length);
      const other = functions.get(plain.toUpperCase()) ?? plain;
      text += `${prefix}${other}(`;
      callers.push(takesFunctions(plain) ? plain : other);
      at++;
    } else if (takesFunctions(callers.at(-1) ?? '') && functions.has(name.toUpperCase()) && !isQualified) {
      text += functions.get(name.toUpperCase());
    } else if (next !== '!' && next !== '[' && !isQualified) text += booleans.get(name.toUpperCase()) ?? name;
    else text += name;
    at += name.length;
  }
  return text;
}

/** A column that is called like such a part has its sign escaped. */
const mapTableParts = (brackets: string, parts: Names): string =>
  brackets.replace(/\[(#[^[\]]+)\]/g, (whole, part) => {
    const other = parts.get(part.toUpperCase());
    return other ? `[${other}]` : whole;
  });

/** The longest error that the formula spells at a "#". */
function errorAt(formula: string, at: number, errors: Names) {
  let longest: { readonly length: number; readonly text: string } | undefined;
  for (const [from, text] of errors) {
    const { length } = from;
    if (length <= (longest?.length ?? 0) || formula.substr(at, length).toUpperCase() !== from) continue;
    if (/\w$/.test(from) && found(word, formula, at + length)) continue;
    longest = { length, text };
  }
  return longest;
}

/** A table's columns, or another workbook: to the bracket that closes the one at the position. */
function bracketsAt(formula: string, from: number): string {
  let depth = 0;
  for (let at = from; at < formula.length; at++) {
    if (formula[at] === '[') depth++;
    else if (formula[at] === ']' && --depth === 0) return formula.slice(from, at + 1);
  }
  return formula.slice(from);
}
