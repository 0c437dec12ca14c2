// A laid-out equation as scene primitives.
import type { LetterLine, MathFont } from '#math/model/math-node.ts';
import type { Primitive, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { MeasureMath } from './layout-math.ts';
import { type MathBox, type MathBoxItem, stroke } from './math-box.ts';

/**
 * The font that measures and draws letters of formulas. Few machines have the typeface that files name for them, and it
 * has no slanted face; the text face of the same design has one.
 */
const mathSceneFont = ({ family, size, italic, bold, color }: MathFont, ink = '#000000'): SceneFont => ({
  family: family === 'Cambria Math' ? 'Cambria' : family,
  size,
  color: color ?? ink,
  kerning: false,
  ...(italic && { italic }),
  ...(bold && { bold }),
});

/** Where the usual face of formulas differs from the text face that shows it. */
interface StandIn {
  /** By how much its letters are larger, around the middle of signs. */
  readonly scale: number;
  /** How much more room they have, half of it on each side, in ems. */
  readonly bearing: number;
}

const alike: StandIn = { scale: 1, bearing: 0 };
const sign: StandIn = { scale: 1.4, bearing: 0 };
const slanted: StandIn = { scale: 1, bearing: 0.1 };
/** All digits are equally wide. */
const [one, digit]: readonly StandIn[] = [
  { scale: 1, bearing: 0.19 },
  { scale: 1, bearing: 0.075 },
];
/** The middle of signs above the baseline, in ems: in the text face, and in formulas. */
const [textAxis, formulaAxis] = [0.27, 0.288];

function standIn(text: string, { family, italic }: MathFont): StandIn {
  if (family !== 'Cambria Math' || Array.from(text).length > 1) return alike;
  if (/[+−±×÷=<>≤≥≠≈]/.test(text)) return sign;
  if (/\d/.test(text)) return text === '1' ? one! : digit!;
  return italic ? slanted : alike;
}

/** How wide the letters of formulas are. */
export const mathMeasure =
  (measure: TextMeasurer): MeasureMath =>
  (text, font) => {
    const { scale, bearing } = standIn(text, font);
    return measure.measure(text, mathSceneFont(font)) * scale + bearing * font.size;
  };

const thinnest = 0.25;

/** Where such a line lies below the baseline, and what joins two of them, in ems. */
const lineHeight: Readonly<Record<LetterLine, number>> = { through: -0.24, under: 0.12 };
const [lineWidth, widestGap] = [0.06, 0.35];

/** Letters beside one another share a line, which also crosses the space between them. */
function letterLines(items: readonly MathBoxItem[], usual: LetterLine | undefined): MathBoxItem[] {
  const lines: { line: LetterLine | undefined; font: MathFont; from: number; to: number; y: number }[] = [];
  for (const item of items) {
    if (item.kind !== 'text') continue;
    const { font, x, y, width } = item;
    const line = font.line ?? usual;
    const open = lines.findLast(each => Math.abs(each.y - y) < 0.01);
    const isOneLine =
      open !== undefined &&
      open.line === line &&
      open.font.color === font.color &&
      open.font.size === font.size &&
      x >= open.from &&
      x - open.to < widestGap * font.size;
    if (isOneLine) open.to = Math.max(open.to, x + width);
    else lines.push({ line, font, from: x, to: x + width, y });
  }
  return lines.flatMap(({ line, font: { size, color }, from, to, y }) => {
    if (!line) return [];
    const height = y + lineHeight[line] * size;
    return stroke(
      [
        [from, height],
        [to, height],
      ],
      lineWidth * size,
      color,
    );
  });
}

/** `x` is the equation's left end, `y` its baseline. All letters without a line of their own have `line`. */
export function mathPrimitives(
  box: MathBox,
  x: number,
  y: number,
  color: string,
  line?: LetterLine,
): Primitive[] {
  return [...box.items, ...letterLines(box.items, line)].map((item): Primitive => {
    const place = { x: x + item.x, y: y + item.y };
    if (item.kind === 'text') {
      const { scale, bearing } = standIn(item.text, item.font);
      const { size } = item.font;
      const spare = bearing * size;
      const drop = scale === 1 ? 0 : (scale * textAxis - formulaAxis) * size;
      return {
        kind: 'text',
        x: place.x + spare / 2,
        y: place.y + drop,
        text: item.text,
        font: mathSceneFont({ ...item.font, size: size * scale }, color),
        layoutWidth: item.width - spare,
      };
    }
    return {
      kind: 'path',
      ...place,
      width: box.width,
      height: box.ascent + box.descent,
      commands: item.commands,
      stroke: item.color ?? color,
      strokeWidth: Math.max(thinnest, item.width),
      lineCap: 'round',
      lineJoin: 'round',
    };
  });
}
