// What takes something from workbooks in all of a document: its text, and the headers, notes and text boxes beside it.
import { linkedWorkbook } from '#charts/create/linked-workbook.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, walkShared } from '#core/lossless/find.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { sameStory } from '#docx/edit/document/story-name.ts';
import { chartPartOf } from '#docx/edit/objects/charts/chart-commands.ts';
import { type DrawingPlace, drawingsIn } from '#docx/edit/objects/find-drawing.ts';
import { mayHoldField, storiesWith } from '#docx/edit/references/fields/stories-with-field.ts';
import { type LinkedTable, linkedTables } from '#docx/edit/references/linked/linked-tables.ts';
import { tr } from '#types/tr.ts';

/**
 * Kept only for a chart whose part names a linked workbook. `place` finds the drawing within its
 * story, while `part` also serves as the link's id.
 */
interface LinkedChart {
  readonly place: DrawingPlace;
  readonly part: string;
  readonly target: string;
  readonly name: string;
}

/** A story with its links, each table by its id. */
export interface LinkedStory {
  readonly document: WordEditingDocument;
  readonly charts: readonly LinkedChart[];
  readonly tables: readonly (readonly [id: string, LinkedTable])[];
}

/** In the order of the document; `open` is one of its stories. */
export const linkedStories = (open: WordEditingDocument): readonly LinkedStory[] =>
  storiesWith(open.model, each => mayHoldField(each, /LINK/i) || walkShared(each, 'chart').length > 0)
    .map(story => (sameStory(story, open.story) ? open : new WordEditingDocument(open.model, story)))
    .map(linksIn);

export const linksIn = (document: WordEditingDocument): LinkedStory => ({
  document,
  charts: linkedCharts(document),
  tables: linkedTables(document).map((table, at) => [tableId(document, at), table]),
});

/**
 * The first table of a header gets "word/header1.xml hdr 0". Nothing in it depends on which story
 * is open, but the number holds only until a table before it in the same story comes or goes.
 */
const tableId = ({ story }: WordEditingDocument, at: number) => `${story.part} ${story.address} ${at}`;

function linkedCharts(document: WordEditingDocument): readonly LinkedChart[] {
  const parts = new StagedParts(document.package);
  return document.paragraphs.flatMap(({ node }, paragraph) =>
    [...drawingsIn(node)].flatMap(({ position }, at) => {
      // Drawings are counted anew in each paragraph, and those that aren't charts count too: the
      // second drawing of paragraph 3 is `#drawing@1`. Counting charts alone would name the wrong
      // drawing.
      const place = { paragraph, id: `#drawing@${at}` };
      const part = chartPartOf(document, place);
      const target = part && linkedWorkbook(parts, part);
      // Only a name that is absent gives way to the general word; an empty one stays.
      const name = attribute(first(position, 'docPr'), 'name') ?? tr('Chart');
      // A drawing without a chart part, or a chart without a linked workbook, adds nothing to the
      // list.
      return part && target ? [{ place, part, target, name }] : [];
    }),
  );
}
