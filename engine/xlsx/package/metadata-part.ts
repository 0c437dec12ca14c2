// What the workbook keeps beside the values of cells, which name its entries by their numbers.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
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
  const types = ensureChild(root, 'metadataTypes');
  const known = elements(types).findIndex(each => attribute(each, 'name') === name);
  const usual = `minSupportedVersion="120000" copy="1" pasteAll="1" pasteValues="1" merge="1" splitFirst="1" rowColShift="1" clearFormats="1" clearComments="1" assign="1" coerce="1"${kind}`;
  const typeNumber = known >= 0 ? known + 1 : push(types, `<metadataType name="${name}" ${usual}/>`);
  const at = push(futureOf(root, name), entry) - 1;
  return push(ensureChild(root, list), `<bk><rc t="${typeNumber}" v="${at}"/></bk>`);
}

/** Gives the number of entries that there are then. */
function push(list: LosslessNode, markup: string): number {
  list.children.push(parseElement(markup));
  const count = elements(list).length;
  setAttribute(list, 'count', count);
  return count;
}

function futureOf(root: LosslessNode, name: string): LosslessNode {
  const known = elements(root).find(each => attribute(each, 'name') === name);
  if (known) return known;
  const made = parseElement(`<futureMetadata name="${name}"/>`);
  const later = root.children.indexOf(first(root, 'cellMetadata') ?? first(root, 'valueMetadata')!);
  root.children.splice(later < 0 ? root.children.length : later, 0, made);
  return made;
}

function metadataRoot(parts: WorkbookParts, workbookPart: string): LosslessNode {
  const stored = parts.related(workbookPart, 'sheetMetadata');
  if (stored) return parts.root(stored);
  const part = parts.add(workbookPart.replace(/[^/]*$/, 'metadata.xml'), `<metadata xmlns="${main}"/>`, type);
  parts.relate(workbookPart, 'sheetMetadata', part);
  return parts.root(part);
}
