// The font that a run's text is measured and drawn in, without the properties that the run itself carries.

import type { Font } from '#docx/model/font.ts';
import { isDarkColor } from '#drawing/colors/luminance.ts';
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
    isComplex: _isComplex,
    ...text
  } = font;
  return text;
}

/** Black or white, whichever reads better over a background of `#rrggbb`; nothing for other texts. */
export function contrastingTextColor(background: string | undefined): '#000000' | '#ffffff' | undefined {
  if (background === undefined || !/^#[0-9a-f]{6}$/i.test(background)) return undefined;
  return isDarkColor(background) ? '#ffffff' : '#000000';
}
