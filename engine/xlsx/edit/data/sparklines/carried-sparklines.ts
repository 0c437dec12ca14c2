// Small charts in cells on their way to another workbook.
import { setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type CopiedCells, sheetRange, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import { copiedGroups } from './paste-sparklines.ts';
import { liesIn, setSparklines, sparklinesIn } from './stored-groups.ts';

/** Groups with those that lie on the copied cells. What shows cells of its own sheet doesn't name it. */
export function carriedSparklines(copied: CopiedCells): readonly LosslessNode[] {
  const range = sheetRange(copied);
  const own = sourceSheet(copied).name.toLowerCase();
  return copiedGroups(copied).map(group => {
    setSparklines(
      group,
      sparklinesIn(group).filter(each => liesIn(each, [range])),
    );
    // The dates by which points are placed may lie anywhere.
    removeChildren(group, 'f');
    setAttribute(group, 'dateAxis', undefined);
    changeFormulas(group, formula =>
      mapReferences(formula, ({ sheet, ...cells }) =>
        sheet === undefined || unquote(sheet).toLowerCase() === own ? cells : { ...cells, sheet },
      ),
    );
    return group;
  });
}
