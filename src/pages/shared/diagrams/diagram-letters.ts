// The letters of a selected diagram, for the commands that change those of texts elsewhere.
import type { CharacterLook } from '#drawing/model/text.ts';
import type { LetterSource } from '#pages/shared/commands/font-commands.ts';
import { objectColor } from '#pages/shared/objects/theme-colors.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import { tr } from '#types/tr.ts';
import type { DiagramDesk } from './diagram-desk.ts';

type LettersEdit = Extract<DiagramEdit, { do: 'letters' }>;

/** Of the shape that a person chose in it, or of all. Nothing while no diagram is selected. */
export function diagramLetters(desk: DiagramDesk): LetterSource | undefined {
  if (desk.host.diagram() === undefined) return undefined;
  const { lettered } = desk;
  const written = lettered.filter(({ text }) => text?.value);
  const [{ letters } = lettered[0] ?? {}] = written;
  const shape = lettered.length === 1 ? lettered[0]!.shape : undefined;
  const isMixed = written.some(each => each.letters?.fontSize !== letters?.fontSize);
  const { fontSize, ...look } = letters ?? {};
  return lettersOf(
    desk,
    shape === undefined ? {} : { shape },
    letters && (isMixed ? look : { ...look, fontSize }),
  );
}

/** Those of one shape, of one item, or of the whole diagram, which look like `letters` now. */
export function lettersOf(
  desk: DiagramDesk,
  meant: Pick<LettersEdit, 'shape' | 'item'>,
  letters: CharacterLook | undefined,
): LetterSource {
  const edit = (step: string, change: Pick<LettersEdit, 'look' | 'grows'>) =>
    desk.edit(step, { do: 'letters', ...meant, ...change });
  return {
    enabled: letters !== undefined && !desk.host.readOnly,
    isPlain: true,
    font: {
      ...(letters?.fontName && { family: letters.fontName }),
      ...(letters?.fontSize && { size: letters.fontSize }),
      bold: letters?.bold === true,
      italic: letters?.italic === true,
      underline: letters?.underline === true,
      strike: letters?.strikethrough === true,
      ...(letters?.color && { color: letters.color }),
    },
    change: (step, { family, size, bold, italic, underline, strike, color }) =>
      edit(step, {
        look: {
          ...(family && { fontName: family }),
          ...(size && { fontSize: Math.min(size, 400) }),
          ...(bold !== undefined && { bold }),
          ...(italic !== undefined && { italic }),
          ...(underline !== undefined && { underline }),
          ...(strike !== undefined && { strikethrough: strike }),
          ...(color && { color: objectColor(color) }),
        },
      }),
    resize: grows => edit(tr('Font Size'), { grows }),
    clear: () => undefined,
    changeCase: () => undefined,
  };
}
