// What edits of stored parts are made over: a package in memory, whatever document it holds.
import type { OfficePackage } from './office-package.ts';

/**
 * Parts by name, without a leading slash. The `OfficePackage` of a Word document or a workbook is one as it is;
 * `#pptx/stored/package/deck-store.ts` makes one of a deck's parts.
 */
export type PartStore = Pick<OfficePackage, 'partNames' | 'partName' | 'has' | 'partVersion'>;
