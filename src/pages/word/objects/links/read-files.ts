// Whether a document reads other files: asked while it opens.
import { linkedWorkbook, updatesItself } from '#charts/create/linked-workbook.ts';
import { type OfficePackage, partIncludesAny } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { linkedStories } from './linked-stories.ts';

type OpenDocument = Pick<WordRooms, 'session'>;

/** Asked while a document opens, which may have many paragraphs. */
export const hasChartsToUpdate = ({ session: { document } }: OpenDocument): boolean =>
  hasChart(
    document.package,
    (parts, part) => parts.relationships(part).some(({ external }) => external) && updatesItself(parts, part),
  );

/** Asked while a document opens: charts that update themselves need nobody. */
export function readsOtherFiles({ session: { document } }: OpenDocument): boolean {
  const { package: source, model } = document;
  const isOld = (parts: StagedParts, part: string) =>
    linkedWorkbook(parts, part) !== undefined && !updatesItself(parts, part);
  // Charts are asked first because part names lead to them; stories are built only if no chart has
  // given the answer.
  if (hasChart(source, isOld)) return true;
  // Stories can share a part, as text boxes do with the text around them, so the set has each part
  // searched once.
  const texts = new Set([model.part, ...storiesOf(model).map(({ part }) => part)]);
  // A quick search that may find too much: "HYPERLINK " contains "LINK " as well. It only spares
  // documents without a match the costlier look at their stories, which then decides.
  const mayHaveTables = [...texts].some(part => partIncludesAny(source, part, ['LINK ']));
  return mayHaveTables && linkedStories(document).some(({ tables }) => tables.length > 0);
}

function hasChart(source: OfficePackage, isIt: (parts: StagedParts, part: string) => boolean): boolean {
  const parts = new StagedParts(source);
  // Takes "word/charts/chart1.xml", but neither "word/charts/style1.xml" nor
  // "word/charts/_rels/chart1.xml.rels". The search ends at the first part that fits.
  return source.partNames().some(part => /\/charts\/chart[^/]*\.xml$/.test(part) && isIt(parts, part));
}
