// Families that documents often name and other machines lack. Another face shows their text; layout still breaks lines
// and pages as the family itself would, and painters fit the letters into the room that layout gave them.
import type { SceneFont } from '#types/scene.ts';
import type { FontMetrics } from '#types/text-measurer.ts';
import { substituteOf, twinOf } from './twins.ts';

/** Lines of those that don't say how high theirs are stay as high as their stand-in's. */
export interface FaceShares extends Partial<FontMetrics> {
  /** How wide English text is on average, for each letter. */
  readonly width: number;
  /** How much wider bold letters are, beside the bold ones that show them. */
  readonly boldWidens?: number;
}

const shares = (width: number, ascent: number, descent: number): FaceShares => ({ width, ascent, descent });
const onlyWidth = (width: number): FaceShares => ({ width });

/** In ems. */
const families: Readonly<Record<string, FaceShares>> = {
  verdana: shares(0.5122, 1.0054, 0.21),
  georgia: shares(0.4458, 0.917, 0.2192),
  tahoma: { ...shares(0.4478, 1.0005, 0.2065), boldWidens: 1.085 },
  'trebuchet ms': shares(0.4561, 0.939, 0.2222),
  'arial narrow': shares(0.3656, 0.9355, 0.2119),
  // Beside the heavy letters that show it.
  'arial black': shares(0.518, 1.1006, 0.3096),
  'segoe ui': shares(0.4434, 1.0791, 0.251),
  'lucida console': shares(0.6025, 0.7891, 0.2109),
  'comic sans ms': shares(0.4667, 1.1021, 0.2915),
  'roboto condensed': shares(0.3962, 0.9277, 0.2441),
  'pt sans narrow': shares(0.3494, 1.018, 0.276),
  'ibm plex sans condensed': shares(0.4067, 1.025, 0.275),
  'fira sans condensed': shares(0.4149, 0.935, 0.265),
  'barlow condensed': shares(0.3431, 1, 0.2),
  'archivo narrow': shares(0.3679, 1.035, 0.312),
  'lucida grande': shares(0.4917, 0.9668, 0.2109),
  // Worked out from where the lines and pages of a long document set in it end.
  'franklin gothic book': shares(0.412, 1.02, 0.213),
  consolas: shares(0.5498, 0.9199, 0.251),
  'century gothic': shares(0.48, 1.0054, 0.2202),
  // Of free faces whose letters are equally wide.
  'book antiqua': onlyWidth(0.4453),
  'bookman old style': onlyWidth(0.4964),
  'monotype corsiva': onlyWidth(0.3553),
  // Worked out from shapes that were fitted to their text.
  'gill sans mt': onlyWidth(0.455),
  'lucida sans unicode': onlyWidth(0.488),
  'palatino linotype': onlyWidth(0.4542),
  'century schoolbook': onlyWidth(0.496),
  // As wide as texts are on the thumbnails of presentations.
  aptos: onlyWidth(0.435),
  'aptos display': onlyWidth(0.406),
};

/** The same of the families that stand in for them. */
const standIns: Readonly<Record<string, number>> = {
  'kestro arimo': 0.4458,
  'kestro tinos': 0.4063,
  'kestro carlito': 0.4102,
  'kestro caladea': 0.411,
  'kestro cousine': 0.6001,
};

export interface MissingFace extends Partial<FontMetrics> {
  /** What the measured width of its stand-in is multiplied by. */
  readonly widens: number;
}

/** Letters of narrow families beside those of their stand-in, where nothing else is known of them. */
const condensed = /\b(?:condensed|narrow)\b/i;
const condensedShare = (family: string) => (/\bdin\b.*\bcondensed\b/i.test(family) ? 0.64 : 0.8);

/** Whether the name says that its letters are narrow. */
export const isCondensed = (family: string): boolean => condensed.test(family);

/** `box` is what the host measures of the font: it tells whether the family itself is there or its stand-in. */
export function missingFace(
  { family, size, bold }: SceneFont,
  box: FontMetrics | undefined,
): MissingFace | undefined {
  const face = families[family.trim().toLowerCase()];
  if (!(face || isCondensed(family)) || !box || twinOf(family)) return undefined;
  const { family: shown, lines } = substituteOf(family);
  const isStandIn = (one: number, other: number) => Math.abs(one / size - other) < 0.005;
  if (!isStandIn(box.ascent, lines.ascent) || !isStandIn(box.descent, lines.descent)) return undefined;
  if (!face) return { widens: condensedShare(family) };
  const own = standIns[shown.toLowerCase()];
  const { width, boldWidens = 1, ...ownLines } = face;
  return own ? { ...ownLines, widens: (width / own) * (bold ? boldWidens : 1) } : undefined;
}

/** How wide Arabic text is in some families, as shares of the brought face that shows it where they are missing. */
const arabicShares: Readonly<Record<string, number>> = {
  'times new roman': 0.735,
  'traditional arabic': 0.67,
  'simplified arabic': 0.67,
};
/** Families without Arabic letters show those of Arial. */
const usualArabic = 0.71;

export const arabicShare = (family: string): number =>
  arabicShares[family.trim().toLowerCase()] ?? usualArabic;
