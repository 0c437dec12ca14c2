// Fills, lines and letters of old charts in the markup of new ones.
import { first } from '#core/lossless/find.ts';
import { localName, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { fillOf } from '#legacy/art/look.ts';
import { readProperties } from '#legacy/art/properties.ts';
import { artRecords } from '#legacy/art/records.ts';
import { i16, stretch, tried, u16, u32 } from '#legacy/shared/bytes.ts';
import { runProperties } from '#legacy/workbook/objects/text-markup.ts';
import { fontIndex, type OldFont } from '#legacy/workbook/read/looks.ts';
import { paletteColor } from '#legacy/workbook/write/colors.ts';
import { CHART, type ChartNode, childOf, childrenOf } from './chart-tree.ts';

/** What all charts of a workbook share. */
export interface ChartLooks {
  readonly fonts: readonly OldFont[];
  readonly palette: readonly string[];
  /** The code of a number format by its number. */
  readonly formatCode: (index: number) => string | undefined;
}

const hex = (data: Uint8Array, at: number): string =>
  Buffer.from(stretch(data, at, 3))
    .toString('hex')
    .toUpperCase();

const solid = (color: string) => `<a:solidFill><a:srgbClr val="${color}"/></a:solidFill>`;

const dashes = [undefined, 'dash', 'sysDot', 'dashDot', 'lgDashDotDot'];
const noLine = 5;
const widths = [3175, 12_700, 25_400, 38_100];
const automatic = 1;

/** `usual` is the color of a line that the program chooses itself; nothing where it then draws none. */
export function lineMarkup(line: ChartNode | undefined, usual: string | undefined): string {
  if (!line || u16(line.data, 8) & automatic) {
    return usual ? `<a:ln w="12700">${solid(usual)}</a:ln>` : '<a:ln><a:noFill/></a:ln>';
  }
  const { data } = line;
  const style = u16(data, 4);
  if (style === noLine) return '<a:ln><a:noFill/></a:ln>';
  const dash = dashes[style];
  const width = widths[i16(data, 6) + 1] ?? 12_700;
  return `<a:ln w="${width}">${solid(hex(data, 0))}${dash ? `<a:prstDash val="${dash}"/>` : ''}</a:ln>`;
}

/** The same for a fill; a newer one, with gradients, stands beside it. */
function fillMarkup(node: ChartNode | undefined, usual: string | undefined, { palette }: ChartLooks): string {
  const newer = childOf(node, CHART.fill);
  const drawn = newer && tried(() => newerFill(newer.data, palette));
  if (drawn) return drawn;
  const area = childOf(node, CHART.area);
  if (!area || u16(area.data, 10) & automatic) return usual ? solid(usual) : '<a:noFill/>';
  return u16(area.data, 8) === 0 ? '<a:noFill/>' : solid(hex(area.data, 0));
}

function newerFill(data: Uint8Array, palette: readonly string[]): string | undefined {
  const color = (value: number) => {
    const found = paletteColor(value & 0xff, palette);
    return found && `#${found.slice(2)}`;
  };
  const fill = fillOf(readProperties(artRecords(data)), { color, picture: () => undefined }, true);
  return fill && serialize(fillElement(fill, undefined));
}

/** The lines and marks of one record's look, by the number that newer programs give them. */
export const lookPart = { whole: 0, marker: 1, majorGrid: 1, minorGrid: 2 } as const;

/**
 * What programs since 2007 keep beside the old records: the very markup of today. Empty for what looks as usual in them;
 * nothing where they left nothing.
 */
export function exactLook(node: ChartNode | undefined, part: number = lookPart.whole): string | undefined {
  const found = childrenOf(node, CHART.exactLook).find(({ data }) => u16(data, 12) === part);
  return found && tried(() => elementsOf(found.data, 20, 'spPr'));
}

/** The elements within the root of stored markup, whose length stands before it. */
function elementsOf(data: Uint8Array, at: number, name: string): string | undefined {
  const text = new TextDecoder().decode(stretch(data, at + 4, u32(data, at)));
  if (text === '') return '';
  const root = first(parseLossless(text));
  // Pictures would need parts that aren't there.
  if (!root || localName(root) !== name || /\br:\w+=/.test(text)) return undefined;
  return root.children.map(child => (typeof child === 'string' ? '' : serialize(child))).join('');
}

/** Fill and line of what has a frame. */
export function frameMarkup(
  node: ChartNode | undefined,
  usual: { readonly fill?: string; readonly line?: string },
  looks: ChartLooks,
): string {
  const exact = exactLook(node);
  if (exact !== undefined) return exact && `<c:spPr>${exact}</c:spPr>`;
  return `<c:spPr>${fillMarkup(node, usual.fill, looks)}${lineMarkup(childOf(node, CHART.line), usual.line)}</c:spPr>`;
}

/** How letters look that have no runs of their own; `angle` turns them, counter-clockwise. */
export function letterMarkup(node: ChartNode | undefined, { fonts, palette }: ChartLooks, angle = 0): string {
  const exact = childOf(node, CHART.exactLetters);
  const letters = exact && tried(() => elementsOf(exact.data, 16, 'txPr'));
  if (letters) return `<c:txPr>${letters}</c:txPr>`;
  const font = childOf(node, CHART.font);
  const look = font && fonts[fontIndex(u16(font.data, 0))];
  if (!look && angle === 0) return '';
  const properties = look
    ? runProperties(look, index => paletteColor(index, palette)?.slice(2), 'defRPr')
    : '<a:defRPr/>';
  const turn = angle === 0 ? '' : ` rot="${-angle * 60_000}" vert="horz"`;
  return `<c:txPr><a:bodyPr${turn}/><a:lstStyle/><a:p><a:pPr>${properties}</a:pPr><a:endParaRPr lang="en-US"/></a:p></c:txPr>`;
}

/** Angles go up to 90 degrees; those above count downwards. */
export const angleOf = (stored: number): number => (stored <= 90 ? stored : stored <= 180 ? 90 - stored : 0);
