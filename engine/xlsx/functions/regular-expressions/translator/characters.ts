// Sets of characters: letters in any case, Unicode properties, and the classes that have short names.
import type { Accepts } from '#xlsx/functions/regular-expressions/engine/tree.ts';

const variants = new Map<number, readonly number[]>();

/** The characters that are the same letter in another case, itself included. */
function variantsOf(code: number): readonly number[] {
  const known = variants.get(code);
  if (known) return known;
  const letter = String.fromCodePoint(code);
  const [lower, upper] = [letter.toLowerCase(), letter.toUpperCase()];
  const found = [letter, lower, upper, lower.toUpperCase(), upper.toLowerCase()]
    .filter(each => [...each].length === 1)
    .map(each => each.codePointAt(0)!);
  const distinct = [...new Set(found)];
  variants.set(code, distinct);
  return distinct;
}

/** The set with each letter in either case. */
export const inAnyCase =
  (accepts: Accepts): Accepts =>
  code =>
    accepts(code) || variantsOf(code).some(accepts);

export function only(code: number, anyCase: boolean): Accepts {
  const same = anyCase ? variantsOf(code) : [code];
  return same.length === 1 ? other => other === code : other => same.includes(other);
}

export const not =
  (accepts: Accepts): Accepts =>
  code =>
    !accepts(code);

/** What a built-in class accepts. Each character is asked once. */
function remembered(source: string): Accepts {
  const pattern = new RegExp(`^${source}$`, 'u');
  const answers = new Map<number, boolean>();
  return code => {
    let answer = answers.get(code);
    if (answer === undefined) {
      answer = pattern.test(String.fromCodePoint(code));
      answers.set(code, answer);
    }
    return answer;
  };
}

const properties = new Map<string, Accepts | undefined>();

/** The first spelling that exists: as written, with large initials, all large. */
function propertyNamed(prefix: string, name: string): Accepts | undefined {
  const words = name.split(/[\s_-]+/).filter(word => word !== '');
  const initials = words.map(word => word[0].toUpperCase() + word.slice(1).toLowerCase()).join('_');
  for (const candidate of [name, initials, name.toUpperCase()]) {
    try {
      return remembered(`\\p{${prefix}${candidate}}`);
    } catch {
      // Not a name of any property.
    }
  }
  return undefined;
}

const prefixes: Readonly<Record<string, string>> = {
  sc: 'Script=',
  script: 'Script=',
  scx: 'Script_Extensions=',
  scriptextensions: 'Script_Extensions=',
  gc: '',
  generalcategory: '',
};

function findProperty(name: string, value: string | undefined): Accepts | undefined {
  if (!/^[\w\s-]+$/.test(name + (value ?? ''))) return undefined;
  if (value === undefined) return propertyNamed('', name) ?? propertyNamed('Script=', name);
  const plain = name.toLowerCase().replace(/[\s_-]/g, '');
  const prefix = Object.hasOwn(prefixes, plain) ? prefixes[plain] : undefined;
  return prefix === undefined ? undefined : propertyNamed(prefix, value);
}

/** The characters with a Unicode property, such as "L", "Greek" or "sc" with "Greek"; nothing for unknown names. */
export function unicodeProperty(name: string, value?: string): Accepts | undefined {
  const key = `${name}\0${value ?? ''}`;
  if (!properties.has(key)) properties.set(key, findProperty(name, value));
  return properties.get(key);
}

const ascii = (source: string): Accepts => {
  const pattern = new RegExp(`^[${source}]$`);
  return code => code < 128 && pattern.test(String.fromCharCode(code));
};

/** By the letter of their escape: digits, white space and the characters of words. */
export const shortClasses = {
  unicode: {
    d: remembered('\\p{Nd}'),
    s: remembered('\\p{White_Space}'),
    w: remembered('[\\p{Alphabetic}\\p{M}\\p{Nd}\\p{Pc}\\p{Join_Control}]'),
  },
  ascii: { d: ascii('0-9'), s: ascii('\\t-\\r '), w: ascii('0-9A-Za-z_') },
} as const;

/** The classes that are written "[:alpha:]". */
export const namedClasses: Readonly<Record<string, Accepts>> = {
  alnum: ascii('0-9A-Za-z'),
  alpha: ascii('A-Za-z'),
  ascii: code => code < 128,
  blank: ascii('\\t '),
  cntrl: code => code < 32 || code === 127,
  digit: ascii('0-9'),
  graph: ascii('!-~'),
  lower: ascii('a-z'),
  print: ascii(' -~'),
  punct: ascii('!-/:-@\\[-`{-~'),
  space: ascii('\\t-\\r '),
  upper: ascii('A-Z'),
  word: ascii('0-9A-Za-z_'),
  xdigit: ascii('0-9A-Fa-f'),
};
