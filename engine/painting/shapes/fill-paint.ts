// Fills of the drawing model as the painter takes them.
import { hexOf, parseHex } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { OutlinePath } from '#drawing/geometry/outline-paths.ts';
import type { ColorText, Fill, GradientStop } from '#drawing/model/paint.ts';
import { commandBounds } from '#painting/painter/paths.ts';
import type { GradientPaint, PathPrimitive } from '#types/scene.ts';

type PathFill = Pick<PathPrimitive, 'fill' | 'gradient' | 'pattern'>;

/**
 * The darkening factors are what remains of each channel; the lightening ones are the share of the
 * way to white.
 */
const factors = { darken: 0.6, darkenLess: 0.8, lighten: 0.4, lightenLess: 0.2 } as const;

/** The color of a path that is drawn lighter or darker than its shape. */
export function shadePresetFill(color: ColorText, mode: OutlinePath['fill']): ColorText {
  // A color that can't be read as hex is returned unchanged.
  const rgb = mode === 'norm' || mode === 'none' ? undefined : parseHex(color);
  if (!rgb || mode === 'norm' || mode === 'none') return color;
  const factor = factors[mode];
  const isDarker = mode.startsWith('darken');
  // Channels run from 0 to 1. From 0.5, darken gives 0.3, darkenLess 0.4, lighten 0.7 and
  // lightenLess 0.6, so no result leaves the range.
  const [red, green, blue] = rgb.map(value => (isDarker ? value * factor : value + (1 - value) * factor));
  return hexOf([red!, green!, blue!]);
}

/** Whether anything of the fill shows. */
export const isVisibleFill = (fill: Fill | undefined): fill is Fill =>
  fill !== undefined && fill.type !== 'none';

/** The fill with that share of its opacity. */
export function fadedFill(fill: Fill | undefined, share: number): Fill | undefined {
  if (!fill) return undefined;
  // The share is added to the color's text in parts of 100,000 and takes effect once the color is
  // resolved: 0.25 becomes alphaMod=25000.
  const faded = (color: ColorText) => `${color}|alphaMod=${Math.round(share * 100_000)}`;
  // A picture has no color text to carry the share, so its opacity is multiplied instead; a
  // missing one counts as 1.
  const { color, gradientStops, patternForeground, patternBackground, imageOpacity = 1 } = fill;
  return {
    ...fill,
    ...(color && { color: faded(color) }),
    ...(gradientStops && {
      gradientStops: gradientStops.map(stop => ({ ...stop, color: faded(stop.color) })),
    }),
    ...(patternForeground && { patternForeground: faded(patternForeground) }),
    ...(patternBackground && { patternBackground: faded(patternBackground) }),
    ...(fill.type === 'picture' && { imageOpacity: imageOpacity * share }),
  };
}

/** What fills one path of a shape; pictures are primitives of their own. Nothing for colors that can't be told. */
export function pathFill(
  fill: Fill | undefined,
  mode: OutlinePath['fill'],
  colors: ColorsBySlot,
  rotation = 0,
): PathFill {
  if (!isVisibleFill(fill) || mode === 'none') return {};
  const shown = (color: ColorText | undefined) => {
    // Resolving has to come first: shading works on hex colors only and would leave any other
    // color text as it is.
    const resolved = resolveColorText(color, colors);
    return resolved && shadePresetFill(resolved, mode);
  };
  switch (fill.type) {
    case 'solid': {
      const color = shown(fill.color);
      return color ? { fill: color } : {};
    }
    case 'gradient': {
      const gradient = gradientPaint(fill, shown, rotation);
      // Stops without a color are gone by now. A single one left over is painted as a flat color,
      // and none at all gives no fill.
      if (gradient.stops.length > 1) return { gradient };
      return gradient.stops[0] ? { fill: gradient.stops[0].color } : {};
    }
    case 'pattern':
      return {
        pattern: {
          preset: fill.patternPreset ?? 'pct5',
          foreground: shown(fill.patternForeground) ?? '#000000',
          background: shown(fill.patternBackground) ?? '#ffffff',
          drawingML: true,
        },
      };
    default:
      return {};
  }
}

/** A gradient runs over what a free form really fills, which may be less than its box. */
export function overFilledPart(
  fill: Fill | undefined,
  paths: readonly OutlinePath[],
  { width, height }: { readonly width: number; readonly height: number },
): Fill | undefined {
  // A gradient that already has its own space or tile keeps it.
  if (fill?.type !== 'gradient' || fill.gradientCoordinateSpace || fill.gradientTileRect) return fill;
  // Paths that are only stroked don't count, as they could widen the space beyond what is filled.
  const filled = commandBounds(paths.flatMap(path => (path.fill === 'none' ? [] : path.commands)));
  // Written as a negation so that NaN is turned away like 0; the divisions below need sizes above
  // 0.
  if (!filled || !(filled.width > 0 && filled.height > 0 && width > 0 && height > 0)) return fill;
  // Shares of the box: a part from 25 to 75 in a width of 100 gets left 0.25 and width 0.5. The
  // aspect ratio is taken from the real sizes, because the shares no longer tell it.
  const gradientCoordinateSpace = {
    left: filled.x / width,
    top: filled.y / height,
    width: filled.width / width,
    height: filled.height / height,
    aspectRatio: filled.width / filled.height,
  };
  return { ...fill, gradientCoordinateSpace };
}

/** A gradient's stops in colors of the canvas, and its direction in the shape's own plane. */
export function gradientPaint(
  fill: Fill,
  shown: (color: ColorText) => ColorText | undefined,
  rotation = 0,
): GradientPaint {
  const stops = resolvedStops(fill.gradientStops ?? [], shown);
  const { gradientCoordinateSpace: over, gradientTileRect: tile } = fill;
  const space = over && { x: over.left, y: over.top, width: over.width, height: over.height };
  const { left = 0, top = 0, right = 0, bottom = 0 } = tile ?? {};
  // The tile is given as insets from each side: left 0.1 and right 0.2 leave a width of 0.7.
  // Negative insets reach beyond the box.
  const reach = tile && { x: left, y: top, width: 1 - left - right, height: 1 - top - bottom };
  // Only an explicit false keeps the gradient upright; when nothing is said, it turns with the
  // shape. At 90 degrees in a shape turned by 30, the angle becomes 60, and the shape's own turn
  // brings it back to 90.
  const turnedBack = fill.gradientRotateWithShape === false ? rotation : 0;
  if (fill.gradientPath) {
    return {
      kind: 'path',
      path: fill.gradientPath,
      stops,
      ...(fill.gradientFillToRect && { focus: fill.gradientFillToRect }),
      ...(space && { space }),
      ...(reach && { reach }),
      ...(turnedBack && { upright: turnedBack }),
    };
  }
  // A linear gradient has room for one area only, so the filled part wins over the tile, while a
  // path gradient carries both.
  return {
    kind: 'linear',
    stops,
    angle: (fill.gradientAngle ?? 0) - turnedBack,
    ...(fill.gradientAngleScaled && { scaled: true }),
    ...((space ?? reach) && { space: space ?? reach }),
  };
}

const resolvedStops = (
  stops: readonly GradientStop[],
  shown: (color: ColorText) => ColorText | undefined,
): GradientPaint['stops'] =>
  stops.flatMap(({ position, color }) => {
    // A stop whose color can't be told is dropped, and the others keep their positions.
    const resolved = shown(color);
    return resolved ? [{ position, color: resolved }] : [];
  });
