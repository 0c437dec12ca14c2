// The format pane's fields for the paint of an object's letters.
import type { Fill } from '#drawing/model/paint.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import { choosePicture, pictureFillOf } from '#pages/shared/objects/commands/fill-commands.ts';
import { type LetterPaint, noFill } from '#pages/shared/objects/commands/letter-commands.ts';
import { dashes } from '#pages/shared/objects/commands/look-commands.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { transparencyOf } from './colors.ts';
import { fillFields } from './fill-fields.ts';
import { colorField, type FormatField, formatField, type SectionMaker } from './section.ts';

/**
 * The first match counts, so letters with both a gradient and a color show the gradient. Undefined
 * means that nothing is set, which is not the same as the explicit 'none'.
 */
function fillOf(look: CharacterLook): Fill | undefined {
  const { textGradientFill: gradient, textPatternFill: pattern, textPictureFill: picture, color } = look;
  if (look.textNoFill) return { type: 'none' };
  if (gradient) return { type: 'gradient', ...gradient };
  if (pattern)
    return {
      type: 'pattern',
      patternPreset: pattern.preset,
      patternForeground: pattern.foreground,
      patternBackground: pattern.background,
    };
  // The type is enough, since the fill fields offer no details for pictures.
  if (picture) return { type: 'picture' };
  return color ? { type: 'solid', color } : undefined;
}

/**
 * The way back from `fillOf`. It returns only the keys of the new kind of fill and doesn't clear
 * those of the old one; the caller has to do that.
 */
function lookOf(fill: FillWithPicture): Partial<CharacterLook> {
  const { type, gradientStops = [], patternForeground = 'theme:dk1', patternBackground = 'theme:lt1' } = fill;
  switch (type) {
    case 'none':
      return { textNoFill: true };
    case 'gradient': {
      // The angle is compared with undefined because 0 is a real angle, to the right, and a plain
      // truth test would drop it. Whether the gradient rotates with the shape isn't taken over;
      // with a prefix, the gradient fields don't offer it either.
      const { gradientAngle, gradientPath, gradientFillToRect } = fill;
      return {
        textGradientFill: {
          gradientStops,
          ...(gradientAngle !== undefined && { gradientAngle }),
          ...(gradientPath && { gradientPath }),
          ...(gradientFillToRect && { gradientFillToRect }),
        },
      };
    }
    case 'pattern': {
      const preset = fill.patternPreset ?? 'pct20';
      return { textPatternFill: { preset, foreground: patternForeground, background: patternBackground } };
    }
    case 'picture': {
      const { imageData, imageContentType, imageFallbackData, imageTileMode = 'stretch' } = fill;
      return {
        textPictureFill: {
          imageTileMode,
          ...(imageData && { imageData }),
          ...(imageContentType && { imageContentType }),
          ...(imageFallbackData && { imageFallbackData }),
        },
      };
    }
    default:
      // Reached by 'solid'. Without a color there is nothing to set, and the result is empty.
      return fill.color ? { color: fill.color } : {};
  }
}

function outlineDetails(letters: LetterPaint, look: CharacterLook): readonly FormatField[] {
  // A missing width reads as 0. Picking a color then writes 1 pt, because an outline of width 0
  // wouldn't show; a width that is already there is kept.
  const { textOutlineColor, textOutlineWidthPt: width = 0 } = look;
  // All three fields go under one step name. The weight field sends the current color along with
  // the width, while the dash field sends only the dashes.
  const take = (change: Partial<CharacterLook>) => letters.change(tr('Text Outline'), change);
  return [
    colorField(letters, 'letterOutlineColor', tr('Outline Color'), textOutlineColor, color =>
      take({ textOutlineColor: color, textOutlineWidthPt: width || 1 }),
    ),
    formatField<number>(
      {
        id: 'letterOutlineWidth',
        label: tr('Outline Weight'),
        kind: 'number',
        unit: 'pt',
        value: width,
        most: 1584,
      },
      points => take({ ...(textOutlineColor && { textOutlineColor }), textOutlineWidthPt: points }),
    ),
    formatField<string>(
      {
        id: 'letterOutlineDash',
        label: tr('Outline Dashes'),
        kind: 'choice',
        value: look.textOutlineDash ?? 'solid',
        choices: choicesOf(dashes),
      },
      textOutlineDash => take({ textOutlineDash }),
    ),
  ];
}

/**
 * Works on the editor's `letters` alone and ignores the selected and painted objects, so it
 * returns nothing when the editor has no letters to offer.
 */
export const letterSection: SectionMaker = ({ letters }) => {
  if (!letters) return [];
  // Without a look, `fill` is undefined: the fill choice gets an empty value, no detail fields
  // follow, and the outline switch is off.
  const { look = {}, change } = letters;
  const fill = fillOf(look);
  // The order matters: `noFill` comes first to reset the earlier fill, and the new one is laid
  // over it. The other way round, its keys could overwrite what was just chosen. Since `fillOf`
  // prefers a gradient to a color, a leftover gradient would hide a newly chosen solid color.
  const take = (step: string, next: Fill) => change(step, { ...noFill, ...lookOf(next) });
  return [
    {
      label: tr('Text ¦letters'),
      fields: [
        ...fillFields({
          colors: letters.colors,
          prefix: 'letter',
          step: tr('Text Fill'),
          label: tr('Text Fill'),
          fill,
          type: fill?.type ?? '',
          unfilled: tr('No Fill'),
          ...(letters.isPlain && { isPlain: true }),
          transparency: transparencyOf(look.color),
          take,
          // The picture is turned into a fill before `take` runs, so the letters keep their old
          // fill until it is ready. It then goes through `lookOf` like any other fill.
          choosePicture: () =>
            choosePicture(async picture => take(tr('Text Fill'), await pictureFillOf(picture))),
        }),
        formatField<boolean>(
          {
            id: 'letterOutline',
            label: tr('Text Outline'),
            kind: 'switch',
            value: look.textOutlineColor !== undefined,
          },
          on =>
            change(tr('Text Outline'), {
              textOutlineGradient: undefined,
              textOutlineColor: on ? 'theme:dk1' : undefined,
              textOutlineWidthPt: on ? look.textOutlineWidthPt || 1 : undefined,
            }),
        ),
        ...(look.textOutlineColor === undefined ? [] : outlineDetails(letters, look)),
      ],
    },
  ];
};
