// The tree of a chart part as the chart that is drawn.

import type { ChartAxis } from '#charts/model/axis.ts';
import type {
  Chart,
  ChartDrawing,
  ChartGroup,
  ChartLegend,
  ChartStyle,
  DataTable,
  SolidView,
} from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import { classicStyle, styleGround } from '#charts/styles/classic-style.ts';
import { attrIfAny, child, children, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { SceneFont } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { readTexts } from './chart-data.ts';
import {
  choiceOf,
  flagOf,
  numberOf,
  type ReadContext,
  readLook,
  readPlace,
  stated,
  textOf,
} from './looks.ts';
import { isAxis, readAxis } from './read-axis.ts';
import { readGroups } from './read-group.ts';
import { ownPlot, stackTotalsOf } from './stack-totals.ts';
import { otherFaces, readFont, readTitle, unnamedSeries } from './texts.ts';

/** Behind a chart on a worksheet that states nothing of it. */
export const sheetArea: MarkLook = {
  fill: { type: 'solid', color: '#FFFFFF' },
  line: { color: '#868686', widthPt: 0.75 },
};

/** How the document around the chart calls the theme's dark and light colors. */
function colorSlots({ theme, colors }: ReadContext): ColorsBySlot {
  const slots: ColorsBySlot = theme.colors;
  const { tx1 = 'dk1', bg1 = 'lt1' } = colors.colorMap ?? {};
  // With `bg1` mapped to 'dk2', `lt1` becomes the color of `dk2`; a name that no slot has leaves
  // the theme's own color. The other slots stay as they are.
  return { ...slots, dk1: slots[tx1] ?? theme.colors.dk1, lt1: slots[bg1] ?? theme.colors.lt1 };
}

/** Nothing for a part without a chart. */
export function readChart(root: XmlNode, context: ReadContext, drawing?: ChartDrawing): Chart | undefined {
  const chart = child(root, 'chart');
  const stored = child(chart, 'plotArea');
  if (!chart || !stored) return undefined;
  // Groups, axes and filtered series below are read from what `ownPlot` returns, not from the
  // stored plot area; `stackTotalsOf` gets the root instead.
  const plot = ownPlot(stored);
  const style = classicStyle(styleNumber(root), context.formats, context.colors);
  const ground = styleGround(style.number, colorSlots(context));
  const others = otherFaces(context.theme, textOf(root, 'lang'));
  const usual: SceneFont = {
    family: context.theme.fonts.minor.latin || 'Calibri',
    size: 10,
    color: ground.text,
    ...(others.length > 0 && { fallbackFamilies: others }),
  };
  const font = readFont(child(root, 'txPr'), usual, context);
  // Read again from a size of 0, so that a size from the part can be told from the usual 10: what
  // is still 0 was not stated.
  const statedSize = readFont(child(root, 'txPr'), { ...usual, size: 0 }, context).size || undefined;
  // A stated size of 10 makes titles 12; without one they are 1.2 times 15, so 18.
  const titleFont = { ...font, size: 1.2 * (statedSize ?? 15), bold: true };
  // Undefined without the element, so that `stated` leaves the field out, while an element that
  // says no is kept as false. Groups get false in both cases.
  const date1904 = child(root, 'date1904') && flagOf(root, 'date1904');
  // Groups are read before the axes, since `withNames` needs to know which axes have series.
  const groups = readGroups(plot, { font, style, date1904: date1904 ?? false }, context);
  const axes = withNames(
    plot.children.filter(isAxis).map(axis => readAxis(axis, { font, style }, context)),
    groups,
  );
  const blanks = textOf(chart, 'dispBlanksAs');
  // The looks handed to `readLook` are only fallbacks for what the part states. In that of the
  // area later spreads win: a line from `context.area` or `sheetArea` replaces the style's as a
  // whole, and a ground fill replaces theirs. Flags followed by `|| undefined` exist only when
  // they say yes.
  return {
    style,
    area: readLook(root, context, {
      line: { widthPt: style.axisLinePt },
      ...(context.area ?? sheetArea),
      ...(ground.area && { fill: ground.area }),
    }),
    hasRoundCorners: flagOf(root, 'roundedCorners'),
    // A style lays nothing behind slices.
    plot: readLook(plot, context, ground.plot && axes.length > 0 ? { fill: ground.plot } : undefined),
    view: readView(child(chart, 'view3D'), groups),
    walls: {
      floor: readLook(child(chart, 'floor'), context),
      side: readLook(child(chart, 'sideWall'), context),
      back: readLook(child(chart, 'backWall'), context),
    },
    groups,
    axes,
    font,
    blanks: blanks === 'zero' || blanks === 'span' ? blanks : 'gap',
    ...stated({
      title: chartTitle(chart, groups, titleFont, context),
      legend: readLegend(child(chart, 'legend'), font, context),
      plotPlace: readPlace(plot),
      dataTable: readDataTable(child(plot, 'dTable'), { font, style }, context),
      date1904,
      isPivot: child(root, 'pivotSource') && true,
      showsFields: showsFields(root) || undefined,
      language: textOf(root, 'lang') || undefined,
      drawing,
      naIsBlank: naIsBlank(chart) || undefined,
      showsHidden: !flagOf(chart, 'plotVisOnly', true) || undefined,
      filtered: readFiltered(plot, context),
      stackTotals: readStackTotals(stackTotalsOf(root), groups, axes, context),
    }),
  };
}

/** Second axes leave the names of categories to the main ones, and tell them while no series shows there. */
function withNames(axes: readonly ChartAxis[], groups: readonly ChartGroup[]): readonly ChartAxis[] {
  const main = axes.find(({ id }) => id === groups[0]?.axisIds[0]);
  const used = new Set(groups.flatMap(({ series, axisIds }) => (series.length > 0 ? axisIds : [])));
  // Nothing changes while the main axis is missing, deleted or in use by series.
  if (!main || main.deleted || used.has(main.id)) return axes;
  // If the first group has no series on its axes 1 and 2, and the second has some on 3 and 4,
  // category axis 3 is shown even if it was deleted. Such axes are copied, not changed in place.
  return axes.map(axis =>
    axis.kind === 'category' && used.has(axis.id) ? { ...axis, deleted: false } : axis,
  );
}

/** They look like the labels within the bars, or the numbers beside them. */
function readStackTotals(
  node: XmlNode | undefined,
  groups: readonly ChartGroup[],
  axes: readonly ChartAxis[],
  context: ReadContext,
): Chart['stackTotals'] {
  const group = groups.find(({ series }) => series.length > 0);
  // The first group with series decides: the label font of its first series, else the font of its
  // second axis, else that of the chart's first axis. Without any of these there is nothing to
  // build on, and no totals are returned.
  const usual =
    group?.series[0]?.labels?.font ?? axes.find(({ id }) => id === group?.axisIds[1])?.font ?? axes[0]?.font;
  if (!node || !usual) return undefined;
  const format = attrIfAny(child(node, 'numFmt'), 'formatCode');
  return { font: readFont(child(node, 'txPr'), usual, context), ...(format && { format }) };
}

/**
 * One extension that says yes is enough; those without the element count as no.
 */
const naIsBlank = (chart: XmlNode): boolean =>
  children(child(chart, 'extLst'), 'ext').some(each =>
    flagOf(child(each, 'dataDisplayOptions16'), 'dispNaAsBlank'),
  );

/** Of a PivotChart, as newer programs tell it. */
const showsFields = (root: XmlNode): boolean =>
  children(child(root, 'extLst'), 'ext')
    .flatMap(each => child(each, 'pivotOptions')?.children ?? [])
    .some(({ name, attributes }) => name.startsWith('dropZone') && /^(?:1|true)$/.test(attributes.val ?? ''));

/** Kept behind the others of their groups. */
function readFiltered(plot: XmlNode, { cells }: ReadContext): Chart['filtered'] {
  // Filtered series stand in extensions of their group, in holders with names like
  // `filteredBarSeries`, so the walk goes from group to extension to holder to series.
  const found = plot.children
    .flatMap(group => children(child(group, 'extLst'), 'ext'))
    .flatMap(own => own.children.filter(({ name }) => /^filtered\w+Series$/.test(name)))
    .flatMap(holder => children(holder, 'ser'));
  if (found.length === 0) return undefined;
  return found.map(node => {
    const position = numberOf(node, 'idx') ?? 0;
    const title = child(node, 'tx');
    // Several texts are joined by blanks. A name written in directly has no reference or cache and
    // is read from `v`; if nothing but blanks remains, the position makes the name.
    const text = readTexts(title, cells)?.join(' ') ?? textContent(child(title, 'v'));
    return { position, name: text.trim() || unnamedSeries(position) };
  });
}

/** Newer programs write a second number, a hundred higher, beside the one that counts. */
const styleNumber = (root: XmlNode): number =>
  numberOf(root, 'style') ?? numberOf(child(child(root, 'AlternateContent'), 'Fallback'), 'style') ?? 2;

/** The only series gives its name to a chart without a title of its own, unless that was taken away. */
function chartTitle(
  chart: XmlNode,
  groups: readonly ChartGroup[],
  font: SceneFont,
  context: ReadContext,
): Chart['title'] {
  const series = groups.flatMap(group => group.series);
  // A `tx` must be stored somewhere, so a chart whose series all lack one gets no title from them.
  const isNamed = series.length === 1 && descendants(chart, 'ser').some(each => child(each, 'tx'));
  const text = isNamed ? series[0]!.name : '';
  const usual = { text: text || tr('Chart Title'), font };
  const own = child(chart, 'title');
  // An own title returns before `autoTitleDeleted` is looked at, so that flag only holds back the
  // automatic one.
  if (own) return readTitle(own, usual, context);
  if (!text || flagOf(chart, 'autoTitleDeleted')) return undefined;
  return { ...usual, look: {}, isAutomatic: true, overlay: false };
}

/** Pies lean back further than charts with axes. */
function readView(node: XmlNode | undefined, groups: readonly ChartGroup[]): SolidView {
  const isPie = groups.some(({ kind }) => kind === 'pie');
  const height = numberOf(node, 'hPercent');
  // A plain 0 for an angle is kept, since `??` gives way only to a missing number; a `height` of 0
  // is left out.
  return {
    tilt: numberOf(node, 'rotX') ?? (isPie ? 30 : 15),
    turn: numberOf(node, 'rotY') ?? (isPie ? 0 : 20),
    perspective: numberOf(node, 'perspective') ?? 30,
    isOblique: flagOf(node, 'rAngAx'),
    depth: numberOf(node, 'depthPercent') ?? 100,
    ...(height && { height }),
  };
}

function readLegend(
  node: XmlNode | undefined,
  font: SceneFont,
  context: ReadContext,
): ChartLegend | undefined {
  if (!node) return undefined;
  const place = readPlace(node);
  // The fonts of single entries start from this one, so what the legend states reaches them too.
  const own = readFont(child(node, 'txPr'), font, context);
  const entries = children(node, 'legendEntry');
  // An entry without `idx` gets -1, which is no place in a list.
  const index = (entry: XmlNode) => numberOf(entry, 'idx') ?? -1;
  // `entryFonts` is keyed by index, and of two entries with the same index the later one wins.
  // Entries without text properties are not in it.
  return {
    position: choiceOf(node, 'legendPos', ['r', 'l', 't', 'b', 'tr'], 'r'),
    overlay: flagOf(node, 'overlay'),
    font: own,
    look: readLook(node, context),
    hidden: entries.filter(entry => flagOf(entry, 'delete')).map(index),
    entryFonts: Object.fromEntries(
      entries.flatMap(entry => {
        const text = child(entry, 'txPr');
        return text ? [[index(entry), readFont(text, own, context)]] : [];
      }),
    ),
    ...(place && { place }),
  };
}

function readDataTable(
  node: XmlNode | undefined,
  { font, style }: { readonly font: SceneFont; readonly style: ChartStyle },
  context: ReadContext,
): DataTable | undefined {
  if (!node) return undefined;
  // Flags without an element are false, so a bare table has neither borders nor keys. Its usual
  // line has the color and width that axes get from the style.
  return {
    horizontalLines: flagOf(node, 'showHorzBorder'),
    verticalLines: flagOf(node, 'showVertBorder'),
    outline: flagOf(node, 'showOutline'),
    keys: flagOf(node, 'showKeys'),
    font: readFont(child(node, 'txPr'), font, context),
    look: readLook(node, context, { line: { color: style.lineColor, widthPt: style.axisLinePt } }),
  };
}
