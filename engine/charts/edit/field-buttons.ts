// Whether a PivotChart shows the buttons of its fields, as newer programs store it.
import { cannotChange } from '#charts/stored/refused.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

const uri = '{781A3756-C4B2-4CAC-9D66-4F8BD8637D16}';
const namespace = 'http://schemas.microsoft.com/office/drawing/2007/8/2/chart';
/**
 * These are the ends of the element names, as in c14:dropZoneFilter, written in this order.
 */
const zones = ['Filter', 'Categories', 'Data', 'Series'];

export function showFieldButtons(root: LosslessNode, shows: boolean): void {
  // Checked before anything is changed, so a chart without a pivot source is refused untouched.
  if (!first(root, 'pivotSource')) throw cannotChange();
  const list = first(root, 'extLst');
  const known = list && elements(list, 'ext').find(each => first(each, 'pivotOptions'));
  // The old options go first in either case. Showing twice therefore doesn't store them twice, and
  // hiding simply means that they are absent.
  if (known) remove(list, known);
  // A list left without extensions is removed too; ensureChild makes a new one below if the
  // buttons are to show.
  if (list && elements(list).length === 0) remove(root, list);
  if (!shows) return;
  const told = zones.map(zone => create(`c14:dropZone${zone}`, { val: 1 }));
  const options = create('c14:pivotOptions', {}, told);
  // The prefix c14 is declared on the extension itself, so the elements inside it don't depend on
  // a declaration at the root.
  const own = create(sameNamespace(root, 'ext'), { uri, 'xmlns:c14': namespace }, [options]);
  opened(ensureChild(root, 'extLst')).children.push(own);
}
