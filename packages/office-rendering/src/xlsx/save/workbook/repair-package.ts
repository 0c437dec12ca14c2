// Damage that every reader would ask about at each opening: types of parts that aren't there, and drawings that sheets
// name but the file lacks. A save leaves it out.
import type { PartList } from '#xlsx/package/part-list.ts';
import { elementChildren, isElement, type RawElement } from '#xlsx/raw-xml/element.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';

const contentTypes = '[Content_Types].xml';
const drawn = /\/(?:drawing|vmlDrawing|image)$/;
/** The elements of a worksheet that show such a part. */
const showing = new Set(['drawing', 'legacyDrawing', 'legacyDrawingHF', 'drawingHF', 'picture']);

/** Whether there was anything to repair. */
export function repairPackage(parts: PartList): boolean {
  const typesRepaired = dropMissingTypes(parts);
  const sheets = parts.names().filter(name => /^xl\/worksheets\/[^/]+\.xml$/i.test(name));
  return sheets.filter(sheet => dropMissingDrawings(parts, sheet)).length > 0 || typesRepaired;
}

function dropMissingTypes(parts: PartList): boolean {
  const isMissing = (each: RawElement) => {
    const name = each.attrs.get('PartName');
    return name !== undefined && !parts.has(name.replace(/^\//, ''));
  };
  if (!elementChildren(parts.read(contentTypes).root).some(isMissing)) return false;
  const { root } = parts.tree(contentTypes);
  root.children.splice(
    0,
    root.children.length,
    ...root.children.filter(node => !isElement(node) || !isMissing(node)),
  );
  return true;
}

function dropMissingDrawings(parts: PartList, sheet: string): boolean {
  const missing = parts.links(sheet).filter(({ type, part }) => drawn.test(type) && !parts.has(part));
  if (missing.length === 0) return false;
  const ids = new Set(missing.map(link => link.id));
  const markup = sheetMarkup(parts.bytes(sheet));
  const { children } = markup.root;
  const kept = children.filter(node => {
    const isShowing = isElement(node) && showing.has(node.name.slice(node.name.indexOf(':') + 1));
    return !isShowing || ![...node.attrs].some(([name, value]) => name.endsWith(':id') && ids.has(value));
  });
  if (kept.length < children.length) {
    children.splice(0, children.length, ...kept);
    parts.set(sheet, markup.written([markup.rows]));
  }
  for (const { part } of missing) parts.unlink(sheet, part);
  return true;
}
