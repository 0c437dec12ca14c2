// Links on cells: made, changed and taken away.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, putChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank, restyled, setInput } from '#xlsx/edit/cells/enter.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { rangesBeside } from '#xlsx/edit/markup/range-lists.ts';
import { assertAllowed, assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet, rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { CellStyleLink } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type CellLink, linkAt, sheetLinks } from '#xlsx/read/links.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

const styleOf = (name: string, builtinId: number, all: boolean): CellStyleLink => ({
  name,
  builtinId,
  defines: { font: true, fill: all, border: all, numberFormat: all },
});
const linkStyle = styleOf('Hyperlink', 8, false);
const normalStyle = styleOf('Normal', 0, true);

/** Where a link leads: out of the workbook, to a place in it, or to a place in another document. */
export interface LinkTarget {
  /** An address outside, such as that of a page or file. */
  readonly address?: string;
  /** Such as `Sheet2!A1`, or a name. */
  readonly location?: string;
  readonly tip?: string;
}

export const linkLook = {
  cellStyle: linkStyle,
  font: { color: { theme: 10 }, underline: 'single' },
} as const;

/** Gives the cells one link in place of those that they had; an empty first cell shows the text. */
export function insertHyperlink(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  target: LinkTarget,
  text?: string,
): void {
  if (!target.address && !target.location) {
    throw new UserFacingError(tr('A link needs an address, or a place in this workbook.'));
  }
  assertAllowed(editor.sheet(ref), 'insertHyperlinks');
  editor.transact(tr('Hyperlink'), () => {
    const { top, left } = range;
    const firstCell = cellOrBlank(editor, ref, top, left);
    assertCellsEditable(editor.sheet(ref), [firstCell], editor.openedRanges(ref));
    if (text !== undefined && text !== String(firstCell.value ?? '')) setInput(editor, ref, top, left, text);
    putLink(editor, ref, range, target, text);
    editor.putCell(ref, restyled(editor, cellOrBlank(editor, ref, top, left), linkLook));
  });
}

/** Writes the link beside the cells, whose look stays. Call it within a step. */
export const putLink = (
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  target: LinkTarget,
  display?: string,
): void => putLinks(editor, ref, [{ range, target, ...(display !== undefined && { display }) }]);

export interface NewLink {
  readonly range: Range;
  readonly target: LinkTarget;
  readonly display?: string;
}

/** The same for any number of links at once. */
export function putLinks(editor: WorkbookEditor, ref: SheetRef, links: readonly NewLink[]): void {
  dropLinks(
    editor,
    ref,
    links.map(({ range }) => range),
  );
  const { part } = editor.sheet(ref);
  const ids = changeParts(editor, parts =>
    links.map(({ target: { address } }) => address && parts.relateOutside(part, 'hyperlink', address)),
  );
  editSheetMarkup(editor, ref, root => {
    const prefix = ids.some(Boolean) && relationshipsPrefix(root);
    const made = links.map(({ range, target: { location, tip }, display }, at) =>
      create(sameNamespace(root, 'hyperlink'), {
        ref: rangeText(range),
        ...(ids[at] && { [`${prefix}:id`]: ids[at] }),
        location,
        tooltip: tip || undefined,
        display: display || undefined,
      }),
    );
    ensureChild(root, 'hyperlinks').children.push(...made);
    return true;
  });
}

/** The prefix under which the sheet names links to other parts; it gets the usual one where it has none. */
export function relationshipsPrefix(root: LosslessNode): string {
  const known = attributeEntries(root).find(
    ([name, value]) => name.startsWith('xmlns:') && /\/officeDocument\/(?:2006\/)?relationships$/.test(value),
  );
  if (known) return known[0].slice(6);
  setAttribute(root, 'xmlns:r', relationships);
  return 'r';
}

/** The links that lie on any of the cells. */
export function linksOn(book: Workbook, sheet: Sheet, ranges: readonly Range[]): readonly CellLink[] {
  return sheetLinks(book, sheet).filter(link => ranges.some(range => rangesMeet(range, link.range)));
}

/** Takes the links off the cells. With `clearFormats`, the first cell of each looks like plain text again. */
export function removeHyperlinks(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  clearFormats = true,
): void {
  const sheet = editor.sheet(ref);
  const links = linksOn(editor.book, sheet, ranges);
  const firstCells = links.map(({ range }) => cellOrBlank(editor, ref, range.top, range.left));
  assertCellsEditable(sheet, [...firstCells, ...guarded(sheet, ranges)], editor.openedRanges(ref));
  if (links.length === 0) return;
  editor.transact(tr('Remove Hyperlink'), () => {
    dropLinks(editor, ref, ranges);
    if (!clearFormats) return;
    const plain = { cellStyle: normalStyle, font: { color: { theme: 1 }, underline: null } } as const;
    // Who may make links on a protected sheet may also take their look away.
    for (const cell of firstCells) editor.putCell(ref, restyled(editor, cell, plain));
  });
}

function guarded({ protection, cells }: Sheet, ranges: readonly Range[]): readonly Cell[] {
  const found: Cell[] = [];
  if (protection) for (const range of ranges) cells.forEachIn(range, cell => found.push(cell));
  return found;
}

/** A link that reaches beyond the cells keeps the others. Call it within a step. */
export function dropLinks(editor: WorkbookEditor, ref: SheetRef, ranges: readonly Range[]): void {
  const sheet = editor.sheet(ref);
  if (linksOn(editor.book, sheet, ranges).length === 0) return;
  const gone = new Set<string>();
  editSheetMarkup(editor, ref, root => {
    const list = first(root, 'hyperlinks')!;
    const entries = elements(list);
    const kept = entries.flatMap(link =>
      rangesBeside(rangesIn(attribute(link, 'ref') ?? ''), ranges).map(range => {
        const part = cloneTree(link);
        setAttribute(part, 'ref', rangeText(range));
        return part;
      }),
    );
    const ids = new Set(kept.flatMap(link => linkId(link) ?? []));
    for (const link of entries) {
      const id = linkId(link);
      if (id && !ids.has(id)) gone.add(id);
    }
    const next = kept.length > 0 ? { ...list, children: kept } : undefined;
    putChild(root, 'hyperlinks', next);
    return true;
  });
  if (gone.size > 0) changeParts(editor, parts => parts.unlink(sheet.part, gone));
}

export const linkId = (element: LosslessNode): string | undefined =>
  attributeEntries(element).find(([name]) => name.endsWith(':id'))?.[1];

/** What a dialog begins with: the link of the cell. */
export const hyperlinkAt = (
  book: Workbook,
  sheet: Sheet,
  row: number,
  column: number,
): LinkTarget | undefined => {
  const link = linkAt(book, sheet, row, column);
  if (!link) return undefined;
  const { target, location, tip } = link;
  return { ...(target && { address: target }), ...(location && { location }), ...(tip && { tip }) };
};

const address = /^(?:(?:https?|ftp):\/\/[^\s/?#]+\.?[^\s]*|mailto:[^\s@]+@[^\s@]+|www\.[^\s.]+\.[^\s]+)$/i;
const mailbox = /^[\w.+-]+@[\w-]+(?:\.[\w-]+)+$/;

/** The address that a typed text stands for; nothing for any other text. */
export function typedAddress(text: string): string | undefined {
  const typed = text.trim();
  if (mailbox.test(typed)) return `mailto:${typed}`;
  if (!address.test(typed)) return undefined;
  return /^www\./i.test(typed) ? `http://${typed}` : typed;
}

/** Makes a typed internet address a link. Whether it did: a protected sheet may not allow it. */
export function autoCorrectLink(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  text: string,
): boolean {
  const target = typedAddress(text);
  const sheet = editor.sheet(ref);
  if (!target || (sheet.protection && !sheet.protection.allow.insertHyperlinks)) return false;
  insertHyperlink(
    editor,
    ref,
    { top: row, left: column, bottom: row, right: column },
    { address: target },
    text,
  );
  return true;
}
