// Damage within a sheet whose markup still reads: other programs refuse a sheet with rows or cells out of their order, or
// with a number that is none.
import { positionIn } from '#xlsx/model/address.ts';
import { rowFromCells } from './sheet-rows.ts';

const attributes = `(?:"[^"]*"|'[^']*'|[^>"'])*`;
const rows = new RegExp(
  `<(?<prefix>(?:\\w+:)?)row(?=[\\s/>])${attributes}(?:(?<=/)>|>(?<inner>.*?)</\\k<prefix>row\\s*>)`,
  'gs',
);
const cells = new RegExp(
  `<(?<prefix>(?:\\w+:)?)c(?=[\\s/>])${attributes}(?:(?<=/)>|>.*?</\\k<prefix>c\\s*>)`,
  'gs',
);
const value = /<((?:\w+:)?)v(?:\s[^>]*)?>(.*?)<\/\1v\s*>/s;
const place = /(?<=^<[^>]*?\sr\s*=\s*["'])[^"']*/;

/** What can't be placed is left out; a cell without a sound value keeps its look. */
export function withSoundCells(sheet: string): string {
  const numbers = Array.from(sheet.matchAll(rows), ({ 0: row, groups }) => {
    const { prefix = '', inner = '' } = groups ?? {};
    const own = place.exec(row)?.[0];
    return rowFromCells(prefix, inner) ?? (own === undefined ? undefined : Number(own));
  });
  const isKept = risingPart(numbers);
  let index = 0;
  return sheet.replace(rows, row => {
    const at = index++;
    if (!isKept(at)) return '';
    const number = numbers[at];
    return number === undefined ? row : withCellsInOrder(row.replace(place, String(number)), number);
  });
}

function withCellsInOrder(row: string, number: number): string {
  const columns = Array.from(row.matchAll(cells), ([cell]) => {
    const own = place.exec(cell)?.[0];
    if (own === undefined) return undefined;
    const found = positionIn(own);
    return found?.row === number ? found.column : Number.NaN;
  });
  const isKept = risingPart(columns);
  let index = 0;
  return row.replace(cells, cell => (isKept(index++) ? withSoundValue(cell) : ''));
}

function withSoundValue(cell: string): string {
  const written = value.exec(cell)?.[2];
  const isNumber = /^<[^>]*?\st\s*=\s*["'](?:n|s|b)["']|^<(?![^>]*?\st\s*=)/.test(cell);
  const isSound =
    written === undefined || !isNumber || (written.trim() !== '' && Number.isFinite(Number(written)));
  return isSound ? cell : cell.replace(value, '');
}

/** Tells the most numbers that rise without a break: a single wrong one costs no other. What has none counts on by itself. */
function risingPart(numbers: readonly (number | undefined)[]): (index: number) => boolean {
  /** The places of the smallest last numbers of rising parts, by their lengths. */
  const ends: number[] = [];
  const before = new Map<number, number | undefined>();
  for (const [index, number] of numbers.entries()) {
    if (number === undefined || !Number.isInteger(number) || number < 1) continue;
    let [low, high] = [0, ends.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (numbers[ends[middle]!]! < number) low = middle + 1;
      else high = middle;
    }
    before.set(index, ends[low - 1]);
    ends[low] = index;
  }
  const kept = new Set<number>();
  for (let at = ends.at(-1); at !== undefined; at = before.get(at)) kept.add(at);
  return index => numbers[index] === undefined || kept.has(index);
}
