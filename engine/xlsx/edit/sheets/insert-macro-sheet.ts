// A new sheet for macros of the old kind. It can be looked at here, and written in programs that run such macros.
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { assertStructureEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import type { OtherSheet } from '#xlsx/model/workbook.ts';
import { emptySheet } from '#xlsx/read/empty-sheet.ts';
import { placeTabs } from './tab-order.ts';

/**
 * The content type under which the part is added. The test of new macro sheets looks for it in the
 * saved [Content_Types].xml.
 */
const type = 'application/vnd.ms-excel.macrosheet+xml';

/**
 * The row height is written into the markup, so a saved macro sheet reads back with the same
 * default height that its empty sheet has here.
 */
const markup = (rowHeight: number) =>
  `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n<xm:macrosheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" xmlns:xm="http://schemas.microsoft.com/office/excel/2006/main"><dimension ref="A1"/><sheetViews><sheetView workbookViewId="0"/></sheetViews><sheetFormatPr defaultRowHeight="${rowHeight}"/><sheetData/><pageMargins left="0.7" right="0.7" top="0.75" bottom="0.75" header="0.3" footer="0.3"/></xm:macrosheet>`;

/** Puts it before the tab with the given place, or at the end, and shows it. */
export function insertMacroSheet(editor: WorkbookEditor, before?: number): OtherSheet {
  assertStructureEditable(editor.book);
  return editor.transact(tr('Insert Macro Sheet'), () => {
    const { book } = editor;
    const tabs = tabsInOrder(book);
    // Names are compared in lower case, as `validateSheetName` does. With "macro1" already there,
    // the loop below goes on to Macro2.
    const taken = new Set(tabs.map(tab => tab.name.toLowerCase()));
    const nameOf = (number: number) => tr('Macro{number}', { number });
    let number = 1;
    while (taken.has(nameOf(number).toLowerCase())) number++;
    const empty = emptySheet(book, nameOf(number));
    const { id, name, state, defaultRowHeight } = empty;
    const bytes = new TextEncoder().encode(markup(defaultRowHeight));
    // Unlike `insertSheet`, which leaves the part to the save, this adds it at once. The sheet
    // below records the name that comes back, not the one asked for.
    const part = changeParts(editor, parts => parts.add('xl/macrosheets/sheet1.xml', bytes, type));
    // The place is -1 only until `placeTabs` has put the sheet in the row of tabs.
    const made: OtherSheet = {
      kind: 'macro',
      id,
      name,
      state,
      part,
      tab: -1,
      // Reading gives the empty sheet made above, joined to its part.
      read: () => ({ ...empty, part }),
    };
    // A `before` of 0 puts it first, since `??` gives way only to a place that is left out.
    placeTabs(editor, tabs.toSpliced(before ?? tabs.length, 0, made));
    editor.changeBook({ activeSheet: id });
    return made;
  });
}
