// Puts the new document together: an old one's stories, styles and lists in the parts of a new package.
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { dttmDate } from '#legacy/word/read/properties/looks.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { DocxWriter } from './docx-writer.ts';
import { namespaces } from './markup.ts';
import { numberingXml } from './numbering-part.ts';
import { Media, Part } from './part.ts';
import { revisionAttrs } from './run-properties.ts';
import { RunWriter } from './run-writer.ts';
import type { Revision } from './runs.ts';
import { sectionXml } from './section-markup.ts';
import { settingsXml } from './settings-part.ts';
import { StoryMarks } from './story-marks.ts';
import { stylesXml } from './styles-part.ts';

const MAIN = 'word/document.xml';
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const encoded = (xml: string) => new TextEncoder().encode(xmlHead + xml);

/**
 * Stages the body, styles, settings and numbering made from `doc` over the package read from
 * `blank`, then gives the bytes of the changed package.
 */
export function writeWordPackage(doc: WordDocument, blank: Uint8Array): Uint8Array {
  const pkg = new OfficePackage(blank);
  const parts = new StagedParts(pkg);
  const media = new Media(parts);
  const marks = new StoryMarks();
  let id = 0;
  // Each call counts `id` up, so call it once for each change element that is written. The run
  // writer and the story writer share the counter, which keeps their ids apart: a run that is
  // changed, deleted and inserted takes three.
  const attrs = ({ ibst, dttm }: Revision) => revisionAttrs(++id, doc.reviewers[ibst], dttmDate(dttm));
  const objects = { inline: () => '', floating: () => '' };
  const runWriter = new RunWriter(doc, marks, objects, attrs);
  const { sections } = doc;
  const last = sections.length - 1;
  // The last section is left out, since its properties stand at the end of the body. Sections that
  // end at 10, 25 and 40 give 10 → 0 and 25 → 1.
  const endings = new Map(sections.slice(0, last).map(({ end }, index) => [end, index]));
  const sectPr = (index: number) => sectionXml(sections[index]!, '', index === 0);
  const writer = new DocxWriter(doc, {
    runWriter,
    marks,
    attrs,
    sectionEnding: cp => {
      const index = endings.get(cp);
      // Index 0 is a real section, so the test is for undefined and not for a falsy value.
      return index === undefined ? '' : sectPr(index);
    },
  });
  const body = writer.storyXml(0, doc.stories.footnotes, new Part(MAIN, parts, media), undefined, true);
  // WordprocessingML wants the last section's properties as the last child of the body.
  parts.take(MAIN, encoded(`<w:document ${namespaces}><w:body>${body}${sectPr(last)}</w:body></w:document>`));
  parts.take('word/styles.xml', encoded(stylesXml(doc)));
  const blankSettings = new TextDecoder().decode(pkg.bytes('word/settings.xml'));
  parts.take('word/settings.xml', encoded(settingsXml(doc.settings, blankSettings)));
  const numbering = numberingXml(doc);
  // Without lists, a numbering part from `blank` must not stay behind.
  if (numbering) parts.take('word/numbering.xml', encoded(numbering));
  else parts.remove('word/numbering.xml');
  return changedPackage(pkg, parts).toBytesView();
}
