// Signs of fonts that hold nothing but symbols: they keep their font whatever the text around gets.
import { create } from '#core/lossless/edit.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { replaceSelection, replaceWith } from './replace-selection.ts';

/** Without a font, the text is like any other. */
export const insertSymbol = (text: string, font?: string): WordCommand =>
  font === undefined
    ? replaceSelection(text)
    : edit => {
        const { prefix, range } = edit;
        const char = text.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0');
        listFont(edit, font);
        const symbol = create(`${prefix}:sym`, { [`${prefix}:font`]: font, [`${prefix}:char`]: char });
        return {
          anchor: replaceWith(edit, range, [{ content: [create(`${prefix}:r`, {}, [symbol])] }]).caret,
        };
      };
