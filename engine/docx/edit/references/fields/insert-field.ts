// New fields at the caret, with what they show for now.
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { sourceRun, typedRun } from '#docx/edit/text/typed-format.ts';
import { giveLooks } from '#docx/edit/typing/chosen-looks.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { codeRuns, isBalanced, plainCodeRuns } from './code-pieces.ts';

/** The properties that typed text would get at the selection. */
function lookAt(edit: WordEdit, looks: readonly RunChange[]): LosslessNode | undefined {
  const { document, prefix } = edit;
  const { start, end } = edit.range;
  const { node } = document.paragraph(start.paragraph)!;
  const to = start.paragraph === end.paragraph ? end.offset : start.offset + 1;
  const source = sourceRun(positioned(flattenInline(node)), start.offset, to, false, []);
  const run = typedRun(source, node, false, '', prefix);
  if (looks.length > 0) giveLooks(edit, looks, run);
  return first(run, 'rPr');
}

/** Updates go by the language of the field's text. */
function inLanguage(look: LosslessNode | undefined, language: string, prefix: string): LosslessNode {
  const own = look ?? create(`${prefix}:rPr`);
  setChild(own, create(`${prefix}:lang`, { [`${prefix}:val`]: language }));
  return own;
}

/**
 * `code` is the field's instruction, such as `DATE \@ "d MMMM yyyy"`; braces in it stand for fields of their own. The field
 * looks like the text around it, with the `looks` that were chosen for what comes next.
 */
export const insertField =
  (code: string, result: string, looks: readonly RunChange[] = [], language?: string): WordCommand =>
  edit => {
    const { prefix } = edit;
    const around = lookAt(edit, looks);
    const look = language ? inLanguage(around, language, prefix) : around;
    const run = (...children: Parameters<typeof create>[2] & {}) =>
      create(`${prefix}:r`, {}, [...(look ? [cloneTree(look)] : []), ...children]);
    const mark = (type: string) => run(create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type }));
    const instruction = isBalanced(code) ? codeRuns : plainCodeRuns;
    const content = [
      mark('begin'),
      ...instruction(` ${code} `, look, prefix),
      mark('separate'),
      run(...textNodes(prefix, result)),
      mark('end'),
    ];
    return { anchor: replaceWith(edit, edit.range, [{ content }]).caret };
  };
