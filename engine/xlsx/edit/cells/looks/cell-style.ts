// Cells in one of the named styles that all workbooks have, or that somebody made.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellStylePatch } from '#xlsx/edit/data/formats/cell-style-patches.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { CellStyle, CellStyleLink, StylePatch } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { FormatWriter } from '#xlsx/package/write-formats.ts';
import { namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { definedPatch } from './style-definition.ts';
import { stylePatchOf } from './style-patch.ts';

/** What a style says of its cells; all else they keep. */
export type StyleParts = CellStyleLink['defines'];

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

export function assertFreeStyleName(book: Workbook, name: string): void {
  const taken = [...namedStyles(book), ...builtInStyles].some(
    each => each.name.toLowerCase() === name.toLowerCase(),
  );
  if (taken) throw new UserFacingError(tr('There is a style named {name} already.', { name }));
}

const noParts = { font: false, fill: false, border: false, numberFormat: false };
const usualParts = { font: true, fill: true, border: true, numberFormat: true, alignment: true };

/** `look` is what it has beside the look of the cell. */
interface NewStyle {
  readonly name: string;
  readonly look?: StylePatch | undefined;
  readonly includes?: Partial<StyleParts> | undefined;
}

/** Gives the workbook a style that looks like the cell, and the patch that applies it. */
export function defineStyle(
  editor: WorkbookEditor,
  { name, look = {}, includes = usualParts }: NewStyle,
  style: CellStyle,
): StylePatch {
  const { quotePrefix, checkbox, ...own } = stylePatchOf(style);
  const { fill, pattern, gradient, ...cell } = own;
  const isFilled = 'fill' in look || look.pattern !== undefined || look.gradient !== undefined;
  return addStyle(editor, {
    ...cell,
    ...(!isFilled && { fill, pattern, gradient }),
    ...look,
    font: { ...own.font, ...look.font },
    borders: { ...own.borders, ...look.borders },
    protection: { ...own.protection, ...look.protection },
    cellStyle: { name, defines: { ...noParts, ...includes } },
  });
}

/** Another style that says the same. */
export function duplicateStyle(editor: WorkbookEditor, name: string, copy: string): void {
  const { cellStyle, ...look } = namedStylePatch(editor.book, name);
  addStyle(editor, { ...look, cellStyle: { name: copy, defines: cellStyle!.defines } });
}

function addStyle(editor: WorkbookEditor, patch: StylePatch): StylePatch {
  const { book } = editor;
  assertFreeStyleName(book, patch.cellStyle!.name);
  changeParts(editor, parts => new FormatWriter(parts, book.part, book.formats).define(patch));
  return patch;
}
