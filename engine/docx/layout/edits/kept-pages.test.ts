/*
 * Checks that pages updated step by step come out the same as pages laid out from nothing. Each
 * case begins with an empty document, applies its steps to one long-lived WordPages, and then
 * compares every page with a fresh WordPages given the last document and view. The cases are edits
 * or changes of view whose effect reaches beyond the place that changed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { updateDocxText } from '#docx/read/again/update-model.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import {
  floating,
  lines,
  pagesOf,
  paragraph,
  part,
  run,
  section,
} from '#test-support/documents/small-pages.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';

/** Another version of the document, which shares with it whatever these parts leave alone. */
function withParts(model: WordDocumentModel, parts: Readonly<Record<string, string>>): WordDocumentModel {
  const written = Object.entries(parts).map(([name, text]) => [name, new TextEncoder().encode(text)]);
  // Later entries win, so the given parts replace their former text and the rest carry over from
  // the previous package.
  const all = { ...model.package.partVersions(), ...Object.fromEntries(written) };
  return updateDocxText(model, OfficePackage.fromParts(all, { template: model.package }));
}

/**
 * The starting document has both parts already, so steps need only give them new text.
 */
const emptyParts = { footer1: part('ftr', ''), footnotes: part('footnotes', '') };

test('what an edit or another view concerns further down is laid out anew, too', () => {
  const body = (...blocks: readonly string[]) => ({
    'word/document.xml': part('document', `<w:body>${blocks.join('')}</w:body>`),
  });
  const [short, long] = [lines('short', 5), lines('long', 15)];
  const next = paragraph('next', '<w:pageBreakBefore/>');
  const ended = `<w:p><w:pPr>${section()}</w:pPr></w:p>`;
  // The paragraph mark that ends the section is itself a tracked insertion, so views can differ on
  // where that section ends.
  const newEnd = `<w:p><w:pPr><w:rPr><w:ins w:id="1" w:author="Ann"/></w:rPr>${section()}</w:pPr>${run('end')}</w:p>`;
  // The words are the same in either view; only the tracked change of format tells them apart.
  const formatted = run(
    'bold',
    `<w:rPr><w:b/><w:rPrChange w:id="1" w:author="Ann"><w:rPr/></w:rPrChange></w:rPr>`,
  );
  const hidden = run('hidden', '<w:rPr><w:vanish/></w:rPr>');
  // The hidden run sits inside a text box, so showing hidden text alters the box while the body's
  // own paragraph stays as it is.
  const content = `<wps:txbx><w:txbxContent><w:p>${run('box')}${hidden}</w:p></w:txbxContent></wps:txbx>`;
  const box = floating(90, 50, 'wrapNone', { content });
  // Only the first paragraph takes the properties. The second step drops its frame and leaves the
  // text alone.
  const footer = (properties: string) => ({
    'word/footer1.xml': part('ftr', paragraph('7', properties) + paragraph('below')),
  });
  // Replacing just the last name changes the end of a long note and leaves its beginning as it
  // was.
  const note = (...names: readonly string[]) => ({
    'word/footnotes.xml': part(
      'footnotes',
      `<w:footnote w:id="1">${names.map(name => lines(name, 8)).join('')}</w:footnote>`,
    ),
  });
  const mark = (text: string) => `<w:p>${run(text)}<w:r><w:footnoteReference w:id="1"/></w:r></w:p>`;
  const withFooter = section('<w:footerReference w:type="default" r:id="footer1"/>');
  const [all, none] = (['all', 'none'] as const).map(view => ({ markup: { view } }));
  // Each step is a set of parts and perhaps a view. Parts that a step leaves out stay as the step
  // before had them, as the body does when only the footer changes.
  const cases: Record<string, readonly (readonly [Readonly<Record<string, string>>, ViewOptions?])[]> = {
    'a section on an odd page': [
      [body(short, next, ended, long, section('', 'oddPage'))],
      [body(long, next, ended, long, section('', 'oddPage'))],
    ],
    'a section whose end is new': [
      [body(short, '<w:p/>', newEnd, long, section()), { markup: { view: 'original' } }],
      [body(short, '<w:p/>', newEnd, long, section()), none],
    ],
    'a break at the end of a section': [
      [body(ended, long, section())],
      [body(paragraph('new'), ended, long, section())],
    ],
    'the bars beside changes': [
      [body(`<w:p>${formatted}</w:p>`), all],
      [body(`<w:p>${formatted}</w:p>`), none],
    ],
    'a box whose text another view shows': [
      [body(`<w:p>${box}</w:p>`), all],
      [body(`<w:p>${box}</w:p>`), { hiddenText: 'shown' }],
    ],
    'a page number that no longer has a frame': [
      [{ ...body(long, withFooter), ...footer('<w:framePr w:wrap="around" w:hAnchor="margin"/>') }],
      [footer('')],
    ],
    'the rest of a note': [
      [{ ...body(mark('one'), long, section()), ...note('first', 'second', 'third') }],
      [{ ...body(mark('two'), long, section()), ...note('first', 'second', 'other') }],
    ],
  };
  for (const [name, steps] of Object.entries(cases)) {
    let { document } = pagesOf('', section(), emptyParts);
    const pages = new WordPages(document, simpleMeasurer);
    for (const [parts, view] of steps) {
      document = withParts(document, parts);
      // A step without a view passes undefined here, so the view of the step before isn't repeated
      // by the test.
      pages.update(document, view);
      pages.layOut();
      // Drawing between the steps lets the next update meet whatever an earlier drawing left
      // behind.
      pages.scene(0);
    }
    // Takes the last step's view, since only the final state is compared.
    const whole = new WordPages(document, simpleMeasurer, steps.at(-1)![1]);
    whole.layOut();
    // Pairs each page's number with its scene; a different count of pages gives lists of unequal
    // length and fails as well.
    const [ours, anew] = [pages, whole].map(each =>
      Array.from({ length: each.count }, (_, page) => [each.page(page).number, each.scene(page)]),
    );
    assert.deepEqual(ours, anew, name);
  }
});
