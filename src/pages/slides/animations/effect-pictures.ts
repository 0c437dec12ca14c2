// Small pictures of effects for the gallery: a star at half the effect's time.
import { lookOf } from '#pages/slides/show/animations/looks/animation-looks.ts';
import type { Shown } from '#pages/slides/transitions/transition-frame.ts';
import type { Preset } from '#pptx/animations/presets.ts';

/**
 * Builds a small SVG image for a preset and returns it as a data address. The preset is dressed up
 * as an effect and handed to the same function that gives the look in the show; its answer moves,
 * turns, scales, fades and clips a star. Presets of the path class get a line from a table
 * instead. Star, lines and clipping forms are drawn around (0, 0), in a box from about -10 to 10,
 * and one transform brings them to the middle of the picture.
 */
const [width, height] = [48, 27];
const place = { left: 0.3, top: 0.15, right: 0.7, bottom: 0.85 };

const colors: Readonly<Record<string, string>> = {
  entr: '#2e8b3d',
  emph: '#c58b00',
  exit: '#c0392b',
  path: '#2b6cb0',
};

/**
 * Ten corners, 36 degrees apart and beginning at the top, alternate between the radii 9.5 and 4.
 * The first two are 0.0,-9.5 and 2.4,-3.2.
 */
const points = Array.from({ length: 10 }, (_, index) => {
  const [radius, angle] = [index % 2 ? 4 : 9.5, (index * Math.PI) / 5];
  return `${(radius * Math.sin(angle)).toFixed(1)},${(-radius * Math.cos(angle)).toFixed(1)}`;
}).join(' ');

/** The ways of paths, as the picture shows them. */
const paths: Readonly<Record<number, string>> = {
  1: 'M0 -6 C8 -6 8 6 0 6 C-8 6 -8 -6 0 -6',
  3: 'M0 -8 L8 0 L0 8 L-8 0 Z',
  7: 'M-7 -7 L7 -7 L7 7 L-7 7 Z',
  24: 'M-9 5 H1 C7 5 7 -5 1 -5 C-4 -5 -4 5 2 5 H9 M5 2 L9 5 L5 8',
  26: 'M0 0 C5 -8 10 -5 9 0 C8 6 4 5 0 0 C-5 -8 -10 -5 -9 0 C-8 6 -4 5 0 0',
  35: 'M8 0 L-8 0 M-4 -4 L-8 0 L-4 4',
  36: 'M-7 -8 V0 Q-7 6 0 6 H8 M4 2 L8 6 L4 10',
  37: 'M-9 -3 C-4 5 4 5 9 -3 M3 -2 L9 -3 L9 3',
  42: 'M0 -8 L0 8 M-4 4 L0 8 L4 4',
  43: 'M-8 6 H0 Q6 6 6 0 V-8 M2 -4 L6 -8 L10 -4',
  44: 'M-9 3 C-4 -5 4 -5 9 3 M3 2 L9 3 L9 -3',
  49: 'M-7 -7 L7 7 M7 1 L7 7 L1 7',
  50: 'M-8 -6 H0 Q6 -6 6 0 V8 M2 4 L6 8 L10 4',
  56: 'M-7 7 L7 -7 M7 -1 L7 -7 L1 -7',
  57: 'M-7 8 V0 Q-7 -6 0 -6 H8 M4 -10 L8 -6 L4 -2',
  63: 'M-8 0 L8 0 M4 -4 L8 0 L4 4',
  64: 'M0 8 L0 -8 M-4 -4 L0 -8 L4 -4',
};

/** A form as a drawing has it, over the star's box. */
function formOf(form: Shown): string {
  const at = (share: number) => ((share - 0.5) * 20).toFixed(1);
  if ('rect' in form) {
    const [x, y, across, down] = form.rect;
    return `<rect x="${at(x)}" y="${at(y)}" width="${across * 20}" height="${down * 20}"/>`;
  }
  // For a hole, the whole box is put in front of the form. Under the even-odd rule the form's
  // inside is then cut out of the box.
  const around = 'isHole' in form ? 'M-10 -10 H10 V10 H-10 Z' : '';
  const within = (way: string) => `<path clip-rule="evenodd" d="${around} ${way} Z"/>`;
  if ('corners' in form) return within(`M${form.corners.map(([x, y]) => `${at(x)} ${at(y)}`).join(' L')}`);
  if ('radius' in form) {
    const radius = form.radius * 14;
    // Two half circles, because an SVG arc that ends where it begins draws nothing.
    const half = (x: number) => `A${radius} ${radius} 0 1 1 ${x} 0`;
    return within(`M${radius} 0 ${half(-radius)} ${half(radius)}`);
  }
  const [from, to] = form.slice.map(turns => turns * 2 * Math.PI) as [number, number];
  // Angles count clockwise from the top: 0 lies at (0, -14), and a quarter turn at 14 to the
  // right.
  const end = (angle: number) => `${(14 * Math.sin(angle)).toFixed(1)} ${(-14 * Math.cos(angle)).toFixed(1)}`;
  return `<path d="M0 0 L${end(from)} A14 14 0 ${to - from > Math.PI ? 1 : 0} 1 ${end(to)} Z"/>`;
}

/** The address of the picture. */
export function effectPicture(preset: Preset): string {
  const { presetClass, presetId, presetSubtype } = preset;
  const color = colors[presetClass] ?? '#555';
  const { opacity, move, scale, turn, shown, within } = lookOf(
    {
      shapeId: 0,
      presetClass,
      presetId,
      presetSubtype,
      start: 'onClick',
      delayMs: 0,
      durationMs: 1,
      turn: 60,
      scale: [1.5, 1.5],
    },
    0.6,
    place,
  );
  const [left, top, right, bottom] = shown.map(each => (each - 0.5) * 20) as [number, number, number, number];
  // SVG applies these from right to left: the star is scaled and turned about its own middle, then
  // moved.
  const by = `translate(${width / 2 + move[0] * width * 0.6} ${height / 2 + move[1] * height * 0.6}) rotate(${turn}) scale(${scale.join(' ')})`;
  // The lower limit keeps a star visible that the effect has nearly faded out.
  const star = `<polygon points="${points}" fill="${color}" opacity="${Math.max(0.35, opacity)}" clip-path="url(#c)"/>`;
  const way = `<path d="${paths[presetId] ?? paths[63]}" fill="none" stroke="${color}" stroke-width="2"/>`;
  const image = [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">`,
    `<clipPath id="c">${
      within?.map(formOf).join('') ??
      `<rect x="${left}" y="${top}" width="${right - left}" height="${bottom - top}"/>`
    }</clipPath>`,
    `<g transform="${by}">${presetClass === 'path' ? way : star}</g></svg>`,
  ].join('');
  // The encoding is needed because the # of a color would otherwise begin the address's fragment.
  return `data:image/svg+xml,${encodeURIComponent(image)}`;
}
