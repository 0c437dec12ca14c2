// One text primitive as the canvas draws it: where each glyph stands and how wide the whole is.
import { fontCss } from '#painting/scene/font-css.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { Box, SceneFont, TextPrimitive } from '#types/scene.ts';
import { type PaintContext, setContextFont } from './context-font.ts';

export interface GlyphRun {
  readonly text: string;
  readonly font: SceneFont;
  readonly x: number;
  /** The baseline. */
  readonly y: number;
  readonly direction: 'ltr' | 'rtl' | undefined;
  /** Glyphs that stand alone, each at its distance from `x`; without them the text is drawn in one call. */
  readonly glyphs: readonly { readonly text: string; readonly x: number }[] | undefined;
  /** By how much glyphs are widened about `x`. */
  readonly stretch: number;
  /** As painted, widening counted. */
  readonly width: number;
  readonly ascent: number;
  readonly descent: number;
  /** Another slice of the same letters came before. */
  readonly goesOn?: boolean;
}

/** What drawing needs of a run. */
type DrawnGlyphs = Pick<GlyphRun, 'text' | 'x' | 'y' | 'glyphs' | 'stretch' | 'goesOn'>;

/** What only some contexts can: letters as a path. */
interface OutlineContext {
  outlineText?(text: string): Path2D & { offset(x: number, y: number): Path2D };
}

/** What a context may know without measuring a text as a whole: the width of its words together. */
interface WordContext {
  widthByWords?(text: string): number;
}

/** Faces that measure a little otherwise than layout did are left alone: nobody sees it, and it is quicker. */
const unseenStretch = 0.001;

/** Sets the context's font to the run's own, and measures what the canvas will draw as far as anybody asks. */
export function glyphRun(context: PaintContext, item: TextPrimitive): GlyphRun {
  setRunFont(context, item.font, item.direction);
  return new PaintedRun(context, item);
}

/** How wide the text is drawn at the most, where the context tells that without measuring it as a whole. */
export function widthAtMost(
  context: PaintContext,
  { text, font, direction, glyphX, layoutWidth = 0 }: TextPrimitive,
): number {
  const { widthByWords } = context as WordContext;
  if (!widthByWords || glyphX) return Number.POSITIVE_INFINITY;
  setRunFont(context, font, direction);
  return Math.max(layoutWidth, widthByWords(text) * (font.scaleX || 1)) * (1 + unseenStretch);
}

/** Measuring takes longer than drawing, and most texts have neither lines nor effects that need it. */
class PaintedRun implements GlyphRun {
  readonly text: string;
  readonly font: SceneFont;
  readonly x: number;
  readonly y: number;
  readonly direction: GlyphRun['direction'];
  readonly glyphs: GlyphRun['glyphs'];
  readonly stretch: number;
  readonly goesOn: boolean;
  readonly #context: PaintContext;
  readonly #scale: number;
  #metrics: TextMetrics | undefined;

  constructor(context: PaintContext, item: TextPrimitive) {
    const { text, font, x, y, direction, glyphX, layoutWidth, slice } = item;
    this.goesOn = slice !== undefined && slice.from > 0;
    this.text = text;
    this.font = font;
    this.x = x;
    this.y = y;
    this.direction = direction;
    this.glyphs = glyphX && placedGlyphs(text, glyphX);
    this.#context = context;
    this.#scale = font.scaleX && font.scaleX > 0 ? font.scaleX : 1;
    const isFitted = layoutWidth && !glyphX;
    this.stretch = this.#scale * (isFitted ? this.#stretchTo(layoutWidth) : 1);
  }

  #stretchTo(layoutWidth: number): number {
    const byWords = (this.#context as WordContext).widthByWords?.(this.text);
    // Only a text that seems to need it is measured as a whole.
    if (byWords && stretchTo(layoutWidth, byWords * this.#scale) === 1) return 1;
    return stretchTo(layoutWidth, this.#measured.width * this.#scale);
  }

  get width(): number {
    const last = this.glyphs?.at(-1);
    return last ? last.x + this.#measure(last.text).width * this.#scale : this.#measured.width * this.stretch;
  }

  get ascent(): number {
    return this.#measured.fontBoundingBoxAscent || 0.8 * this.font.size;
  }

  get descent(): number {
    return this.#measured.fontBoundingBoxDescent || 0.2 * this.font.size;
  }

  get #measured(): TextMetrics {
    this.#metrics ??= this.#measure(this.text);
    return this.#metrics;
  }

  #measure(part: string): TextMetrics {
    setRunFont(this.#context, this.font, this.direction);
    return this.#context.measureText(part);
  }
}

/** What a text as wide as `natural` is to be multiplied by; 1 where nobody would see it, or something else is wrong. */
function stretchTo(layoutWidth: number, natural: number): number {
  const ratio = natural > 0 ? layoutWidth / natural : 1;
  return ratio > 0.2 && ratio < 5 && Math.abs(ratio - 1) > unseenStretch ? ratio : 1;
}

/** The context as it must be for `drawGlyphs`, on the page as on a layer. */
export function setRunFont(context: PaintContext, font: SceneFont, direction?: 'ltr' | 'rtl'): void {
  setContextFont(context, font, fontCss(font));
  const spacing = `${font.letterSpacing ?? 0}px`;
  if (context.letterSpacing !== spacing) context.letterSpacing = spacing;
  const side = direction ?? 'ltr';
  if (context.direction !== side) context.direction = side;
  if (context.textAlign !== 'left') context.textAlign = 'left';
}

function placedGlyphs(text: string, glyphX: readonly number[]): { text: string; x: number }[] {
  const pieces = glyphX.length === text.length ? text.split('') : graphemeSegments(text);
  return pieces
    .map((piece, index) => ({ text: piece, x: glyphX[index] ?? 0 }))
    .filter(glyph => glyph.text !== '' && glyph.text !== ' ');
}

/** Fills or strokes every glyph of the run with the context's style. */
export function drawGlyphs(context: PaintContext, run: DrawnGlyphs, how: 'fill' | 'stroke' = 'fill'): void {
  const draw = (text: string, x: number) => {
    // Who searches a PDF or copies from it finds each letter once.
    const outline = run.goesOn && (context as OutlineContext).outlineText?.(text).offset(x, run.y);
    if (outline) context[how](outline);
    else if (how === 'fill') context.fillText(text, x, run.y);
    else context.strokeText(text, x, run.y);
  };
  const drawStretched = (text: string, x: number) => {
    context.save();
    context.translate(x, 0);
    context.scale(run.stretch, 1);
    draw(text, 0);
    context.restore();
  };
  const drawOne = run.stretch === 1 ? draw : drawStretched;
  if (!run.glyphs) drawOne(run.text, run.x);
  else for (const glyph of run.glyphs) drawOne(glyph.text, run.x + glyph.x);
}

/** From the face's ascent to its descent, as wide as the glyphs. */
export const lineBox = (run: GlyphRun): Box => ({
  x: run.x,
  y: run.y - run.ascent,
  width: run.width,
  height: run.ascent + run.descent,
});
