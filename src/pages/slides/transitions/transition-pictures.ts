// Small pictures of transitions for the gallery: each at half its time.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { cornersOf } from './paint-faces.ts';
import type { Face } from './space.ts';
import { type Shown, transitionFrame } from './transition-frame.ts';

/**
 * Frames give places as shares of the slide, so an x is multiplied by 48 and a y by 27, a slide of
 * 16:9.
 */
const [width, height] = [48, 27];
const [oldColor, newColor] = ['#b9c4d3', '#2b6cb0'];

/** The address of the picture. */
export function transitionPicture({ kind, options }: Pick<SlideTransition, 'kind' | 'options'>): string {
  // For the kind `none` the frame is taken at its very start, and `after` stays empty below.
  const {
    old,
    next,
    opacity,
    black,
    white = 0,
    shown,
    oldOnTop,
    faces,
  } = transitionFrame({ kind, options, advanceOnClick: true }, kind === 'none' ? 0 : 0.45);
  const slide = ([x, y]: readonly [number, number], color: string, more = '') =>
    `<g ${more}><rect x="${x * width}" y="${y * height}" width="${width}" height="${height}" fill="${color}"/></g>`;
  const before = slide(old, oldColor);
  // The slide is moved by the x and y of its rectangle and not by a transform, so the clip stays
  // in the picture's own coordinates while the slide passes beneath it.
  const after = kind === 'none' ? '' : slide(next, newColor, `opacity="${opacity}" clip-path="url(#c)"`);
  // Several shapes add up to one clip. Without `shown` the clip is the whole picture, so the
  // reference to it hides nothing.
  const clip = shown ? shown.map(outline).join('') : `<rect width="${width}" height="${height}"/>`;
  const image = [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">`,
    `<clipPath id="c">${clip}</clipPath>`,
    ...(faces ? faces.map(faceOutline) : oldOnTop ? [after, before] : [before, after]),
    `<rect width="${width}" height="${height}" opacity="${black}"/>`,
    `<rect width="${width}" height="${height}" fill="#fff" opacity="${white}"/></svg>`,
  ].join('');
  // Left bare, the `#` of a colour or of `url(#c)` would begin a fragment and cut the picture off
  // there.
  return `data:image/svg+xml,${encodeURIComponent(image)}`;
}

function faceOutline(face: Face): string {
  const corners = cornersOf(face).map(([x, y]) => `${x * width},${y * height}`);
  const color = face.of === 'old' ? oldColor : newColor;
  // Of a bent slide, only the whole has an edge.
  const isStrip = face.part !== undefined && face.part[1] - face.part[0] < 0.1;
  // A strip narrower than a tenth gets a thin edge in its own colour, which covers the hairline
  // seams between neighbours. A part from 0 to 0.05 is one, a part from 0 to 0.5 isn't and gets a
  // white edge.
  const edge = isStrip ? `stroke="${color}" stroke-width="0.2"` : 'stroke="#fff" stroke-width="0.5"';
  return `<polygon points="${corners.join(' ')}" fill="${color}" opacity="${face.opacity ?? 1}" ${edge}/>`;
}

function outline(shown: Shown): string {
  if ('rect' in shown) {
    const [x, y, w, h] = shown.rect;
    return `<rect x="${x * width}" y="${y * height}" width="${w * width}" height="${h * height}"/>`;
  }
  // Half the diagonal, about 27.5, so that a circle with a radius of 1 reaches the corners.
  const far = Math.hypot(width, height) / 2;
  const middle = `${width / 2} ${height / 2}`;
  if ('radius' in shown) return `<circle cx="${width / 2}" cy="${height / 2}" r="${shown.radius * far}"/>`;
  if ('corners' in shown)
    return `<polygon points="${shown.corners.map(([x, y]) => `${x * width},${y * height}`).join(' ')}"/>`;
  const [from, to] = shown.slice;
  // Turns run clockwise from the top: 0 is straight above the middle and 0.25 to the right of it.
  const rim = (turns: number) =>
    `${width / 2 + far * Math.sin(2 * Math.PI * turns)} ${height / 2 - far * Math.cos(2 * Math.PI * turns)}`;
  // SVG needs a flag for arcs of more than half a turn: 1 for a slice from 0 to 0.75, 0 for one
  // from 0 to 0.25.
  return `<path d="M${middle}L${rim(from)}A${far} ${far} 0 ${to - from > 0.5 ? 1 : 0} 1 ${rim(to)}Z"/>`;
}
