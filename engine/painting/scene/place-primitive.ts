// Places primitives that were drawn from an origin of their own onto a page, at another size.
import { rememberedPairs } from '#core/lists/remembered.ts';
import type {
  Box,
  ImagePrimitive,
  Matrix,
  PathCommand,
  PathPrimitive,
  Primitive,
  ReflectionPaint,
  SceneFont,
  TextPrimitive,
} from '#types/scene.ts';
import { identity } from './affine.ts';

/** The placed copy of a record. Primitives that shared the record share its copy, which makes them one still. */
const sharedCopy: <T extends object>(record: T, place: string, make: (record: T) => T) => T = rememberedPairs(
  <T extends object>(record: T, _place: string, make: (record: T) => T) => make(record),
);

/**
 * The primitive with every place p at p · scale + d, and every length scaled. The origin of a transform isn't
 * moved: whoever places such a primitive moves that, and passes 0 for `dx` and `dy`.
 */
export function translateScaled(primitive: Primitive, scale: number, dx: number, dy: number): Primitive {
  // Keeps whatever else the record holds, so a whole primitive can go through it as well as a
  // plain box.
  const box = <T extends Box>(old: T): T => ({
    ...old,
    x: old.x * scale + dx,
    y: old.y * scale + dy,
    width: old.width * scale,
    height: old.height * scale,
  });
  // Names all that a placed copy depends on. If a number were left out, a record placed twice
  // could get back the copy made for the other place.
  const place = `${scale},${dx},${dy}`;
  const group = primitive.rasterGroup && { rasterGroup: sharedCopy(primitive.rasterGroup, place, box) };
  const clip = primitive.clip && { clip: box(primitive.clip) };
  // Passes undefined on, where a product would be NaN; `withoutHoles` then drops the field.
  const length = (value: number | undefined) => (value === undefined ? undefined : value * scale);
  switch (primitive.kind) {
    case 'line': {
      const { x1, y1, x2, y2, width, dash, dashOffset } = primitive;
      return withoutHoles({
        ...primitive,
        ...group,
        ...clip,
        x1: x1 * scale + dx,
        y1: y1 * scale + dy,
        x2: x2 * scale + dx,
        y2: y2 * scale + dy,
        width: width * scale,
        dash: dash?.map(each => each * scale),
        dashOffset: length(dashOffset),
      });
    }
    case 'text': {
      const {
        x,
        y,
        font,
        glyphX,
        layoutWidth,
        hyperlinkWidth,
        fillSpan,
        shapeReflection: mirror,
      } = primitive;
      // `glyphX`, the widths and `fillSpan` are only scaled, without dx and dy: they are lengths
      // or count from the text's own x, which moves already.
      return withoutHoles({
        ...primitive,
        ...group,
        ...clip,
        x: x * scale + dx,
        y: y * scale + dy,
        font: scaledFont(font, scale),
        glyphX: glyphX?.map(each => each * scale),
        layoutWidth: length(layoutWidth),
        hyperlinkWidth: length(hyperlinkWidth),
        fillSpan: fillSpan && { offset: fillSpan.offset * scale, width: fillSpan.width * scale },
        shapeReflection: mirror && {
          reflection: placedReflection(mirror.reflection, scale, dx, dy),
          matrix: placedMirror(mirror.matrix, scale, dx, dy),
          ...(mirror.clip && { clip: box(mirror.clip) }),
        },
      });
    }
    case 'rect': {
      const { strokeWidth, dash } = primitive;
      const scaled = { strokeWidth: length(strokeWidth), dash: dash?.map(each => each * scale) };
      return withoutHoles({ ...box(primitive), ...group, ...clip, ...scaled });
    }
    // Paths and images. Their helpers return just the optional fields that are there, so
    // `withoutHoles` isn't needed here.
    default: {
      const reflection = primitive.reflection && {
        reflection: placedReflection(primitive.reflection, scale, dx, dy),
      };
      const own =
        primitive.kind === 'path' ? scaledPath(primitive, scale) : scaledImage(primitive, scale, dx, dy, box);
      // `own` comes last because `box` copies the unscaled fields along with the placed x, y,
      // width and height.
      return { ...box(primitive), ...group, ...clip, ...reflection, ...own } as Primitive;
    }
  }
}

/** The same for a primitive of a whole page, whose transform moves along. */
export function placedOnPage(primitive: Primitive, scale: number, dx: number, dy: number): Primitive {
  const { transform, clip } = primitive;
  if (!transform) return translateScaled(primitive, scale, dx, dy);
  const origin = { x: transform.x * scale + dx, y: transform.y * scale + dy };
  // The clip lies on the page and not in the turned plane, so it takes the whole placement here;
  // the copy below is made with 0, 0 and would only scale it.
  const moved = clip && {
    x: clip.x * scale + dx,
    y: clip.y * scale + dy,
    width: clip.width * scale,
    height: clip.height * scale,
  };
  // All that counts from the transform's origin is scaled but not moved, or it would move twice.
  // At scale 2 and dx 100, an origin at x 50 goes to 200, while a primitive 5 left of it is then
  // 10 left of it.
  const copy = translateScaled(primitive, scale, 0, 0);
  const mirror = copy.kind === 'text' && copy.shapeReflection;
  // The mirror's matrix leads from the text's own plane to the page. That plane moves with the
  // origin, so only the result is shifted, by adding dx and dy to e and f. Without a mirror the
  // identity merely gives the destructuring six numbers, which go unused.
  const [a, b, c, d, e, f] = mirror ? mirror.matrix : identity;
  return {
    ...copy,
    ...(moved && { clip: moved }),
    ...(mirror && { shapeReflection: { ...mirror, matrix: [a, b, c, d, e + dx, f + dy] } }),
    transform: { ...transform, ...origin },
  } as Primitive;
}

/**
 * Drops fields that are undefined, so that an optional field the primitive lacked is absent from
 * the copy too. Zero, false and empty texts stay, and nested records aren't searched.
 */
const withoutHoles = <T extends Primitive>(primitive: T): T =>
  Object.fromEntries(Object.entries(primitive).filter(([, value]) => value !== undefined)) as unknown as T;

/** A font that is `scale` times as large, with its effects. */
function scaledFont(font: SceneFont, scale: number): SceneFont {
  // The same object, not an equal one: `fontCss` remembers its texts by font object, and a scene
  // batch writes each font object once. At other scales every call makes a new font.
  if (scale === 1) return font;
  const { letterSpacing, reflection, glow } = font;
  return {
    ...font,
    size: font.size * scale,
    ...(letterSpacing && { letterSpacing: letterSpacing * scale }),
    ...(reflection && {
      reflection: {
        ...reflection,
        distance: reflection.distance * scale,
        blurRadius: reflection.blurRadius * scale,
      },
    }),
    ...(glow && { glow: { ...glow, radius: glow.radius * scale } }),
  };
}

/**
 * Relies on the numbers after the name being x, y pairs: even places take dx, odd ones dy. At
 * scale 2 with 10, 20, `['L', 3, 4]` becomes `['L', 16, 28]`. `Z` has no numbers and comes out as
 * it was.
 */
const scaledCommands = (commands: readonly PathCommand[], scale: number, dx = 0, dy = 0): PathCommand[] =>
  commands.map(
    ([name, ...numbers]) =>
      [
        name,
        ...numbers.map((value, index) => value * scale + (index % 2 ? dy : dx)),
      ] as unknown as PathCommand,
  );

/**
 * Takes no dx and dy because commands count from the path's x and y, which `translateScaled` has
 * already placed. Adding them here would move the outline twice.
 */
function scaledPath(path: PathPrimitive, scale: number): Partial<PathPrimitive> {
  const { commands, strokeWidth, dash, dashOffset, blur, softEdge, innerShadow } = path;
  return {
    commands: scaledCommands(commands, scale),
    ...(strokeWidth !== undefined && { strokeWidth: strokeWidth * scale }),
    ...(dash && { dash: dash.map(each => each * scale) }),
    ...(dashOffset !== undefined && { dashOffset: dashOffset * scale }),
    ...(blur !== undefined && { blur: blur * scale }),
    ...(softEdge !== undefined && { softEdge: softEdge * scale }),
    ...(innerShadow && { innerShadow: scaledShadow(innerShadow, scale) }),
  };
}

/**
 * The key is the scale alone: a shadow's dx and dy are its own offset from the shape, so its copy
 * is the same wherever the shape is placed.
 */
const scaledShadow = (shadow: NonNullable<PathPrimitive['innerShadow']>, scale: number) =>
  sharedCopy(shadow, String(scale), ({ color, blur, dx, dy, padding }) => ({
    color,
    blur: blur * scale,
    dx: dx * scale,
    dy: dy * scale,
    padding: padding * scale,
  }));

/** The same mirror for a plane that was scaled and moved. */
function placedMirror([a, b, c, d, e, f]: Matrix, scale: number, dx: number, dy: number): Matrix {
  // Goes back to the old plane, mirrors there and comes forth again; the scale cancels out in a to
  // d and remains only in the shift. A mirror about y 20 has d -1 and f 40. At scale 2 and dy 30,
  // f becomes 40 · 2 + 30 + 30 = 140, which mirrors about y 70, just where 20 · 2 + 30 puts the
  // line.
  return [a, b, c, d, e * scale + dx - a * dx - c * dy, f * scale + dy - b * dx - d * dy];
}

/** What shares a reflection shares the placed one. */
export const placedReflection = (
  reflection: ReflectionPaint,
  scale: number,
  dx: number,
  dy: number,
): ReflectionPaint =>
  sharedCopy(reflection, `${scale},${dx},${dy}`, ({ matrix, blur, ...fade }) => ({
    ...fade,
    matrix: placedMirror(matrix, scale, dx, dy),
    ...(blur !== undefined && { blur: blur * scale }),
  }));

function scaledImage(
  image: ImagePrimitive,
  scale: number,
  dx: number,
  dy: number,
  box: <T extends Box>(old: T) => T,
): Partial<ImagePrimitive> {
  const { tile, shape, clipPath, letters, softEdge, shapeSoftEdge, cast, innerShadow, upright } = image;
  // Two kinds of outline meet here. `shape` is in the same coordinates as the image's x and y, so
  // its points take dx and dy; the commands of `clipPath` count from that path's own x and y, so
  // they are only scaled. `letters` is a whole text primitive and goes through `translateScaled`
  // again.
  return {
    ...(cast && {
      cast: { ...cast, blur: cast.blur * scale, ...(cast.grown && { grown: cast.grown * scale }) },
    }),
    ...(innerShadow && { innerShadow: scaledShadow(innerShadow, scale) }),
    ...(upright && { upright: { ...upright, x: upright.x * scale + dx, y: upright.y * scale + dy } }),
    ...(tile && { tile: box(tile) }),
    ...(shape && { shape: scaledCommands(shape, scale, dx, dy) }),
    ...(letters && { letters: translateScaled(letters, scale, dx, dy) as TextPrimitive }),
    ...(clipPath && {
      clipPath: {
        x: clipPath.x * scale + dx,
        y: clipPath.y * scale + dy,
        commands: scaledCommands(clipPath.commands, scale),
        ...(clipPath.box && { box: box(clipPath.box) }),
      },
    }),
    ...(softEdge && { softEdge: softEdge * scale }),
    ...(shapeSoftEdge && { shapeSoftEdge: shapeSoftEdge * scale }),
  };
}
