// What the workbook keeps beside the values of cells, which name its entries by their numbers.
import { elementChildren, ensureChild, type RawElement, rawChild } from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { metadataOrder } from '#xlsx/raw-xml/schema-order.ts';
import type { WorkbookParts } from './workbook-parts.ts';

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheetMetadata+xml';
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';

/** A kind of entry, and one of that kind. */
export interface CellMetadata {
  readonly name: string;
  /** Further attributes of the kind's own element. */
  readonly kind?: string;
  readonly entry: string;
  /** Whether it belongs to the cell, or to its value. */
  readonly list: 'cellMetadata' | 'valueMetadata';
}

/** Adds an entry; gives the number by which cells name it. */
export function addMetadata(
  parts: WorkbookParts,
  workbookPart: string,
  { name, kind = '', entry, list }: CellMetadata,
): number {
  const root = metadataRoot(parts, workbookPart);
  const types = ensureChild(root, 'metadataTypes', metadataOrder);
  const known = elementChildren(types).findIndex(each => each.attrs.get('name') === name);
  const usual = `minSupportedVersion="120000" copy="1" pasteAll="1" pasteValues="1" merge="1" splitFirst="1" rowColShift="1" clearFormats="1" clearComments="1" assign="1" coerce="1"${kind}`;
  const typeNumber = known >= 0 ? known + 1 : push(types, `<metadataType name="${name}" ${usual}/>`);
  const at = push(futureOf(root, name), entry) - 1;
  return push(ensureChild(root, list, metadataOrder), `<bk><rc t="${typeNumber}" v="${at}"/></bk>`);
}

/** Gives the number of entries that there are then. */
function push(list: RawElement, markup: string): number {
  list.children.push(parseFragment(markup));
  const count = elementChildren(list).length;
  list.attrs.set('count', String(count));
  return count;
}

function futureOf(root: RawElement, name: string): RawElement {
  const known = elementChildren(root).find(each => each.attrs.get('name') === name);
  if (known) return known;
  const made = parseFragment(`<futureMetadata name="${name}"/>`);
  const later = root.children.indexOf(rawChild(root, 'cellMetadata') ?? rawChild(root, 'valueMetadata')!);
  root.children.splice(later < 0 ? root.children.length : later, 0, made);
  return made;
}

function metadataRoot(parts: WorkbookParts, workbookPart: string): RawElement {
  const stored = parts.related(workbookPart, 'sheetMetadata');
  if (stored) return parts.tree(stored).root;
  const part = parts.add(workbookPart.replace(/[^/]*$/, 'metadata.xml'), `<metadata xmlns="${main}"/>`, type);
  parts.relate(workbookPart, 'sheetMetadata', part);
  return parts.tree(part).root;
}
