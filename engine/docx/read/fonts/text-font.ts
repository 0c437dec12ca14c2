// The font that a run's text is measured and drawn in, without the properties that the run itself carries.
import type { Font } from '#docx/model/font.ts';
import type { WordFont } from './word-font.ts';

export function resolvedTextFont(font: WordFont): Font {
  const {
    kerningThreshold: _threshold,
    highlight: _highlight,
    caps: _caps,
    smallCaps: _smallCaps,
    hidden: _hidden,
    position: _position,
    shading: _shading,
    border: _border,
    typography: _typography,
    complexBold: _complexBold,
    complexItalic: _complexItalic,
    ...text
  } = font;
  return text;
}

/** Black or white, whichever reads better over a background of `#rrggbb`; nothing for other texts. */
export function contrastingTextColor(background: string | undefined): '#000000' | '#ffffff' | undefined {
  if (background === undefined || !/^#[0-9a-f]{6}$/i.test(background)) return undefined;
  const [red, green, blue] = [1, 3, 5].map(at => {
    const value = Number.parseInt(background.slice(at, at + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.179 ? '#000000' : '#ffffff';
}
