// Which text a point of a page means, such as that of a click.
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import { invert, mapPoint } from '#painting/scene/affine.ts';
import type { Box } from '#types/scene.ts';
import { storedPlace } from './joined-text.ts';
import { lineOffsets, placeAtX } from './line-offsets.ts';
import { type PageLine, pageLines, type StoryPlace } from './page-lines.ts';
import type { TextPosition } from './text-places.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}

/**
 * The place in the text that is nearest to a point of a page; nothing where the page has no text. Text in headers,
 * footers, notes and text boxes is found only for the `story` that is being edited; without one the body is.
 */
export function positionAt(
  pages: WordPages,
  page: number,
  point: Point,
  story?: StoryPlace,
): TextPosition | undefined {
  const lines = pageLines(pages.page(page)).filter(line => isSameStory(line.story, story));
  const meant = besideText(lines, point);
  const line = lineInBox(lines, point) ?? lineInBox(lines, meant) ?? lineNear(lines, meant);
  return line && positionOn(line, point, pages.measure);
}

/** The nearest line of the innermost cell, note or other box that holds a point. */
function lineInBox(lines: readonly PageLine[], point: Point): PageLine | undefined {
  const around = lines.filter(line => line.within && isIn(line.within, inPlane(line, point)));
  const size = ({ within }: PageLine) => within!.width * within!.height;
  const least = Math.min(...around.map(size));
  return nearestOf(
    around.filter(line => size(line) === least),
    line => distancesTo(line, point).down * 1000 + distancesTo(line, point).across,
  );
}

/** The nearest line in no box around the point: the column counts more than the height. */
const lineNear = (lines: readonly PageLine[], point: Point): PageLine | undefined =>
  nearestOf(
    lines.filter(line => !isBeyondOthers(lines, line, point.y)),
    line => {
      const { across, down, around } = distancesTo(line, point);
      return (across + around) * 1000 + down;
    },
  );

/** Of two that are as near, the narrower one: it stands in the other's column, as a frame does. */
function nearestOf(lines: readonly PageLine[], distance: (line: PageLine) => number): PageLine | undefined {
  let nearest: PageLine | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const line of lines) {
    const own = distance(line);
    if (own > least || (own === least && nearest && line.placed.width >= nearest.placed.width)) continue;
    least = own;
    nearest = line;
  }
  return nearest;
}

/** The place on one line that is nearest to a point of its page: what arrow keys up and down look for. */
export function positionOn(line: PageLine, point: Point, measure: WordMeasurer): TextPosition {
  const { placed } = line;
  const { offset, isBehind } = placeAtX(placed, inPlane(line, point).x - line.x, measure);
  const isLineEnd = !placed.line.last && !placed.line.manualBreak && offset === lineOffsets(placed).to;
  const atLineEnd = isBehind || isLineEnd;
  return { ...storedPlace(placed.paragraph, offset), ...(atLineEnd && { atLineEnd }) };
}

/** Whether letters of the line stand at a point of its page. */
export function hasLettersAt(line: PageLine, point: Point): boolean {
  const { x, y } = inPlane(line, point);
  const { x: start, width, height } = line.placed.line;
  return y >= line.y && y <= line.y + height && x >= line.x + start && x <= line.x + start + width;
}

/** The header, footer, note or text box at a point; nothing over the body, whose letters win over a box behind them. */
export function storyAt(pages: WordPages, page: number, point: Point): StoryPlace | undefined {
  const isHit = (line: PageLine) =>
    line.story ? line.within && isIn(line.within, inPlane(line, point)) : hasLettersAt(line, point);
  return pageLines(pages.page(page)).findLast(isHit)?.story;
}

const isIn = (box: Box, { x, y }: Point): boolean =>
  x >= box.x && y >= box.y && x <= box.x + box.width && y <= box.y + box.height;

export const isSameStory = (one: StoryPlace | undefined, other: StoryPlace | undefined): boolean =>
  one?.kind === other?.kind && one?.address === other?.address;

export function inPlane({ plane }: Pick<PageLine, 'plane'>, { x, y }: Point): Point {
  const back = plane && invert(plane);
  if (!back) return { x, y };
  const [ownX, ownY] = mapPoint(back, x, y);
  return { x: ownX, y: ownY };
}

/** Tables may end a little before the text around them does. */
const tableEdge = 6;

/** A point in the margin means what stands at its height, or first or last on the page, also where that is a table. */
function besideText(lines: readonly PageLine[], { x, y: height }: Point): Point {
  const y = amongLines(lines, height);
  const columns = lines.filter(isFree);
  if (columns.length === 0) return { x, y };
  // Tables may reach into the margins.
  const row = lines.filter(
    ({ within, plane }) => !plane && within && within.y <= y && within.y + within.height >= y,
  );
  const areas = [...columns, ...row].map(areaOf);
  const left = Math.min(...areas.map(area => area.x));
  const right = Math.max(...areas.map(area => area.x + area.width));
  return { x: Math.min(Math.max(x, left + tableEdge), right - tableEdge), y };
}

/**
 * Whether others lie between the line and that height: a heading across the page isn't meant by a click between the columns
 * below it, nor the text above a table by one beside its rows.
 */
function isBeyondOthers(lines: readonly PageLine[], line: PageLine, height: number): boolean {
  const own = areaOf(line);
  const isAbove = own.y + own.height <= height;
  if (!isFree(line) || (!isAbove && own.y <= height)) return false;
  return lines.some(other => {
    if (other.plane) return false;
    const { x, y, width, height: tall } = areaOf(other);
    const isNearer = isAbove
      ? y >= own.y && y + tall > own.y + own.height && y <= height
      : y < own.y && y + tall <= own.y + own.height && y + tall >= height;
    return isNearer && x < own.x + own.width && own.x < x + width;
  });
}

/** A line's cell, or else the line itself from edge to edge of its column. */
const areaOf = ({ placed, within, x, y }: PageLine): Box =>
  within ?? { x, y, width: placed.width, height: placed.line.height };

/** In columns of the page itself. */
const isFree = ({ within, plane }: PageLine): boolean => !within && !plane;

/** The height nearest to that one at which there is text. */
function amongLines(lines: readonly PageLine[], height: number): number {
  let [top, bottom] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const { plane, within, y, placed } of lines) {
    if (plane) continue;
    top = Math.min(top, within?.y ?? y);
    bottom = Math.max(bottom, within ? within.y + within.height : y + placed.line.height);
  }
  return top < bottom ? Math.min(Math.max(height, top), bottom) : height;
}

/** How far a point lies beside a line's column, above or below the line, and outside of its box. */
function distancesTo(line: PageLine, point: Point) {
  const { placed, within, x, y } = line;
  const at = inPlane(line, point);
  const outside = (value: number, from: number, size: number) =>
    Math.max(from - value, value - from - size, 0);
  return {
    across: outside(at.x, x, placed.width),
    down: outside(at.y, y, placed.line.height),
    around: within ? outside(at.x, within.x, within.width) + outside(at.y, within.y, within.height) : 0,
  };
}
