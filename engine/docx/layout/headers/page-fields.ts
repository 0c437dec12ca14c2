// Fields whose value depends on the page that shows them: its number, the number of pages, the heading that it stands
// under.
import { remembered } from '#core/lists/remembered.ts';
import type { ObjectIndex } from '#docx/layout/floats/object-index.ts';
import { isTextBox } from '#docx/layout/floats/object-items.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { StyleReference, WordTextRun } from '#docx/model/run.ts';
import { type PageOf, resolvePageFieldRuns } from '#docx/read/fields/page-fields.ts';
import { type ReferenceText, resolveStyleReferenceRuns } from '#docx/read/fields/style-references.ts';

export interface PageValues {
  /** As the page shows it, in the section's format. */
  readonly number: number;
  readonly format?: string;
  readonly total: number;
  readonly ofSection: number;
  /** What stands before the number, such as a chapter's. */
  readonly chapter: string;
  /** What a reference to a style finds from this page. */
  readonly textOf: (reference: StyleReference) => ReferenceText;
  readonly pageOf: PageOf;
}

const isPageField = (run: WordTextRun): boolean =>
  run.pageField !== undefined || run.styleReference !== undefined;

/** The runs of a story and of the text boxes in it that show such a field. */
export const pageFieldsIn = remembered(
  (blocks: readonly WordBlock[], objects: ObjectIndex): readonly WordTextRun[] =>
    blocks.flatMap(block => fieldsOf(block, objects)),
);

function fieldsOf(block: WordBlock, objects: ObjectIndex): readonly WordTextRun[] {
  if (block.kind === 'table') {
    return block.rows.flatMap(row =>
      row.cells.flatMap(cell => pageFieldsIn(cell.blocks ?? cell.paragraphs, objects)),
    );
  }
  const own = block.runs.filter(isPageField);
  if (!block.hasAnchoredDrawing && !block.hasInlineDrawing) return own;
  const inLine = block.runs.flatMap(run => objects.inLine(run.inlineImage?.textBoxId ?? ''));
  const boxes = [...objects.anchoredIn(block.source), ...inLine].filter(isTextBox);
  return [...own, ...boxes.flatMap(box => pageFieldsIn(box.blocks ?? box.paragraphs, objects))];
}

/** Two pages with equal texts show the fields alike. */
export function fieldTexts(fields: readonly WordTextRun[], values: PageValues): string {
  if (fields.length === 0) return '';
  const { number, format, total, ofSection, chapter, textOf, pageOf } = values;
  const references = fields.map(({ styleReference, pageFieldTarget }) =>
    styleReference ? textOf(styleReference) : pageFieldTarget && pageOf(pageFieldTarget),
  );
  return JSON.stringify([number, format, total, ofSection, chapter, references]);
}

/** The blocks with their fields as the page shows them; paragraphs without any stay the same. */
export const withPageFields = (blocks: readonly WordBlock[], values: PageValues): readonly WordBlock[] =>
  blocks.map(block => {
    if (block.kind === 'paragraph') return resolvePageFields(block, values);
    const rows = block.rows.map(row => ({
      ...row,
      cells: row.cells.map(cell => ({
        ...cell,
        blocks: withPageFields(cell.blocks ?? cell.paragraphs, values),
      })),
    }));
    return { ...block, rows };
  });

function resolvePageFields(paragraph: WordParagraph, values: PageValues): WordParagraph {
  if (!paragraph.runs.some(isPageField)) return paragraph;
  const { number, format, total, ofSection, chapter, textOf, pageOf } = values;
  const { runs } = paragraph;
  const counted = resolvePageFieldRuns(runs, number, total, format, ofSection, chapter, pageOf);
  const shown = resolveStyleReferenceRuns(counted, textOf);
  // Places in the text count what is saved, whatever this page shows.
  return {
    ...paragraph,
    runs: shown.map((run, at) =>
      run.text === runs[at]!.text ? run : { ...run, text: runs[at]!.text, display: run.text },
    ),
  };
}
