// From what a floating object's offsets count: the page, its margins, the column, the paragraph or the cell.
import type { MemberFrame, Placement } from '#docx/model/drawing.ts';
import type { PageSettings } from '#docx/model/section.ts';
import { type Axis, alignedAnchorOffset, marginArea } from '#docx/read/drawings/placement/margin-areas.ts';
import { turnedFrame } from './exclusions.ts';

/** Where the paragraph stands that holds an object, and on which page. */
export interface AnchorPlace {
  /** The text column's left edge and the paragraph's top, on the page. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly page: PageSettings;
  readonly columns: number;
  readonly evenPage: boolean;
  /** The text area of the table cell around it, or of a text box, which no object leaves. */
  readonly cell?: { readonly top: number; readonly height: number; readonly holdsAll?: true };
}

type Floating = Placement & {
  readonly width: number;
  readonly height: number;
  readonly rotation?: number;
  readonly memberFrame?: MemberFrame;
};

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The top left corner of a floating object on its page. */
export function objectPlace(object: Floating, anchor: AnchorPlace): Point {
  const { cell } = anchor;
  const isInside = cell && (cell.holdsAll || object.layoutInCell !== false);
  const inCell = isInside ? cellAnchorOrigin(object, anchor) : {};
  const { xShare, yShare } = object;
  return {
    x: xShare
      ? sharedPlace('horizontal', xShare, anchor.page)
      : (inCell.x ?? bodyX(object, anchor)) + object.x,
    y: yShare ? sharedPlace('vertical', yShare, anchor.page) : (inCell.y ?? bodyY(object, anchor)) + object.y,
  };
}

/**
 * The place of an object that text flows around, on the paper: its paragraph may have moved to another column, or the
 * paper may have become smaller. What was put across an edge by its place on the page stays there while some of it shows.
 */
export function placeOnPaper(object: Floating, anchor: AnchorPlace): Point {
  const place = objectPlace(object, anchor);
  if (!object.wrap || object.wrap === 'none') return place;
  const { page } = anchor;
  const frame = turnedFrame({ ...object, ...place }, object.memberFrame ? 0 : (object.rotation ?? 0));
  const followsX = /^(?:column|character)$/.test(object.horizontalFrom);
  const followsY = /^(?:paragraph|line)$/.test(object.verticalFrom);
  return {
    x: place.x + wayBack(frame.x, frame.width, page.width, followsX),
    y: place.y + wayBack(frame.y, frame.height, page.height, followsY),
  };
}

function wayBack(start: number, size: number, paper: number, followsText: boolean): number {
  const shows = start < paper && start + size > 0;
  if (size > paper || (shows && !followsText)) return 0;
  return Math.min(Math.max(start, 0), paper - size) - start;
}

function sharedPlace(
  axis: Axis,
  { from, share }: NonNullable<Placement['xShare']>,
  page: PageSettings,
): number {
  const isMargin = from === 'margin';
  if (axis === 'horizontal') {
    return isMargin ? page.left + share * (page.width - page.left - page.right) : share * page.width;
  }
  return isMargin ? page.top + share * (page.height - page.top - page.bottom) : share * page.height;
}

function bodyX(object: Floating, { page, x, columns, evenPage }: AnchorPlace): number {
  const from = object.horizontalFrom;
  const own = from === 'column' && columns > 1 ? x : page.left;
  return (
    (pageOrigin(from, 'horizontal', page, evenPage) ?? own) +
    alignOffset(object, 'horizontal', page, columns, evenPage)
  );
}

function bodyY(object: Floating, { page, y, columns, evenPage }: AnchorPlace): number {
  const origin = pageOrigin(object.verticalFrom, 'vertical', page, evenPage) ?? y;
  return origin + alignOffset(object, 'vertical', page, columns, evenPage);
}

/** Nothing for references that move with the text. */
function pageOrigin(from: string, axis: Axis, page: PageSettings, evenPage: boolean): number | undefined {
  if (from === 'page') return 0;
  if (from === 'margin') return axis === 'horizontal' ? page.left : Math.abs(page.top);
  return marginArea(from, axis, page, evenPage)?.start;
}

function alignOffset(
  object: Floating,
  axis: Axis,
  page: PageSettings,
  columns: number,
  evenPage: boolean,
): number {
  const horizontal = axis === 'horizontal';
  const align = horizontal ? object.horizontalAlign : object.verticalAlign;
  if (!align) return 0;
  const from = horizontal ? object.horizontalFrom : object.verticalFrom;
  const size = horizontal ? object.width : object.height;
  return alignedAnchorOffset(align, from, axis, size, page, columns, evenPage) ?? 0;
}

/** Inside a cell, the page and its margins mean the cell. */
function cellAnchorOrigin(object: Floating, { x, width, cell, evenPage }: AnchorPlace): Partial<Point> {
  if (!cell) return {};
  const none = { left: 0, right: 0, top: 0, bottom: 0, header: 0, footer: 0 };
  const aligned = (axis: Axis, align: string | undefined, size: number) => {
    const room = { ...none, width, height: Math.max(0, cell.height) };
    return align ? (alignedAnchorOffset(align, 'margin', axis, size, room, 1, evenPage) ?? 0) : 0;
  };
  return {
    x: x + aligned('horizontal', object.horizontalAlign, object.width),
    ...(/^(?:page|margin)$/.test(object.verticalFrom) && {
      y: cell.top + aligned('vertical', object.verticalAlign, object.height),
    }),
  };
}

/** Whether an object's place follows from that of its paragraph alone, wherever that stands. */
export const movesWithText = ({
  horizontalFrom,
  verticalFrom,
  layoutInCell,
  xShare,
  yShare,
}: Placement): boolean =>
  /^(column|margin|character)$/.test(horizontalFrom) &&
  /^(paragraph|line)$/.test(verticalFrom) &&
  layoutInCell !== false &&
  !xShare &&
  !yShare;
