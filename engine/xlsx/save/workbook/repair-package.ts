// Damage that every reader would ask about at each opening: types of parts that aren't there and links to them, and
// drawings that sheets name but the file lacks. A save leaves it out.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { keepChildren, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { contentTypesPart } from '#core/package/content-types.ts';
import { mendThemes } from '#drawing/theme/mend-themes.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { missingEntries } from '#xlsx/read/repair/missing-entries.ts';

const drawn = /\/(?:drawing|vmlDrawing|image)$/;
/** The elements of a worksheet that show such a part. */
const showing = new Set(['drawing', 'legacyDrawing', 'legacyDrawingHF', 'drawingHF', 'picture']);

/** Whether there was anything to repair. */
export function repairPackage(parts: WorkbookParts, workbookPart: string): boolean {
  const typesRepaired = dropMissingTypes(parts);
  const linksRepaired = dropMissingLinks(parts, workbookPart);
  const themesMended = mendThemes(parts);
  const sheets = parts.partNames().filter(name => /^xl\/worksheets\/[^/]+\.xml$/i.test(name));
  const repaired = sheets.filter(sheet => {
    const cellsRepaired = mendCells(parts, sheet);
    return dropMissingDrawings(parts, sheet) || cellsRepaired;
  });
  return repaired.length > 0 || typesRepaired || linksRepaired || themesMended;
}

const cellTag = /<(?:[\w.-]+:)?c\s[^<>]*>/g;
const sharedText = /(<(?:[\w.-]+:)?c\s[^<>]*?\bt=["'])s(["'][^<>]*>\s*<(?:[\w.-]+:)?v\s*>)\s*(\d+)\s*(?=<)/g;

/** Cells that name a format that isn't there get the first one, and those that name a text an empty one. */
function mendCells(parts: WorkbookParts, sheet: string): boolean {
  const counts = missingEntries(parts.partVersion(sheet));
  if (!counts) return false;
  const mended = parts
    .text(sheet)
    .replace(cellTag, tag =>
      tag.replace(/\ss=["'](\d+)["']/, (style, index) => (Number(index) < counts.formats ? style : '')),
    )
    .replace(sharedText, (cell, open, rest, index) =>
      Number(index) < counts.texts ? cell : `${open}str${rest}`,
    );
  parts.setText(sheet, mended);
  return true;
}

/** Links of the workbook that lead nowhere. Those that an element names stay with it. */
function dropMissingLinks(parts: WorkbookParts, workbookPart: string): boolean {
  const missing = missingLinks(parts, workbookPart);
  if (missing.length === 0) return false;
  const markup = parts.text(workbookPart);
  const loose = missing.filter(
    ({ id }) => !markup.includes(`:id="${id}"`) && !markup.includes(`:id='${id}'`),
  );
  parts.unlink(workbookPart, new Set(loose.map(({ id }) => id)));
  return loose.length > 0;
}

const missingLinks = (parts: WorkbookParts, from: string) =>
  parts.relationships(from).filter(({ target, external }) => !external && !parts.has(target));

function dropMissingTypes(parts: WorkbookParts): boolean {
  const isMissing = (element: LosslessNode) => {
    const name = attribute(element, 'PartName');
    return name !== undefined && !parts.has(name.replace(/^\//, ''));
  };
  if (!elements(first(parts.read(contentTypesPart))!).some(isMissing)) return false;
  const types = first(parts.write(contentTypesPart))!;
  for (const each of elements(types)) if (isMissing(each)) remove(types, each);
  return true;
}

function dropMissingDrawings(parts: WorkbookParts, sheet: string): boolean {
  const missing = missingLinks(parts, sheet).filter(({ type }) => drawn.test(type));
  if (missing.length === 0) return false;
  const ids = new Set(missing.map(link => link.id));
  const markup = sheetMarkup(parts.bytes(sheet));
  const isChanged = keepChildren(markup.root, entry => {
    const namesMissing = attributeEntries(entry).some(
      ([each, value]) => each.endsWith(':id') && ids.has(value),
    );
    return !showing.has(localName(entry)) || !namesMissing;
  });
  if (isChanged) parts.take(sheet, markup.written([markup.rows]));
  parts.unlink(sheet, ids);
  return true;
}
