// Keeps with a range where its text came from, as other office programs know it.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { sameNamespace, serialize } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { relationship } from '#xlsx/edit/markup/relationship.ts';
import { nameFromLabel, validateDefinedName } from '#xlsx/edit/workbook/names.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { queryTablesOn, removeQueryTable } from './query-tables.ts';
import { rangeFormula } from './range-name.ts';
import { fileName, type TextSource, textSourceElement } from './text-source.ts';

const namespace = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const typeOf = (kind: string) => `application/vnd.openxmlformats-officedocument.spreadsheetml.${kind}+xml`;
/** A text file, among the kinds of connections. */
const textConnection = 6;
/** Programs of this version and later know the connection. */
const version = 8;

/** Cells keep the look that they have. */
const plainLook = {
  applyNumberFormats: 0,
  applyBorderFormats: 0,
  applyFontFormats: 0,
  applyPatternFormats: 0,
  applyAlignmentFormats: 0,
  applyWidthHeightFormats: 0,
};

/** Takes the place of what was imported there before. Call it within the step that fills the range. */
export function connectText(editor: WorkbookEditor, ref: SheetRef, range: Range, source: TextSource): void {
  // Read once before any change; the steps below need just its id, name and part.
  const sheet = editor.sheet(ref);
  // One shared cell is enough for an earlier import to go, and it goes before the new connection
  // and name are made.
  for (const earlier of queryTablesOn(editor.book, sheet)) {
    if (rangesMeet(earlier.range, range)) removeQueryTable(editor, earlier);
  }
  const connection = addConnection(editor, range, source);
  // The name belongs to this sheet, so another sheet may use the same one. tr('Data') steps in
  // where the label gives no name.
  const name = freeName(editor, sheet.id, nameFromLabel(fileStem(source.path)) ?? tr('Data'));
  editor.changeBook({
    names: [
      ...editor.book.names,
      { name, formula: rangeFormula(sheet.name, range), sheet: sheet.id, hidden: false },
    ],
  });
  // The element holds no address: the defined name above is what ties it to the range. Without
  // listed fields, readColumns takes the columns in order, so B2:C4 shows fields 0 and 1 of 2
  // known.
  const attributes = { name: escapedText(name), connectionId: connection, autoFormatId: 16, ...plainLook };
  const query = serialize(create('queryTable', { xmlns: namespace, ...attributes }));
  const part = changeParts(editor, parts =>
    parts.add('xl/queryTables/queryTable1.xml', query, typeOf('queryTable')),
  );
  relationship(editor, sheet.part, 'queryTable', part);
}

const fileStem = (path: string) => fileName(path).replace(/\.[^.]*$/, '');

/** Names may have 255 characters; a number has room behind these. */
const longestStem = 240;

/**
 * Tries Prices, then Prices_1, Prices_2 and so on until validateDefinedName has no objection, so
 * `wanted` must be a name that a number can make acceptable.
 */
function freeName(editor: WorkbookEditor, sheet: number, wanted: string): string {
  const stem = wanted.slice(0, longestStem);
  let name = stem;
  for (let number = 1; validateDefinedName(editor.book, name, sheet); number++) name = `${stem}_${number}`;
  return name;
}

/** Gives the new connection's number. */
function addConnection(editor: WorkbookEditor, range: Range, source: TextSource): number {
  const { book } = editor;
  const part = book.package.related(book.part, 'connections') ?? 'xl/connections.xml';
  if (!book.package.has(part)) {
    changeParts(editor, parts =>
      parts.add(part, `<connections xmlns="${namespace}"/>`, typeOf('connections')),
    );
    // Linked just when the part is new; a second import finds it and adds its connection there.
    relationship(editor, book.part, 'connections', part);
  }
  let id = 1;
  editPart(editor, part, root => {
    const known = elements(root);
    // One above the highest number: 1 and 4 give 5, gaps stay, and an unreadable id counts as 0.
    // An empty list gives 1.
    id = Math.max(0, ...known.map(each => Number(attribute(each, 'id')) || 0)) + 1;
    // Names are compared in their stored, escaped form and without regard to case, so prices
    // beside Prices becomes prices1.
    const taken = new Set(known.map(each => attribute(each, 'name')?.toLowerCase()));
    const stem = escapedText(fileStem(source.path));
    let name = stem;
    for (let number = 1; taken.has(name.toLowerCase()); number++) name = `${stem}${number}`;
    // The source is told how many columns the range has, 2 for B2:C4.
    const text = textSourceElement(
      root,
      source,
      range.right - range.left + 1,
      editor.options.locale ?? 'en-US',
    );
    const attrs = { id, name, type: textConnection, refreshedVersion: version, background: 1, saveData: 1 };
    root.children.push(create(sameNamespace(root, 'connection'), attrs, [text]));
    return true;
  });
  return id;
}
