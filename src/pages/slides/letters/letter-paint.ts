// How the selected letters are painted, as the window's tools for letters ask.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import type { LetterPaint } from '#pages/shared/objects/commands/letter-commands.ts';
import type { FormattedText } from '#pages/slides/typing/text-format.ts';
import { changeCharacters, textLookOf } from '#pages/slides/typing/text-format.ts';

/** The letters that are selected, or all of the selected shapes. */
export function letterPaint(view: FormattedText, colors: ColorsBySlot): LetterPaint {
  const look = textLookOf(view)?.characters;
  return {
    look,
    colors,
    enabled: look !== undefined && !view.readOnly,
    change: (step, next) => changeCharacters(view, step, () => next as Partial<CharacterLook>),
  };
}
