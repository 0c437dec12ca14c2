import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { strictPart } from '#core/xml/parse.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { blankDocumentBytes, blanksOf } from './blank-document.ts';
import { saveWordDesignDefaults } from './design-defaults.ts';
import { savePptxGridDefaults } from './grid-defaults.ts';

const folder = mkdtempSync(join(tmpdir(), 'blanks-'));
after(() => rmSync(folder, { recursive: true, force: true }));
const text = (bytes: Uint8Array, part: string) =>
  new TextDecoder().decode(new OfficePackage(bytes).bytes(part));

test('every part of a new document reads, and every relationship leads to a part with a type', () => {
  for (const kind of ['docx', 'xlsx', 'pptx'] as const) {
    const blank = new OfficePackage(blankDocumentBytes(kind, { languageTag: 'tr', location: '/a & b/' }));
    const types = descendants(blank.xml('[Content_Types].xml'), 'Override').map(type =>
      attr(type, 'PartName'),
    );
    for (const part of ['', ...blank.partNames()]) {
      if (part) strictPart(blank.xml(part), part);
      if (part.endsWith('.rels') || part.startsWith('[')) continue;
      for (const { target } of blank.relationships(part)) {
        assert.ok(blank.has(target) && types.includes(`/${target}`), `${kind} ${part} → ${target}`);
      }
    }
  }
});

test('styles, layouts and lists lead only to what is there', () => {
  const word = new OfficePackage(blankDocumentBytes('docx', { languageTag: 'en-GB' }));
  const styles = descendants(word.xml('word/styles.xml'), 'style');
  const ids = new Set(styles.map(style => attr(style, 'styleId')));
  for (const name of ['Normal', 'Heading1', 'Heading9', 'Title', 'ListBullet', 'ListNumber3', 'TableGrid'])
    assert.ok(ids.has(name), name);
  for (const link of ['basedOn', 'next', 'link'].flatMap(name =>
    descendants(word.xml('word/styles.xml'), name),
  ))
    assert.ok(ids.has(attr(link, 'val')), attr(link, 'val'));
  const lists = descendants(word.xml('word/numbering.xml'), 'num').map(list => attr(list, 'numId'));
  for (const use of descendants(word.xml('word/styles.xml'), 'numId'))
    assert.ok(lists.includes(attr(use, 'val')));

  const deck = new OfficePackage(blankDocumentBytes('pptx', { languageTag: 'en' }));
  const layouts = deck.partNames().filter(name => /slideLayouts\/[^/]+\.xml$/.test(name));
  const names = layouts.map(name => attr(descendants(deck.xml(name), 'cSld')[0], 'name'));
  assert.deepEqual(
    [names.length, names[0], names[1], names[6]],
    [11, 'Title Slide', 'Title and Content', 'Blank'],
  );
});

test('the desktop’s language decides paper, numbers and the first sheet’s name', () => {
  const cases: [languageTag: string, paper: string, symbol: string, sheet: string][] = [
    ['en-US', '12240', '.', 'Sheet1'],
    ['de-AT', '11906', ',', 'Tabelle1'],
    ['no such language', '12240', '.', 'Sheet1'],
  ];
  for (const [languageTag, paper, symbol, sheet] of cases) {
    const word = blankDocumentBytes('docx', { languageTag });
    assert.ok(text(word, 'word/document.xml').includes(`w:w="${paper}"`));
    assert.ok(text(word, 'word/settings.xml').includes(`<w:decimalSymbol w:val="${symbol}"/>`));
    assert.ok(
      text(blankDocumentBytes('xlsx', { languageTag }), 'xl/workbook.xml').includes(`name="${sheet}"`),
    );
  }
});

test('a new presentation stores its counts and titles, and saves keep them up to date', async () => {
  const at = { slideIndex: 0, insertIndex: 1, layoutIndex: 1 };
  const insert: DeckOperation = { type: 'deck.insertSlide', ...at, placeholderText: { title: 'Our plan' } };
  const blank = blankDocumentBytes('pptx', { languageTag: 'en' });
  const { bytes } = await applyPptxEdits(blank, [insert], { stamp: { at: new Date() } });
  assert.match(text(bytes, 'docProps/app.xml'), /<Words>2<.*<Slides>2<.*>Slide 1<.*>Our plan</);
});

test('a new document is by the person who began it', async () => {
  const blanks = blanksOf('en', folder, () => 'Ann & Bob');
  for (const kind of ['docx', 'xlsx', 'pptx'] as const)
    assert.match(
      text(await blanks(kind), 'docProps/core.xml'),
      /<dc:creator>Ann &amp; Bob<\/dc:creator>/,
      kind,
    );
});

test('kept defaults shape new documents, until they no longer fit', async () => {
  const blanks = blanksOf('en', folder);
  const first = { spacingEmu: 914_400, snapToGrid: true };
  await Promise.all([
    savePptxGridDefaults(first, folder),
    savePptxGridDefaults({ ...first, snapToGrid: false }, folder),
  ]);
  const view = text(await blanks('pptx'), 'ppt/viewProps.xml');
  assert.match(view, /snapToGrid="0".*<p:gridSpacing cx="914400" cy="914400"\/>/);
  // The slide fills the window, whatever size that has.
  assert.match(view, /<p:cSldViewPr[^>]*><p:cViewPr varScale="1">/);
  await assert.rejects(
    savePptxGridDefaults({ spacingEmu: 0, snapToGrid: true }, folder),
    /Invalid grid defaults/,
  );

  const plain = text(await blanks('docx'), 'word/styles.xml');
  await assert.rejects(
    saveWordDesignDefaults({ styles: '<w:styles' }, folder),
    /Not a Word style set and theme/,
  );
  const own = plain.replace('w:val="Normal"', 'w:val="Normal" w:mine="1"');
  await saveWordDesignDefaults({ styles: own }, folder);
  const styled = text(await blanks('docx'), 'word/styles.xml');
  assert.ok(styled.includes('w:mine="1"') && !styled.includes('numPr'));

  const blank = new OfficePackage(blankDocumentBytes('docx', { languageTag: 'en-GB' }));
  const part = (name: string) => new TextDecoder().decode(blank.bytes(name));
  const bullet =
    '<w:numPicBullet w:numPicBulletId="0"><w:pict><v:imagedata r:id="rId1"/></w:pict></w:numPicBullet>';
  const numbering = part('word/numbering.xml')
    .replace(/(<w:numbering[^>]*>)/, `$1${bullet}`)
    .replace(/(<w:lvlText[^>]*>)/, '$1<w:lvlPicBulletId w:val="0"/>');
  const picture = '<a:blipFill><a:blip r:embed="rId1"/></a:blipFill>';
  const theme = part('word/theme/theme1.xml').replace('<a:bgFillStyleLst>', `<a:bgFillStyleLst>${picture}`);
  await saveWordDesignDefaults({ styles: own, numbering, theme }, folder);
  const made = await blanks('docx');
  const written = text(made, 'word/numbering.xml') + text(made, 'word/theme/theme1.xml');
  assert.match(written, /<a:bgFillStyleLst><a:solidFill><a:schemeClr val="phClr"\/>/);
  assert.doesNotMatch(written, /r:(?:id|embed)=|PicBullet/);

  writeFileSync(join(folder, 'word-design.json'), '{"styles":"<a/>"}');
  assert.equal(text(await blanks('docx'), 'word/styles.xml'), plain);
  assert.ok(!readdirSync(folder).includes('word-design.json'));
});
