// What becomes of cells that hold #N/A: lines go on over them, unless they are to count as blank.
import { ensureChild } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

/**
 * Keeps or removes the chart's extension entry that has #N/A count as blank. Any earlier entry is
 * taken out first and a new one is added only if wanted, so repeated calls leave a single one.
 */
const uri = '{56B9EC1D-385E-4148-901F-78D8002777C0}';
const namespace = 'http://schemas.microsoft.com/office/drawing/2017/03/chart';

export function showMissingAsBlank(chart: LosslessNode, isBlank: boolean): void {
  const list = first(chart, 'extLst');
  // Found by what it holds, not by its `uri`.
  const known = list && elements(list, 'ext').find(each => first(each, 'dataDisplayOptions16'));
  if (known) remove(list, known);
  if (list && elements(list).length === 0) remove(chart, list);
  if (!isBlank) return;
  const told = create('c16r3:dataDisplayOptions16', {}, [create('c16r3:dispNaAsBlank', { val: 1 })]);
  const own = create(sameNamespace(chart, 'ext'), { uri, 'xmlns:c16r3': namespace }, [told]);
  opened(ensureChild(chart, 'extLst')).children.push(own);
}
