// Finds text that can't be read on what lies behind it, and the edits that give it a color in which it can.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { contrastRatio } from '#drawing/colors/luminance.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { SlideTextRun } from '#drawing/model/text.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';

/** Below it, large letters are hard to make out, too. */
const leastContrast = 3;
/** Fills that let more shine through than that aren't what text stands on. */
const leastOpacity = 0.3;
/** A shape that lies behind less of the text isn't, either. */
const leastCover = 0.5;

type Rect = Pick<SlideShape, 'left' | 'top' | 'width' | 'height'>;

/** How much of the first one the other covers, from 0 to 1. */
function coveredShare(target: Rect, over: Rect): number {
  const area = Math.max(0, target.width) * Math.max(0, target.height);
  const shared = (from: 'left' | 'top', size: 'width' | 'height') =>
    Math.max(
      0,
      Math.min(target[from] + target[size], over[from] + over[size]) - Math.max(target[from], over[from]),
    );
  return area > 0 ? (shared('left', 'width') * shared('top', 'height')) / area : 0;
}

interface Ground {
  readonly colors: Readonly<Record<string, string | undefined>>;
  /** Back to front. */
  readonly shapes: readonly SlideShape[];
  /** Those of the slide itself, not of its design. */
  readonly own: readonly SlideShape[];
  readonly background: Fill | undefined;
  /** The background is the slide's own, not that of its design. */
  readonly hasOwnBackground: boolean;
}

interface ColorBehind {
  /** `#rrggbb` */
  readonly color: string;
  /** What the design puts there fits the colors that texts have by their design. */
  readonly isOfDesign: boolean;
}

export const alphaOf = (color = '') => Number(/\|alpha=(\d+)/.exec(color)?.[1] ?? 100_000) / 100_000;

const hexColor = (color: string | undefined, colors: Ground['colors']) => {
  const found = resolveColorText(color?.replace(/\|alpha=\d+/, ''), colors);
  return found && /^#[\da-f]{6}$/i.test(found) ? found : undefined;
};

/** Nothing where a picture or several colors lie there, on which any color may be right. */
function colorBehind(shape: SlideShape, ground: Ground): ColorBehind | undefined {
  const { colors, shapes, background } = ground;
  const told = (fill: Fill, isOfDesign: boolean) => {
    const color = fill.type === 'solid' ? hexColor(fill.color, colors) : undefined;
    return color === undefined ? undefined : { color, isOfDesign };
  };
  const below = shapes.slice(0, shapes.indexOf(shape)).toReversed();
  const behind = [shape, ...below.filter(each => coveredShare(shape, each) >= leastCover)];
  for (const each of behind) {
    const { fill, imageData, chartData, tableData } = each;
    if (imageData || chartData || tableData) return undefined;
    if (!fill || fill.type === 'none' || alphaOf(fill.color) < leastOpacity) continue;
    return told(fill, !ground.own.includes(each));
  }
  if (background && background.type !== 'none') return told(background, !ground.hasOwnBackground);
  return { color: '#FFFFFF', isOfDesign: true };
}

/** Colors that a text has by its design are changed only where it stands on something else than the design's. */
export function readableTexts(deck: DeckModel, slides: readonly Slide[]): readonly PptxEditOperation[] {
  return slides.flatMap(slide => {
    const layout = deck.layouts.find(({ id }) => id === slide.layoutId);
    const master = deck.masters.find(({ id }) => id === layout?.masterId);
    const ground = {
      colors: (master?.theme ?? deck.theme).colors,
      shapes: [...(slide.hideBackgroundGraphics ? [] : (layout?.shapes ?? [])), ...slide.shapes],
      own: slide.shapes.filter(({ sourceLayer }) => !sourceLayer),
      background: slide.backgroundFill,
      hasOwnBackground: !slide.backgroundFillInheritedFromLayout,
    };
    return slide.shapes.flatMap((shape): PptxEditOperation[] => {
      const { textLines = [], tableData, id } = shape;
      // A diagram has the colors of its own design.
      if (tableData || textLines.length === 0 || shape.smartArtShapeModelId !== undefined) return [];
      const behind = colorBehind(shape, ground);
      const lines = textLines.map(line => ({
        ...line,
        runs: line.runs.map(run => readableRun(run, behind, ground.colors)),
      }));
      const isSame = lines.every((line, at) => line.runs.every((run, of) => run === textLines[at]!.runs[of]));
      return isSame ? [] : [{ type: 'shape.textLines', slideIndex: slide.index, shapeId: String(id), lines }];
    });
  });
}

function readableRun(
  run: SlideTextRun,
  behind: ColorBehind | undefined,
  colors: Ground['colors'],
): SlideTextRun {
  // A mark lies between the letters and whatever else is there.
  const mark = hexColor(run.highlightColor, colors);
  const { color: background, isOfDesign } = mark ? { color: mark, isOfDesign: false } : (behind ?? {});
  if (!background) return run;
  const isOwn = /^#[\da-f]{6}$/i.test(run.color ?? '');
  const color = hexColor(run.color ?? 'theme:dk1', colors);
  if (!color || (isOfDesign && !isOwn) || contrastRatio(color, background) >= leastContrast) return run;
  const [light, dark] = ['#FFFFFF', '#000000'];
  return { ...run, color: contrastRatio(light, background) >= leastContrast ? light : dark };
}
