// Form controls as they are drawn. Lengths are points.
import { wrapRuns } from '#painting/text/wrap-runs.ts';
import type { Box, PathCommand, Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pointsPerPixel } from '#types/units.ts';
import { blockOf, placeBlock } from '#xlsx/grid/text/text-block.ts';
import { type Arrows, arrowsOf, dropButton, listWindow, sliderOf } from './control-parts.ts';
import type { FormControl, LabelAlign, LabelRun } from './form-control.ts';

/**
 * What a control needs beyond its own properties. Only drop-downs and list boxes read the items;
 * without `scrolled`, listWindow picks the first line by the chosen item.
 */
export interface ControlSurroundings {
  readonly measure: TextMeasurer;
  /** The choices of a list. */
  readonly items: readonly string[];
  /** The first line of a list box that shows, where somebody scrolled it. */
  readonly scrolled?: number;
}

const colors = {
  text: '#000000',
  face: '#F0F0F0',
  edge: '#ADADAD',
  field: '#FFFFFF',
  frame: '#767676',
  chosen: '#0078D7',
  chosenText: '#FFFFFF',
} as const;

/**
 * Boxes are in points, while the sizes in this code are thought of in pixels, so each of them is
 * multiplied by this.
 */
const px = pointsPerPixel;
const markSize = 13 * px;
/**
 * Items are plain strings without a font, so lists bring their own; lineText replaces the color
 * for the chosen line.
 */
const listFont = { family: 'Segoe UI', size: 8.25, color: colors.text } as const;

/**
 * Puts the control's own fill behind what `drawn` returns, and clips everything to the box. Labels
 * are not shortened to their place, so this clip is what stops a long one from running over the
 * cells beside it.
 */
export function drawControl(control: FormControl, around: ControlSurroundings): readonly Primitive[] {
  const { type, box, fill } = control;
  // A button gets no such fill, because its raised face would cover the whole box anyway.
  const behind: readonly Primitive[] = fill && type !== 'Button' ? [{ kind: 'rect', ...box, fill }] : [];
  return [...behind, ...drawn(control, around)].map(each => ({ ...each, clip: within(box) }));
}

/** The line around a control lies half outside of it. */
const within = ({ x, y, width, height }: Box): Box => ({
  x: x - px,
  y: y - px,
  width: width + 2 * px,
  height: height + 2 * px,
});

/**
 * Chooses the shapes by type. Later primitives lie over earlier ones, so faces and fields come
 * before arrows, sliders and texts. There is no default case, so that strict type checks report a
 * type that is not handled.
 */
function drawn(control: FormControl, around: ControlSurroundings): readonly Primitive[] {
  const { type, box, align, label } = control;
  const write = (place: Box, how: LabelAlign = align) => labelPrimitives(label, place, around.measure, how);
  switch (type) {
    case 'Button':
      return [raised(box), ...write(inside(box, 3 * px))];
    case 'Label':
      return write(inside(box, px));
    case 'CheckBox':
    case 'Radio': {
      const mark = markPlace(control);
      // The mark starts 2 pixels into the box and is 13 wide, and 4 more stay free: the label
      // starts at 19 pixels, and in a box of 100 it has 81 to wrap in.
      const left = mark.x + mark.width + 4 * px;
      const beside = { ...box, x: left, width: box.x + box.width - left };
      return [...(type === 'Radio' ? radioMark(control, mark) : checkMark(control, mark)), ...write(beside)];
    }
    case 'GBox':
      return groupFrame(control, around.measure);
    case 'Spin':
      return arrowButtons(arrowsOf(control));
    case 'Scroll': {
      // Without room for a slider, the track and its arrows are still drawn.
      const slider = sliderOf(control);
      return [
        { kind: 'rect', ...box, fill: '#E1E1E1' },
        ...arrowButtons(arrowsOf(control)),
        ...(slider ? [raised(slider)] : []),
      ];
    }
    case 'Drop':
      return dropField(control, around);
    case 'List':
      return listField(control, around);
  }
}

/** Where the box to tick, or the circle, lies. */
function markPlace({ box, align: { vertical } }: Pick<FormControl, 'box' | 'align'>): Box {
  const room = box.height - markSize;
  // In a box 20 pixels high, 7 are left over: the mark goes down by 2 at the top, 3.5 in the
  // center and 5 at the bottom. The minimum keeps a mark at the top from passing the lower edge of
  // a box that is hardly higher than itself.
  const down = vertical === 'top' ? Math.min(2 * px, room) : vertical === 'bottom' ? room - 2 * px : room / 2;
  return { x: box.x + 2 * px, y: box.y + down, width: markSize, height: markSize };
}

function checkMark({ properties: { checked, threeD } }: FormControl, mark: Box): readonly Primitive[] {
  const square: Primitive = {
    kind: 'rect',
    ...mark,
    fill: checked === 'Mixed' ? '#D9D9D9' : colors.field,
    stroke: threeD ? colors.frame : colors.text,
    strokeWidth: px,
  };
  // A mixed state goes on to get a tick too, but a gray one on a gray square.
  if (checked === 'Unchecked') return [square];
  const size = markSize;
  // The points are shares of the mark's size, counted from its own corner, since the path is
  // placed by the mark's x and y.
  const tick: readonly PathCommand[] = [
    ['M', size * 0.22, size * 0.5],
    ['L', size * 0.42, size * 0.72],
    ['L', size * 0.78, size * 0.26],
  ];
  const stroke = checked === 'Mixed' ? colors.frame : colors.text;
  return [square, { kind: 'path', ...mark, commands: tick, stroke, strokeWidth: 2 * px }];
}

function radioMark({ properties: { checked, threeD } }: FormControl, mark: Box): readonly Primitive[] {
  const middle = markSize / 2;
  const round = (radius: number, look: { readonly fill: string; readonly stroke?: string }): Primitive => ({
    kind: 'path',
    ...mark,
    commands: ellipse(middle, middle, radius),
    ...look,
    ...(look.stroke && { strokeWidth: px }),
  });
  // Half of the line lies outside the radius, so the radius is half a pixel less than the mark
  // allows: 6 pixels, and the line ends at 6.5, the mark's edge. The dot inside has a radius of
  // 3.25 and no line.
  const circle = round(middle - px / 2, { fill: colors.field, stroke: threeD ? colors.frame : colors.text });
  return checked === 'Checked' ? [circle, round(middle / 2, { fill: colors.text })] : [circle];
}

/** A circle from four curves. */
function ellipse(cx: number, cy: number, r: number): readonly PathCommand[] {
  // The distance of the control points from the ends of each quarter; with this share of the
  // radius, a cubic curve comes very close to a circle.
  const pull = 0.5523 * r;
  return [
    ['M', cx + r, cy],
    ['C', cx + r, cy + pull, cx + pull, cy + r, cx, cy + r],
    ['C', cx - pull, cy + r, cx - r, cy + pull, cx - r, cy],
    ['C', cx - r, cy - pull, cx - pull, cy - r, cx, cy - r],
    ['C', cx + pull, cy - r, cx + r, cy - pull, cx + r, cy],
    ['Z'],
  ];
}

const raised = (box: Box): Primitive => ({
  kind: 'rect',
  ...box,
  fill: colors.face,
  stroke: colors.edge,
  strokeWidth: px,
});

const inside = ({ x, y, width, height }: Box, by: number): Box => ({
  x: x + by,
  y: y + by,
  width: width - 2 * by,
  height: height - 2 * by,
});

/** The frame leaves a gap for its label. */
function groupFrame({ box, label }: FormControl, measure: TextMeasurer): readonly Primitive[] {
  const [left, right, bottom] = [box.x, box.x + box.width, box.y + box.height];
  const text = labelPrimitives(
    label,
    { ...box, x: left + 7 * px, width: box.width - 14 * px },
    measure,
    { horizontal: 'left', vertical: 'top' },
    true,
  );
  // The largest run decides how far the upper line is lowered, so that it meets the label at about
  // the middle of its height: a label of 10 points puts it 6.5 points below the box's top. Without
  // a label it stays at the top.
  const size = Math.max(0, ...label.map(run => run.size));
  const top = box.y + size * 0.65;
  const ends = text.map(each => each.x + measure.measure(each.text, each.font));
  const line = (x1: number, y1: number, x2: number, y2: number): Primitive => ({
    kind: 'line',
    ...{ x1, y1, x2, y2 },
    color: colors.edge,
    width: px,
  });
  // The label starts 7 pixels in and the gap at 5, so 2 pixels stay free on both sides. The gap
  // never passes the right corner, or the second line would run backwards. Without a text the gap
  // is empty, and the second line spans the whole width.
  const gap = text.length > 0 ? [left + 5 * px, Math.min(Math.max(...ends) + 2 * px, right)] : [left, left];
  return [
    line(left, top, gap[0]!, top),
    line(gap[1]!, top, right, top),
    line(right, top, right, bottom),
    line(right, bottom, left, bottom),
    line(left, bottom, left, top),
    ...text,
  ];
}

function arrowButtons({ first, last, horizontal }: Arrows): readonly Primitive[] {
  return [
    raised(first),
    triangle(first, horizontal ? 'left' : 'up'),
    raised(last),
    triangle(last, horizontal ? 'right' : 'down'),
  ];
}

/**
 * Unit steps across and down, with y growing downwards.
 */
const turns = { up: [0, -1], down: [0, 1], left: [-1, 0], right: [1, 0] } as const;

/** A solid arrow in the middle of a button. */
function triangle({ x, y, width, height }: Box, direction: keyof typeof turns): Primitive {
  // The base is twice this size, so it takes up at most half of the button, however small that is.
  const size = Math.min(4 * px, width / 4, height / 4);
  const [across, down] = turns[direction];
  const [middleX, middleY] = [width / 2, height / 2];
  // `along` goes in the arrow's direction and `aside` at a right angle to it. For `up`, the tip
  // lies half the size above the middle, and the base as far below it.
  const corner = (along: number, aside: number) =>
    [middleX + across * along + down * aside, middleY + down * along + across * aside] as const;
  return {
    kind: 'path',
    ...{ x, y, width, height },
    commands: [
      ['M', ...corner(size / 2, 0)],
      ['L', ...corner(-size / 2, size)],
      ['L', ...corner(-size / 2, -size)],
      ['Z'],
    ],
    fill: colors.text,
  };
}

const field = (box: Box): Primitive => ({
  kind: 'rect',
  ...box,
  fill: colors.field,
  stroke: colors.frame,
  strokeWidth: px,
});

function dropField(
  { box, properties: { sel } }: FormControl,
  around: ControlSurroundings,
): readonly Primitive[] {
  const button = dropButton(box);
  // The choice is counted from 1, so 3 shows items[2]. With 0, or a number behind the end of the
  // list, the field stays empty.
  const text = around.items[sel - 1] ?? '';
  const place = { ...box, x: box.x + 3 * px, width: box.width - button.width - 4 * px };
  // The button comes after the text, because a long choice is not broken and would otherwise show
  // across it.
  return [
    field(box),
    ...lineText(text, place, colors.text, around),
    raised(button),
    triangle(button, 'down'),
  ];
}

function listField(control: FormControl, around: ControlSurroundings): readonly Primitive[] {
  const { items, scrolled } = around;
  // The lines are already narrower where there is a bar, so the chosen line's background ends at
  // it. The bar is painted last, over texts that run on.
  const { lines, bar } = listWindow(control, items.length, scrolled);
  return [
    field(control.box),
    ...lines.flatMap(({ item, box }): readonly Primitive[] => {
      // Items are counted from 0 here, but the choice from 1.
      const isChosen = item === control.properties.sel - 1;
      const place = { ...box, x: box.x + 3 * px, width: box.width - 4 * px };
      const text = lineText(items[item]!, place, isChosen ? colors.chosenText : colors.text, around);
      return isChosen ? [{ kind: 'rect', ...box, fill: colors.chosen }, ...text] : text;
    }),
    ...(bar ? [...arrowButtons(bar), ...(bar.slider ? [raised(bar.slider)] : [])] : []),
  ];
}

const lineText = (text: string, place: Box, color: string, { measure }: ControlSurroundings) =>
  labelPrimitives(
    [{ ...listFont, color, text }],
    place,
    measure,
    { horizontal: 'left', vertical: 'center' },
    true,
  );

/** A label in lines as wide as its place; a single line is never broken. */
function labelPrimitives(
  label: readonly LabelRun[],
  place: Box,
  measure: TextMeasurer,
  { horizontal, vertical }: LabelAlign,
  singleLine = false,
) {
  // Without runs there is nothing to measure; groupFrame relies on the empty result to close its
  // gap.
  if (label.length === 0) return [];
  const runs = label.map(({ text, ...font }) => ({ text, font }));
  const width = singleLine ? Number.POSITIVE_INFINITY : place.width;
  const wrapped = wrapRuns(runs, width, { first: 0, others: 0, tab: x => x + 36 }, measure);
  // An endless width prevents wrapping, and the slice drops any further lines that the wrapping
  // still gives.
  const block = blockOf(singleLine ? wrapped.slice(0, 1) : wrapped);
  // This is negative for a label higher than its place: it then sticks out below when aligned to
  // the top, above when aligned to the bottom, and on both sides when centered, until the
  // control's clip cuts it.
  const room = place.height - block.height;
  const down = vertical === 'top' ? 0 : vertical === 'bottom' ? room : room / 2;
  const [left, right] = [place.x, place.x + place.width];
  return placeBlock(
    block,
    { left, right, top: place.y + down, side: horizontal, wholeUnits: false },
    measure,
  );
}
