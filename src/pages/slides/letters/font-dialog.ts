// The Font dialog: all that characters on slides can look like.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { effectField, fontFields, pointsField } from '#pages/shared/dialogs/font-fields.ts';
import type { FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { changeCharacters, textLookOf } from '#pages/slides/typing/text-format.ts';
import { tr } from '#types/tr.ts';

/**
 * The values are underline styles as the look stores them, except `none`, which
 * `meanings.underline` turns into no underline at all.
 */
const underlines = [
  { value: 'none', label: tr('None') },
  { value: 'words', label: tr('Words only') },
  { value: 'sng', label: tr('Single') },
  { value: 'dbl', label: tr('Double') },
  { value: 'heavy', label: tr('Thick') },
  { value: 'dotted', label: tr('Dotted') },
  { value: 'dash', label: tr('Dashed') },
  { value: 'dotDash', label: tr('Dots and dashes') },
  { value: 'wavy', label: tr('Wavy') },
  { value: 'wavyDbl', label: tr('Double wavy') },
];

/**
 * Fills a form with the look of the current text and applies what comes back as one change. The
 * fields and `meanings` are tied together by id alone: a field whose id has no entry there can be
 * edited, but `changeOf` drops its value without a word.
 */
export function openFontDialog(view: SlideTools): void {
  const look = textLookOf(view)?.characters;
  // Without text to describe, no dialog opens.
  if (!look) return;
  const { colors } = view.objects;
  // Color fields need a concrete color, so one that is missing or cannot be resolved is shown as
  // black.
  const css = (color: string | undefined) => resolveColorText(color, colors) ?? '#000000';
  // A percentage, negative for lowered letters; text that states none stands on the line, at 0.
  const { baseline = 0 } = look;
  const groups: readonly FormGroup[] = [
    fontFields({
      family: look.fontName ?? '',
      size: look.fontSize ?? 18,
      bold: look.bold === true,
      italic: look.italic === true,
      underline: look.underline ? (look.underlineStyle ?? 'sng') : 'none',
      underlines,
      underlineColor: css(look.underlineColor ?? look.color),
      color: css(look.color),
      theme: objectPalette(colors),
    }),
    {
      label: tr('Effects'),
      fields: [
        effectField('strike', tr('Strikethrough'), look.strikethrough),
        effectField('doubleStrike', tr('Double strikethrough'), look.doubleStrikethrough),
        effectField('smallCaps', tr('Small caps'), look.smallCaps),
        effectField('caps', tr('All caps'), look.allCaps),
        effectField('normalizeHeight', tr('Letters of equal height'), look.normalizeHeight),
        {
          id: 'baseline',
          label: tr('Raised by'),
          kind: 'number',
          value: baseline,
          unit: '%',
          least: -100,
          most: 100,
        },
      ],
    },
    {
      label: tr('Character Spacing'),
      fields: [
        pointsField('spacing', tr('Spacing'), look.letterSpacing ?? 0),
        pointsField('kerning', tr('Kerning from'), look.kerningMinPt ?? look.effectiveKerningMinPt ?? 0, 0),
      ],
    },
  ];
  openForm(view, tr('Font'), groups, changed => {
    const change = changeOf(changed);
    // Agreeing without a change must not leave an empty step behind.
    if (Object.keys(change).length > 0) changeCharacters(view, tr('Font'), () => change);
  });
}

/** What each field means for a run of text. */
const meanings: Readonly<
  Record<string, (value: never) => { readonly [Key in keyof CharacterLook]?: unknown }>
> = {
  // A font chosen by name replaces one taken from the theme. The undefined entries are there on
  // purpose: they stay in the change as keys, so that the theme's font is named as gone rather
  // than left unmentioned.
  family: (fontName: string) => ({ fontName, themeFontKind: undefined, themeFontResolved: undefined }),
  size: (fontSize: number) => ({ fontSize }),
  bold: (bold: boolean) => ({ bold }),
  italic: (italic: boolean) => ({ italic }),
  // One field sets two properties. `dbl` gives `underline: true` with the style `dbl`, while
  // `none` gives `underline: false` and takes the style away, so that no style stays behind
  // without its line.
  underline: (style: string) =>
    style === 'none'
      ? { underline: false, underlineStyle: undefined }
      : { underline: true, underlineStyle: style },
  underlineColor: (underlineColor: string) => ({ underlineColor }),
  // Letters have one fill. A plain color therefore also clears the theme color, the hollow look
  // and the gradient, pattern and picture fills, which could otherwise remain beside it.
  color: (color: string) => ({
    color,
    themeColor: undefined,
    textNoFill: undefined,
    textGradientFill: undefined,
    textPatternFill: undefined,
    textPictureFill: undefined,
  }),
  strike: (strikethrough: boolean) => ({ strikethrough }),
  doubleStrike: (doubleStrikethrough: boolean) => ({ doubleStrikethrough }),
  // Small caps and all caps exclude each other, so switching one on switches the other off.
  // Switching one off says nothing about the other. Should both be switched on at once, the later
  // one in `changed` wins when `changeOf` merges them.
  smallCaps: (smallCaps: boolean) => ({ smallCaps, ...(smallCaps && { allCaps: false }) }),
  caps: (allCaps: boolean) => ({ allCaps, ...(allCaps && { smallCaps: false }) }),
  normalizeHeight: (normalizeHeight: boolean) => ({ normalizeHeight }),
  baseline: (baseline: number) => ({ baseline }),
  spacing: (letterSpacing: number) => ({ letterSpacing }),
  kerning: (kerningMinPt: number) => ({ kerningMinPt }),
};

/**
 * Merges what each field means into one look. `{ bold: true, underline: 'none' }` becomes `{ bold:
 * true, underline: false, underlineStyle: undefined }`. An id without a meaning yields undefined,
 * which `Object.assign` skips.
 */
const changeOf = (changed: FormValues): Partial<CharacterLook> =>
  Object.assign({}, ...Object.entries(changed).map(([id, value]) => meanings[id]?.(value as never)));
