// Finds the people of a list again after it was sorted, corrected or made longer.
import type { Recipients } from './recipients.ts';

type Row = readonly string[];
type List = Pick<Recipients, 'fields' | 'rows'>;

const said = (row: Row) => row.join('\0');

/**
 * The columns that tell people apart, such as a member number or a name: no value is missing or there twice. Those that
 * only count the rows come last, since they may be counted anew.
 */
export function tellingColumns({ fields, rows }: List): readonly number[] {
  const telling = fields.flatMap((_, column) => {
    const values = new Set(rows.map(row => row[column]?.trim() ?? ''));
    return values.size === rows.length && !values.has('') ? column : [];
  });
  const counts = (column: number) =>
    rows.every((row, at) => Number(row[column]) - at === Number(rows[0]![column]));
  return [...telling.filter(each => !counts(each)), ...telling.filter(counts)];
}

/** Where people of a list stand in a later version of it. */
interface FoundAgain {
  /** By their rows in the earlier version; nobody shares a row. */
  readonly rows: ReadonlyMap<number, number>;
  /** Those who are known only by the place of their row, or not at all. */
  readonly uncertain: ReadonlySet<number>;
}

/** Whose row says the same is the same person; then who has the same name or number; at last, who stands in the same place. */
export function findAgain(before: List, now: List): FoundAgain {
  const rows = new Map<number, number>();
  const taken = new Set<number>();
  const match = (keyBefore: (row: Row) => string | undefined, keyNow: (row: Row) => string | undefined) => {
    const places = Map.groupBy(
      now.rows.flatMap((_, at) => (taken.has(at) ? [] : at)),
      at => keyNow(now.rows[at]!),
    );
    before.rows.forEach((row, at) => {
      const place = rows.has(at) ? undefined : places.get(keyBefore(row))?.shift();
      if (place === undefined) return;
      rows.set(at, place);
      taken.add(place);
    });
  };
  match(said, said);
  const tellingNow = new Map(tellingColumns(now).map(column => [now.fields[column]!, column]));
  const telling = tellingColumns(before).find(column => tellingNow.has(before.fields[column]!));
  if (telling !== undefined) {
    const other = tellingNow.get(before.fields[telling]!)!;
    match(
      row => row[telling]!.trim(),
      row => row[other]!.trim(),
    );
  }
  const uncertain = new Set(before.rows.flatMap((_, at) => (rows.has(at) ? [] : at)));
  if (before.rows.length === now.rows.length)
    for (const at of uncertain) if (!taken.has(at)) rows.set(at, at);
  return { rows, uncertain };
}
