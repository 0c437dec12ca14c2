// Gridlines and guides over the slide, and the rulers beside it.
import { pointsPerUnit } from '#pages/shared/settings/lengths.ts';
import { type GridSettings, unitsPerMm } from './grid-settings.ts';
import type { PlacedGuide } from './guides.ts';

/**
 * Counted in pixels of the screen, so it is multiplied by `unit` before it reaches the context.
 */
const rulerWidth = 16;
/**
 * The smallest distance between two gridlines, also in pixels of the screen.
 */
const leastBetween = 7;

interface Size {
  readonly width: number;
  readonly height: number;
}

/** The context counts in points from the slide's corner; `unit` is a pixel of the screen in it. */
export function paintGrid(
  context: CanvasRenderingContext2D,
  slide: Size,
  settings: GridSettings,
  guides: readonly PlacedGuide[],
  unit: number,
): void {
  // The painters below change dashes, colors, font and text alignment and don't put them back;
  // saving and restoring here keeps that from the caller.
  context.save();
  context.lineWidth = unit;
  if (settings.gridlines) paintGridlines(context, slide, settings.spacing * unitsPerMm, unit);
  if (settings.guides) paintGuides(context, slide, guides, unit);
  if (settings.rulers) paintRulers(context, slide, unit);
  context.restore();
}

/** Lines that would stand too close are left out. */
function paintGridlines(
  context: CanvasRenderingContext2D,
  { width, height }: Size,
  spacing: number,
  unit: number,
) {
  // The step stays a whole multiple of the spacing, so the lines that remain are true gridlines.
  // With a spacing of 5 and a unit of 2, 14 / 5 rounds up to 3, and a line is drawn at every 15
  // points.
  const step = spacing * Math.max(1, Math.ceil((leastBetween * unit) / spacing));
  context.strokeStyle = 'rgb(110 122 140 / 45%)';
  context.setLineDash([unit, 2 * unit]);
  context.beginPath();
  // Starting at one step and stopping before the far side leaves the slide's own edges without a
  // line.
  for (let x = step; x < width; x += step) draw(context, [x, 0], [x, height]);
  for (let y = step; y < height; y += step) draw(context, [0, y], [width, y]);
  context.stroke();
}

function paintGuides(
  context: CanvasRenderingContext2D,
  { width, height }: Size,
  guides: readonly PlacedGuide[],
  unit: number,
): void {
  context.setLineDash([6 * unit, 3 * unit]);
  // Guides can differ in color, and a stroke has one color for its whole path, so each guide gets
  // a path of its own.
  for (const { along, at, color } of guides) {
    context.strokeStyle = color ?? '#c8562b';
    context.beginPath();
    if (along === 'x') draw(context, [at, 0], [at, height]);
    else draw(context, [0, at], [width, at]);
    context.stroke();
  }
}

/** They lie beside the slide and count centimeters or inches from its middle. */
function paintRulers(context: CanvasRenderingContext2D, { width, height }: Size, unit: number): void {
  const thick = rulerWidth * unit;
  // Leaves a gap of 3 pixels: the bands reach from 19 to 3 pixels outside the slide's edge.
  const outside = thick + 3 * unit;
  // Takes away the dashes that gridlines or guides may have set just before.
  context.setLineDash([]);
  context.font = `${9 * unit}px 'Inter Variable', sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillStyle = '#ffffff';
  context.fillRect(0, -outside, width, thick);
  context.fillRect(-outside, 0, thick, height);
  context.strokeStyle = '#8a93a3';
  context.fillStyle = '#4a5262';
  context.beginPath();
  for (const { at, label } of counted(width, unit)) {
    if (label) context.fillText(label, at, thick / 2 - outside);
    else draw(context, [at, thick * 0.35 - outside], [at, thick * 0.65 - outside]);
  }
  for (const { at, label } of counted(height, unit)) {
    if (label) context.fillText(label, thick / 2 - outside, at);
    else draw(context, [thick * 0.35 - outside, at], [thick * 0.65 - outside, at]);
  }
  context.stroke();
}

/** Numbers only where they have room. */
function counted(length: number, unit: number): readonly { readonly at: number; readonly label?: string }[] {
  const step = pointsPerUnit();
  // Whole units that fit into one half. A length of 960 with a step of 72 gives 6, thus 13 marks
  // with the middle one.
  const most = Math.floor(length / 2 / step);
  // A number needs 18 pixels. With a unit of 4 and a step of 28, 72 / 28 rounds up to 3: every
  // third mark has a number, the others a short tick.
  const each = Math.max(1, Math.ceil((18 * unit) / step));
  return Array.from({ length: 2 * most + 1 }, (_, index) => {
    const count = index - most;
    const at = length / 2 + count * step;
    // Numbers grow from 0 in the middle to both sides, without a sign.
    return count % each === 0 ? { at, label: String(Math.abs(count)) } : { at };
  });
}

type Place = readonly [x: number, y: number];

/**
 * Just adds to the current path; the caller begins it and strokes it.
 */
function draw(context: CanvasRenderingContext2D, from: Place, to: Place): void {
  context.moveTo(...from);
  context.lineTo(...to);
}
