// What stands around and behind glyphs: shadows, glows, reflections and Word's older effects. Soft ones are
// made on layers; hard ones stay glyphs, also in a PDF.
import { cssWithAlpha } from '#painting/painter/colors.ts';
import { reflectionStops } from '#painting/painter/effects.ts';
import { blurLayer, drawLayer, type Layer, paintShadowInside, putLayer } from '#painting/painter/layers.ts';
import { grow } from '#painting/scene/affine.ts';
import { anchoredScaleSkew, anchorOf } from '#painting/scene/anchored-map.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { drawGlyphs, type GlyphRun, lineBox, setRunFont } from '#painting/text/glyph-run.ts';
import type { Box, Matrix, SceneFont, TextReflection, TextShadow } from '#types/scene.ts';

export interface LegacyCopy {
  readonly color: string;
  readonly dx: number;
  readonly dy: number;
}

/** Copies that Word's older effects put behind the glyphs, in painting order. */
export function legacyCopies(font: SceneFont): LegacyCopy[] {
  if (!font.legacyEffect && !font.legacyShadow) return [];
  const away = Math.max(0.35, font.size / 24);
  const copy = (color: string, side: number) => ({ color, dx: side * away, dy: side * away });
  const dark = cssWithAlpha('#000000', 0.6);
  if (font.legacyEffect === 'emboss') return [copy('#ffffff', -1), copy(dark, 1)];
  if (font.legacyEffect === 'imprint') return [copy(dark, -1), copy('#ffffff', 1)];
  return [copy(cssWithAlpha('#808080', 0.7), 1)];
}

/** The glyphs' silhouette in one color, on a layer with room around it. */
export function silhouette(context: PaintContext, run: GlyphRun, color: string, room = 0): Layer | undefined {
  // Letters reach out of their line box by their overhang, seldom by more than a third of their size.
  return drawLayer(context, grow(lineBox(run), room + run.font.size / 3), layer => {
    setRunFont(layer, run.font, run.direction);
    layer.fillStyle = color;
    drawGlyphs(layer, run);
  });
}

const towards = (distance: number, degrees: number): [number, number] => {
  const angle = (degrees * Math.PI) / 180;
  return [distance * Math.cos(angle), distance * Math.sin(angle)];
};

/** The map from the glyphs to their shadow; nothing when it would be flattened away. */
function shadowGeometry(shadow: TextShadow, box: Box): Matrix | undefined {
  const { scaleX, scaleY } = shadow;
  if (!(Math.abs(scaleX) >= 1e-4 && Math.abs(scaleY) >= 1e-4)) return undefined;
  const anchor = anchorOf(box, shadow.alignment ?? 'bl');
  return anchoredScaleSkew(shadow, anchor, towards(shadow.distance, shadow.direction));
}

export function paintOuterShadow(context: PaintContext, run: GlyphRun, shadow: TextShadow): void {
  const matrix = shadowGeometry(shadow, lineBox(run));
  if (!matrix || !(shadow.opacity > 0)) return;
  const color = cssWithAlpha(shadow.color, shadow.opacity);
  context.save();
  context.transform(...matrix);
  if (shadow.blurRadius > 0) {
    const layer = silhouette(context, run, color, 2 * shadow.blurRadius);
    if (layer) putLayer(context, blurLayer(layer, shadow.blurRadius / 2));
  } else {
    context.fillStyle = color;
    drawGlyphs(context, run);
  }
  context.restore();
}

/** A shadow that falls onto the glyphs from their own edge. */
export function paintInnerTextShadow(context: PaintContext, run: GlyphRun, shadow: TextShadow): void {
  if (!(shadow.opacity > 0)) return;
  const [dx, dy] = towards(shadow.distance, shadow.direction);
  const room = run.font.size + Math.max(0, shadow.distance) + 3 * shadow.blurRadius;
  const color = cssWithAlpha(shadow.color, Math.min(1, shadow.opacity));
  const fallen = { color, blur: shadow.blurRadius, dx, dy };
  paintShadowInside(context, () => silhouette(context, run, '#000000', room), fallen);
}

export function paintGlow(context: PaintContext, run: GlyphRun, glow: NonNullable<SceneFont['glow']>): void {
  if (!(glow.radius > 0 && glow.opacity > 0)) return;
  const layer = drawLayer(context, grow(lineBox(run), 2 * glow.radius + run.font.size / 3), target => {
    setRunFont(target, run.font, run.direction);
    target.fillStyle = target.strokeStyle = glow.color;
    target.lineJoin = 'round';
    target.lineWidth = glow.radius;
    drawGlyphs(target, run);
    drawGlyphs(target, run, 'stroke');
  });
  if (!layer) return;
  context.save();
  context.globalAlpha *= Math.min(1, glow.opacity);
  putLayer(context, blurLayer(layer, glow.radius * 0.3));
  context.restore();
}

/** Mirrors what `paint` draws below the text's last line, or its baseline, and lets it fade. */
export function paintReflection(
  context: PaintContext,
  run: GlyphRun,
  reflection: TextReflection,
  paint: (context: PaintContext) => void,
): void {
  const line = lineBox(run);
  const box = reflection.anchor === 'baseline' ? { ...line, height: line.height - run.descent } : line;
  const anchor = anchorOf(box, reflection.alignment ?? 'bl');
  const matrix = anchoredScaleSkew(reflection, anchor, towards(reflection.distance, reflection.direction));
  const layer = drawLayer(context, grow(box, run.font.size / 3), paint);
  if (!layer || matrix[0] * matrix[3] === matrix[1] * matrix[2]) return;
  fadeUpwards(layer, box, reflection);
  context.save();
  context.transform(...matrix);
  putLayer(context, blurLayer(layer, reflection.blurRadius / 2));
  context.restore();
}

/** The text's foot is where the reflection begins, so the fade runs from the bottom up. */
function fadeUpwards(layer: Layer, box: Box, reflection: TextReflection): void {
  const { context } = layer;
  const fade = context.createLinearGradient(0, box.y + box.height, 0, box.y);
  for (const [position, alpha] of reflectionStops(reflection)) {
    fade.addColorStop(position, `rgba(0, 0, 0, ${alpha})`);
  }
  context.save();
  context.globalCompositeOperation = 'destination-in';
  context.fillStyle = fade;
  context.fillRect(layer.box.x, layer.box.y, layer.box.width, layer.box.height);
  context.restore();
}
