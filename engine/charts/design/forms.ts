// All kinds of charts, under the names by which edits and galleries ask for them. Those of the older form change into each
// other in place; the younger ones have parts of their own.
import type { RangeUse } from '#charts/data/data-range.ts';
import { plotRegion } from '#charts/data/newer-data.ts';
import {
  type NewerFormName,
  newerFormNames,
  newerFormOfLayouts,
  newerForms,
} from '#charts/model/newer-kinds.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type ClassicFormName, classicFormNames, classicForms, pointsOfForm } from './kinds.ts';

export type ChartFormName = ClassicFormName | NewerFormName;

export const chartFormNames: readonly ChartFormName[] = [...classicFormNames, ...newerFormNames];

export const isNewerForm = (name: string | undefined): name is NewerFormName =>
  name !== undefined && Object.hasOwn(newerForms, name);

export const formLabel = (name: ChartFormName): string =>
  isNewerForm(name) ? newerForms[name].label : classicForms[name].label;

/** How a kind takes the columns of its cells. */
export const rangeUseOf = (name: ChartFormName): RangeUse =>
  isNewerForm(name) ? {} : { points: pointsOfForm(name) };

export const newerFormOf = (root: LosslessNode): NewerFormName | undefined =>
  newerFormOfLayouts(
    elements(plotRegion(root) ?? root, 'series').map(series => attribute(series, 'layoutId') ?? ''),
  );
