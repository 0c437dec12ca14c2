/*
 * Covers the counting of words and parts, and the writing of document properties. The first tests
 * hand bare strings and markup to the counters, without a package around them. The later ones work
 * on built decks, where the stored properties must agree with the slides and themes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addSlide } from '#pptx/building/add-slide.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { layoutPaths } from '#test-support/layout-paths.ts';
import { slideFile, slideNamespaces, withPart } from '#test-support/office-file.ts';
import { deckProperties, editDeckProperties, readDeckProperties } from './deck-properties.ts';
import { dropStatistics, writeStatistics } from './deck-statistics.ts';
import { partStatistics } from './part-statistics.ts';
import { countWords } from './word-count.ts';

test('words are counted with the punctuation around them', () => {
  // A run of letters counts one, plus one for punctuation at each end, but punctuation alone is
  // one in total. 'abc日本' is one run plus two characters. The outer spaces of the sixth text yield
  // empty tokens, which count nothing.
  const cases: [string, number][] = [
    ['(word)', 3],
    ['word,', 2],
    ['...', 1],
    ['日本語', 3],
    ['abc日本', 3],
    ['  one  two ', 2],
    ['', 0],
  ];
  for (const [text, count] of cases) assert.equal(countWords(text), count, text);
});

const run = (text: string) => `<a:r><a:t>${text}</a:t></a:r>`;
const body = (content: string) => `<p:txBody><a:p>${content}</a:p></p:txBody>`;

test('fields and breaks are words, and fallbacks are not read twice', () => {
  // Four words: 'Big', the break, 'plans' and the first field. The blank field adds none, and the
  // Fallback is skipped because it repeats the Choice. In the title the same break is merely a
  // space.
  const slide = `<p:sld ${slideNamespaces} show="0"><p:cSld><p:spTree>
    <p:sp><p:nvSpPr><p:nvPr><p:ph type="ctrTitle"/></p:nvPr></p:nvSpPr>${body(`${run('Big')}<a:br/>${run('plans')}`)}</p:sp>
    <mc:AlternateContent xmlns:mc="m"><mc:Choice><p:sp>${body(`<a:fld><a:t>1</a:t></a:fld><a:fld><a:t> </a:t></a:fld>`)}</p:sp></mc:Choice><mc:Fallback><p:sp>${body(run('1'))}</p:sp></mc:Fallback></mc:AlternateContent>
  </p:spTree></p:cSld></p:sld>`;
  assert.deepEqual(partStatistics(slide), {
    words: 4,
    paragraphs: 2,
    clips: 0,
    hidden: true,
    title: 'Big plans',
    hasFields: true,
  });
});

test('the titles that charts make up themselves count', () => {
  // An empty title element has no text of its own, so the chart makes one up. With one series it
  // is the series name, three words, plus 'Axis Title', giving 5; with two it is 'Chart Title',
  // giving 4.
  const chart = (series: number) =>
    `<c:chartSpace xmlns:c="c"><c:chart><c:title/><c:plotArea>${'<c:ser><c:tx><c:v>Sales of 2026</c:v></c:tx></c:ser>'.repeat(series)}<c:valAx><c:title/></c:valAx></c:plotArea></c:chart></c:chartSpace>`;
  assert.deepEqual([partStatistics(chart(1)).words, partStatistics(chart(2)).words], [5, 4]);
});

/**
 * The group sizes 1 and 2 add up to the three listed names, without which the list would be left
 * alone. The slides' group is found by its size matching Slides, so the heading 'Titel' can be in
 * any language.
 */
const app = `<Properties xmlns="http://schemas.openxmlformats.org/officeDocument/2006/extended-properties" xmlns:vt="v"><Words>9</Words><Slides>2</Slides><HeadingPairs><vt:vector size="4"><vt:variant><vt:lpstr>Theme</vt:lpstr></vt:variant><vt:variant><vt:i4>1</vt:i4></vt:variant><vt:variant><vt:lpstr>Titel</vt:lpstr></vt:variant><vt:variant><vt:i4>2</vt:i4></vt:variant></vt:vector></HeadingPairs><TitlesOfParts><vt:vector size="3"><vt:lpstr>Office</vt:lpstr><vt:lpstr>A</vt:lpstr><vt:lpstr>B</vt:lpstr></vt:vector></TitlesOfParts></Properties>`;

test('counts and slide titles follow the deck', () => {
  // The deck as it was when the properties were written: its theme name 'Office' matches the
  // stored list, which is how the theme's group is recognised and then renamed to 'Test'.
  const opened = PptxBuilder.fromBuffer(
    withPart(slideFile(['', '']), 'ppt/theme/theme1.xml', text => text.replace('"Test"', '"Office"')),
  );
  const builder = PptxBuilder.fromBuffer(slideFile(['', '']));
  // The part is looked up through the package's links, so this edit comes before its text is
  // overwritten with the sample.
  editDeckProperties(builder.parts, { summary: { company: 'Acme' } });
  builder.setPartXml('/docProps/app.xml', app);
  addSlide(builder, layoutPaths(builder)[0]!);
  writeStatistics(builder, opened);
  const text = builder.getPartXml('/docProps/app.xml')!;
  assert.match(text, /<Words>0<.*<Slides>3<.*<vt:i4>1<.*<vt:i4>3</);
  // The list grows from 3 to 4 with the added slide. Slides without a title are listed by number.
  assert.match(
    text,
    /size="4"><vt:lpstr>Test<\/vt:lpstr><vt:lpstr>Slide 1<.*Slide 2<.*Slide 3<\/vt:lpstr><\/vt:vector>/,
  );
  dropStatistics(builder);
  assert.match(builder.getPartXml('/docProps/app.xml')!, /^<Properties [^>]*><\/Properties>$/);
});

test('properties are written into decks that had none', () => {
  const { parts } = PptxBuilder.fromBuffer(slideFile(['']));
  const custom = [{ name: 'Client', kind: 'lpwstr', value: 'A & B' }];
  editDeckProperties(parts, {
    core: { title: 'Plan' },
    summary: { manager: 'Ada' },
    custom: { set: custom },
  });
  const read = readDeckProperties(parts);
  assert.deepEqual([read.core.title, read.summary.manager, read.custom], ['Plan', 'Ada', custom]);
  // Three zero bytes are no package, so the reader falls back to an empty set of parts instead of
  // throwing.
  assert.equal(deckProperties(new Uint8Array(3)).title, '');
});
