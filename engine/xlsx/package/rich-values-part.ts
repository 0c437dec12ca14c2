// Values richer than numbers and texts: cells name an entry of the metadata, which leads to the value itself.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { addMetadata } from './metadata-part.ts';
import type { WorkbookParts } from './workbook-parts.ts';

const office = 'http://schemas.microsoft.com/office';
const richData = `${office}/spreadsheetml/2017/richdata`;

/** A part beside the workbook, as it is while it holds nothing. */
export interface RichPart {
  readonly kind: string;
  readonly name: string;
  readonly type: string;
  readonly empty: string;
}

const values: RichPart = {
  kind: `${office}/2017/06/relationships/rdRichValue`,
  name: 'rdrichvalue',
  type: 'application/vnd.ms-excel.rdrichvalue+xml',
  empty: `<rvData xmlns="${richData}"/>`,
};
const structures: RichPart = {
  kind: `${office}/2017/06/relationships/rdRichValueStructure`,
  name: 'rdrichvaluestructure',
  type: 'application/vnd.ms-excel.rdrichvaluestructure+xml',
  empty: `<rvStructures xmlns="${richData}"/>`,
};

/** Adds a value of whole numbers by their keys; gives the number by which cells name it. */
export function addRichValue(
  parts: WorkbookParts,
  workbook: string,
  type: string,
  content: Readonly<Record<string, number>>,
): number {
  const kinds = parts.root(richPart(parts, workbook, structures));
  const list = parts.root(richPart(parts, workbook, values));
  const numbers = Object.values(content).map(each =>
    create(sameNamespace(list, 'v'), {}, [escapeText(String(each))]),
  );
  const s = structureOf(kinds, type, Object.keys(content));
  const at = pushed(list, create(sameNamespace(list, 'rv'), { s }, numbers));
  setAttribute(list, 'count', at + 1);
  const entry = `<bk><extLst><ext uri="{3e2802c4-a4d2-4d8b-9148-e3be6c30e623}"><xlrd:rvb xmlns:xlrd="${richData}" i="${at}"/></ext></extLst></bk>`;
  return addMetadata(parts, workbook, { name: 'XLRICHVALUE', entry, list: 'valueMetadata' });
}

function structureOf(list: LosslessNode, type: string, keys: readonly string[]): number {
  const isSame = (each: LosslessNode) =>
    attribute(each, 't') === type &&
    elements(each)
      .map(key => attribute(key, 'n'))
      .join() === keys.join();
  const known = elements(list).findIndex(isSame);
  if (known >= 0) return known;
  const entries = keys.map(n => create(sameNamespace(list, 'k'), { n, t: 'i' }));
  const at = pushed(list, create(sameNamespace(list, 's'), { t: type }, entries));
  setAttribute(list, 'count', at + 1);
  return at;
}

/** Gives the element's place. */
export function pushed(list: LosslessNode, element: LosslessNode): number {
  list.children.push(element);
  return elements(list).length - 1;
}

/** Some programs let the metadata lead to these parts, others the workbook. */
export function richPart(
  parts: WorkbookParts,
  workbook: string,
  { kind, name, type, empty }: RichPart,
): string {
  const metadata = parts.related(workbook, 'sheetMetadata');
  const local = kind.slice(kind.lastIndexOf('/') + 1);
  const known = parts.related(workbook, local) ?? (metadata && parts.related(metadata, local));
  if (known) return known;
  const part = parts.add(`xl/richData/${name}.xml`, empty, type);
  parts.relate(workbook, kind, part);
  return part;
}
