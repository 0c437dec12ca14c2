// The road of workbooks: read, every sheet laid out, saved, a cell typed into and read again.
import { sheetScenes } from '#tools/picture/sheet-scenes.ts';
import { comparedReports } from '#tools/sheets/compare-reports.ts';
import { recalculated } from '#tools/sheets/recalculated.ts';
import { emuPerPoint } from '#types/units.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { namedObjects } from '#xlsx/edit/objects/object-named.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { diagramShapes } from './diagram-shapes.ts';
import type { Road } from './road.ts';
import type { SurveyRow } from './row.ts';

/** Far from everything that a sheet usually holds. */
const [row, column] = [9000, 200];

/**
 * The steps share one parsed book and one editor over it. Saving hands over both the editor's
 * present book and the book as parsed, so an edit made earlier on the same road is part of what a
 * later save writes.
 */
export const road: Road = async bytes => {
  const book = parseXlsx(bytes);
  // A workbook isn't open before the cells of a sheet can be shown; the window offers to repair it otherwise.
  void book.sheets[0]?.cells;
  const editor = new WorkbookEditor(book);
  return {
    async show() {
      // Sheet keys count from 0 but the scenes are asked for from 1. The scenes themselves are
      // dropped: here it matters only that laying out doesn't throw.
      for (const index of book.sheets.keys()) sheetScenes(bytes, index + 1);
      return book.sheets.length;
    },
    save: async () => saveWorkbook(editor.book, book),
    async edit(word) {
      const sheet = editor.book.sheets[0];
      if (!sheet) return undefined;
      setInput(editor, sheet, row, column, word);
      return saveWorkbook(editor.book, book);
    },
    // Looks in the book parsed from this road's own bytes, not in the editor's. To check an edit,
    // the bytes that it returned have to be opened as a new road.
    holds: async word => book.sheets[0]?.cells.at(row, column)?.value === word,
    async measure(): Promise<SurveyRow['measures']> {
      // Recalculates a separate parse, not the book that the editor was made from.
      const results = recalculated(parseXlsx(bytes));
      const equal = results.filter(result => result.equal).length;
      const reports = comparedReports(book);
      // Adds up over all reports: 3 of 4 and 5 of 5 become 8 of 9.
      const sum = (of: 'equal' | 'compared') => reports.reduce((all, report) => all + report[of], 0);
      const frames = book.sheets.flatMap(sheet => {
        const owner = book.package.related(sheet.part, 'drawing');
        return owner === undefined
          ? []
          : namedObjects(book, sheet).flatMap(({ id, kind, box: { width, height } }) =>
              kind === 'frame'
                ? [{ owner, id, size: { width: width * emuPerPoint, height: height * emuPerPoint } }]
                : [],
            );
      });
      // A measure with nothing to compare is left out rather than given as 0 of 0, so the table
      // doesn't list it for this document.
      return {
        ...diagramShapes(bytes, frames),
        ...(results.length > 0 && { values: [equal, results.length] as const }),
        ...(reports.length > 0 && { pivotCells: [sum('equal'), sum('compared')] as const }),
      };
    },
  };
};
