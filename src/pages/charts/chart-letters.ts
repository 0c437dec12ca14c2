// The letters of the chosen element of a chart, for the commands that change those of texts elsewhere.

import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { FontLook, LetterSource } from '#pages/shared/commands/font-commands.ts';
import { objectColor } from '#pages/shared/objects/theme-colors.ts';
import { tr } from '#types/tr.ts';
import type { ChartEditor } from './chart-editor.ts';

const sizes = [
  8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 24, 28, 32, 36, 40, 44, 48, 54, 60, 66, 72, 80, 88, 96,
];

/** Nothing while no chart is selected. Elements without letters have nothing to change. */
export function chartLetters(editor: ChartEditor): LetterSource | undefined {
  const { element } = editor;
  if (!element) return undefined;
  const { fontName, fontSize, bold, italic, underline, color } = element.now.font ?? {};
  const change = (step: string, { family, size, color: chosen, ...look }: FontLook) =>
    editor.change(step, {
      font: {
        ...(family && { fontName: family }),
        ...(size && { fontSize: Math.min(size, 400) }),
        ...(look.bold !== undefined && { bold: look.bold }),
        ...(look.italic !== undefined && { italic: look.italic }),
        ...(look.underline !== undefined && { underline: look.underline }),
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
      color: resolveColorText(color ?? undefined, editor.colors),
    },
    change,
    resize(by) {
      const now = fontSize ?? 10;
      const next = by > 0 ? sizes.find(each => each > now) : sizes.findLast(each => each < now);
      change(tr('Font Size'), { size: next ?? Math.max(now + by, 1) });
    },
    clear: () => undefined,
    changeCase: () => undefined,
  };
}
