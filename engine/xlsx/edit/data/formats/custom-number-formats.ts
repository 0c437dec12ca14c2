// Number formats that somebody wrote: which there are, and taking one away.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import { tr } from '#types/tr.ts';
import { patchedFormat } from '#xlsx/edit/cells/looks/style-patch.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { followStylesheet } from '#xlsx/edit/workbook/change-theme.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { settleList } from '#xlsx/markup/settle-list.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Ids below are those of built-in formats. */
const firstOwnId = 164;
const everywhere = { top: 1, left: 1, bottom: lastRow, right: lastColumn };

/** The codes that the file lists, and those that edits brought to cells since. */
export function customNumberFormats(book: Workbook): readonly string[] {
  const source = book.package;
  const part = source.related(book.part, 'styles');
  const list = part && first(storedRoot(source, part), 'numFmts');
  const stored = elements(list || undefined, 'numFmt')
    .filter(each => Number(attribute(each, 'numFmtId')) >= firstOwnId)
    .map(each => attribute(each, 'formatCode') ?? '');
  // Indexes of styles, not codes: many cells share a style, so each is looked up once below.
  const used = new Set<number>();
  for (const { cells } of book.sheets) {
    // `restyle` serves as a walk over the cells here: the callback notes each index and hands it
    // back as it was, and it runs on a fork.
    cells.fork().restyle(everywhere, index => {
      used.add(index);
      return index;
    });
  }
  // Styles below `storedCount` are passed over, and so are codes with a built-in id. With a
  // `storedCount` of 12 and 3, 12 and 14 in use, only 12 and 14 are looked at.
  const made = [...used]
    .filter(index => index >= book.formats.storedCount)
    .map(index => book.formats.style(index).numberFormat)
    .filter(code => builtInFormatId(code) === undefined);
  // A code found both ways is listed once, at its place among the stored ones.
  return [...new Set([...stored, ...made])];
}

/** Cells that had the format are General from then on. False for a code that is built in or isn't there. */
export function deleteNumberFormat(editor: WorkbookEditor, code: string): boolean {
  // Asked before the transaction begins, so a code that isn't listed leaves no step behind.
  if (!customNumberFormats(editor.book).includes(code)) return false;
  editor.transact(tr('Delete Number Format'), () => {
    const { formats, theme } = editor.book;
    // Takes a style's index to the one that replaces it. Styles with another format keep their
    // index, so the same function does for cells, rows and columns.
    const next = (index: number) =>
      formats.style(index).numberFormat === code
        ? patchedFormat(formats, index, { numberFormat: 'General' }, theme)
        : index;
    for (const sheet of editor.book.sheets) {
      editor.restyleCells(sheet, everywhere, next);
      // Rows and columns have styles of their own, kept in runs. Each run keeps its extent and
      // gets only a new value.
      const lines = (styles: typeof sheet.rowStyles) =>
        styles.patch(styles.runs().map(run => ({ ...run, value: next(run.value) })));
      editor.changeSheet(sheet, {
        rowStyles: lines(sheet.rowStyles),
        columnStyles: lines(sheet.columnStyles),
      });
    }
    dropStored(editor, code);
    // The format of all cells that aren't stored may have had it, too.
    followStylesheet(editor);
  });
  return true;
}

/**
 * Takes the code out of the stylesheet's own list. The same code may be listed under several ids,
 * so all of them are collected before any reference is changed.
 */
function dropStored(editor: WorkbookEditor, code: string): void {
  const { book } = editor;
  const part = book.package.related(book.part, 'styles');
  if (!part) return;
  editPart(editor, part, root => {
    const list = first(root, 'numFmts');
    const gone = elements(list, 'numFmt').filter(
      entry => attribute(entry, 'formatCode') === code && Number(attribute(entry, 'numFmtId')) >= firstOwnId,
    );
    if (!list || gone.length === 0) return false;
    const ids = new Set(gone.map(entry => attribute(entry, 'numFmtId')));
    // Both lists can refer to a format by its id. Without this step they would name ids whose
    // entries are gone; 0 is General.
    for (const name of ['cellXfs', 'cellStyleXfs']) {
      for (const entry of elements(first(root, name), 'xf')) {
        if (ids.has(attribute(entry, 'numFmtId'))) setAttribute(entry, 'numFmtId', '0');
      }
    }
    keepChildren(list, each => !gone.includes(each));
    settleList(root, 'numFmts');
    return true;
  });
}
