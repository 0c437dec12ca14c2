// An edit as a plain record: `op` names its kind, and the kind's table entry says how its fields are checked.
import { checkFields, refuseOthers } from './list-checks.ts';
import { type Check, type Fields, isRecord, StrictFaults } from './value-checks.ts';

export type FieldChecks = Readonly<Record<string, Check>>;

/** A check for each field of an edit, which passes only what the field may hold. */
export type ChecksOf<Fields> = {
  readonly [Name in keyof Fields & string]-?: Check<Fields[Name]>;
};

/** What every table of edits says of a kind. */
export interface RecordKind {
  readonly fields: FieldChecks;
  /** What the undo button calls it. */
  readonly step: (fields: never) => string;
  /** What the agent is told of it, in a sentence; `false` for kinds that it is better off without. */
  readonly help: string | false;
  /** Fields that the agent is shown where their names don't tell enough. */
  readonly example?: unknown;
}

/** An edit was refused before it ran; the message has a line for each fault. */
class InvalidEdit extends Error {
  override name = 'InvalidEdit';
}

/** A sound record: its kind, and the fields that belong to the kind alone. */
export interface CheckedRecord<Kind> {
  readonly kind: Kind;
  readonly fields: object;
}

/** What is said of a record whose kind there isn't; `field` is the one that names it. */
export const noSuchKind = (
  kinds: Readonly<Record<string, RecordKind>>,
  name: unknown,
  field: 'op' | 'type',
): string =>
  name === undefined
    ? `There is no edit without “${field}”, which names its kind.`
    : `There is no edit “${name}”. There are: ${Object.keys(kinds).join(', ')}`;

/**
 * A line for each fault of a record, behind `path`. A field that isn't among `fields` is one: whoever misspelled it would
 * think that it had been heard. `name` is the field that holds the kind.
 */
export function recordFaults(
  record: Fields,
  path: string,
  fields: FieldChecks,
  name: string,
  { isStrict = false }: Strictness = {},
): string[] {
  const errors = isStrict ? new StrictFaults() : [];
  checkFields(errors, record, path, fields);
  const { [name]: _, ...given } = record;
  refuseOthers(errors, given, path, fields);
  return errors;
}

/** Whether a model or a script wrote the record, so that names and fields within it are held to the rules. */
export interface Strictness {
  readonly isStrict?: boolean;
}

/** Fails for a record that isn't sound. `head` holds the fields that every kind has. */
export function checkedRecord<Kind extends RecordKind>(
  kinds: Readonly<Record<string, Kind>>,
  record: { readonly op: string },
  head: FieldChecks = {},
  strictness: Strictness = {},
): CheckedRecord<Kind> {
  const op: unknown = isRecord(record) ? record.op : undefined;
  if (typeof op !== 'string' || !Object.hasOwn(kinds, op)) {
    throw new InvalidEdit(noSuchKind(kinds, op, 'op'));
  }
  const kind = kinds[op]!;
  const errors = recordFaults(record as never, op, { ...head, ...kind.fields }, 'op', strictness);
  if (errors.length > 0) throw new InvalidEdit(errors.join('\n'));
  const own = Object.entries(record).filter(([name]) => Object.hasOwn(kind.fields, name));
  return { kind, fields: withoutMissing(Object.fromEntries(own)) };
}

/** A field that is there and holds nothing would take the place of what is usual, also in records within. */
function withoutMissing(record: Fields): Fields {
  const stated = Object.entries(record).flatMap(([name, value]) =>
    value === undefined ? [] : [[name, isPlain(value) ? withoutMissing(value) : value] as const],
  );
  return Object.fromEntries(stated);
}

const isPlain = (value: unknown): value is Fields =>
  isRecord(value) && Object.getPrototypeOf(value) === Object.prototype;

/**
 * What can be asked for, a line for each kind: its name, its fields with the words that they take, and its purpose. A "?"
 * marks a field that may be missing.
 */
export const describedKinds = (kinds: Readonly<Record<string, RecordKind>>): readonly string[] =>
  Object.entries(kinds).flatMap(([op, { fields, help, example }]) => {
    if (help === false) return [];
    const shown = example ? ` Example: ${JSON.stringify(example)}` : '';
    return [`${op} (${Object.entries(fields).map(describedField).join(', ')}): ${help}${shown}`];
  });

const mostWords = 12;

function describedField([name, check]: [string, Check]): string {
  const faultsOf = (value: unknown) => {
    const errors = new StrictFaults();
    check(errors, value, name);
    return errors;
  };
  const shown = faultsOf(undefined).length > 0 ? name : `${name}?`;
  const words = /must be one of (.+)$/.exec(faultsOf('\0')[0] ?? '')?.[1]?.split(', ') ?? [];
  return words.length > 0 && words.length <= mostWords ? `${shown}: ${words.join(' | ')}` : shown;
}
