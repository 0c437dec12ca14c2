// The CSS font texts of a font record: what canvases and measurers are set to.
import { displayFamilies, displayRevision } from '#painting/fonts/display-families.ts';
import { namedFace } from '#painting/fonts/named-faces.ts';
import type { SceneFont } from '#types/scene.ts';

/**
 * Canvases round widths at the size of text. Advances grow with the size, so that text measured this large
 * and scaled down is exact.
 */
export const exactSize = 1000;

type Face = Pick<SceneFont, 'family' | 'alternativeFamily' | 'fallbackFamilies' | 'size' | 'bold' | 'italic'>;

interface FontTexts {
  readonly of: Face;
  readonly revision: number;
  readonly css: string;
  readonly exact: string;
}

/** A family whose only face is so heavy; where it is missing, another shows its heaviest. */
const isHeaviest = /^arial black$/i;

const lastTexts = new WeakMap<SceneFont, FontTexts>();

/** Style, weight, size in scene units and every family in order, as `CanvasRenderingContext2D.font` takes it. */
export const fontCss = (font: SceneFont): string => textsOf(font).css;

/** The same face at `exactSize`. */
export const exactFontCss = (font: SceneFont): string => textsOf(font).exact;

function textsOf(font: SceneFont): FontTexts {
  const last = lastTexts.get(font);
  if (last && last.revision === displayRevision() && isSameFace(last.of, font)) return last;
  const { family, alternativeFamily, fallbackFamilies, size, bold, italic } = font;
  const named = namedFace(family);
  const asked = [named?.family ?? family, alternativeFamily ?? '', ...(fallbackFamilies ?? [])];
  // A JSON string is also a CSS string, so that no family name can end its own quotes.
  const families = displayFamilies(asked.filter(name => name !== ''))
    .map(name => JSON.stringify(name))
    .join(', ');
  const weight = isHeaviest.test(family) ? '900 ' : bold || named?.bold ? 'bold ' : '';
  const style = `${italic || named?.italic ? 'italic ' : ''}${weight}`;
  const texts = {
    of: { family, alternativeFamily, fallbackFamilies, size, bold, italic } as Face,
    revision: displayRevision(),
    css: `${style}${size}px ${families}`,
    exact: `${style}${exactSize}px ${families}`,
  };
  lastTexts.set(font, texts);
  return texts;
}

const isSameFace = (one: Face, other: Face): boolean =>
  one.size === other.size &&
  one.family === other.family &&
  one.bold === other.bold &&
  one.italic === other.italic &&
  one.alternativeFamily === other.alternativeFamily &&
  one.fallbackFamilies === other.fallbackFamilies;
