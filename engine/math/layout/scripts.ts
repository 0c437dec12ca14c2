// Raised and lowered scripts, by the distances that typefaces for formulas give.
import type { MathNode, MathScripts } from '#math/model/math-node.ts';
import { compose, type MathBox } from './math-box.ts';
import { isPrime, type MathSetting, type MathStyle, scriptStyle, sizeIn } from './styles.ts';

/** In ems of the base. */
const shifts = {
  supUp: 0.38,
  supDropMax: 0.25,
  supBottomMin: 0.11,
  supBottomMaxWithSub: 0.36,
  subDown: 0.2,
  subDropMin: 0.08,
  subTopMax: 0.37,
  gapMin: 0.15,
} as const;

/**
 * Both are distances from the baseline, so a descent counts downwards as a positive number.
 */
interface Ink {
  readonly ascent: number;
  readonly descent: number;
}

/**
 * An item of several characters counts as tall, or deep, as soon as one of them is.
 */
const tall = /[A-Z0-9bdfhklt\u0391-\u03a9βδζθλξφψ()[\]{}|!?/∑∏∫]/;
const deep = /[gjpqyβγζημξρφχψQ()[\]{}|,;/∑∏∫]/;

/** How far letters reach, which is less than their line does. */
export function inkOf(box: MathBox): Ink {
  let [top, bottom] = [0, 0];
  for (const item of box.items) {
    // One path among the items is enough to fall back to the box's full measures, as strokes
    // aren't examined here.
    if (item.kind !== 'text') return { ascent: box.ascent, descent: box.descent };
    const { size } = item.font;
    if (isPrime.test(item.text)) {
      // A prime only raises the top and never deepens the bottom.
      top = Math.min(top, item.y - 0.7 * size);
      continue;
    }
    top = Math.min(top, item.y - (tall.test(item.text) ? 0.68 : 0.47) * size);
    bottom = Math.max(bottom, item.y + (deep.test(item.text) ? 0.21 : 0.01) * size);
  }
  return { ascent: -top, descent: bottom };
}

/**
 * A single drawn letter; attachScripts lets a lone superscript ignore the height of such a base.
 */
const isLetter = ({ items }: MathBox): boolean =>
  items.length === 1 && items[0]!.kind === 'text' && Array.from(items[0]!.text).length === 1;

export interface AttachedScripts {
  readonly sub?: MathBox;
  readonly sup?: MathBox;
  /** How far the scripts' baselines lie above and below that of the base. */
  readonly up: number;
  readonly down: number;
}

/** Where scripts stand beside a base whose text has that size. */
function attachScripts(
  base: MathBox,
  em: number,
  style: MathStyle,
  scripts: { readonly sub?: MathNode; readonly sup?: MathNode },
  { lay }: MathSetting,
): AttachedScripts {
  const sub = scripts.sub && lay(scripts.sub, scriptStyle[style]);
  const sup = scripts.sup && lay(scripts.sup, scriptStyle[style]);
  const ink = inkOf(base);
  const [subInk, supInk] = [sub && inkOf(sub), sup && inkOf(sup)];
  // Otherwise a high base lifts the superscript: with em 10 and ink up to 6.8, the drop is 4.3,
  // more than the usual 3.8.
  const drop = !sub && isLetter(base) ? 0 : ink.ascent - em * shifts.supDropMax;
  let up = supInk ? Math.max(em * shifts.supUp, drop, supInk.descent + em * shifts.supBottomMin) : 0;
  let down = subInk
    ? Math.max(
        em * shifts.subDown,
        ink.descent + em * shifts.subDropMin,
        subInk.ascent - em * shifts.subTopMax,
      )
    : 0;
  if (subInk && supInk) {
    // Free height between the bottom of the superscript and the top of the subscript, negative
    // when they overlap. It is a function because it must be read again once `up` has changed.
    const gapOf = () => up - supInk.descent - (subInk.ascent - down);
    const rise = em * shifts.supBottomMaxWithSub - (up - supInk.descent);
    // The superscript rises first, until its bottom is at 0.36 em, and the subscript sinks for the
    // rest. With em 10, up 3.8, down 2, superscript descent 0.5 and subscript ascent 4.8, the gap
    // is 0.5 instead of 1.5. So up grows by 0.3 to 4.1, and down by 0.7 to 2.7.
    up += Math.max(0, Math.min(em * shifts.gapMin - gapOf(), rise));
    down += Math.max(0, em * shifts.gapMin - gapOf());
  }
  return { ...(sub && { sub }), ...(sup && { sup }), up, down };
}

const gap = 0.05;
/** Slanted letters lean over what stands below their end. */
const slantRoom = 0.12;

const endsSlanted = ({ items }: MathBox): boolean => {
  const last = items.at(-1);
  return last?.kind === 'text' && last.font.italic;
};

export function layScripts(node: MathScripts, style: MathStyle, setting: MathSetting): MathBox {
  const em = sizeIn(node.font, style);
  const base = setting.lay(node.base, style);
  const { sub, sup, up, down } = attachScripts(base, em, style, node, setting);
  const scriptWidth = Math.max(sub?.width ?? 0, sup?.width ?? 0);
  // Scripts in front start at 0, and the base moves right by the wider of them plus the gap.
  const baseX = node.pre ? scriptWidth + gap * em : 0;
  const scriptX = node.pre ? 0 : base.width + gap * em;
  // Only the subscript moves back under a slanted end; the superscript stays clear of the letter's
  // leaning top.
  const subX = !node.pre && endsSlanted(base) ? scriptX - slantRoom * em : scriptX;
  return compose([
    { box: base, x: baseX, y: 0 },
    ...(sup ? [{ box: sup, x: scriptX, y: -up }] : []),
    ...(sub ? [{ box: sub, x: subX, y: down }] : []),
  ]);
}
