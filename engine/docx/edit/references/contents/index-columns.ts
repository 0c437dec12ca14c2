// An index in columns is a section of its own; the text around it keeps its width.
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { applySetup } from '#docx/edit/sections/page-setup.ts';
import {
  copiedSection,
  sectionIndexAt,
  storedSection,
  writeSection,
} from '#docx/edit/sections/section-properties.ts';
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

/**
 * Those that the old entries ended stay; columns that are asked for the first time make new ones. `written` has the sections
 * that further tables of the same edit have written anew, by the stored ones.
 */
export function tableSections(
  edit: WordEdit,
  table: ContentsTable,
  replaced: readonly LosslessNode[],
  written: Map<LosslessNode, LosslessNode>,
): TableSections {
  const kept = replaced.flatMap((node): readonly LosslessNode[] => {
    const stored = first(first(node, 'pPr'), 'sectPr');
    if (!stored) return [];
    written.set(stored, cloneTree(stored));
    return [written.get(stored)!];
  });
  const own = kept.at(-1);
  if (own) return kept.length > 1 ? { before: kept[0]!, own } : { own };
  const { document, prefix } = edit;
  const count = columnsOf(table);
  const isInText = document.story.address === BODY && document.parentOf(table.first) === document.body;
  if (count === 1 || !isInText) return {};
  const index = sectionIndexAt(document, table.first);
  const around = written.get(storedSection(document.tree, index)!) ?? writeSection(edit, index);
  const [before, entries] = [copiedSection(around), copiedSection(around)];
  for (const section of [around, entries])
    setProperty(section, `${prefix}:type`, { [`${prefix}:val`]: 'continuous' });
  applySetup(entries, { columns: { count, gap } }, prefix);
  return { before, own: entries };
}
