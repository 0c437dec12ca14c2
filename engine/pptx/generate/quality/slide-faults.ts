// What somebody would see at a glance on a slide, and whoever wrote it by numbers alone can't: text that runs out of its
// box, shapes that lie on each other or beside the slide, slots that nobody filled.
import { waitsForTitle } from '#charts/edit/facts/chart-text.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { alphaOf } from './readable-text.ts';

type Rect = Pick<SlideShape, 'left' | 'top' | 'width' | 'height'>;

/** The text of a shape as it shows, or a table. */
export interface LaidOutText {
  /** How high the shape would have to be for it, in points. */
  readonly height: number;
  /** How high its lines are: they may run into the room around them. */
  readonly textHeight?: number;
  /** Where its letters lie on the slide, in points. */
  readonly ink?: Rect;
  /** Its smallest letters, in points. */
  readonly fontSize?: number | undefined;
  /** That goes on in the next line, for want of room. */
  readonly brokenWord?: string | undefined;
  /** It has bullets, and others typed behind them. */
  readonly hasTypedBullets?: boolean;
}

export type LayOutText = (slide: Slide, shape: SlideShape) => LaidOutText;

/** What a reader doesn't notice: a share of the shape's height. */
const tolerance = 0.04;
/** Smaller letters are hard to read, in points. */
const leastFontSize = 9.5;
/** So much of the smaller shape lies under the other one. */
const mostOverlap = 0.5;
/** Of a shape that holds text, so much may lie beside the slide: the text itself keeps clear of its edge. */
const mostOutside = 0.1;
/** So much of a text may lie under something else. */
const mostCovered = 0.15;
/** What lets more shine through hides nothing. */
const leastOpacity = 0.6;
/** Letters that end so near the edge of the slide still show, in points. */
const nearEdge = 2;

export interface ShapeFault {
  readonly kind: 'overflow' | 'underfilled' | 'empty' | 'outside' | 'overlap' | 'unreadable';
  /** With the shape's id. */
  readonly text: string;
}

const markdown = /\*\*\S(?:.*?\S)?\*\*/;

type Fault = readonly [kind: ShapeFault['kind'], text: string];
export function slideFaults(
  { dimensions }: Pick<DeckModel, 'dimensions'>,
  slide: Slide,
  layOut: LayOutText,
): readonly ShapeFault[] {
  const shown = slide.shapes.filter(shape => !shape.sourceLayer && !shape.hidden);
  const own = shown
    .filter(shape => !isOfDiagram(shape))
    // Rows are as high as their text makes them, whatever is stored.
    .map(shape => (shape.tableData ? { ...shape, height: layOut(slide, shape).height } : shape));
  const faults: ShapeFault[] = [];
  for (const [at, shape] of own.entries()) {
    const fault =
      titleFault(shape) ??
      signFault(slide, shape, layOut) ??
      textFault(slide, shape, layOut, dimensions.height) ??
      placeFault(shape, dimensions) ??
      inkFault(layOut(slide, shape), own.slice(at + 1), dimensions);
    if (fault) faults.push({ kind: fault[0], text: `shape ${shape.id} "${shape.name}" ${fault[1]}` });
  }
  return [...faults, ...smallDiagrams(slide, shown, layOut), ...overlaps(own)];
}

/** Its layout puts it where it is, in colors that go together. */
const isOfDiagram = ({ smartArtShapeModelId }: SlideShape) => smartArtShapeModelId !== undefined;

/** The letters of a diagram shrink with every item. */
function smallDiagrams(slide: Slide, shapes: readonly SlideShape[], layOut: LayOutText): ShapeFault[] {
  return shapes
    .filter(({ diagram }) => diagram)
    .flatMap(({ id, name }): ShapeFault[] => {
      const members = shapes.filter(
        each => each.parentGroupId === id && isOfDiagram(each) && holdsText(each),
      );
      const size = Math.min(...members.map(each => layOut(slide, each).fontSize ?? Number.POSITIVE_INFINITY));
      const letters = `has letters of ${Math.round(size * 10) / 10} pt, too small to read`;
      return size < leastFontSize
        ? [
            {
              kind: 'unreadable',
              text: `shape ${id} "${name}" ${letters}: take items out, or make it larger`,
            },
          ]
        : [];
    });
}

const holdsText = ({ textContent, tableData }: SlideShape) => textContent.trim() !== '' && !tableData;

/** Words that only hold the place of a title. */
function titleFault({ chartData }: SlideShape): Fault | undefined {
  const { chart } = chartData ?? {};
  return chart?.title && waitsForTitle(chart)
    ? ['empty', `shows “${chart.title.text}” as its title: write one, or take it away (title: null)`]
    : undefined;
}

/** Signs that were meant as formatting. */
function signFault(slide: Slide, shape: SlideShape, layOut: LayOutText): Fault | undefined {
  const cells = shape.tableData?.rowData.flatMap(row => row.cells.flatMap(({ paragraphs }) => paragraphs));
  const texts = cells?.map(({ text }) => text) ?? [shape.textContent];
  if (texts.some(text => markdown.test(text)))
    return ['unreadable', 'shows “**” as it is: leave the signs out, and make the words bold'];
  return holdsText(shape) && layOut(slide, shape).hasTypedBullets
    ? ['unreadable', 'has bullets typed behind those of its design: leave them out']
    : undefined;
}

function textFault(
  slide: Slide,
  shape: SlideShape,
  layOut: LayOutText,
  slideHeight: number,
): Fault | undefined {
  const overflow = (text: string): Fault => ['overflow', text];
  if (shape.tableData) {
    const { brokenWord } = layOut(slide, shape);
    return brokenWord
      ? overflow(`breaks the word “${brokenWord}”: make its column wider or its text smaller`)
      : undefined;
  }
  if (!holdsText(shape))
    return isEmptySlot(shape) ? ['empty', 'is an empty placeholder: fill or delete it'] : undefined;
  const { height, textHeight = height, fontSize = Infinity, brokenWord } = layOut(slide, shape);
  if (brokenWord) return overflow(`breaks the word “${brokenWord}”: make the box wider or the text smaller`);
  if (Math.min(height, textHeight) <= shape.height * (1 + tolerance)) {
    if (fontSize < leastFontSize && !isMargin(shape))
      return [
        'unreadable',
        `has letters of ${Math.round(fontSize * 10) / 10} pt, too small to read: say less`,
      ];
    return isNearlyEmpty(shape, height, slideHeight)
      ? ['underfilled', 'is nearly empty: say more, or take a layout with less room']
      : undefined;
  }
  if (shape.autoSize === 'SHAPE_TO_FIT_TEXT')
    return shape.top + height > slideHeight
      ? overflow('grows beyond the slide with its text: shorten it')
      : undefined;
  const more = Math.round((textHeight / Math.max(shape.height, 1) - 1) * 100);
  return overflow(`holds ${more} % more text than fits: shorten it, make the text smaller or the box higher`);
}

/** One short line in the place of a whole text. */
const isNearlyEmpty = ({ placeholderType = '', height }: SlideShape, text: number, slideHeight: number) =>
  /^(?:BODY|OBJECT)$/.test(placeholderType) && height > slideHeight * 0.4 && text < height * 0.12;

const isMargin = ({ placeholderType = '' }: SlideShape) =>
  /^(?:DATE|FOOTER|SLIDE_NUMBER|HEADER)$/.test(placeholderType);

const isEmptySlot = (shape: SlideShape) =>
  shape.isPlaceholder &&
  !isMargin(shape) &&
  shape.textContent.trim() === '' &&
  !(shape.imageData || shape.tableData || shape.chartData || shape.diagram || shape.media || shape.ole);

function placeFault(shape: SlideShape, slide: DeckModel['dimensions']): Fault | undefined {
  const { left, top, width, height } = shape;
  if (shape.tableData && top + height > slide.height * (1 + tolerance / 4))
    return ['outside', 'is higher than the slide has room: leave out rows, or make its text smaller'];
  const isOut =
    left < -width * mostOutside ||
    top < -height * mostOutside ||
    left + width * (1 - mostOutside) > slide.width ||
    top + height * (1 - mostOutside) > slide.height;
  // Pictures and plain shapes bleed over the edge on purpose.
  return isOut && (holdsText(shape) || shape.tableData) ? ['outside', 'reaches beyond the slide'] : undefined;
}

/** Of a text that fits its box: whether all of it is seen. `above` lies over it. */
function inkFault(
  { ink }: LaidOutText,
  above: readonly SlideShape[],
  slide: DeckModel['dimensions'],
): Fault | undefined {
  if (!ink) return undefined;
  if (ink.left < -nearEdge || ink.left + ink.width > slide.width + nearEdge)
    return ['outside', 'has a line that leaves the slide: shorten it, or let it wrap'];
  const cover = above.find(shape => hides(shape) && sharedArea(ink, shape, ink) > mostCovered);
  return (
    cover && ['overlap', `has text under shape ${cover.id}: move one of them, or bring the text to the front`]
  );
}

/** Texts that lie on each other are told as such. */
function hides(shape: SlideShape): boolean {
  if (holdsText(shape) || shape.tableData || shape.chartData) return false;
  const { fill, imageData } = shape;
  if (imageData) return true;
  return (
    fill !== undefined &&
    fill.type !== 'none' &&
    (fill.type !== 'solid' || alphaOf(fill.color) >= leastOpacity)
  );
}

function overlaps(shapes: readonly SlideShape[]): ShapeFault[] {
  const readable = shapes.filter(shape => holdsText(shape) || shape.tableData || shape.chartData);
  return readable.flatMap((one, index) =>
    readable
      .slice(index + 1)
      .filter(other => one.parentGroupId === undefined && sharedArea(one, other) > mostOverlap)
      .map(other => ({
        kind: 'overlap',
        text: `shapes ${one.id} and ${other.id} lie on each other: move one of them`,
      })),
  );
}

/** As a share of `whole`, or of the smaller one. */
function sharedArea(one: Rect, other: Rect, whole?: Rect): number {
  const shared = (from: 'left' | 'top', size: 'width' | 'height') =>
    Math.min(one[from] + one[size], other[from] + other[size]) - Math.max(one[from], other[from]);
  const [width, height] = [shared('left', 'width'), shared('top', 'height')];
  const areas = (whole ? [whole] : [one, other]).map(each => each.width * each.height);
  const smaller = Math.min(...areas);
  return width > 0 && height > 0 && smaller > 0 ? (width * height) / smaller : 0;
}
