// Show Report Filter Pages: a sheet for each item of a report filter, with the report as that item alone leaves it.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { tr } from '#types/tr.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { copyName, validateSheetName } from '#xlsx/edit/sheets/sheet-names.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { itemTexts } from '#xlsx/pivots/layout/item-texts.ts';
import { definitionOf } from '#xlsx/pivots/reports.ts';
import { freeReportName, reportType } from './insert-report.ts';
import { formerReport, writeReport } from './write-report.ts';

/** `field` is the number of the report filter. Call it within a step. */
export function showFilterPages(editor: WorkbookEditor, home: Sheet, part: string, field: number): void {
  const { book } = editor;
  assertEditable(book, part);
  const { fields, pages } = definitionOf(book, part);
  // Checked before the loop, so a wrong field number leaves no sheets behind.
  if (!pages.some(page => page.field === field))
    throw new PivotTableError(tr('Only a field among the report filters has pages.'));
  // The copies go to new sheets, where no cells of a former report have to make way; hence no
  // area.
  const before = { ...formerReport(book, home, part), area: undefined };
  const texts = itemTexts(book, part, field, editor.options.locale);
  const markup = book.package.bytes(part);
  const cache = book.package.related(part, 'pivotCacheDefinition')!;
  // Here place counts a field's items in their order, while index picks the text. If the first
  // item has index 2, its sheet is named by texts[2] but its filter is set to 0. Items passed over
  // still count for place.
  for (const [place, { index, isHidden }] of fields[field]!.items.entries()) {
    if (index === undefined || isHidden) continue;
    // Book and home sheet are read anew in each turn: the sheets inserted before have taken names
    // and may have shifted the home tab.
    const sheet = insertSheet(editor, pageName(editor.book, texts[index] ?? ''), editor.sheet(home).tab);
    const name = freeReportName(editor.book);
    const copy = changeParts(editor, parts => {
      const made = parts.add('xl/pivotTables/pivotTable1.xml', markup, reportType);
      parts.relate(made, 'pivotCacheDefinition', cache);
      parts.relate(sheet.part, 'pivotTable', made);
      return made;
    });
    editPart(editor, copy, root => {
      setAttribute(root, 'name', name);
      // A pageField names its item by position in the field's list, so it gets place and not
      // index. Other report filters keep their choice.
      for (const each of elements(first(root, 'pageFields'), 'pageField'))
        if (attribute(each, 'fld') === String(field)) setAttribute(each, 'item', place);
      return true;
    });
    writeReport(editor, sheet, copy, before);
  }
  editor.changeBook({ activeSheet: home.id });
}

/** As near to the item's text as the name of a sheet can be. */
function pageName(book: Workbook, text: string): string {
  // Brackets, colons, asterisks, question marks and slashes can't stand in a sheet name, nor
  // apostrophes at its ends, and 31 characters are the most. "Q1/Q2" becomes "Q1-Q2"; a text that
  // leaves nothing becomes "-".
  const usual =
    text
      .replace(/[[\]:*?/\\]/g, '-')
      .replace(/^'+|'+$/g, '')
      .slice(0, 31)
      .trim() || '-';
  return validateSheetName(book, usual) ? copyName(book, usual) : usual;
}
