// A workbook made of cells on the clipboard.

import { finished } from '#core/bytes/paced.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';
import { arrivedCells, type CarriedCells } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { type PlacedCell, pastingTable } from '#xlsx/edit/clipboard/other-programs/paste-table.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { emptyWorkbook } from './empty-workbook.ts';

const coreType = 'application/vnd.openxmlformats-package.core-properties+xml';
const coreRelationship =
  'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties';
/**
 * The markup in `describe` uses all four of these prefixes; one that isn't declared here would
 * make the part unreadable as XML.
 */
const coreNamespaces =
  'xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"';

/**
 * One author and one time serve twice: as creator and last modifier, and as the dates of creation
 * and change.
 */
export interface CreatedBy {
  readonly author: string;
  readonly at: Date;
}

/**
 * Only the cell A1: copied cells are placed from there on, wherever they stood in their own sheet.
 */
const corner = { top: 1, left: 1, bottom: 1, right: 1 };

/** `cells` come from a worksheet, or are those of a table in another program. */
export function workbookOfCells(
  cells: CarriedCells | readonly PlacedCell[],
  properties: CreatedBy,
): Uint8Array {
  const editor = new WorkbookEditor(emptyWorkbook(`${tr('Sheet')}1`));
  const [{ id }] = editor.book.sheets;
  // Cells from a worksheet are told by their `range`, which a plain list of placed cells doesn't
  // have.
  if ('range' in cells) {
    const copied = arrivedCells(editor.book, cells);
    const plain = { operation: 'none', skipBlanks: false, transpose: false } as const;
    // Column widths are a part of their own, pasted in a second pass after the cells.
    for (const part of ['all', 'widths'] as const)
      pasteSpecial(editor, id, corner, copied, { part, ...plain });
  } else {
    // The table starts at A1, too. An empty list comes this way and leaves the sheet empty.
    editor.transact('', () => finished(pastingTable(editor, id, { row: 1, column: 1 }, cells)));
  }
  describe(editor, properties);
  return saveWorkbook(editor.book, editor.saved);
}

export const blankWorkbook = (properties: CreatedBy): Uint8Array => workbookOfCells([], properties);

/** The properties that tell who made the workbook, and when. */
function describe(editor: WorkbookEditor, { author, at }: CreatedBy): void {
  // The milliseconds are cut off: 2026-02-01T09:30:05.123Z becomes 2026-02-01T09:30:05Z. An
  // invalid date makes `toISOString` throw, so no file is made.
  const date = (name: string) =>
    `<dcterms:${name} xsi:type="dcterms:W3CDTF">${at.toISOString().slice(0, 19)}Z</dcterms:${name}>`;
  // The name is free text, and a “&” or “<” in it would break the markup.
  const name = escapeXml(author);
  // Without an author both elements are left out, rather than written empty.
  const people = name && `<dc:creator>${name}</dc:creator><cp:lastModifiedBy>${name}</cp:lastModifiedBy>`;
  const core = `<cp:coreProperties ${coreNamespaces}>${people}${date('created')}${date('modified')}</cp:coreProperties>`;
  // The inner call runs first: it adds the part, and what it returns is the target of the
  // relationship.
  editor.transact('', () =>
    changeParts(editor, parts =>
      parts.relate('', coreRelationship, parts.add('docProps/core.xml', core, coreType)),
    ),
  );
}
