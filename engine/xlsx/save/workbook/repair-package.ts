// Damage that every reader would ask about at each opening: types of parts that aren't there and links to them, and
// drawings that sheets name but the file lacks. A save leaves it out.
import type { PartList } from '#xlsx/package/part-list.ts';
import { elementChildren, keepChildren, localName, type RawElement } from '#xlsx/raw-xml/element.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';

const contentTypes = '[Content_Types].xml';
const drawn = /\/(?:drawing|vmlDrawing|image)$/;
/** The elements of a worksheet that show such a part. */
const showing = new Set(['drawing', 'legacyDrawing', 'legacyDrawingHF', 'drawingHF', 'picture']);

/** Whether there was anything to repair. */
export function repairPackage(parts: PartList, workbookPart: string): boolean {
  const typesRepaired = dropMissingTypes(parts);
  const linksRepaired = dropMissingLinks(parts, workbookPart);
  const sheets = parts.names().filter(name => /^xl\/worksheets\/[^/]+\.xml$/i.test(name));
  return (
    sheets.filter(sheet => dropMissingDrawings(parts, sheet)).length > 0 || typesRepaired || linksRepaired
  );
}

/** Links of the workbook that lead nowhere. Those that an element names stay with it. */
function dropMissingLinks(parts: PartList, workbookPart: string): boolean {
  const missing = parts.links(workbookPart).filter(({ part }) => !parts.has(part));
  if (missing.length === 0) return false;
  const markup = parts.text(workbookPart);
  const loose = missing.filter(
    ({ id }) => !markup.includes(`:id="${id}"`) && !markup.includes(`:id='${id}'`),
  );
  for (const { part } of loose) parts.unlink(workbookPart, part);
  return loose.length > 0;
}

function dropMissingTypes(parts: PartList): boolean {
  const isMissing = (each: RawElement) => {
    const name = each.attrs.get('PartName');
    return name !== undefined && !parts.has(name.replace(/^\//, ''));
  };
  if (!elementChildren(parts.read(contentTypes).root).some(isMissing)) return false;
  return keepChildren(parts.tree(contentTypes).root, each => !isMissing(each));
}

function dropMissingDrawings(parts: PartList, sheet: string): boolean {
  const missing = parts.links(sheet).filter(({ type, part }) => drawn.test(type) && !parts.has(part));
  if (missing.length === 0) return false;
  const ids = new Set(missing.map(link => link.id));
  const markup = sheetMarkup(parts.bytes(sheet));
  const isChanged = keepChildren(markup.root, ({ name, attrs }) => {
    const namesMissing = [...attrs].some(([each, value]) => each.endsWith(':id') && ids.has(value));
    return !showing.has(localName(name)) || !namesMissing;
  });
  if (isChanged) parts.set(sheet, markup.written([markup.rows]));
  for (const { part } of missing) parts.unlink(sheet, part);
  return true;
}
