// What letters in shapes are filled and outlined with, and their effects.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { pointsText } from '#pages/shared/settings/lengths.ts';
import { tr } from '#types/tr.ts';
import { reflectionBelow, shadow } from './effects.ts';

/** What an editor answers about the letters that are selected, be it with their shape. */
export interface LetterPaint {
  readonly enabled: boolean;
  /** Nothing where no letters are selected. */
  readonly look: CharacterLook | undefined;
  readonly colors: ColorsBySlot;
  /** Letters take neither patterns nor pictures here. */
  readonly isPlain?: true;
  /** What is named without a value is taken away; all else stays as it is. */
  change(
    step: string,
    look: { readonly [Key in keyof CharacterLook]?: CharacterLook[Key] | undefined },
  ): void | Promise<void>;
}

/** Where no letters are selected, their commands rest. */
export const lettersOf = ({ letters, colors }: Pick<ObjectEditor, 'letters' | 'colors'>): LetterPaint =>
  letters ?? { enabled: false, look: undefined, colors, change: () => undefined };

type Row = CommandRow<LetterPaint>;

type NoLook = { readonly [Key in keyof CharacterLook]?: undefined };

/** Choosing a fill takes the place of all these. */
export const noFill = {
  color: undefined,
  themeColor: undefined,
  textNoFill: undefined,
  textGradientFill: undefined,
  textPatternFill: undefined,
  textPictureFill: undefined,
} satisfies NoLook;

/** The same for a look of letters as a whole, beside their form. */
export const noLook = {
  ...noFill,
  textOutlineColor: undefined,
  textOutlineGradient: undefined,
  textOutlineWidthPt: undefined,
  textOutlineDash: undefined,
  textShadow: undefined,
  textEffects: undefined,
} satisfies NoLook;

const weights = [0.25, 0.5, 1, 1.5, 2.25, 3];
export const letterWeights = weights.map(weight => `letters.weight${weight}`);

/** Each takes the place of the effect of its kind; nothing takes all away. */
const effects: readonly (readonly [id: string, label: string, look: Partial<CharacterLook>])[] = [
  ['shadow', tr('Shadow'), { textShadow: shadow(45, 3, 4) }],
  ['shadowSoft', tr('Soft Shadow'), { textShadow: shadow(90, 4, 12) }],
  ['glow', tr('Glow'), { textEffects: { glow: { color: 'theme:accent1', radiusPt: 8, opacity: 0.4 } } }],
  ['reflection', tr('Reflection'), { textEffects: { reflection: reflectionBelow } }],
];
export const letterEffects = ['letters.effect.none', ...effects.map(([id]) => `letters.effect.${id}`)];

export const letterPaintTable = commandTable(
  (paint: LetterPaint) => paint,
  [
    {
      id: 'letters.fill',
      label: tr('Text Fill'),
      icon: 'TextColor',
      now: ({ colors, look }) => ({
        value: look?.textNoFill ? 'none' : (resolveColorText(look?.color, colors) ?? ''),
      }),
      run: ({ change }, color = 'none') =>
        change(tr('Text Fill'), { ...noFill, ...(color === 'none' ? { textNoFill: true } : { color }) }),
    },
    {
      id: 'letters.outline',
      label: tr('Text Outline'),
      icon: 'TextEffects',
      now: ({ colors, look }) => ({
        value: resolveColorText(look?.textOutlineColor, colors) ?? 'none',
      }),
      run({ look, change }, color = 'none') {
        const isNone = color === 'none';
        change(tr('Text Outline'), {
          textOutlineGradient: undefined,
          textOutlineColor: isNone ? undefined : color,
          textOutlineWidthPt: isNone ? undefined : look?.textOutlineWidthPt || 1,
        });
      },
    },
    ...weights.map(
      (weight): Row => ({
        id: `letters.weight${weight}`,
        get label() {
          return pointsText(weight);
        },
        now: ({ look }) => ({ checked: look?.textOutlineWidthPt === weight }),
        run: ({ look, change }) =>
          change(tr('Text Outline'), {
            textOutlineColor: look?.textOutlineColor ?? 'theme:dk1',
            textOutlineWidthPt: weight,
          }),
      }),
    ),
    {
      id: 'letters.effect.none',
      label: tr('No Effects'),
      run: ({ change }) => change(tr('Text Effects'), { textShadow: undefined, textEffects: undefined }),
    },
    ...effects.map(
      ([id, label, effect]): Row => ({
        id: `letters.effect.${id}`,
        label,
        run: ({ look, change }) =>
          change(tr('Text Effects'), {
            ...effect,
            ...(effect.textEffects && { textEffects: { ...look?.textEffects, ...effect.textEffects } }),
          }),
      }),
    ),
  ],
);
