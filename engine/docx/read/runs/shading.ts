// Shading of text, paragraphs and cells: the one color it paints, and its hatch.
import { attr, attrIfAny, type XmlNode } from '#core/xml/node.ts';
import type { ShadingPattern } from '#docx/model/run.ts';

const isDigits = (value: string | undefined) => value !== undefined && /^[0-9a-f]{6}$/i.test(value);

/** Hatches by the painter's names, each with the share of the pattern's color in its area. */
const STRIPES: Readonly<Record<string, readonly [preset: string, ink: number]>> = {
  horzStripe: ['dkHorz', 0.5],
  vertStripe: ['dkVert', 0.5],
  reverseDiagStripe: ['dkDnDiag', 0.5],
  diagStripe: ['dkUpDiag', 0.5],
  horzCross: ['smGrid', 0.4375],
  diagCross: ['trellis', 0.75],
  thinHorzStripe: ['ltHorz', 0.25],
  thinVertStripe: ['ltVert', 0.25],
  thinReverseDiagStripe: ['ltDnDiag', 0.25],
  thinDiagStripe: ['ltUpDiag', 0.25],
  thinHorzCross: ['smGrid', 0.4375],
  thinDiagCross: ['openDmnd', 0.25],
};

/** The share of the pattern's color; nothing for patterns that paint the fill alone. */
function patternInk(pattern: string): number | undefined {
  if (pattern === 'solid') return 1;
  const percent = /^pct(\d{1,2})$/.exec(pattern)?.[1];
  // Word draws these two in eighths.
  if (percent === '12' || percent === '37') return (Number(percent) + 0.5) / 100;
  if (percent === '62' || percent === '87') return (Number(percent) + 0.5) / 100;
  return percent === undefined ? STRIPES[pattern]?.[1] : Number(percent) / 100;
}

/** What a shading paints on surfaces without hatches, as `#rrggbb`; nothing when it paints nothing. */
export function shadingColor(shd: XmlNode | undefined): string | undefined {
  if (shd === undefined) return undefined;
  const pattern = attr(shd, 'val', 'clear');
  const fill = attrIfAny(shd, 'fill');
  if (pattern === 'nil') return undefined;
  const ink = patternInk(pattern);
  if (ink === undefined) return isDigits(fill) ? `#${fill!.toLowerCase()}` : undefined;
  const color = attrIfAny(shd, 'color');
  const over = channels(isDigits(color) ? color! : '000000');
  const ground = channels(isDigits(fill) ? fill! : 'ffffff');
  const mixed = ground.map((value, index) => Math.floor(value + (over[index]! - value) * ink + 0.5));
  return `#${mixed.map(value => value.toString(16).padStart(2, '0')).join('')}`;
}

const channels = (hex: string) => [0, 2, 4].map(at => Number.parseInt(hex.slice(at, at + 2), 16));

/** The hatch of a striped or crossed shading. */
export function shadingPattern(shd: XmlNode | undefined): ShadingPattern | undefined {
  const preset = STRIPES[attr(shd, 'val')]?.[0];
  if (preset === undefined) return undefined;
  const color = attrIfAny(shd, 'color');
  const fill = attrIfAny(shd, 'fill');
  return {
    preset,
    foreground: isDigits(color) ? `#${color!.toLowerCase()}` : '#000000',
    background: isDigits(fill) ? `#${fill!.toLowerCase()}` : '#ffffff',
  };
}
