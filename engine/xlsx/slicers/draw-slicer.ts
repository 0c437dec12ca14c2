// Slicers as they are drawn: a caption with two signs, and a button for each item.
import type { Box, PathCommand, Primitive } from '#types/scene.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type Slicer, type SlicerItem, slicerItems } from './read-slicers.ts';
import { slicerLayout } from './slicer-layout.ts';
import { type ItemPart, slicerLook } from './slicer-look.ts';

/**
 * Turns a slicer into a flat list of scene primitives. The items are fetched first, because the
 * layout needs their count; each button that the layout returns is then paired with its item and
 * with the colours that the item's state picks. Text and rectangles share one inner box as their
 * clip, so a button that is only partly in view can't spill over the frame. The funnel is a
 * function of its own because timelines draw it too.
 */
const fontSize = 11;

export function drawSlicer(book: Workbook, slicer: Slicer, box: Box, locale?: string): readonly Primitive[] {
  const items = slicerItems(book, slicer, locale);
  const look = slicerLook(book, slicer.style);
  const { frame, buttons, scroll, header } = slicerLayout(box, items.length, slicer);
  const inside = { x: frame.x + 1, y: frame.y + 1, width: frame.width - 2, height: frame.height - 2 };
  // Text starts 5 to the right of its box and is cut 5 before the box's right edge. The vertical
  // shift of 0.36 of the font size centres it by eye: in a box at y 100 with a height of 19, y
  // becomes 100 + 9.5 + 3.96 = 113.46.
  const text = (written: string, at: Box, { ink, bold }: { ink: string; bold?: boolean }): Primitive => ({
    kind: 'text',
    x: at.x + 5,
    y: at.y + at.height / 2 + fontSize * 0.36,
    text: written,
    font: { family: book.normalFont.family, size: fontSize, color: ink, ...(bold && { bold }) },
    clip: common({ ...at, width: at.width - 5 }, inside),
  });
  const rect = (at: Box, fill?: string, stroke?: string): Primitive => ({
    kind: 'rect',
    ...at,
    clip: inside,
    ...(fill && { fill }),
    ...(stroke && { stroke, strokeWidth: 0.75 }),
  });
  const isFiltered = items.some(({ isChosen }) => !isChosen);
  // The clip is set again after the spread, because the inner box that rect sets would cut off the
  // frame's own border.
  return [
    { ...rect(frame, look.frame.fill, look.frame.border), clip: frame },
    ...(header
      ? [
          ...(look.header.fill ? [rect({ ...frame, height: 22 }, look.header.fill)] : []),
          text(slicer.caption, { ...frame, height: 22, width: frame.width - 50 }, look.header),
          ...severalSign(header.several),
          ...funnelSign(header.clear, isFiltered),
        ]
      : []),
    ...buttons.flatMap(({ item, box: at }) => {
      // What is left after fill and border are taken out is the look of the text. The layout was
      // made for items.length, so its item numbers index this list.
      const { fill, border, ...ink } = look[partOf(items[item]!)];
      return [rect(at, fill, border), text(items[item]!.label, at, ink)];
    }),
    ...(scroll ? [rect(scroll.track, '#F0F0F0'), rect(scroll.thumb, '#A6A6A6')] : []),
  ];
}

const partOf = ({ isChosen, isEmpty }: SlicerItem): ItemPart =>
  isChosen ? (isEmpty ? 'selectedEmpty' : 'selected') : isEmpty ? 'unselectedEmpty' : 'unselected';

/**
 * Where the boxes don't meet, the size is 0 rather than negative: spans 0 to 10 and 20 to 30 give
 * x 20 and a right edge of 10, hence width 0.
 */
function common(one: Box, other: Box): Box {
  const [x, y] = [Math.max(one.x, other.x), Math.max(one.y, other.y)];
  const right = Math.min(one.x + one.width, other.x + other.width);
  const bottom = Math.min(one.y + one.height, other.y + other.height);
  return { x, y, width: Math.max(right - x, 0), height: Math.max(bottom - y, 0) };
}

const path = (at: Box, commands: readonly PathCommand[], paint: Partial<Primitive>): Primitive =>
  ({ kind: 'path', ...at, commands, ...paint }) as Primitive;

/** Three ticked lines. */
function severalSign({ x, y }: Box): readonly Primitive[] {
  // Rows lie 4 apart. A path's commands count from the corner of its box, so the same tick serves
  // all three.
  return [0, 4, 8].flatMap(offset => {
    const at = { x: x + 3, y: y + 3 + offset, width: 4, height: 4 };
    const tick = path(
      at,
      [
        ['M', 0.4, 2.4],
        ['L', 1.5, 3.6],
        ['L', 3.6, 0.4],
      ],
      {
        stroke: '#8DCB84',
        strokeWidth: 1,
      },
    );
    return [tick, { kind: 'rect', x: x + 8, y: y + 4.8 + offset, width: 8, height: 1.2, fill: '#717171' }];
  });
}

/** A funnel with a cross: grey while nothing is left out. */
export function funnelSign({ x, y }: Box, isFiltered: boolean): readonly Primitive[] {
  const [body, rim, cross] = isFiltered
    ? ['#929296', '#CDCDCF', '#C44848']
    : ['#C8C8C8', '#E2E2E2', '#B3B3B3'];
  const [left, top] = [x + 4, y + 3];
  const funnel: readonly PathCommand[] = [
    ['M', 0, 0.5],
    ['L', 11, 0.5],
    ['L', 11, 2.5],
    ['L', 6.5, 6.5],
    ['L', 6.5, 11.5],
    ['L', 4.5, 11.5],
    ['L', 4.5, 6.5],
    ['L', 0, 2.5],
    ['Z'],
  ];
  // Unlike path commands, these ends are absolute, hence left and top. Both lines run from 6 to 12
  // below top, so swapping the two x values gives the other diagonal of the cross.
  const line = (x1: number, x2: number): Primitive => ({
    kind: 'line',
    x1: left + x1,
    y1: top + 6,
    x2: left + x2,
    y2: top + 12,
    color: cross!,
    width: 1.6,
  });
  return [
    path({ x: left, y: top, width: 11, height: 12 }, funnel, { fill: body! }),
    { kind: 'rect', x: left + 1, y: top + 0.5, width: 9, height: 2, fill: rim! },
    line(6.5, 12.5),
    line(12.5, 6.5),
  ];
}
