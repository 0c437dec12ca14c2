// The data of a newer chart part: dimensions of texts and numbers, by their kind.
import type { Values } from '#charts/model/series.ts';
import { levelsOfCells, mostPoints } from '#charts/read/chart-data.ts';
import type { ReadContext } from '#charts/read/looks.ts';
import { type ShownPoints, shownPoints } from '#charts/read/shown-points.ts';
import { attr, attrIfAny, child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';

export interface NewerData {
  /** From the innermost level of names outwards. */
  readonly levels: readonly (readonly string[])[];
  readonly values: Values;
  readonly shown?: ShownPoints | undefined;
  readonly format?: string;
  /** Of maps: a text for each region that colors it, and the region's name in the file's own outlines. */
  readonly groups?: readonly string[];
  readonly ids?: readonly string[];
}

/** The data of a series, from the cells when the host knows them. */
export function readNewerData(root: XmlNode, series: XmlNode, context: ReadContext): NewerData {
  const id = attr(child(series, 'dataId'), 'val', '0');
  const data = children(child(root, 'chartData'), 'data').find(each => attr(each, 'id') === id);
  const texts = (type: string) => children(data, 'strDim').find(each => attr(each, 'type') === type);
  const numbers = children(data, 'numDim').find(each =>
    ['val', 'size', 'colorVal'].includes(attr(each, 'type')),
  );
  const format = attrIfAny(child(numbers, 'lvl'), 'formatCode');
  const [groups, ids] = ['colorStr', 'entityId'].map(type => levelsOf(texts(type), context)[0]);
  return {
    levels: levelsOf(texts('cat'), context),
    ...valuesOf(numbers, context),
    ...(format && { format }),
    ...(groups && { groups }),
    ...(ids && { ids }),
  };
}

const cellsOf = (dimension: XmlNode | undefined, { cells }: ReadContext) => {
  const formula = textContent(child(dimension, 'f'));
  return formula ? cells?.(formula) : undefined;
};

function levelsOf(dimension: XmlNode | undefined, context: ReadContext): (readonly string[])[] {
  const live = cellsOf(dimension, context);
  return live ? levelsOfCells(live) : children(dimension, 'lvl').map(textsOf);
}

function valuesOf(dimension: XmlNode | undefined, context: ReadContext): Pick<NewerData, 'values' | 'shown'> {
  const live = cellsOf(dimension, context);
  if (live)
    return {
      values: live.map(({ value }) => (typeof value === 'number' ? value : undefined)),
      shown: shownPoints(live),
    };
  const values = textsOf(child(dimension, 'lvl')).map(text => {
    const value = text.trim() ? Number(text) : Number.NaN;
    return Number.isFinite(value) ? value : undefined;
  });
  return { values };
}

/** What a level says of its length may be anything. */
function textsOf(level: XmlNode | undefined): string[] {
  const points = children(level, 'pt');
  const said = Math.trunc(numberAttr(level, 'ptCount', 0));
  const count = points.reduce(
    (most, point) => Math.max(most, Math.trunc(numberAttr(point, 'idx', 0)) + 1),
    said,
  );
  const texts = new Array<string>(Math.min(Math.max(count, 0), mostPoints)).fill('');
  for (const point of points) {
    const index = numberAttr(point, 'idx', -1);
    if (Number.isInteger(index) && index >= 0 && index < texts.length) texts[index] = textContent(point);
  }
  return texts;
}
