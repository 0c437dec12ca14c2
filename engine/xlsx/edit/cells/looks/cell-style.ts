// Cells in one of the named styles that all workbooks have, or that somebody made.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellStylePatch } from '#xlsx/edit/data/formats/cell-style-patches.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { CellStyle, StylePatch } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { FormatWriter } from '#xlsx/package/write-formats.ts';
import { namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { definedPatch } from './style-definition.ts';
import { stylePatchOf } from './style-patch.ts';

/** What a style of that name says: in this workbook, or else in all. */
export function namedStylePatch(book: Workbook, name: string): StylePatch {
  const builtIn = builtInStyles.find(each => each.name === name);
  const own = namedStyles(book).find(each =>
    each.builtinId !== undefined && builtIn ? each.builtinId === builtIn.builtinId : each.name === name,
  );
  if (own) return definedPatch(own);
  if (builtIn) return cellStylePatch(builtIn, book.normalFont);
  throw new UserFacingError(tr('There is no style “{name}”.', { name }));
}

/** Gives the workbook a style of that name that looks like the cell, and the patch that applies it. */
export function defineStyle(editor: WorkbookEditor, name: string, style: CellStyle): StylePatch {
  const { book } = editor;
  const taken = [...namedStyles(book), ...builtInStyles].some(
    each => each.name.toLowerCase() === name.toLowerCase(),
  );
  if (taken) throw new UserFacingError(tr('There is a style named {name} already.', { name }));
  const { quotePrefix, checkbox, ...look } = stylePatchOf(style);
  const defines = { font: true, fill: true, border: true, numberFormat: true, alignment: true };
  const patch = { ...look, cellStyle: { name, defines } };
  changeParts(editor, parts => new FormatWriter(parts, book.part, book.formats).define(patch));
  return patch;
}
