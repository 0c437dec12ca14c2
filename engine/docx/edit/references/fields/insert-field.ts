// New fields at the caret, with what they show for now.
import { create } from '#core/lossless/edit.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';

/** `code` is the field's instruction, such as `DATE \@ "d MMMM yyyy"`. */
export const insertField =
  (code: string, result: string): WordCommand =>
  edit => {
    const { prefix } = edit;
    const run = (...children: Parameters<typeof create>[2] & {}) => create(`${prefix}:r`, {}, children);
    const mark = (type: string) => run(create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type }));
    const instruction = create(`${prefix}:instrText`, { 'xml:space': 'preserve' }, [escapeText(` ${code} `)]);
    const content = [
      mark('begin'),
      run(instruction),
      mark('separate'),
      run(...textNodes(prefix, result)),
      mark('end'),
    ];
    return { anchor: replaceWith(edit, edit.range, [{ content }]).caret };
  };
