// The letters of the chosen element of a chart, for the commands that change those of texts elsewhere.

import { resolveColorText } from '#drawing/colors/color-text.ts';
import { nextFontSize } from '#drawing/text/font-steps.ts';
import type { FontLook, LetterSource } from '#pages/shared/commands/font-commands.ts';
import { objectColor } from '#pages/shared/objects/theme-colors.ts';
import { tr } from '#types/tr.ts';
import type { ChartEditor } from './chart-editor.ts';

/** Nothing while no chart is selected. Elements without letters have nothing to change. */
export function chartLetters(editor: ChartEditor): LetterSource | undefined {
  const { element } = editor;
  if (!element) return undefined;
  // An element without a font reads as an empty look here; `enabled` below tells it apart from one
  // whose font merely has nothing set.
  const { fontName, fontSize, bold, italic, underline, strikethrough, color } = element.now.font ?? {};
  // Writes just what the look names. The four flags are compared with undefined, because false has
  // to get through to switch bold off; an empty family or a size of 0 is left out. Sizes end at
  // 400, so 500 becomes 400.
  const change = (step: string, { family, size, color: chosen, ...look }: FontLook) =>
    editor.change(step, {
      font: {
        ...(family && { fontName: family }),
        ...(size && { fontSize: Math.min(size, 400) }),
        ...(look.bold !== undefined && { bold: look.bold }),
        ...(look.italic !== undefined && { italic: look.italic }),
        ...(look.underline !== undefined && { underline: look.underline }),
        ...(look.strike !== undefined && { strikethrough: look.strike }),
        ...(chosen && { color: objectColor(chosen) }),
      },
    });
  return {
    enabled: element.now.font !== undefined && !editor.readOnly,
    isPlain: true,
    font: {
      ...(fontName && { family: fontName }),
      ...(fontSize && { size: fontSize }),
      bold: bold === true,
      italic: italic === true,
      underline: underline === true,
      strike: strikethrough === true,
      color: resolveColorText(color ?? undefined, editor.colors),
    },
    change,
    // Steps from 10 where the element states no size of its own, and goes through `change`, so the
    // limit of 400 holds here too.
    resize: by => change(tr('Font Size'), { size: nextFontSize(fontSize ?? 10, by) }),
    // Does nothing for a chart, like `changeCase`; both are there because the commands expect a
    // complete source.
    clear: () => undefined,
    changeCase: () => undefined,
  };
}
