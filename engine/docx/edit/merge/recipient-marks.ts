// By what a document knows the people of its list who get no letter: the list may be sorted or corrected meanwhile.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import type { Recipients } from './recipients.ts';
import { tellingColumns } from './same-people.ts';

function digest(texts: readonly string[]): readonly number[] {
  let hash = 0x811c9dc5;
  for (const sign of texts.join('\0')) hash = Math.imul(hash ^ sign.codePointAt(0)!, 0x01000193) >>> 0;
  return [24, 16, 8, 0].map(shift => (hash >>> shift) & 0xff);
}

const mark = (bytes: readonly number[]) => toBase64(Uint8Array.from(bytes));

type List = Pick<Recipients, 'fields' | 'rows'>;

const named = ({ fields, rows }: List, row: number, column: number) =>
  digest([fields[column]!, rows[row]![column]!.trim()]);

/** A digest of all that the row says, and one of the name or number that tells the person from others. */
export function recipientMarks(list: List, rows: readonly number[]): readonly string[] {
  const [telling] = tellingColumns(list);
  return rows.map(row =>
    mark([...digest(list.rows[row]!), ...(telling === undefined ? [] : named(list, row, telling))]),
  );
}

/** The rows of those whom `marks` mean, and how many of these aren't found. Older marks have the first digest alone. */
export function markedRows(marks: Iterable<string>, list: List): { rows: Set<number>; unknown: number } {
  const places = list.rows.map((_, at) => at);
  const whole = Map.groupBy(places, at => mark(digest(list.rows[at]!)));
  const people = new Map(
    tellingColumns(list).flatMap(column => places.map(at => [mark(named(list, at, column)), at] as const)),
  );
  const found = [...marks].map(each => {
    const bytes = bytesOf(each);
    const person = people.get(mark(bytes.slice(4)));
    return whole.get(mark(bytes.slice(0, 4))) ?? (person === undefined ? [] : [person]);
  });
  return { rows: new Set(found.flat()), unknown: found.filter(rows => rows.length === 0).length };
}

/** The same for a list that is chosen anew: only where the row of one of them still says the same is it the list of before. */
export function markedAgain(marks: ReadonlySet<string>, list: List): ReadonlySet<number> {
  const whole = new Set(list.rows.map(row => mark(digest(row))));
  const isSame = [...marks].some(each => whole.has(mark(bytesOf(each).slice(0, 4))));
  return isSame ? markedRows(marks, list).rows : new Set();
}

/** Nothing for marks that another program writes in a way of its own. */
function bytesOf(text: string): readonly number[] {
  try {
    return [...fromBase64(text)];
  } catch {
    return [];
  }
}
