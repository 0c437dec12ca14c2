// How a map shows its regions: its projection, what surrounds them, their names and the row of colors.
import type { MapChange } from '#charts/edit/element-change.ts';
import { ensureChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { writeAttribute } from './newer-values.ts';

export function writeMap(
  series: LosslessNode,
  { projection, mapArea, regionNames, mapColors }: MapChange,
): void {
  // Null takes the attribute away, which leaves the choice to the program. Undefined stays
  // undefined, so a change of the projection alone does not touch the area.
  const unlessAutomatic = (value: string | undefined) => (value === 'automatic' ? null : value);
  // This function is called for series of every kind, so elements are made only when something is
  // asked of them.
  if (projection || mapArea) {
    const geography = ensureChild(ensureChild(series, 'layoutPr'), 'geography');
    writeAttribute(geography, 'projectionType', unlessAutomatic(projection));
    writeAttribute(geography, 'viewedRegionType', unlessAutomatic(mapArea));
  }
  if (regionNames) {
    const layout = ensureChild(series, 'layoutPr');
    setChild(layout, create(sameNamespace(layout, 'regionLabelLayout'), { val: regionNames }));
  }
  if (mapColors) writeColors(series, mapColors);
}

/** Two colors, or three with one between them; null for the usual one. */
function writeColors(series: LosslessNode, colors: NonNullable<MapChange['mapColors']>): void {
  const names = colors.length > 2 ? ['minColor', 'midColor', 'maxColor'] : ['minColor', 'maxColor'];
  // Old positions fit the old number of colors. Two colors do without them, and three get new ones
  // below.
  removeChildren(series, 'valueColorPositions');
  setChild(
    series,
    create(
      sameNamespace(series, 'valueColors'),
      {},
      names.flatMap((name, at) => {
        // A null color writes no element. With `[red, null, blue]` only the minimum and the
        // maximum are named, but the three positions are still written.
        const color = colors[at];
        return color ? [create(sameNamespace(series, name), {}, [makeColorElement(color)])] : [];
      }),
    ),
  );
  if (colors.length < 3) return;
  const end = (name: string, content: LosslessNode) => create(sameNamespace(series, name), {}, [content]);
  // A function, because each end needs a node of its own; a shared one would stand in the tree
  // twice, and a change to one end would change the other.
  const extreme = () => create(sameNamespace(series, 'extremeValue'));
  // The middle color stands at 50 percent, between the smallest and the largest value.
  const half = create(sameNamespace(series, 'percent'), { val: 50 });
  setChild(
    series,
    create(sameNamespace(series, 'valueColorPositions'), { count: 3 }, [
      end('min', extreme()),
      end('mid', half),
      end('max', extreme()),
    ]),
  );
}
