// Takes away what a person gave single series and points, so that they look as the chart's style has them.

import { seriesAt } from '#charts/edit/series/series.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';

const isJoined = /^(?:line|scatter|radar)Chart$/;

/** `chosen` are the numbers by which elements name their series. */
export function dropOwnLooks(root: LosslessNode, chosen: readonly number[]): void {
  for (const { group, series } of chosen.map(position => seriesAt(root, position))) {
    // Points that no line joins stay apart: that is their kind.
    const isHidden = first(first(first(series, 'spPr'), 'ln'), 'noFill');
    removeChildren(series, 'spPr');
    for (const point of elements(series, 'dPt')) series.children.splice(series.children.indexOf(point), 1);
    const marker = first(series, 'marker');
    if (marker) removeChildren(marker, 'spPr');
    if (isHidden && isJoined.test(localName(group)))
      setChild(series, create(sameNamespace(series, 'spPr'), {}, [create('a:ln', {}, [create('a:noFill')])]));
  }
}
