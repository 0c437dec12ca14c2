// How somebody asks for another look of letters, and what runs of text state for it.
import type { CharacterLook } from '#drawing/model/text.ts';

/** What is changed; all else stays as it is. */
export interface FontChange {
  readonly family?: string | undefined;
  /** In points. */
  readonly size?: number | undefined;
  readonly bold?: boolean | undefined;
  readonly italic?: boolean | undefined;
  readonly underline?: boolean | undefined;
  readonly strike?: boolean | undefined;
  readonly script?: 'sub' | 'super' | 'none' | undefined;
  readonly color?: string | undefined;
  /** `none` takes it away. */
  readonly highlight?: string | undefined;
}

/**
 * The undefined keys are there on purpose: spread over an existing look, they override its theme
 * font, which a missing key would leave in place.
 */
const hasFont = (family: string) => ({
  fontName: family,
  themeFontKind: undefined,
  themeFontResolved: undefined,
});

/**
 * A plain color likewise has to displace every other kind of fill, and the theme color.
 */
const hasColor = (color: string) => ({
  color,
  themeColor: undefined,
  textNoFill: undefined,
  textGradientFill: undefined,
  textPatternFill: undefined,
  textPictureFill: undefined,
});

/**
 * In percent of the font size, the same values that `lookOfFont` uses.
 */
const baselines = { sub: -25, super: 30, none: 0 };

export const fontLook = (change: FontChange): Partial<CharacterLook> => {
  const { family, size, bold, italic, underline, strike, script, color, highlight } = change;
  // Switches are tested against undefined so that false counts as a change; an empty family or a
  // size of 0 changes nothing. A size of 12.34 becomes 12.3, and 5000 becomes 4000. Taking away a
  // strike also takes away a double one.
  return {
    ...(family && hasFont(family)),
    ...(size && { fontSize: Math.min(Math.round(size * 10) / 10, 4000) }),
    ...(bold !== undefined && { bold }),
    ...(italic !== undefined && { italic }),
    ...(underline !== undefined && { underline, ...(underline && { underlineStyle: 'sng' }) }),
    ...(strike !== undefined && { strikethrough: strike, ...(!strike && { doubleStrikethrough: false }) }),
    ...(script && { baseline: baselines[script] }),
    ...(color && hasColor(color)),
    ...(highlight && { highlightColor: highlight === 'none' ? undefined : highlight }),
  } as Partial<CharacterLook>;
};
