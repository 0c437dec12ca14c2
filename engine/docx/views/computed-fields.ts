// Fields of the text that are worked out whenever it is shown: references by style, and those whose bookmark is gone.
import { RarelyChanged } from '#core/lists/rarely-changed.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { StyleReference } from '#docx/model/run.ts';
import { cellContent, type WordTableRow } from '#docx/model/table.ts';
import { resolveMissingReferenceRuns } from '#docx/read/fields/missing-references.ts';
import {
  allParagraphs,
  bodyStyleReferenceResult,
  type ReferenceText,
  resolveStyleReferenceRuns,
} from '#docx/read/fields/style-references.ts';
import { mapStories } from './map-stories.ts';

const computed = new WeakMap<WordParagraph, WordParagraph>();

/** The same paragraph as long as its fields show the same. What is saved of them stays in the text of the runs. */
function withComputedFields(
  paragraph: WordParagraph,
  textOf: (reference: StyleReference) => ReferenceText,
): WordParagraph {
  const { runs } = paragraph;
  if (!runs.some(run => run.missingReferencePrimary || run.styleReference)) return paragraph;
  const resolved = resolveStyleReferenceRuns(resolveMissingReferenceRuns(runs), textOf);
  const last = computed.get(paragraph);
  if (last && resolved.every((run, at) => (last.runs[at]!.display ?? runs[at]!.text) === run.text))
    return last;
  const shown = {
    ...paragraph,
    // What is shown as it is saved can be marked letter by letter.
    runs: resolved.map((run, at) =>
      run.text === runs[at]!.text ? run : { ...run, text: runs[at]!.text, display: run.text },
    ),
  };
  computed.set(paragraph, shown);
  return shown;
}

let shownDocument: WordDocumentModel | undefined;

/** What a style reference in the body shows. Those of headers and footers search their page, which layout does. */
const styledText = (paragraph: WordParagraph) => (reference: StyleReference) => {
  const { source } = paragraph;
  const isInBody = source.part === shownDocument!.part && source.address.startsWith('body/');
  return isInBody ? bodyStyleReferenceResult(shownDocument!.blocks, reference, paragraph) : null;
};

const cells = new RarelyChanged<WordBlock>();

const quotesText = remembered((row: WordTableRow): boolean =>
  row.cells.some(cell => cells.changed(cellContent(cell), unlessQuoting) === quotation),
);

const quotation: readonly WordBlock[] = [];

const unlessQuoting = (blocks: readonly WordBlock[]): readonly WordBlock[] =>
  allParagraphs(blocks).some(({ runs }) => runs.some(run => run.styleReference)) ? quotation : blocks;

/** One view for all documents: by it the rows are known that were looked at before. */
const view = {
  copies: new WeakMap<object, object>(),
  paragraphs: (paragraphs: readonly WordParagraph[]) =>
    paragraphs.map(paragraph => withComputedFields(paragraph, styledText(paragraph))),
  quotes: quotesText,
};

export function withTextFields(doc: WordDocumentModel): WordDocumentModel {
  shownDocument = doc;
  try {
    return mapStories(doc, view);
  } finally {
    shownDocument = undefined;
  }
}
