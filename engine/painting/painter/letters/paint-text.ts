// Paints a text primitive where layout placed it. Glyphs are drawn as text, so that a PDF can be searched.
import { gradientStyle, paintRings } from '#painting/painter/gradients.ts';
import { drawLayer, putLayer } from '#painting/painter/layers.ts';
import { paintPattern } from '#painting/painter/paint-pattern.ts';
import { grow } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { drawGlyphs, type GlyphRun, glyphRun, lineBox, setRunFont } from '#painting/text/glyph-run.ts';
import type { Box, PatternPaint, SceneFont, TextPrimitive } from '#types/scene.ts';
import { paintStrike, paintUnderline } from './decorations.ts';
import {
  legacyCopies,
  paintGlow,
  paintInnerTextShadow,
  paintOuterShadow,
  paintReflection,
} from './effects.ts';

/** Behind the glyphs: reflection, shadow, glow, Word's older copies. Then fill, outline and lines. */
export function paintText(context: PaintContext, item: TextPrimitive): void {
  // Written as a negation so that a size of NaN is turned away as well.
  if (item.text === '' || !(item.font.size > 0)) return;
  if (item.slice) paintSlice(context, item, item.slice);
  else paintWhole(context, item);
}

/** Neighboring slices lie over each other a little, in the unit of the page, or light would show between them. */
const overlap = 0.2;

/**
 * Paints the whole text and lets a clip keep one part of it, so letters and effects that cross a
 * cut continue in the next slice. `from` and `to` are fractions of the layout width.
 */
function paintSlice(
  context: PaintContext,
  item: TextPrimitive,
  { from, to }: NonNullable<TextPrimitive['slice']>,
): void {
  const { x, y, font, layoutWidth = 0, transform } = item;
  const beyond = 3 * font.size;
  // The outer ends stay open by three font sizes, so that overhangs and effects aren't cut off
  // there. With x 100, layout width 200 and size 10, a slice from 0.5 to 1 reaches from 200 to
  // 330.
  const left = from > 0 ? x + from * layoutWidth : x - beyond;
  // The overlap is divided by the text's own scale to stay the same on the page: at a scale of 2
  // it is 0.1 here. A missing or zero scale counts as 1.
  const right = to < 1 ? x + to * layoutWidth + overlap / (transform?.scaleX || 1) : x + layoutWidth + beyond;
  context.save();
  context.beginPath();
  context.rect(left, y - beyond, right - left, 2 * beyond);
  context.clip();
  paintWhole(context, item);
  context.restore();
}

/**
 * The order is the stacking: each step paints over the ones before, and the glyphs come last.
 */
function paintWhole(context: PaintContext, item: TextPrimitive): void {
  const run = glyphRun(context, item);
  const { font } = run;
  if (font.reflection) {
    // The run is made anew for the layer, which is a context with a font state of its own. Only
    // what `paintGlyphs` draws is mirrored, not the outer shadow or the glow.
    paintReflection(context, run, font.reflection, layer => paintGlyphs(layer, glyphRun(layer, item), item));
  }
  // An inner shadow has to wait for the fill it falls on, so `paintGlyphs` takes care of it.
  if (font.shadow && font.shadow.kind !== 'inner') paintOuterShadow(context, run, font.shadow);
  if (font.glow) paintGlow(context, run, font.glow);
  paintGlyphs(context, run, item);
}

/**
 * Serves both the page and the layer of a reflection, so whatever is added here shows up in the
 * mirror image too.
 */
function paintGlyphs(context: PaintContext, run: GlyphRun, item: TextPrimitive): void {
  const { font } = run;
  for (const { color, dx, dy } of legacyCopies(font)) {
    context.fillStyle = color;
    const { text, glyphs, stretch } = run;
    drawGlyphs(context, { text, glyphs, stretch, x: run.x + dx, y: run.y + dy });
  }
  // Without a fill there is nothing for an inner shadow to fall on either, so both are skipped
  // together. A gradient wins over a pattern, and a pattern over the plain color.
  if (!font.noFill && !font.hollow) {
    if (font.gradientFill) paintGradientGlyphs(context, run, gradientBox(run, item));
    else if (font.patternFill) paintPatternGlyphs(context, run, font.patternFill);
    else {
      context.fillStyle = font.color;
      drawGlyphs(context, run);
    }
    if (font.shadow?.kind === 'inner') paintInnerTextShadow(context, run, font.shadow);
  }
  // Comes after the fill and the inner shadow, which would otherwise cover the inner part of the
  // outline.
  paintOutline(context, run);
  if (font.strike || font.doubleStrike) paintStrike(context, run);
  if (font.underline && font.underline !== 'none') paintUnderline(context, run);
}

/** One gradient covers a run that line breaks or places have cut into pieces. */
function gradientBox(run: GlyphRun, { fillSpan }: TextPrimitive): Box {
  const box = lineBox(run);
  // The span's offset counts from this piece's own start. A piece at 150 with an offset of -50 and
  // a width of 200 takes its colors from a gradient that runs from 100 to 300.
  return fillSpan ? { ...box, x: run.x + fillSpan.offset, width: fillSpan.width } : box;
}

function paintGradientGlyphs(context: PaintContext, run: GlyphRun, box: Box): void {
  const gradient = run.font.gradientFill!;
  const style = gradientStyle(context, gradient, box);
  // A stretched run is drawn in a plane of its own, in which the style would be stretched as well.
  if (style && run.stretch === 1) {
    context.fillStyle = style;
    drawGlyphs(context, run);
    return;
  }
  const around = grow(lineBox(run), run.font.size / 3);
  // The glyphs are drawn first as a mask; `source-in` then keeps the fill only where they are,
  // with their soft edges. Their own color doesn't show once a fill is put on.
  const layer = drawLayer(context, around, target => {
    setRunFont(target, run.font, run.direction);
    target.fillStyle = run.font.color;
    drawGlyphs(target, run);
    target.globalCompositeOperation = 'source-in';
    const fill = gradientStyle(target, gradient, box);
    // The rings are gathered on a layer of their own and put down at once. Under `source-in` each
    // drawing wipes out what lies outside it, so separate ones would erase each other.
    const rings = fill ? undefined : drawLayer(context, around, over => paintRings(over, gradient, box));
    if (fill) {
      target.fillStyle = fill;
      target.fillRect(around.x, around.y, around.width, around.height);
    } else if (rings) putLayer(target, rings);
  });
  if (layer) putLayer(context, layer);
}

/** The glyphs stand beneath in the pattern's background, so that a PDF has them as text. */
function paintPatternGlyphs(context: PaintContext, run: GlyphRun, pattern: PatternPaint): void {
  context.fillStyle = pattern.background;
  drawGlyphs(context, run);
  const around = grow(lineBox(run), run.font.size / 3);
  // Covers the plain glyphs with the patterned ones. If the layer can't be made, the text remains
  // in the background color.
  const layer = drawLayer(context, around, target => {
    setRunFont(target, run.font, run.direction);
    target.fillStyle = pattern.background;
    drawGlyphs(target, run);
    const fill = drawLayer(target, around, over => paintPattern(over, around, pattern));
    // Must not be set before the glyphs are drawn: on an empty layer `source-in` would keep
    // nothing of them.
    target.globalCompositeOperation = 'source-in';
    if (fill) putLayer(target, fill);
  });
  if (layer) putLayer(context, layer);
}

/**
 * 1 at size 36, with a floor of 0.25 that holds below size 9.
 */
const hollowWidth = (font: SceneFont) => Math.max(0.25, font.size / 36);

function paintOutline(context: PaintContext, run: GlyphRun): void {
  const { font } = run;
  const outline = font.textOutline;
  // `||` rather than `??`, so that an outline of width zero also falls back to the hollow width; a
  // hollow text would otherwise vanish. Other text gets 0 and no outline.
  const width = outline?.width || (font.hollow ? hollowWidth(font) : 0);
  if (!(width > 0)) return;
  context.save();
  context.lineWidth = width;
  context.lineJoin = outline?.lineJoin ?? 'round';
  context.lineCap = outline?.lineCap ?? 'butt';
  context.setLineDash([...(outline?.dash ?? [])]);
  // Runs over this piece's own line box, unlike the fill, which follows `fillSpan`. Where no style
  // comes back, the outline's color and then the font's take over.
  const gradient = outline?.gradient && gradientStyle(context, outline.gradient, lineBox(run));
  context.strokeStyle = gradient ?? outline?.color ?? font.color;
  drawGlyphs(context, run, 'stroke');
  context.restore();
}
