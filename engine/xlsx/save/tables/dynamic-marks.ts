// The mark on cells whose array formula decides its size itself: an entry of the workbook's metadata.

import type { OfficePackage } from '#core/package/office-package.ts';
import { addMetadata } from '#xlsx/package/metadata-part.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { dynamicArrayMarks } from '#xlsx/read/cells/dynamic-arrays.ts';

const entry =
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
    const kind = ' cellMeta="1"';
    return addMetadata(this.#parts, this.#workbookPart, {
      name: 'XLDAPR',
      kind,
      entry,
      list: 'cellMetadata',
    });
  }
}
