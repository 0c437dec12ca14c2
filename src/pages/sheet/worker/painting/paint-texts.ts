// Texts of cells in their hundreds: plain ones are drawn at once, all others as any scene's.
import { remembered } from '#core/lists/remembered.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { setRunFont } from '#painting/text/glyph-run.ts';
import type { Primitive, SceneFont, TextPrimitive } from '#types/scene.ts';

/** Whether nothing but the glyphs is to be drawn, from left to right. */
const isPlain = ({ clip, transform, direction, font }: TextPrimitive): boolean =>
  !clip && !transform && direction !== 'rtl' && isPlainFont(font);

const isPlainFont = remembered((font: SceneFont): boolean => !font.underline && !font.strike);

/** Generous: no text is wider than its letters at twice their size. */
const isOutside = ({ x, text, font, transform }: TextPrimitive, left: number, right: number) =>
  transform === undefined && (x > right || x + text.length * font.size * 2 < left);

/**
 * Paints the texts of one row after the other. Nobody else may change the context meanwhile, but for moving it: asking
 * it for its font takes longer than drawing a number, so the last one is remembered.
 */
export class TextPainter {
  readonly #context: PaintContext;
  #font: SceneFont | undefined;

  constructor(context: PaintContext) {
    this.#context = context;
  }

  /** Leaves out what surely lies beside the part from `left` to `right`. */
  paint(primitives: readonly Primitive[], left: number, right: number): void {
    const context = this.#context;
    for (const item of primitives) {
      if (item.kind === 'text' && isOutside(item, left, right)) continue;
      if (item.kind !== 'text' || !isPlain(item)) {
        paintScene(context, { primitives: [item] });
        this.#font = undefined;
        continue;
      }
      if (item.font !== this.#font) {
        setRunFont(context, item.font);
        context.fillStyle = item.font.color;
        this.#font = item.font;
      }
      context.fillText(item.text, item.x, item.y);
    }
  }
}
