// The faces that a font stylesheet describes.
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';

/** Of the families that one document asks for; their order is that of its text. */
export const mostFetched = 12;

/** Faces whose file isn't named are left out. */
export function stylesheetFaces(stylesheet: string): FontFaceAddress[] {
  return [...stylesheet.matchAll(/@font-face\s*\{([^}]*)\}/g)].flatMap(([, rule = '']) => {
    const value = (name: string) => new RegExp(`(?:^|[;\\s])${name}\\s*:\\s*([^;]+)`).exec(rule)?.[1]?.trim();
    const url = /url\(\s*["']?([^"')]+)["']?\s*\)/.exec(value('src') ?? '')?.[1];
    const family = value('font-family')?.replace(/^(["'])(.*)\1$/, '$2');
    if (!url || !family) return [];
    const unicodeRange = value('unicode-range');
    return {
      family,
      url,
      weight: Number.parseInt(value('font-weight') ?? '', 10) || 400,
      style: value('font-style') === 'italic' ? ('italic' as const) : ('normal' as const),
      ...(unicodeRange && { unicodeRange }),
    };
  });
}
