// The numbers and texts behind the series of a chart: from the cells when the host knows them, else as the chart part
// keeps them.
import { child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';

export interface SourceCell {
  readonly value: number | string | boolean | null;
  /** As the cell shows it. */
  readonly text: string;
  readonly format: string;
}

/** The cells that a reference names now, in reading order; nothing where it can't be told. */
export type ReadCells = (reference: string) => readonly SourceCell[] | undefined;

/** More points than that are no chart. */
const mostPoints = 100_000;

export interface Numbers {
  readonly values: readonly (number | undefined)[];
  readonly format?: string;
}

const caches = ['numRef', 'strRef', 'multiLvlStrRef', 'numLit', 'strLit'];

const sourceOf = (node: XmlNode | undefined) => node?.children.find(({ name }) => caches.includes(name));

function cellsOf(source: XmlNode | undefined, read: ReadCells | undefined) {
  const reference = textContent(child(source, 'f'));
  return reference ? read?.(reference) : undefined;
}

export function readNumbers(node: XmlNode | undefined, read?: ReadCells): Numbers | undefined {
  const source = sourceOf(node);
  if (!source) return undefined;
  const cells = cellsOf(source, read);
  if (cells) {
    const values = cells.map(({ value }) => (typeof value === 'number' ? value : undefined));
    return { values, ...(cells[0] && { format: cells[0].format }) };
  }
  const cache = child(source, 'numCache') ?? source;
  const format = textContent(child(cache, 'formatCode'));
  const values = pointsOf(cache).map(text => {
    const value = text?.trim() ? Number(text) : Number.NaN;
    return Number.isFinite(value) ? value : undefined;
  });
  return { values, ...(format && { format }) };
}

/** Numbers and dates are written as their cells show them. */
export function readTexts(node: XmlNode | undefined, read?: ReadCells): readonly string[] | undefined {
  const source = sourceOf(node);
  if (!source) return undefined;
  const cells = source.name === 'multiLvlStrRef' ? undefined : cellsOf(source, read);
  if (cells) return cells.map(({ text }) => text);
  const levels = child(source, 'multiLvlStrCache');
  const cache = child(levels, 'lvl') ?? child(source, 'strCache') ?? child(source, 'numCache') ?? source;
  const format = textContent(child(cache, 'formatCode'));
  return pointsOf(cache, levels).map(text => {
    if (!format || format === 'General' || !text) return text ?? '';
    return withoutMarks(formatNumberValueWithFill(Number(text), format));
  });
}

function pointsOf(cache: XmlNode, counted = cache): readonly (string | undefined)[] {
  const points = children(cache, 'pt').map(point => [
    Math.trunc(numberAttr(point, 'idx', 0)),
    textContent(child(point, 'v')),
  ]) as [number, string][];
  const count = Math.max(
    0,
    Math.trunc(numberAttr(child(counted, 'ptCount'), 'val', 0)),
    ...points.slice(-1).map(([at]) => at + 1),
  );
  const texts = new Array<string | undefined>(Math.min(count, mostPoints)).fill(undefined);
  for (const [at, text] of points) if (at >= 0 && at < texts.length) texts[at] = text;
  return texts;
}
