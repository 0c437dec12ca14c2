// The letters of the chosen element of a chart, for the commands that change those of texts elsewhere.

import { resolveColorText } from '#drawing/colors/color-text.ts';
import { nextFontSize } from '#drawing/text/font-steps.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import type { FontLook, LetterSource } from '#pages/shared/commands/font-commands.ts';
import { objectColor } from '#pages/shared/objects/theme-colors.ts';
import { tr } from '#types/tr.ts';

/** Nothing while no chart is selected. Elements without letters have nothing to change. */
export function chartLetters(editor: ChartEditor): LetterSource | undefined {
  const { element } = editor;
  if (!element) return undefined;
  const { fontName, bold, italic, underline, strikethrough, color } = element.now.font ?? {};
  // Only the whole chart gathers the sizes of its texts; for any other element the list stays
  // empty, and its own size counts below.
  const texts = element.kind === 'chart' ? textsOf(editor) : [];
  // The first text sets the size the others are compared with: 18 and 12 are mixed, 12 and 12 are
  // not. The default applies only where the list is empty.
  const [{ size: fontSize } = { size: element.now.font?.fontSize }] = texts;
  const isMixed = texts.some(({ size }) => size !== fontSize);
  // Passes on only what was given, so the rest of the font stays as it is. The looks are compared
  // with undefined because false has to get through to switch one off. A size of 500 becomes 400.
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
      ...(fontSize && !isMixed && { size: fontSize }),
      bold: bold === true,
      italic: italic === true,
      underline: underline === true,
      strike: strikethrough === true,
      color: resolveColorText(color ?? undefined, editor.colors),
    },
    change,
    resize(by) {
      // With one common size, a single change to the chosen element is enough; 10 is the starting
      // point where no size is known.
      if (!isMixed) {
        change(tr('Font Size'), { size: nextFontSize(fontSize ?? 10, by) });
        return;
      }
      // Each text steps from its own size, which keeps their order. That takes a separate entry
      // per element, so it goes to the host directly instead of through `change`.
      const sizes = texts.map(({ name, size }) => [name, { font: { fontSize: nextFontSize(size, by) } }]);
      editor.host.edit(tr('Font Size'), { elements: Object.fromEntries(sizes) });
    },
    clear: () => undefined,
    changeCase: () => undefined,
  };
}

/** All elements of the chart with letters. */
const textsOf = ({ facts }: ChartEditor) =>
  (facts?.elements ?? []).flatMap(({ name, kind, now }) =>
    kind !== 'chart' && now.font?.fontSize ? [{ name, size: now.font.fontSize }] : [],
  );
