// The letters of selected shapes, for the commands that change those of cells while none is selected.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { FontSource } from '#pages/shared/commands/font-commands.ts';
import type { AlignSource } from '#pages/shared/commands/paragraph-commands.ts';
import { objectColor } from '#pages/shared/objects/theme-colors.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { fontLook } from '#pptx/edit/text/runs/font-look.ts';
import { tr } from '#types/tr.ts';

/** Nothing while cells are meant. Objects without text have nothing to change. */
export function shapeLetters({ client, sheet, objects, readOnly }: SheetRooms): FontSource | undefined {
  if (!sheet || objects.selected().length === 0) return undefined;
  const { look } = sheet.objects.letters ?? {};
  return {
    enabled: look !== undefined && !readOnly,
    font: {
      ...(look?.fontName && { family: look.fontName }),
      ...(look?.fontSize && { size: look.fontSize }),
      bold: look?.bold === true,
      italic: look?.italic === true,
      underline: look?.underline === true,
      strike: look?.strikethrough === true,
      color: resolveColorText(look?.color, objects.colors),
    },
    change(step, { color, ...next }) {
      const chosen = color && objectColor(color);
      // The automatic color is that of the shape's style.
      const automatic = chosen === null && { color: undefined };
      return objects.letters?.change(step, {
        ...fontLook({ ...next, ...(chosen && { color: chosen }) }),
        ...automatic,
      });
    },
    resize: grows => client.run('formatText', tr('Font Size'), { grows }),
  };
}

export function shapeAlign({ client, sheet, objects, readOnly }: SheetRooms): AlignSource | undefined {
  if (!sheet || objects.selected().length === 0) return undefined;
  const { letters } = sheet.objects;
  return {
    enabled: letters !== undefined && !readOnly,
    align: letters?.align,
    setAlign: (step, align) => client.run('formatText', step, { align }),
  };
}
