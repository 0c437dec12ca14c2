// Changes a stored chart together with the parts beside it. A kind whose parts have another form gets a new one.

import { keptCells, lacksNumbers } from '#charts/data/kept-cells.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { isNewerForm } from '#charts/design/forms.ts';
import { linkWorkbook } from '#charts/design/new-chart.ts';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { EditHost } from '#charts/edit/edit-host.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { ChartEditError, cannotChange } from '#charts/stored/refused.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { tr } from '#types/tr.ts';
import { chartAsKind, isOfKind } from './as-kind.ts';
import { addChartPart, type ChartLink, letterScaleFor } from './chart-part.ts';
import { dropPictures, takePictures } from './chart-pictures.ts';
import { editDrawnShapes, partedEdit, takeDrawnShapes } from './drawn-shapes.ts';
import { forgetTried } from './former-kinds.ts';
import { takeLink } from './linked-workbook.ts';
import { matchStyle } from './match-style.ts';
import { writeColorPart } from './style-parts.ts';

/**
 * Applies one edit to a stored chart, either in the tree of its own part or by building a new
 * part. Data go in first, then the change of kind, then the looks, so that the new kind is made
 * from the new numbers and the looks land on the final tree. A new part is needed only where the
 * asked kind and the stored root differ in being newer; it then takes over the workbook, theme,
 * pictures and drawn shapes of the old one. Numbers are checked after the edit, against whether
 * the chart had any before.
 */
export interface StoredChart {
  readonly parts: StagedParts;
  /** The part whose frame shows the chart. */
  readonly owner: string;
  readonly part: string;
}

/**
 * Gives the link to the new part where there is one: the chart's frame is to name that, and the old part may go. Where cells
 * can't be read, what the part keeps of them goes on; an edit that would lose numbers is refused.
 */
export function editStoredChart(
  { parts, owner, part }: StoredChart,
  whole: ChartEdit,
  given: EditHost,
): ChartLink | undefined {
  const root = first(parts.write(part));
  if (!root) throw cannotChange();
  const { drawn, edit } = partedEdit(whole);
  const isNewer = isNewerRoot(root);
  const { form, range, series, switched, ...looks } = edit;
  const takesData = Boolean(form || range || series || switched);
  const writing = { ...given, letterScale: letterScaleFor(owner) };
  const host = takesData ? { ...writing, cells: withKeptCells(root, given.cells) } : writing;
  const data = { ...(range && { range }), ...(series && { series }), ...(switched && { switched }) };
  // Read before any edit, as the root is changed in place. A chart that lacked numbers from the
  // start isn't refused for it.
  const hadNumbers = takesData && !lacksNumbers(root);
  // Without a form the edit stays in the part. A newer form on an older root gives true === false,
  // and goes on to a new part below.
  if (!form || isNewerForm(form) === isNewer) {
    if (!isNewer) editDrawnShapes(parts, part, root, drawn, host);
    if (form) {
      applyChartEdit(root, data, host);
      if (!isOfKind(root, form)) {
        const made = chartAsKind(owner, root, form, host);
        // The children of the root are replaced next, so its links have to be in the new tree by
        // then.
        takeLinks(made, root);
        // The node itself stays, as it is the one the staged part handed out; only its content
        // changes.
        Object.assign(root, { open: made.open, children: made.children });
      }
      applyChartEdit(root, looks, host);
    } else {
      applyChartEdit(root, edit, host);
      forgetTried(root);
    }
    if (edit.styled && !isNewer) matchStyle(parts, part, root, edit.styled);
    if (hadNumbers) assertNumbers(root);
    dropPictures(parts, part);
    if (edit.colors && (isNewer || parts.related(part, 'chartColorStyle') !== undefined))
      writeColorPart(parts, part, edit.colors);
    // Nothing to return: the frame's link still names the right part.
    return undefined;
  }
  applyChartEdit(root, data, host);
  const made = chartAsKind(owner, root, form, host);
  applyChartEdit(made, looks, host);
  // Comes before the part is added, so a refused edit leaves no new one behind.
  if (hadNumbers) assertNumbers(made);
  const workbook = parts.related(part, 'package');
  return addChartPart(parts, owner, made, next => {
    // Relationships belong to one part, so the new part needs its own to the same workbook, and
    // its markup has to name that.
    if (workbook !== undefined)
      linkWorkbook(first(parts.write(next))!, parts.relate(next, 'package', workbook));
    else takeLink(parts, part, next);
    const ownTheme = parts.related(part, 'themeOverride');
    if (ownTheme !== undefined) parts.relate(next, 'themeOverride', ownTheme);
    takePictures(parts, part, next);
    takeDrawnShapes(parts, part, next);
    // The old root and the new one are of opposite sorts here: an older root means that the new
    // part is newer.
    if (!isNewer && edit.colors) writeColorPart(parts, next, edit.colors);
  });
}

function withKeptCells(root: LosslessNode, cells: ReadCells): ReadCells {
  const kept = keptCells(root);
  // Decided for each reference: kept values step in only where the cells give null or undefined.
  return reference => cells(reference) ?? kept(reference);
}

function assertNumbers(root: LosslessNode): void {
  if (!lacksNumbers(root)) return;
  throw new ChartEditError(
    tr('The cells behind this chart can’t be read, so its numbers would be lost. Its data stay as they are.'),
  );
}

/** What a chart names of the parts beside it. */
function takeLinks(to: LosslessNode, from: LosslessNode): void {
  // The links sit within chartData where a root has one, else directly below the root.
  const holders = [from, to].map(root => first(root, 'chartData') ?? root);
  for (const name of ['externalData', 'userShapes']) {
    const link = first(holders[0], name);
    if (link) setChild(holders[1]!, link);
  }
}
