// The mark on cells whose array formula decides its size itself: an entry of the workbook's metadata.

import type { OfficePackage } from '#core/package/office-package.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { elementChildren, ensureChild, type RawElement, rawChild } from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { metadataOrder } from '#xlsx/raw-xml/schema-order.ts';
import { dynamicArrayMarks } from '#xlsx/read/cells/dynamic-arrays.ts';

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheetMetadata+xml';
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const arrayType =
  '<metadataType name="XLDAPR" minSupportedVersion="120000" copy="1" pasteAll="1" pasteValues="1" merge="1" splitFirst="1" rowColShift="1" clearFormats="1" clearComments="1" assign="1" coerce="1" cellMeta="1"/>';
const arrayEntry =
  '<bk><extLst><ext xmlns:xda="http://schemas.microsoft.com/office/spreadsheetml/2017/dynamicarray" uri="{bdbb8cdc-fa1e-496e-a857-3c3f30c029c3}"><xda:dynamicArrayProperties fDynamic="1" fCollapsed="0"/></ext></extLst></bk>';

export class DynamicMark {
  readonly #parts: WorkbookParts;
  readonly #source: OfficePackage;
  readonly #workbookPart: string;
  #index: number | undefined;

  constructor(parts: WorkbookParts, source: OfficePackage, workbookPart: string) {
    this.#parts = parts;
    this.#source = source;
    this.#workbookPart = workbookPart;
  }

  /** The number that the cells name; its entry is made when the file has none. */
  index(): number {
    this.#index ??= [...dynamicArrayMarks(this.#source, this.#workbookPart)][0] ?? this.#add();
    return this.#index;
  }

  #add(): number {
    const root = this.#metadata();
    const push = (list: RawElement, markup: string) => {
      list.children.push(parseFragment(markup));
      const count = elementChildren(list).length;
      list.attrs.set('count', String(count));
      return count;
    };
    const types = ensureChild(root, 'metadataTypes', metadataOrder);
    const known = elementChildren(types).findIndex(each => each.attrs.get('name') === 'XLDAPR');
    const typeNumber = known >= 0 ? known + 1 : push(types, arrayType);
    let future = elementChildren(root).find(each => each.attrs.get('name') === 'XLDAPR');
    if (!future) {
      future = parseFragment('<futureMetadata name="XLDAPR"/>');
      const later = root.children.indexOf(rawChild(root, 'cellMetadata') ?? rawChild(root, 'valueMetadata')!);
      root.children.splice(later < 0 ? root.children.length : later, 0, future);
    }
    const entry = push(future, arrayEntry) - 1;
    return push(
      ensureChild(root, 'cellMetadata', metadataOrder),
      `<bk><rc t="${typeNumber}" v="${entry}"/></bk>`,
    );
  }

  #metadata(): RawElement {
    const stored = this.#source.related(this.#workbookPart, 'sheetMetadata');
    if (stored && this.#source.has(stored)) return this.#parts.tree(stored).root;
    const wanted = this.#workbookPart.replace(/[^/]*$/, 'metadata.xml');
    const part = this.#parts.add(wanted, `<metadata xmlns="${main}"/>`, type);
    this.#parts.relate(this.#workbookPart, 'sheetMetadata', part);
    return this.#parts.tree(part).root;
  }
}
