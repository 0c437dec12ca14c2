// An index in columns is a section of its own; the text around it keeps its width.
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { applySetup } from '#docx/edit/sections/page-setup.ts';
import { copiedSection, sectionIndexAt, writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { BODY } from '#docx/model/addresses.ts';
import { argument } from '#docx/read/fields/field-code.ts';
import type { ContentsTable } from './find-contents.ts';

/** Points between columns. */
const gap = 36;

/** How many columns the field asks for. */
export function columnsOf({ kind, code }: ContentsTable): number {
  const count = kind === 'INDEX' ? Math.trunc(Number(argument(code, 'c') ?? 1)) : 1;
  return count > 1 && count <= 4 ? count : 1;
}

/** How wide each of them is where the text has this width. */
export const columnWidth = (width: number, count: number): number => (width - gap * (count - 1)) / count;

/** The sections that end within a table. */
export interface TableSections {
  /** That of the text before it, which ends with the paragraph that opens the field. */
  readonly before?: LosslessNode;
  /** That of the entries. */
  readonly own?: LosslessNode;
}

/** Those that the old entries ended stay; columns that are asked for the first time make new ones. */
export function tableSections(
  edit: WordEdit,
  table: ContentsTable,
  replaced: readonly LosslessNode[],
): TableSections {
  const kept = replaced.flatMap(node => first(first(node, 'pPr'), 'sectPr') ?? []).map(cloneTree);
  const own = kept.at(-1);
  if (own) return kept.length > 1 ? { before: kept[0]!, own } : { own };
  const { document, prefix } = edit;
  const count = columnsOf(table);
  const isInText = document.story.address === BODY && document.parentOf(table.first) === document.body;
  if (count === 1 || !isInText) return {};
  const around = writeSection(edit, sectionIndexAt(document, table.first));
  const [before, entries] = [copiedSection(around), copiedSection(around)];
  for (const section of [around, entries])
    setProperty(section, `${prefix}:type`, { [`${prefix}:val`]: 'continuous' });
  applySetup(entries, { columns: { count, gap } }, prefix);
  return { before, own: entries };
}
