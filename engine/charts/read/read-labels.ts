// The labels of a series and of its single points.

import type { ChartSeries, DataLabels } from '#charts/model/series.ts';
import { attrIfAny, child, children, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Outline } from '#drawing/model/paint.ts';
import type { SceneFont } from '#types/scene.ts';
import { pointsOf } from './chart-data.ts';
import { flagOf, numberOf, type ReadContext, readLook, readPlace, stated, textOf } from './looks.ts';
import { readFormat } from './read-axis.ts';
import { shareTextOf } from './stack-totals.ts';
import { linkedText, linkIn, readFont, readRich, readRotation } from './texts.ts';

/** Nothing for labels that show nothing. `below` is what the series says of all its labels. */
export function readLabels(
  node: XmlNode | undefined,
  font: SceneFont,
  context: ReadContext,
  below?: DataLabels,
): DataLabels | undefined {
  // Deleted labels and absent ones both give undefined. `readPointLabels` turns that into `null`,
  // which keeps a point whose label was deleted apart from one that isn't mentioned.
  if (!node || flagOf(node, 'delete')) return undefined;
  // Fonts build on each other: the series' font or the usual one, then `txPr`, then the rich text,
  // which starts from `own`.
  const own = readFont(child(node, 'txPr'), below?.font ?? font, context);
  const source = child(node, 'tx');
  const body = child(source, 'rich');
  const rich = body && readRich(body, own, context);
  // Asks for the element first, so that a label without `numFmt` takes the format of the series.
  // 'General' is dropped further down, as if no format were stated.
  const format = child(node, 'numFmt') ? readFormat(node) : below?.format;
  // What a point leaves unsaid comes from `below`; for the labels of a whole series that is
  // undefined. The separator uses `||`, so an empty one falls through to the series' and then to a
  // comma. A label marked as telling a share keeps its look but not its stored text, link and
  // lines.
  const labels: DataLabels = {
    value: flagOf(node, 'showVal', below?.value),
    category: flagOf(node, 'showCatName', below?.category),
    series: flagOf(node, 'showSerName', below?.series),
    percent: flagOf(node, 'showPercent', below?.percent),
    size: flagOf(node, 'showBubbleSize', below?.size),
    cell: showsCells(node) ?? below?.cell ?? false,
    key: flagOf(node, 'showLegendKey', below?.key),
    separator: textContent(child(node, 'separator')) || below?.separator || ', ',
    font: rich?.font ?? own,
    look: readLook(node, context, below?.look),
    ...stated({
      position: textOf(node, 'dLblPos') ?? below?.position,
      format: format === 'General' ? undefined : format,
      rotation: readRotation(body ?? child(node, 'txPr')) ?? below?.rotation,
      ...(shareTextOf(node) === undefined && {
        text: rich?.text || linkedText(source, context) || undefined,
        link: linkIn(source),
        lines: rich?.lines,
      }),
      place: readPlace(node),
      leaderLines: readLeaderLines(node, context) ?? below?.leaderLines,
      shape: shapeOf(node) ?? below?.shape,
    }),
  };
  // The legend key doesn't count: labels that would show nothing but the key are treated as
  // showing nothing. A text of its own is enough.
  const { value, category, series, percent, size, cell, text } = labels;
  return value || category || series || percent || size || cell || text ? labels : undefined;
}

/** Newer programs keep what they know more in an extension. */
const extensions = (node: XmlNode, name: string) =>
  children(child(node, 'extLst'), 'ext').flatMap(each => children(each, name));

/**
 * Undefined without such an extension, which lets the shape of the series through.
 */
function shapeOf(node: XmlNode): string | undefined {
  const [form] = extensions(node, 'spPr').flatMap(each => children(each, 'prstGeom'));
  return attrIfAny(form, 'prst');
}

/**
 * Three answers: undefined without the extension, so that the series decides; false for a `val` of
 * 0; true otherwise, also when `val` is absent.
 */
function showsCells(node: XmlNode): boolean | undefined {
  const [shown] = extensions(node, 'showDataLabelsRange');
  return shown && attrIfAny(shown, 'val') !== '0';
}

function readLeaderLines(node: XmlNode, context: ReadContext): Outline | undefined {
  // Where the extension is present it decides, and the plain flag isn't asked.
  const [extended] = extensions(node, 'showLeaderLines');
  const shows = extended ? attrIfAny(extended, 'val') !== '0' : flagOf(node, 'showLeaderLines');
  if (!shows) return undefined;
  // For the look it is the other way round: the plain element comes first, then the extension.
  // With neither, the lines are thin and grey.
  const lines = child(node, 'leaderLines') ?? extensions(node, 'leaderLines')[0];
  return readLook(lines, context, { line: { color: '#868686', widthPt: 0.75 } }).line;
}

/** `null` for a point whose label was taken away. */
export function readPointLabels(
  node: XmlNode | undefined,
  labels: DataLabels | undefined,
  font: SceneFont,
  context: ReadContext,
): Readonly<Record<number, DataLabels | null>> {
  // Labels that are there for a share alone are left out, so their points count as not mentioned
  // and keep the labels of the series. Of two entries with one `idx`, the later wins.
  return Object.fromEntries(
    children(node, 'dLbl')
      .filter(each => shareTextOf(each) !== 'whole')
      .map(each => [numberOf(each, 'idx') ?? 0, readLabels(each, font, context, labels) ?? null]),
  );
}

/** The texts of the cells that were chosen for the labels of a series, and where these are. */
export function readCellTexts(
  series: XmlNode,
  { cells }: ReadContext,
): Pick<ChartSeries, 'cellTexts' | 'cellTextsFrom'> {
  const range = descendants(child(series, 'extLst'), 'datalabelsRange')[0];
  if (!range) return {};
  const from = textContent(child(range, 'f')).trim();
  const cache = child(range, 'dlblRangeCache');
  // The cells as they are now go before the cached texts, which serve only when the cells can't be
  // read. Gaps in the cache become empty texts, so that each text keeps the number of its point.
  const texts =
    cells?.(from)?.map(({ text }) => text) ?? (cache && pointsOf(cache).map(point => point?.text ?? ''));
  return { ...(texts && { cellTexts: texts }), ...(from && { cellTextsFrom: from }) };
}
