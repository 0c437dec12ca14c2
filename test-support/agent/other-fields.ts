// Edits as a hasty model sends them: without a field, with null in its place, or with something else than its number.
import { unzipSync } from 'fflate';
import type { FieldChecks } from '#core/checks/edit-record.ts';
import { type Check, type Fields, isRecord, StrictFaults } from '#core/checks/value-checks.ts';

/** A record with one field changed, and the name of that field. */
interface Changed<Given> {
  readonly field: string;
  readonly record: Given;
}

/** What comes in the place of a value; not all of it is wrong everywhere. */
const others = [undefined, null, 1.5, -7, 'three', true, {}, ['three']];
const nobodys = 'nobody’s';
const deepest = 4;

/**
 * The record once for each way to get a field wrong that its kind takes, whether the record has it or not, and so within
 * the records that it holds. Left out is what `checks` refuse by the path of that field.
 */
export const withOtherFields = <Given extends object>(
  record: Given,
  checks: FieldChecks,
): readonly Changed<Given>[] =>
  Object.entries(checks).flatMap(([field, check]) =>
    otherValues((record as Fields)[field], value => faultsIn(check, value, field)).map(other => ({
      field,
      record: { ...record, [field]: other },
    })),
  );

type Faults = (value: unknown) => readonly string[];

function faultsIn(check: Check, value: unknown, path: string): readonly string[] {
  const errors = new StrictFaults();
  check(errors, value, path);
  return errors;
}

/** Whatever passes in the place of a value, or of one within it. */
function otherValues(value: unknown, faults: Faults, depth = 0): readonly unknown[] {
  if (depth === deepest) return [];
  const here = others.filter(other => other !== value && faults(other).length === 0);
  const [first, ...rest] = Array.isArray(value) ? value : [];
  const within = fieldsOf(faults).flatMap(name => {
    const put = (other: unknown) => ({ ...(value as object | undefined), [name]: other });
    return otherValues(isRecord(value) ? value[name] : undefined, other => faults(put(other)), depth + 1).map(
      put,
    );
  });
  const isList = fieldsOf(entry => faults([entry])).length > 0 || first !== undefined;
  const listed = isList
    ? otherValues(first, entry => faults([entry, ...rest]), depth + 1).map(entry => [entry, ...rest])
    : [];
  return [...here, ...within, ...listed];
}

/** The fields of a record, as its check tells them to whoever gives another one. */
function fieldsOf(faults: Faults): readonly string[] {
  const told = faults({ [nobodys]: 1 }).find(fault => fault.includes(`no field “${nobodys}”`));
  return told?.split(', only ')[1]?.split(', ') ?? [];
}

/**
 * What is wrong when such an edit answers with an error that doesn't tell which field is meant. `asked` runs it and gives
 * the saved file, where it was taken.
 */
export async function faultsOf(
  { field, record }: Changed<object>,
  asked: (record: object) => Uint8Array | Promise<Uint8Array>,
): Promise<readonly string[]> {
  const told = JSON.stringify(record, (_, value) => (value === undefined ? 'missing' : value)).slice(0, 300);
  try {
    return strayValues(await asked(record)).map(found => `${told}: ${found}`);
  } catch (error) {
    const { message } = error as Error;
    const isTold = !(error instanceof TypeError || error instanceof RangeError) && !/undefined/.test(message);
    return isTold || message.includes(field) ? [] : [`${told}: ${message}`];
  }
}

/** What gets into a file when a missing value is taken for a text, or a half number for a whole one. */
function strayValues(file: Uint8Array): readonly string[] {
  return Object.entries(unzipSync(file)).flatMap(([name, bytes]) => {
    if (!/\.(?:xml|rels)$/.test(name)) return [];
    const xml = new TextDecoder().decode(bytes);
    const found = [
      // Rules of diagrams may have “NaN” for a factor that they don’t need.
      ...xml.matchAll(/<(?!dgm:)[^>]+? [\w:]+="(?:undefined|null|NaN|-?Infinity|\[object Object\])"/g),
      ...xml.matchAll(/>(?:undefined|NaN|\[object Object\])</g),
      ...xml.matchAll(/<(?!w:format)(?:w|a|p):[^>]+? [\w:]+="-?\d+\.\d+"/g),
    ];
    return found.map(([text]) => `${name} ${text.slice(-120)}`);
  });
}
