// Headers and footers as plain text, for whoever has no window to write them in.
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { type HeaderOrFooter, headerStory, newHeader } from './edit-header.ts';
import type { HeaderPlace } from './header-setup.ts';
import { isWatermark } from './watermark.ts';

const fields: Readonly<Record<string, string>> = { '{page}': 'PAGE', '{pages}': 'NUMPAGES' };

/** The same on the pages of all sections, in place of what stood there; `{page}` and `{pages}` count. */
export const setHeaderText =
  (side: HeaderOrFooter, text: string): WordCommand =>
  edit => {
    const { model } = edit.document;
    const stories = (model.sections ?? []).map((_, section) => headerStory(model, section, side)?.part);
    // Sections without one of their own show that of the section before them.
    const parts = new Set([stories[0] ?? newHeader(edit, 0, side, 'default'), ...stories]);
    for (const part of parts) if (part !== undefined) write(edit, part, text);
    return undefined;
  };

/** Takes away what the pages of that kind say in this section, and in all that show the same. */
export const clearHeader =
  ({ section, side, kind }: HeaderPlace): WordCommand =>
  edit => {
    const story = headerStory(edit.document.model, section, side, kind);
    if (story) write(edit, story.part, '');
    return undefined;
  };

/** The watermark stays: it only lies in the header for want of another place. */
function write(edit: WordEdit, part: string, text: string): void {
  const isOpen = part === edit.document.story.part;
  const root = isOpen ? edit.own(edit.document.bodyPath.slice(0, 1)) : opened(first(edit.parts.write(part))!);
  const prefix = prefixOfRoot(root);
  const written = first(first(root, 'p'), 'pPr');
  const look = written && cloneTree(written);
  // A line or band is part of what is taken away.
  if (look && text === '') look.children = elements(look, 'pStyle');
  const kept = elements(root).filter(each => !/^(?:p|tbl|sdt)$/.test(localName(each)));
  const watermarks = walk(root, 'p').flatMap(paragraph => elements(paragraph, 'r').filter(isWatermark));
  const lines = text
    .split('\n')
    .map((line, at) =>
      create(`${prefix}:p`, {}, [
        ...(look ? [cloneTree(look)] : []),
        ...(at === 0 ? watermarks : []),
        ...runsOf(line, prefix),
      ]),
    );
  root.children = [...lines, ...kept];
}

const runsOf = (line: string, prefix: string): readonly LosslessNode[] =>
  line
    .split(/(\{pages?\})/)
    .filter(piece => piece !== '')
    .map(piece => {
      const code = fields[piece];
      const run = create(`${prefix}:r`, {}, textNodes(prefix, code ? '1' : piece));
      return code ? create(`${prefix}:fldSimple`, { [`${prefix}:instr`]: ` ${code} ` }, [run]) : run;
    });
