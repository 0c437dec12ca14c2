// An edit as a plain record: `op` names its kind, and the kind's table entry says how its fields are checked.
import { checkFields } from './list-checks.ts';
import { type Check, isRecord } from './value-checks.ts';

export type FieldChecks = Readonly<Record<string, Check>>;

/** What every table of edits says of a kind. */
export interface RecordKind {
  readonly fields: FieldChecks;
  /** What the agent is told of it, in a sentence; `false` for kinds that it is better off without. */
  readonly help: string | false;
}

/** An edit was refused before it ran; the message has a line for each fault. */
export class InvalidEdit extends Error {
  override name = 'InvalidEdit';
}

/** A sound record: its kind, and the fields that belong to the kind alone. */
export interface CheckedRecord<Kind> {
  readonly kind: Kind;
  readonly fields: object;
}

/**
 * `head` holds the fields that every kind has. Fails for a record that isn't sound, also for a field that the kind doesn't
 * know: whoever misspelled one would think that it had been heard.
 */
export function checkedRecord<Kind extends RecordKind>(
  kinds: Readonly<Record<string, Kind>>,
  record: { readonly op: string },
  head: FieldChecks = {},
): CheckedRecord<Kind> {
  const op: unknown = isRecord(record) ? record.op : undefined;
  if (typeof op !== 'string' || !Object.hasOwn(kinds, op)) {
    throw new InvalidEdit(`There is no edit “${op}”. There are: ${Object.keys(kinds).join(', ')}`);
  }
  const kind = kinds[op]!;
  const fields: FieldChecks = { ...head, ...kind.fields };
  const errors: string[] = [];
  checkFields(errors, record as never, op, fields);
  for (const name of Object.keys(record)) {
    if (name === 'op' || Object.hasOwn(fields, name)) continue;
    errors.push(`${op} has no field “${name}”, only ${Object.keys(fields).join(', ')}`);
  }
  if (errors.length > 0) throw new InvalidEdit(errors.join('\n'));
  const own = Object.entries(record).filter(([name]) => Object.hasOwn(kind.fields, name));
  return { kind, fields: Object.fromEntries(own) };
}

/**
 * What can be asked for, a line for each kind: its name, its fields with the words that they take, and its purpose. A "?"
 * marks a field that may be missing.
 */
export const describedKinds = (kinds: Readonly<Record<string, RecordKind>>): readonly string[] =>
  Object.entries(kinds).flatMap(([op, { fields, help }]) =>
    help === false ? [] : [`${op} (${Object.entries(fields).map(describedField).join(', ')}): ${help}`],
  );

const mostWords = 12;

function describedField([name, check]: [string, Check]): string {
  const faultsOf = (value: unknown) => {
    const errors: string[] = [];
    check(errors, value, name);
    return errors;
  };
  const shown = faultsOf(undefined).length > 0 ? name : `${name}?`;
  const words = /must be one of (.+)$/.exec(faultsOf('\0')[0] ?? '')?.[1]?.split(', ') ?? [];
  return words.length > 0 && words.length <= mostWords ? `${shown}: ${words.join(' | ')}` : shown;
}
