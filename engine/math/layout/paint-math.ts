// A laid-out equation as scene primitives.
import type { MathFont } from '#math/model/math-node.ts';
import type { Primitive, SceneFont } from '#types/scene.ts';
import type { MathBox } from './math-box.ts';

/**
 * The font that measures and draws letters of formulas. Few machines have the typeface that files name for them, and it
 * has no slanted face; the text face of the same design has one.
 */
export const mathSceneFont = (
  { family, size, italic, bold, color }: MathFont,
  ink = '#000000',
): SceneFont => ({
  family: family === 'Cambria Math' ? 'Cambria' : family,
  size,
  color: color ?? ink,
  kerning: false,
  ...(italic && { italic }),
  ...(bold && { bold }),
});

const thinnest = 0.25;

/** `x` is the equation's left end, `y` its baseline. */
export function mathPrimitives(box: MathBox, x: number, y: number, color: string): Primitive[] {
  return box.items.map((item): Primitive => {
    const place = { x: x + item.x, y: y + item.y };
    if (item.kind === 'text') {
      const font = mathSceneFont(item.font, color);
      return { kind: 'text', ...place, text: item.text, font, layoutWidth: item.width };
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
