// The parts beside a chart that say how its elements look where it states nothing itself: one for each kind of element, and
// one for the row of colors. Charts of the younger kinds state little else; the others are reset to it.
import { serialize } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { makeColorElement } from '#drawing/write/color.ts';

const declared =
  'xmlns:cs="http://schemas.microsoft.com/office/drawing/2012/chartStyle" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
const relationships = 'http://schemas.microsoft.com/office/2011/relationships';

const ink = (share: number) =>
  `<a:schemeClr val="tx1"><a:lumMod val="${share}000"/><a:lumOff val="${100 - share}000"/></a:schemeClr>`;
const line = (color: string, width = 9525) =>
  `<a:ln w="${width}" cap="flat" cmpd="sng" algn="ctr"><a:solidFill>${color}</a:solidFill><a:round/></a:ln>`;
const own = '<a:schemeClr val="phClr"/>';
const filled = (color: string) => `<a:solidFill>${color}</a:solidFill>`;
const pale = line(ink(15));

interface Entry {
  /** How dark its letters are, in percent. */
  readonly ink?: number;
  /** In points on a page. */
  readonly size?: number;
  readonly look?: string;
  /** In the color of its series. */
  readonly isOwn?: true;
}

const text: Entry = { ink: 65, size: 9 };
const ruled: Entry = { look: pale };

/** In the order in which the part holds them; none may be missing. */
const entries: Readonly<Record<string, Entry>> = {
  axisTitle: { ink: 65, size: 10 },
  categoryAxis: { ...text, look: pale },
  chartArea: { size: 10, look: filled('<a:schemeClr val="bg1"/>') + pale },
  dataLabel: { ink: 75, size: 9 },
  dataLabelCallout: { ...text, look: filled('<a:schemeClr val="lt1"/>') + line(ink(25)) },
  dataPoint: { isOwn: true, look: filled(own) },
  dataPoint3D: { isOwn: true, look: filled(own) },
  dataPointLine: { isOwn: true, look: line(own, 28_575) },
  dataPointMarker: { isOwn: true, look: filled(own) + line('<a:schemeClr val="lt1"/>') },
  dataPointMarkerLayout: {},
  dataPointWireframe: { isOwn: true, look: line(own, 28_575) },
  dataTable: { ...text, look: pale },
  downBar: { look: filled(ink(65)) + pale },
  dropLine: ruled,
  errorBar: { look: line(ink(65)) },
  floor: {},
  gridlineMajor: ruled,
  gridlineMinor: { look: line(ink(5)) },
  hiLoLine: { look: line(ink(75)) },
  leaderLine: { look: line(ink(35)) },
  legend: text,
  plotArea: {},
  plotArea3D: {},
  seriesAxis: { ...text, look: pale },
  seriesLine: { look: line(ink(35)) },
  title: { ink: 65, size: 14 },
  trendline: { isOwn: true, look: line(own, 19_050) },
  trendlineLabel: text,
  upBar: { look: filled('<a:schemeClr val="lt1"/>') + pale },
  valueAxis: text,
  wall: {},
};

function entryMarkup(name: string, entry: Entry, scale: number): string {
  const series = entry.isOwn ? '><cs:styleClr val="auto"/></cs:' : undefined;
  const reference = (kind: string) => `<cs:${kind} idx="0"${series ? `${series}${kind}>` : '/>'}`;
  const letters = entry.ink ? ink(entry.ink) : '<a:schemeClr val="tx1"/>';
  const look = entry.look ? `<cs:spPr>${entry.look}</cs:spPr>` : '';
  const size = entry.size ? `<cs:defRPr sz="${Math.round(entry.size * scale * 100)}" kern="1200"/>` : '';
  if (name === 'dataPointMarkerLayout') return '<cs:dataPointMarkerLayout symbol="circle" size="5"/>';
  return `<cs:${name}>${reference('lnRef')}${reference('fillRef')}<cs:effectRef idx="0"/><cs:fontRef idx="minor">${letters}</cs:fontRef>${look}${size}</cs:${name}>`;
}

const colorsOf = (colors: readonly string[]) =>
  colors.map(color => serialize(makeColorElement(color))).join('');

/** Each further round through the row is darker or lighter. */
const variations = [[], [60], [80, 20], [80], [60, 40], [50], [70, 30], [70], [50, 50]]
  .map(([mod, off]) => {
    const steps = `${mod ? `<a:lumMod val="${mod}000"/>` : ''}${off ? `<a:lumOff val="${off}000"/>` : ''}`;
    return steps ? `<cs:variation>${steps}</cs:variation>` : '<cs:variation/>';
  })
  .join('');

const usualColors = [1, 2, 3, 4, 5, 6].map(accent => `theme:accent${accent}`);

const colorPart = (colors: readonly string[]) =>
  `<cs:colorStyle ${declared} meth="cycle" id="10">${colorsOf(colors)}${variations}</cs:colorStyle>`;

const folderOf = (part: string) => part.slice(0, part.lastIndexOf('/'));

interface ChartStyle {
  /** By which programs know the ready-made style that is closest. */
  readonly id: number;
  /** Makes letters larger on slides, which are read from further away. */
  readonly scale: number;
}

export function addStyleParts(parts: StagedParts, chart: string, { id, scale }: ChartStyle): void {
  const content = Object.entries(entries)
    .map(([name, entry]) => entryMarkup(name, entry, scale))
    .join('');
  const style = parts.add(
    `${folderOf(chart)}/style1.xml`,
    `<cs:chartStyle ${declared} id="${id}">${content}</cs:chartStyle>`,
    'application/vnd.ms-office.chartstyle+xml',
  );
  parts.relate(chart, `${relationships}/chartStyle`, style);
  writeColorPart(parts, chart, usualColors);
}

/** The row from which the series take their colors. */
export function writeColorPart(parts: StagedParts, chart: string, colors: readonly string[]): void {
  const stored = parts.related(chart, 'chartColorStyle');
  if (stored !== undefined) {
    parts.take(stored, new TextEncoder().encode(colorPart(colors)));
    return;
  }
  const type = 'application/vnd.ms-office.chartcolorstyle+xml';
  const made = parts.add(`${folderOf(chart)}/colors1.xml`, colorPart(colors), type);
  parts.relate(chart, `${relationships}/chartColorStyle`, made);
}
