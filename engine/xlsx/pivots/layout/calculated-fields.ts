// Fields that are calculated from the sums of others.
import type { CacheField } from '#xlsx/pivots/model/cache.ts';

/** Calculates a formula without references; nothing where there is no result. */
export type Evaluate = (formula: string) => number | string | undefined;

type Sum = (field: number) => number | string | undefined;

const word =
  /#[A-Z/]+[!?]|"(?:[^"]|"")*"|'(?:[^']|'')*'|(?<![\p{L}\p{N}_.])[\p{L}_\\][\p{L}\p{N}_.\\]*(?![\p{L}\p{N}_.\\]|\s*\()/gu;

/** A formula's words with what stands for each; nothing leaves one. */
function replaced(formula: string, replace: (name: string) => string | undefined): string {
  return formula.replace(word, text => {
    if (/^["#]/.test(text) || /^(?:true|false)$/i.test(text)) return text;
    const name = text.startsWith("'") ? text.slice(1, -1).replaceAll("''", "'") : text;
    return replace(name) ?? text;
  });
}

const placeOf = (fields: readonly CacheField[], name: string) =>
  fields.findIndex(each => each.name.toLowerCase() === name.toLowerCase());

/** The names in a formula that may stand for fields, in small letters. */
export function fieldsNamed(formula: string): ReadonlySet<string> {
  const names = new Set<string>();
  replaced(formula, name => {
    names.add(name.toLowerCase());
    return undefined;
  });
  return names;
}

/** The formula once fields are gone: what named one of them is #REF!, and so is its result. */
export function withoutFields(formula: string, gone: readonly string[]): string {
  const names = new Set(gone.map(name => name.toLowerCase()));
  return replaced(formula, name => (names.has(name.toLowerCase()) ? '#REF!' : undefined));
}

/** The formula once fields have other names, which are given by their old ones in small letters. */
export const withRenamedFields = (formula: string, renamed: ReadonlyMap<string, string>): string =>
  replaced(formula, name => {
    const now = renamed.get(name.toLowerCase());
    return now === undefined ? undefined : `'${now.replaceAll("'", "''")}'`;
  });

/** All fields whose sums the value needs, whatever is calculated between. */
export function fieldsBehind(
  fields: readonly CacheField[],
  at: number,
  seen = new Set<number>(),
): ReadonlySet<number> {
  const formula = fields[at]?.formula;
  if (formula === undefined || seen.has(at)) return new Set(formula === undefined ? [at] : []);
  const found = new Set<number>();
  const inner = new Set([...seen, at]);
  replaced(formula, name => {
    const field = placeOf(fields, name);
    if (field >= 0) for (const each of fieldsBehind(fields, field, inner)) found.add(each);
    return undefined;
  });
  return found;
}

/** Nothing for a field that leads back to itself, and for names that no field has. */
export function calculatedValue(
  fields: readonly CacheField[],
  at: number,
  sum: Sum,
  evaluate: Evaluate,
  around: readonly number[] = [],
): number | string | undefined {
  const formula = fields[at]?.formula;
  if (formula === undefined) return sum(at);
  if (around.includes(at)) return undefined;
  let isComplete = true;
  const text = replaced(formula.replace(/^\s*=/, ''), name => {
    const field = placeOf(fields, name);
    const value = field < 0 ? undefined : calculatedValue(fields, field, sum, evaluate, [...around, at]);
    isComplete &&= value !== undefined;
    return typeof value === 'number' ? `(${value})` : value;
  });
  return isComplete ? evaluate(text) : undefined;
}
