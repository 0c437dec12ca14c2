// Finds the people of a list again after it was sorted, corrected or made longer.
import type { Recipients } from './recipients.ts';

type Row = readonly string[];
type List = Pick<Recipients, 'fields' | 'rows'>;

const said = (row: Row, columns: readonly number[]) => columns.map(at => row[at]?.trim()).join('\0');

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

/**
 * Whose row says the same is the same person, wherever its columns are now; then who has the same name or number; at last,
 * who stands in the same place and has most of it in common.
 */
export function findAgain(before: List, now: List): FoundAgain {
  const rows = new Map<number, number>();
  const taken = new Set<number>();
  const pair = (at: number, place: number) => {
    rows.set(at, place);
    taken.add(place);
  };
  const [placesBefore, placesNow] = sharedColumns(before, now);
  const match = (columnsBefore: readonly number[], columnsNow: readonly number[]) => {
    const places = Map.groupBy(
      now.rows.flatMap((_, at) => (taken.has(at) ? [] : at)),
      at => said(now.rows[at]!, columnsNow),
    );
    before.rows.forEach((row, at) => {
      const place = rows.has(at) ? undefined : places.get(said(row, columnsBefore))?.shift();
      if (place !== undefined) pair(at, place);
    });
  };
  if (placesBefore.length > 0) match(placesBefore, placesNow);
  const tellingNow = new Map(tellingColumns(now).map(column => [now.fields[column]!, column]));
  const telling = tellingColumns(before).find(column => tellingNow.has(before.fields[column]!));
  if (telling !== undefined) match([telling], [tellingNow.get(before.fields[telling]!)!]);
  const uncertain = new Set(before.rows.flatMap((_, at) => (rows.has(at) ? [] : at)));
  const isAlike = (at: number) => {
    const same = placesBefore.filter(
      (column, place) => before.rows[at]![column] === now.rows[at]![placesNow[place]!],
    );
    return same.length * 2 >= placesBefore.length;
  };
  if (before.rows.length === now.rows.length)
    for (const at of uncertain) if (!taken.has(at) && isAlike(at)) pair(at, at);
  return { rows, uncertain };
}

/** Where columns that both lists have stand in each of them. */
function sharedColumns(
  before: List,
  now: List,
): readonly [before: readonly number[], now: readonly number[]] {
  const shared = before.fields.flatMap((name, at) => {
    const place = now.fields.indexOf(name);
    return place < 0 ? [] : [[at, place] as const];
  });
  return [shared.map(([at]) => at), shared.map(([, place]) => place)];
}
