// Signs that keyboards don't have, in the font of the text or in one of their own.
import { create } from '#core/lossless/edit.ts';
import { fontFamily } from '#docx/edit/format/run-changes.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { replaceSelection, replaceWith } from './replace-selection.ts';
import { typeText } from './type-text.ts';

/** Signs of fonts that have nothing else are stored by their place in the font. */
const isOwnSign = (text: string) => /^[\uF000-\uF0FF]$/.test(text);

/** Without a font, the text looks like that around it. */
export const insertSymbol =
  (text: string, font?: string): WordCommand =>
  edit => {
    if (font === undefined) return replaceSelection(text)(edit);
    const { prefix, range } = edit;
    if (!isOwnSign(text)) return typeText(text, [fontFamily(font)])(edit);
    const char = text.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0');
    listFont(edit, font);
    const symbol = create(`${prefix}:sym`, { [`${prefix}:font`]: font, [`${prefix}:char`]: char });
    return {
      anchor: replaceWith(edit, range, [{ content: [create(`${prefix}:r`, {}, [symbol])] }]).caret,
    };
  };
