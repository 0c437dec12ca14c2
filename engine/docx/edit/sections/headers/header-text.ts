// Headers and footers as plain text, for whoever has no window to write them in.
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { type HeaderOrFooter, headerStory, newHeader } from './edit-header.ts';

const fields: Readonly<Record<string, string>> = { '{page}': 'PAGE', '{pages}': 'NUMPAGES' };

/** The same on the pages of all sections, in place of what stood there; `{page}` and `{pages}` count. */
export const setHeaderText =
  (side: HeaderOrFooter, text: string): WordCommand =>
  edit => {
    const { model } = edit.document;
    const stories = (model.sections ?? []).map((_, section) => headerStory(model, section, side)?.part);
    // Sections without one of their own show that of the section before them.
    const parts = new Set([stories[0] ?? newHeader(edit, 0, side, 'default'), ...stories]);
    for (const part of parts) {
      if (part === undefined) continue;
      const root = opened(first(edit.parts.write(part))!);
      const prefix = prefixOfRoot(root);
      const look = first(first(root, 'p'), 'pPr');
      const kept = elements(root).filter(each => !/^(?:p|tbl|sdt)$/.test(localName(each)));
      const lines = text
        .split('\n')
        .map(line =>
          create(`${prefix}:p`, {}, [...(look ? [cloneTree(look)] : []), ...runsOf(line, prefix)]),
        );
      root.children = [...lines, ...kept];
    }
    return undefined;
  };

const runsOf = (line: string, prefix: string): readonly LosslessNode[] =>
  line
    .split(/(\{pages?\})/)
    .filter(piece => piece !== '')
    .map(piece => {
      const code = fields[piece];
      const run = create(`${prefix}:r`, {}, textNodes(prefix, code ? '1' : piece));
      return code ? create(`${prefix}:fldSimple`, { [`${prefix}:instr`]: ` ${code} ` }, [run]) : run;
    });
