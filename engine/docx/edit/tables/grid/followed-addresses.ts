// Formulas of a table name cells by their place, such as `=SUM(B2:B5)` and `=B2*C2`: when rows or columns come, go or
// change places, they go on with the same cells.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, textContent, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { columnLetters, columnNamed } from './column-letters.ts';
import { type GridCell, tableGrid } from './table-grid.ts';

type Grid = readonly (readonly GridCell[])[];

interface Place {
  readonly row: number;
  readonly column: number;
}

const formula = /^\s*=[^\\]*/;
const address = /(?<![\p{L}\p{N}_:"])([A-Z]{1,2})(\d{1,4})(?::([A-Z]{1,2})(\d{1,4}))?(?![\p{L}\p{N}_(:])/giu;

/** Call this before the table changes, and the answer behind that. */
export function followAddresses(table: LosslessNode): () => void {
  const before = tableGrid(table);
  const cells = before
    .flat()
    .filter(({ cell }) => codesIn(cell).some(code => code.text.search(address) >= 0));
  if (cells.length === 0) return () => {};
  return () => {
    const after = tableGrid(table);
    const found = new Map(after.flat().map(cell => [cell.cell, cell]));
    const places = new Map(
      before.flat().flatMap(cell => {
        const now = found.get(cell.cell) ?? joinedInto(cell, after);
        return now ? [[cell.cell, { row: now.rowIndex, column: now.index }] as const] : [];
      }),
    );
    for (const own of cells) {
      const now = places.get(own.cell);
      if (!now) continue;
      const follow = followed(before, places, { row: own.rowIndex, column: own.index }, now);
      for (const code of codesIn(own.cell)) {
        const text = code.text.replace(formula, each => each.replace(address, follow));
        if (text !== code.text) code.write(text);
      }
    }
  };
}

/** The wider cell of its row that has its text now. */
const joinedInto = ({ row, start, end }: GridCell, after: Grid): GridCell | undefined =>
  after
    .find(([first]) => first?.row === row)
    ?.find(each => each.start <= start && each.end >= end && each.end - each.start > end - start);

type Places = ReadonlyMap<LosslessNode, Place>;

/** Rewrites an address in a formula whose cell stood at `own` and stands at `now`. */
const followed =
  (before: Grid, places: Places, own: Place, now: Place) =>
  (text: string, ...[column, row, lastColumn, lastRow]: readonly (string | undefined)[]): string => {
    const from = placeNamed(column!, row!);
    const to = lastColumn && lastRow ? placeNamed(lastColumn, lastRow) : from;
    const named = before.slice(from.row, to.row + 1).flatMap(each => each.slice(from.column, to.column + 1));
    const left = named.flatMap(({ cell }) => places.get(cell) ?? []);
    if (named.length === 0) return text;
    if (left.length === 0) return '#REF!';
    const rows = left.map(each => each.row);
    const columns = left.map(each => each.column);
    let [top, bottom] = [Math.min(...rows), Math.max(...rows)];
    let [start, end] = [Math.min(...columns), Math.max(...columns)];
    if (to === from) return nameOf(top, start);
    // A total means all between it and the headings, with what is put in at either end.
    const heading = (at: Place) => places.get(before[at.row]![at.column]?.cell as LosslessNode);
    if (own.row === to.row + 1) {
      bottom = Math.max(top, now.row - 1);
      if (from.row === 1) top = Math.min(top, (heading({ row: 0, column: from.column })?.row ?? top) + 1);
    }
    if (own.row === from.row && own.column === to.column + 1) {
      end = Math.max(start, now.column - 1);
      if (from.column === 1)
        start = Math.min(start, (heading({ row: own.row, column: 0 })?.column ?? start) + 1);
    }
    return `${nameOf(top, start)}:${nameOf(bottom, end)}`;
  };

const placeNamed = (letters: string, digits: string): Place => ({
  row: Number(digits) - 1,
  column: columnNamed(letters),
});

const nameOf = (row: number, column: number): string => `${columnLetters(column)}${row + 1}`;

interface FieldCode {
  readonly text: string;
  readonly write: (text: string) => void;
}

/** The codes of a cell's formulas; those of a table within the cell name its own cells. */
function codesIn(holder: LosslessNode): readonly FieldCode[] {
  return elements(holder).flatMap(each => {
    if (hasLocalName(each, 'tbl')) return [];
    if (!hasLocalName(each, 'p')) return codesIn(each);
    const codes = walk(each, 'instrText').map(node => ({
      text: textContent(node),
      write: (text: string) => void (opened(node).children = [escapeText(text)]),
    }));
    const simple = walk(each, 'fldSimple').map(node => ({
      text: attribute(node, 'instr') ?? '',
      write: (text: string) => setAttribute(node, attributeName(node, 'instr')!, text),
    }));
    return [...codes, ...simple].filter(({ text }) => formula.test(text));
  });
}
