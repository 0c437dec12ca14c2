// Charts that come from another workbook, where the sheets that they name are other ones or missing.
import { leaveCells } from '#charts/create/leave-cells.ts';
import { leaveReport } from '#charts/create/leave-report.ts';
import { areasOf } from '#charts/data/area.ts';
import { referencesIn } from '#charts/data/caches.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { CopiedObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { type KnownThere, standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { type MovedCells, moveCellsInFormula } from '#xlsx/formula/rewrite/move-cells.ts';
import { isWithin } from '#xlsx/model/address.ts';

const chartPart = /(?:^|\/)charts\/chart[^/]*\.xml$/i;

/**
 * The objects as this workbook can take them. A chart reads the cells that came along with it, or the sheets of another
 * version of its workbook; every other one keeps the numbers that it shows, as if they were typed.
 */
export function arrivedObjects(objects: CopiedObjects, here: KnownThere, came?: MovedCells): CopiedObjects {
  const { source } = objects;
  const parts = new StagedParts(source);
  for (const part of source.partNames().filter(name => chartPart.test(name))) {
    const root = first(parts.write(part));
    if (root) settle(root, here, came);
  }
  return { ...objects, source: parts };
}

function settle(root: LosslessNode, here: KnownThere, came: MovedCells | undefined): void {
  const references = referencesIn(root);
  if (came && references.every(reference => isAlong(reference, came))) {
    changeFormulas(root, formula => moveCellsInFormula(formula, undefined, came));
    return;
  }
  if (references.every(reference => standsAlone(reference, here))) return;
  leaveReport(root, () => undefined);
  leaveCells(root);
}

const isAlong = (reference: string, { source, range }: MovedCells): boolean =>
  areasOf(reference)?.every(
    ({ sheet, ...area }) => sheet.toLowerCase() === source.toLowerCase() && isWithin(area, range),
  ) === true;
