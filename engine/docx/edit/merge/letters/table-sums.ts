// Formulas in a letter's tables, such as totals: they follow what the list says in the cells.
import { elements, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { withResult } from '#docx/edit/references/fields/write-result.ts';
import { bookmarkNamed } from '#docx/edit/references/results/bookmark-texts.ts';
import { numbersAround } from '#docx/edit/references/results/cell-numbers.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { type GridCell, tableGrid } from '#docx/edit/tables/grid/table-grid.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { formulaResult, numberReader } from '#docx/read/fields/values/formula.ts';
import { hasMergeFields } from './merged-headers.ts';
import type { MergedRecord } from './merged-text.ts';

/** Call this before the fields are filled, and the answer behind that. */
export function sumsOfRecord(copy: LosslessNode, edit: WordEdit): (record: MergedRecord) => void {
  // The filter looks for merge fields, so it has to run while the copy still has them. It keeps
  // the nodes themselves, not clones, and the function returned reads these same tables again once
  // the record's text is in them.
  const tables = walk(copy, 'tbl').filter(hasMergeFields);
  return record => {
    for (const table of tables) {
      const grid = tableGrid(table);
      // Cells go row by row, and each gets its numbers from a new call, made after the formulas of
      // the cells before it were written.
      for (const cell of grid.flat()) addUp({ grid, cell }, record, edit);
    }
  };
}

/** Those of a table within the cell count by its own cells. */
const paragraphsIn = (cell: LosslessNode): readonly LosslessNode[] =>
  elements(cell).flatMap(each =>
    hasLocalName(each, 'p') ? [each] : hasLocalName(each, 'tbl') ? [] : paragraphsIn(each),
  );

interface Place {
  readonly grid: readonly (readonly GridCell[])[];
  readonly cell: GridCell;
}

function addUp(place: Place, { bookmarks, decimal }: MergedRecord, edit: WordEdit): void {
  const { read, isShare, money } = numberReader(decimal);
  const cells = numbersAround(place, read);
  // A name set for this record wins over a bookmark of the document. A text that doesn't read as a
  // number counts as 0, while an unknown name stays undefined, so the formula can tell the two
  // apart.
  const named = (name: string) => {
    const text = bookmarks.get(name.toLowerCase()) ?? bookmarkNamed(edit.document, name)?.text;
    return text === undefined ? undefined : (read(text) ?? 0);
  };
  // Undefined stands both for an item that is no formula and for a formula without a result;
  // either way the item stays as it is.
  const sumOf = (item: InlineItem) => {
    const [code] = codePieces(item) ?? [];
    const isFormula = typeof code === 'string' && /^\s*=/.test(code);
    return isFormula
      ? formulaResult(code, { named, cells, isShare, money, ...(decimal && { decimal }) })
      : undefined;
  };
  for (const paragraph of paragraphsIn(place.cell.cell)) {
    if (walk(paragraph, 'instrText').length === 0 && walk(paragraph, 'fldSimple').length === 0) continue;
    const items = flattenInline(paragraph);
    const sums = items.map(sumOf);
    // Without any result the paragraph isn't rebuilt at all.
    if (sums.every(sum => sum === undefined)) continue;
    // Sums and items share their positions: with sums of undefined and "12", the first item is
    // kept and the second shows 12.
    const written = items.map((item, at) =>
      sums[at] === undefined ? item : withResult(item, sums[at], edit.prefix),
    );
    rebuildInline(paragraph, written, edit.nextId);
  }
}
