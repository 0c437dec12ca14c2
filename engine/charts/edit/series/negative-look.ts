// Bars and bubbles below zero in a color of their own.
import type { SeriesChange } from '#charts/edit/element-change.ts';
import { writeValue } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';

/** Programs from 2010 on know the color; others paint such bars white. */
const extension = '{6F2FDCE9-48DA-4B69-8628-5D25D57E5C99}';
const youngerChart = 'http://schemas.microsoft.com/office/drawing/2007/8/2/chart';

/**
 * Giving a color also turns inverting on, even if `invertsNegative` is false. Without a color only
 * that flag is written, and a color stored earlier stays in the extension.
 */
export function writeNegativeLook(
  series: LosslessNode,
  { invertsNegative, negativeColor }: SeriesChange,
): void {
  writeValue(series, 'invertIfNegative', negativeColor ? true : invertsNegative);
  if (!negativeColor) return;
  const fill = create('a:solidFill', {}, [makeColorElement(negativeColor)]);
  const look = create('c14:invertSolidFillFmt', { 'xmlns:c14': youngerChart }, [
    create('c14:spPr', {}, [fill]),
  ]);
  const list = opened(ensureChild(series, 'extLst'));
  const known = elements(list, 'ext').find(each => attribute(each, 'uri') === extension);
  // Only the old color goes; whatever else the entry holds is kept.
  if (known) removeChildren(known, 'invertSolidFillFmt');
  // A new entry takes its namespace from the first child of the series: a series hidden by
  // `filterSeries` is itself a `c15:ser`, but its children keep the namespace they had.
  if (known) opened(known).children.push(look);
  else list.children.push(create(sameNamespace(first(series)!, 'ext'), { uri: extension }, [look]));
}
