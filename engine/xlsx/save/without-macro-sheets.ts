// A workbook for the formats that may hold no macros: its macro sheets go, and names that call what only these may.
import { tr } from '#types/tr.ts';
import { removeTab } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { callsMacros } from './macro-names.ts';
import { saveWorkbook } from './save-workbook.ts';

/** The bytes of the workbook without them; the same bytes where there are none. */
export function withoutMacroSheets(bytes: Uint8Array): Uint8Array {
  const opened = parseXlsx(bytes);
  const editor = new WorkbookEditor(opened);
  editor.transact(tr('Save'), () => {
    for (const sheet of opened.otherSheets) if (sheet.kind === 'macro') removeTab(editor, sheet);
    const isKept = (formula: string) => !callsMacros(formula) && formula !== '#REF!';
    const before = new Set(opened.names.filter(({ formula }) => formula === '#REF!').map(({ name }) => name));
    const names = editor.book.names.filter(({ name, formula }) => before.has(name) || isKept(formula));
    if (names.length < editor.book.names.length) editor.changeBook({ names });
  });
  return editor.book === opened ? bytes : saveWorkbook(editor.book, opened);
}
