// Copies a sheet's part with the parts that belong to it alone.
import { copyPart } from '#core/package/copy-part.ts';
import type { WorkbookParts } from './workbook-parts.ts';

/** The kinds of parts that a copy needs for itself; pictures, caches and all others are shared. */
const ownKinds = new Set([
  'drawing',
  'vmlDrawing',
  'comments',
  'threadedComment',
  'table',
  'tableSingleCells',
  'queryTable',
  'pivotTable',
  'slicer',
  'timeline',
  'ctrlProp',
  'control',
  'chart',
  'chartEx',
  'chartUserShapes',
  'chartStyle',
  'chartColorStyle',
]);

/** Stores the copy under the name; gives the names of all parts that were copied, each with that of its copy. */
export function copySheetPart(parts: WorkbookParts, from: string, name: string): ReadonlyMap<string, string> {
  const copied = new Map<string, string>();
  copyPart(parts, parts, from, {
    nameOf: part => (part === from ? name : part),
    copied,
    standIn: ({ type, target }) =>
      ownKinds.has(type.slice(type.lastIndexOf('/') + 1)) && parts.has(target) ? undefined : target,
  });
  return copied;
}
