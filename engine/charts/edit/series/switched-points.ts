// Looks and labels of single points while series and categories change places: each stays with the number that it was made for.
import { areasOf, type SheetArea } from '#charts/data/area.ts';
import { groupsOf, readSources, seriesOf } from '#charts/data/series-sources.ts';
import { writeValue } from '#charts/stored/values.ts';
import { insertInOrder, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, remove } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

interface PointPlace {
  readonly series: number;
  readonly point: number;
}

interface TakenPoint extends PointPlace {
  readonly node: LosslessNode;
  /** Of a label: the list in which it stood, without any. */
  readonly labels?: LosslessNode;
}

const flags = /^show(?:LegendKey|Val|CatName|SerName|Percent|BubbleSize)$/;

/** Takes them out of the chart; the answer puts them back once the series are others. */
export function takePoints(root: LosslessNode): () => void {
  // Slices have colors by their places.
  const isRound = groupsOf(root).some(group => /pie|doughnut/i.test(localName(group)));
  const taken = seriesOf(root).flatMap(({ series }, at): readonly TakenPoint[] => {
    const labels = first(series, 'dLbls');
    return [
      ...(isRound ? [] : takeFrom(series, 'dPt', at)),
      ...(labels ? takeFrom(labels, 'dLbl', at).map(each => ({ ...each, labels })) : []),
    ];
  });
  if (taken.length === 0) return () => undefined;
  const cells = valueCells(root);
  return () => {
    const now = seriesOf(root).map(({ series }) => series);
    const places = new Map(
      valueCells(root).flatMap((own, series) => own.map((cell, point) => [cell, { series, point }] as const)),
    );
    const moved = taken.flatMap(each => {
      const place = places.get(cells[each.series]?.[each.point] ?? '');
      return place ? [{ ...each, ...place }] : [];
    });
    // They stand in their order.
    for (const each of moved.sort((one, other) => one.point - other.point)) putInto(now[each.series]!, each);
  };
}

/** The cell behind each point of each series. */
const valueCells = (root: LosslessNode): readonly (readonly string[])[] =>
  readSources(root).map(({ values }) => (areasOf(values.slice(1)) ?? []).flatMap(cellsOf));

const cellsOf = ({ sheet, top, left, bottom, right }: SheetArea): readonly string[] =>
  Array.from({ length: (bottom - top + 1) * (right - left + 1) }, (_, at) => {
    const width = right - left + 1;
    return `${sheet} ${top + Math.floor(at / width)} ${left + (at % width)}`;
  });

const takeFrom = (parent: LosslessNode, name: string, series: number): readonly TakenPoint[] =>
  elements(parent, name).map(node => {
    remove(parent, node);
    return { node, series, point: Number(valueIn(node, 'idx') ?? 0) };
  });

function putInto(series: LosslessNode, { node, point, labels }: TakenPoint): void {
  writeValue(node, 'idx', point);
  if (!labels) {
    insertInOrder(series, node);
    return;
  }
  const own = first(series, 'dLbls') ?? withoutOthers(labels);
  if (!series.children.includes(own)) setChild(series, own);
  const behind = own.children.findLastIndex(
    child => typeof child !== 'string' && localName(child) === 'dLbl',
  );
  own.children.splice(behind + 1, 0, node);
}

/** A list that shows no labels but those that are put into it. */
function withoutOthers(labels: LosslessNode): LosslessNode {
  const made = cloneTree(labels);
  for (const label of elements(made, 'dLbl')) remove(made, label);
  for (const flag of elements(made)) if (flags.test(localName(flag))) writeValue(made, localName(flag), 0);
  return made;
}
