import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { webBlocks } from '#docx/edit/clipboard/paste-web.ts';
import type { WebCell } from '#docx/edit/clipboard/web-content.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { markBlockInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { assertColumns } from './create-table.ts';

/** A table behind the paragraph with the caret; an empty line follows only where no text does. */
export const tableBehind =
  (rows: readonly (readonly WebCell[])[]): WordCommand =>
  edit => {
    assertColumns(Math.max(0, ...rows.map(row => row.length)));
    const { start } = edit.range;
    const blocks = webBlocks([{ kind: 'table', rows }])(edit);
    const holder = edit.holder(start.paragraph);
    const before = edit.current(edit.document.paragraph(start.paragraph)!.node);
    const siblings = elements(holder);
    const next = siblings[siblings.indexOf(before) + 1];
    const follows = next !== undefined && hasLocalName(next, 'p');
    const line = create(`${edit.prefix}:p`);
    const put = follows ? blocks : [...blocks, line];
    if (edit.track) for (const block of put) markBlockInserted(edit, block, edit.track);
    holder.children.splice(holder.children.indexOf(before) + 1, 0, ...put);
    return { anchor: { paragraph: follows ? next : line, offset: 0 } };
  };
