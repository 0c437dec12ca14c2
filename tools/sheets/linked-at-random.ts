// `node tools/sheets/linked-at-random.ts [COUNT [STEPS]]`: links single cells of small sheets, changes these at
// random as other programs do, and tells where a link then shows another number than the one it was made for, without a doubt.
// Each number stands once in a sheet.
import { sheetFile } from '#test-support/office-file.ts';
import { randomBelow } from '#test-support/random-below.ts';
import { linkedCells } from '#xlsx/embedded/linked-cells.ts';

/**
 * Builds small sheets from layouts, links one numbered cell of each and looks that link up again
 * after every random change. `lostBy` does one run: it passes the place and labels found in one
 * step on to the next, and reports a run only when the link shows other numbers without being
 * doubtful. `below` and `next` are shared by all functions; `below` is seeded anew for each run,
 * while `next` runs on so that no number is given twice. The loop at the end counts the lost links
 * and sets the exit code.
 */
type Value = string | number | null;
type Rows = Value[][];

let below = randomBelow(1);

/**
 * Years such as 2025 are numbers as well; this floor keeps them from being linked or taken for a
 * result.
 */
const firstNumber = 100_001;
let next = firstNumber;
const isOwn = (value: Value): value is number => typeof value === 'number' && value >= firstNumber;

/** Rows of words, with `#` for a number and `-` for an empty cell. */
const rowsOf = (text: string): Rows =>
  text.split('\n').map(row =>
    row.split(' ').map(word => {
      if (word === '#') return next++;
      return word === '-' ? null : /^\d+$/.test(word) ? Number(word) : word;
    }),
  );

/** Each with the place of its first and its last row that may be sorted. */
const layouts = [
  ['Region Q1 Q2 Total\nNorth # # #\nSouth # # #\nEast # # #\nTotal # # #', 1, 3],
  ['Sales - -\n- - -\nProduct Units Sum\nTea # #\nRye # #\nTotal # #', 3, 4],
  ['Year Sales Costs\n2025 # #\n2026 # #\n2027 # #', 1, 3],
  ['- 2025 2026 2027\nSales # # #\nCosts # # #', 1, 2],
  ['Group Item Plan Real\nIncome Sales # #\n- Other # #\nCosts Rent # #\n- Other # #', 1, 1],
  ['Plan - -\nItem Jan Feb\nSales # #\nCosts # #\n- - -\nReal - -\nItem Jan Feb\nSales # #\nCosts # #', 2, 3],
  ['Name Month Sum\nAnn Jan #\nAnn Feb #\nBen Jan #\nBen Feb #', 1, 4],
  ['Men Tea Rye\n# # #', 1, 1],
] as const;

interface Changed {
  name: string;
  rows: Rows;
  from: number;
  to: number;
}

/**
 * Keeps the sortable block in step. With a block of 1 to 3, a row put in at 2 makes it 1 to 4,
 * while one at 0 or 1 moves it to 2 to 4.
 */
const insertRow = (book: Changed, at: number, row: Value[]): void => {
  book.rows.splice(at, 0, row);
  if (at <= book.from) book.from++;
  if (at <= book.to) book.to++;
};

const changes: Readonly<Record<string, (book: Changed) => void>> = {
  'a row more': book => {
    const like = book.rows[book.to]!;
    // Modelled on the block's last row: with `next` at 100020, `East # # #` gives New100020,
    // 100020, 100021 and 100022.
    const row = like.map(value => (isOwn(value) ? next++ : value === null ? null : `New${next}`));
    insertRow(book, book.from + below(book.to - book.from + 1), row);
  },
  'an empty row': book =>
    insertRow(
      book,
      below(book.to + 1),
      book.rows[0]!.map(() => null),
    ),
  'a title above': book =>
    insertRow(
      book,
      0,
      book.rows[0]!.map((_, at) => (at === 0 ? `Title${next}` : null)),
    ),
  'a column before': ({ rows }) => {
    for (const row of rows) row.unshift(null);
  },
  'a column less': ({ rows }) => {
    // Never picks the first column, and a sheet of two columns keeps both.
    const at = 1 + below(rows[0]!.length - 1);
    if (rows[0]!.length > 2) for (const row of rows) row.splice(at, 1);
  },
  'a row less': book => {
    if (book.to === book.from) return;
    book.rows.splice(book.from + below(book.to - book.from + 1), 1);
    book.to--;
  },
  sorted: ({ rows, from, to }) => {
    // Moves one row to the front of the block; headers and totals outside it stay in place.
    const at = from + below(to - from + 1);
    rows.splice(from, 0, ...rows.splice(at, 1));
  },
  'another name for the sheet': book => {
    book.name = `Sheet${next}`;
  },
};

const fileOf = ({ name, rows }: Changed): Uint8Array => {
  const cell = (value: Value, r: string) =>
    value === null ? '' : `<c r="${r}" t="${typeof value === 'number' ? 'n' : 'str'}"><v>${value}</v></c>`;
  const xml = rows.map((row, at) => {
    // Good for columns A to Z: the widest layout has four, and a step adds one at most.
    const cells = row.map((value, column) => cell(value, `${String.fromCharCode(65 + column)}${at + 1}`));
    return `<row r="${at + 1}">${cells.join('')}</row>`;
  });
  return sheetFile({ [name]: `<sheetData>${xml.join('')}</sheetData>`, Notes: '<sheetData/>' });
};

const numbersIn = (html: string) =>
  [...html.matchAll(/<td[^>]*>(\d+)<\/td>/g)].map(([, text]) => Number(text)).filter(isOwn);

/** Gives the steps after which a link to a cell shows another number than before. */
function lostBy(run: number, steps: number): string | undefined {
  below = randomBelow(run + 1);
  below(2);
  const [text, from, to] = layouts[run % layouts.length]!;
  const book: Changed = { name: 'Data', rows: rowsOf(text), from, to };
  // Places count from 1, as R1C1 references do: `rows[1][1]` is R2C2.
  const places = book.rows.flatMap((row, at) =>
    row.flatMap((value, column) => (isOwn(value) ? [[at + 1, column + 1]] : [])),
  );
  const [row, column] = places[below(places.length)]!;
  const wanted = book.rows[row! - 1]![column! - 1]!;
  let item: string | undefined = `Data!R${row}C${column}`;
  let labels = linkedCells(fileOf(book), item, 'en-US')?.labels;
  const done: string[] = [];
  for (let step = 0; step < steps; step++) {
    const [name, change] = Object.entries(changes)[below(Object.keys(changes).length)]!;
    change(book);
    done.push(name);
    const found = linkedCells(fileOf(book), item, 'en-US', labels);
    // A link that is lost or marked as doubtful is an allowed end; only a wrong number given as
    // certain counts.
    if (!found || found.isDoubtful) return undefined;
    const shown = numbersIn(found.html);
    // A result without such numbers, say an emptied cell, isn't held against the link.
    if (shown.length > 0 && !shown.includes(Number(wanted)))
      return `${done.join(', ')}: ${shown} for ${wanted} in ${JSON.stringify(book.rows)}`;
    ({ item, labels } = found);
  }
  return undefined;
}

const [count = 2000, steps = 3] = process.argv.slice(2).map(Number);
let lost = 0;
for (let run = 0; run < count; run++) {
  const found = lostBy(run, steps);
  if (found) {
    lost++;
    console.log(found);
  }
}
console.log(`${lost} of ${count} links show another number`);
process.exitCode = lost > 0 ? 1 : 0;
