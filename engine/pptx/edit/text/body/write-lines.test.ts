/*
 * Each test here puts DrawingML markup into a small deck, reads its text lines, changes them as an
 * editor would, sends them through a `shape.textLines` batch and looks at what the slide holds
 * afterwards. Paragraph edits mostly go through one helper and are compared as exact strings, so
 * attribute order and self-closing tags count as much as content. Tests on list levels, equations,
 * fallbacks and picture fills build their own deck, because they read it again between writes or
 * need parts of the slide outside the paragraphs. Every builder belongs to one deck, so no test
 * depends on another.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { levelsOf, lineOnLevel } from '#pptx/edit/text/paragraphs/other-level.ts';
import { clearedLook, formatCharacters } from '#pptx/edit/text/runs/line-runs.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { EditedLine } from './edited-line.ts';

/**
 * Sits inside run properties in the first case. It survives there if the stored properties are
 * copied, and would be lost if they were rebuilt from the look of the line.
 */
const extension = '<a:extLst><a:ext uri="{1}"/></a:extLst>';
/**
 * The text goes in unescaped, so callers pass finished markup. `attributes` must start with a
 * space and lands behind `lang`, an order the exact comparisons rely on.
 */
const run = (text: string, attributes = '') =>
  `<a:r><a:rPr lang="en-US"${attributes}/><a:t>${text}</a:t></a:r>`;
/**
 * The fixed id tells a copied field from a new one: `newField` takes only the type, so a field
 * built by it couldn't repeat this id.
 */
const field = '<a:fld id="{2}" type="slidenum"><a:rPr lang="en-US"/><a:t>4</a:t></a:fld>';

type Line = { -readonly [Key in keyof SlideTextLine]: SlideTextLine[Key] };

/** The paragraphs of a shape after an edit of its lines, as markup. */
function edited(paragraphs: string, edit: (lines: Line[]) => readonly (Line | { text: string })[]): string {
  // The id 2 is the `shapeId` of the batch below, and the self-closed `<a:lstStyle/>` is the
  // marker from which the result is cut.
  const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/>${paragraphs}</p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  // A deep copy, so an edit that changes lines in place doesn't touch the parsed deck.
  const lines = structuredClone(parsePptx(builder.parts).slides[0]!.shapes[0]!.textLines) as Line[];
  runBatch(builder, [{ type: 'shape.textLines', slideIndex: 0, shapeId: '2', lines: edit(lines) }]);
  const text = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  // Takes what stands between the empty list style and the end of the text body, which is just the
  // paragraphs. A shape with a filled `lstStyle` can't use this helper.
  return text.slice(text.indexOf('<a:lstStyle/>') + '<a:lstStyle/>'.length, text.indexOf('</p:txBody>'));
}

/** A line with the text of one of its runs changed. */
const typed = (line: Line, index: number, text: string, look: object = {}): Line => {
  // `text` comes last in the spread, so a look can't replace it. The line's own text is then
  // joined from its runs again, which keeps the two in step; the other runs stay the same objects.
  const runs = line.runs.map((each, at) => (at === index ? { ...each, ...look, text } : each));
  return { ...line, runs, text: runs.map(each => each.text).join('') };
};

/**
 * Covers the first paragraph alone. The end offset is the text's length in UTF-16 units, so an
 * emoji counts as two.
 */
const wholeLine = ({ text }: Line) => ({
  start: { paragraph: 0, offset: 0 },
  end: { paragraph: 0, offset: text.length },
});

/**
 * `before` and `after` are paragraph markup, and `edit` gets the lines read from `before`. Some
 * cases guard against quiet mistakes: 😀 and 😁 share their first UTF-16 unit, so a comparison by
 * units alone could keep half of a pair. In "Our plan is good" turned into "Our idea is good", the
 * shared "Our " and " is good" leave just the middle word changed, which has to stay bold although
 * the new line names no look.
 */
const cases: readonly (readonly [
  name: string,
  before: string,
  edit: Parameters<typeof edited>[1],
  after: string,
])[] = [
  [
    'typed text continues its run, whatever it holds',
    `<a:p>${run('one ')}<a:r><a:rPr b="1">${extension}</a:rPr><a:t>two</a:t></a:r></a:p>`,
    ([line]) => [typed(line!, 1, 'two $& <3 😀')],
    `<a:p>${run('one ')}<a:r><a:rPr b="1">${extension}</a:rPr><a:t>two $&amp; &lt;3 😀</a:t></a:r></a:p>`,
  ],
  [
    'what a check found out about a text goes with it, and stays on others',
    `<a:p>${run('Mistke', ' dirty="0" err="1"')}${run(' and ')}${run('Erorr', ' dirty="0" err="1"')}</a:p>`,
    ([line]) => [typed(line!, 0, 'Mistake')],
    `<a:p>${run('Mistake')}${run(' and ')}${run('Erorr', ' dirty="0" err="1"')}</a:p>`,
  ],
  [
    'pasted text with a typeface of its own has it, and not that of the theme around it',
    `<a:p>${run('one')}</a:p>`,
    ([line]) => {
      const around = { fontName: 'Calibri', themeFontKind: 'minor' } as const;
      return [line!, { ...around, text: 'new', level: 0, runs: [{ text: 'new', fontName: 'Georgia' }] }];
    },
    `<a:p>${run('one')}</a:p><a:p><a:r><a:rPr><a:latin typeface="Georgia"/></a:rPr><a:t>new</a:t></a:r></a:p>`,
  ],
  [
    'text written over a field takes its place, and text before it leaves it',
    `<a:p>${field}</a:p><a:p>${field}</a:p>`,
    ([, line]) => [{ text: 'Last page' }, { text: `Page ${line!.text}` }],
    `<a:p>${run('Last page')}</a:p><a:p>${run('Page ')}${field}</a:p>`,
  ],
  [
    'a line break is as large as the text before it, and stays as it is without need',
    `<a:p>${run('one')}<a:br><a:rPr lang="en-US" sz="1800"/></a:br>${run('two')}<a:br/></a:p>`,
    ([line]) => [typed(line!, 0, 'one\v', { fontSize: 40 })],
    `<a:p>${run('one', ' sz="4000"')}<a:br><a:rPr lang="en-US" sz="4000"/></a:br>${run('two')}<a:br/></a:p>`,
  ],
  [
    'an empty line between breaks keeps its own height while text beside it is typed and formatted',
    `<a:p>${run('one', ' b="1"')}<a:br/><a:br><a:rPr sz="600"/></a:br><a:br/>${run('two')}</a:p>`,
    ([line]) => {
      assert.deepEqual(
        line!.runs.map(({ text, fontSize = 18, bold }) => [text, fontSize, bold === true]),
        [
          ['one\v', 18, true],
          ['\v', 6, false],
          ['\v', 18, false],
          ['two', 18, false],
        ],
      );
      return [typed({ ...line!, ...typed(line!, 0, 'ones\v') }, 3, 'two', { italic: true })];
    },
    `<a:p>${run('ones', ' b="1"')}<a:br/><a:br><a:rPr sz="600"/></a:br><a:br/>${run('two', ' i="1"')}</a:p>`,
  ],
  [
    'one emoji for another',
    `<a:p>${run('😀')}</a:p>`,
    ([line]) => [typed(line!, 0, '😁')],
    `<a:p>${run('😁')}</a:p>`,
  ],
  [
    'cleared text goes back to what it inherits, in its language',
    `<a:p><a:r><a:rPr lang="de-DE" sz="4000" i="1"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill><a:latin typeface="Georgia"/></a:rPr><a:t>one</a:t></a:r></a:p>`,
    ([line]) => formatCharacters([line!], wholeLine(line!), (_, each) => clearedLook(each)) as Line[],
    `<a:p><a:r><a:rPr lang="de-DE"></a:rPr><a:t>one</a:t></a:r></a:p>`,
  ],
  [
    'a new look is written where it differs',
    `<a:p>${run('one')}${run('two', ' sz="2000"')}</a:p>`,
    ([line]) => [typed(line!, 1, 'two', { bold: true })],
    `<a:p>${run('one')}${run('two', ' sz="2000" b="1"')}</a:p>`,
  ],
  [
    'a paragraph cut in two keeps its properties and runs on both sides',
    `<a:p><a:pPr algn="ctr"/>${run('ab', ' i="1"')}<a:endParaRPr lang="de-DE"/></a:p>`,
    ([line]) => [typed(line!, 0, 'a'), typed(line!, 0, 'b')],
    `<a:p><a:pPr algn="ctr"/>${run('a', ' i="1"')}<a:endParaRPr lang="de-DE"/></a:p><a:p><a:pPr algn="ctr"/>${run('b', ' i="1"')}<a:endParaRPr lang="de-DE"/></a:p>`,
  ],
  [
    'joined paragraphs keep the properties of the first and the runs of both',
    `<a:p><a:pPr algn="ctr"/>${run('a', ' i="1"')}</a:p><a:p>${run('b', ' b="1"')}</a:p>`,
    ([one, two]) => [{ ...one!, text: 'ab', runs: [...one!.runs, ...two!.runs] }],
    `<a:p><a:pPr algn="ctr"/>${run('a', ' i="1"')}${run('b', ' b="1"')}</a:p>`,
  ],
  [
    'breaks and fields stay what they are',
    `<a:p>${run('a')}<a:br><a:rPr sz="900"/></a:br>${field}${run('b')}</a:p>`,
    ([line]) => [typed(line!, 2, 'bc')],
    `<a:p>${run('a')}<a:br><a:rPr sz="900"/></a:br>${field}${run('bc')}</a:p>`,
  ],
  [
    'a typed break is an element between runs',
    `<a:p>${run('ab')}</a:p>`,
    ([line]) => [typed(line!, 0, 'a\vb')],
    `<a:p>${run('a')}<a:br><a:rPr lang="en-US"/></a:br>${run('b')}</a:p>`,
  ],
  [
    'an emptied paragraph remembers its look for what is typed next',
    `<a:p>${run('gone', ' b="1"')}</a:p>`,
    ([line]) => [{ ...line!, text: '', runs: [] }],
    '<a:p><a:endParaRPr lang="en-US" b="1"/></a:p>',
  ],
  [
    'text typed into an empty paragraph takes the look of its mark',
    '<a:p><a:endParaRPr lang="fr-FR" sz="900"/></a:p>',
    ([line]) => [{ ...line!, text: 'x', runs: [{ ...line!, text: 'x' }] as never }],
    '<a:p><a:r><a:rPr lang="fr-FR" sz="900"/><a:t>x</a:t></a:r><a:endParaRPr lang="fr-FR" sz="900"/></a:p>',
  ],
  [
    'a line that says nothing but its text takes the look of the empty one in its place',
    '<a:p><a:endParaRPr lang="de-DE" sz="2400" b="1"/></a:p>',
    () => [{ text: 'neu' }],
    '<a:p><a:r><a:rPr lang="de-DE" sz="2400" b="1"/><a:t>neu</a:t></a:r><a:endParaRPr lang="de-DE" sz="2400" b="1"/></a:p>',
  ],
  [
    'another word in a line that says nothing but its text looks like the one that was there',
    `<a:p>${run('Our ')}${run('plan', ' b="1"')}${run(' is good')}</a:p>`,
    () => [{ text: 'Our idea is good' }],
    `<a:p>${run('Our ')}${run('idea', ' b="1"')}${run(' is good')}</a:p>`,
  ],
  [
    'a line that says nothing but its text keeps the look that is there',
    `<a:p><a:pPr algn="r"/>${run('old', ' b="1"')}</a:p>`,
    () => [{ text: 'new' }],
    `<a:p><a:pPr algn="r"/>${run('new', ' b="1"')}</a:p>`,
  ],
];

// One test per row, so a failure carries the row's name and the others still run.
for (const [name, before, edit, after] of cases) {
  test(name, () => assert.equal(edited(before, edit), after));
}

test('an item that moves to another level looks as text does there, and keeps what is its own', () => {
  // The levels differ in margin, spacing and size. The expected paragraph has nothing but
  // `lvl="1"`, so none of these inherited values may be written out as its own.
  const levels =
    '<a:lvl1pPr marL="95250"><a:defRPr sz="2800"/></a:lvl1pPr><a:lvl2pPr marL="190500"><a:spcBef><a:spcPts val="500"/></a:spcBef><a:defRPr sz="2400"/></a:lvl2pPr>';
  const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr><p:ph idx="1"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle>${levels}</a:lstStyle><a:p>${run('a', ' sz="3000"')}${run('b')}</a:p></p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  const body = () => parsePptx(builder.parts).slides[0]!.shapes[0]!;
  const [line] = body().textLines!;
  // Levels count from zero, so 1 means `lvl2pPr`. Run "a" has its own 30 points and keeps them;
  // "b" inherits 28 on the first level and therefore changes to 24.
  const moved = lineOnLevel(line!, 1, levelsOf(body(), [line!]));
  assert.deepEqual(
    moved.runs.map(each => each.fontSize),
    [30, 24],
  );
  // The original line goes along with the moved one, so the result has the item twice: once
  // untouched and once on the new level.
  runBatch(builder, [{ type: 'shape.textLines', slideIndex: 0, shapeId: '2', lines: [line!, moved] }]);
  const text = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  const runs = `${run('a', ' sz="3000"')}${run('b')}`;
  // Both paragraphs hold identical runs: the 24 points of "b" come from the level and aren't
  // stored. The slide is passed as the message, so a failure shows the markup.
  assert.ok(text.includes(`<a:p>${runs}</a:p><a:p><a:pPr lvl="1"/>${runs}</a:p>`), text);
});

test('an equation keeps its markup where text changes around it, and goes to other texts whole', () => {
  const math = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  // Used for the numerator and the denominator, so the equation has two places where a size is
  // stored.
  const letters = '<a:rPr lang="en-US" sz="2000"/>';
  const fraction = `<m:oMath ${math}><m:f><m:num><m:r>${letters}<m:t>1</m:t></m:r></m:num><m:den><m:r>${letters}<m:t>42</m:t></m:r></m:den></m:f></m:oMath>`;
  const equation = `<a14:m xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main">${fraction}</a14:m>`;
  // Two shapes are needed: one that has the equation from the start and one that receives it.
  const shape = (id: number, paragraph: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/>${paragraph}</p:txBody></p:sp>`;
  const builder = PptxBuilder.fromBuffer(
    slideFile([shape(2, `<a:p>${run('1/42 is ')}${equation}</a:p>`) + shape(3, `<a:p>${run('so ')}</a:p>`)]),
  );
  // Parses the deck anew on each call, so it shows the state after the latest write.
  const linesOf = (id: number) =>
    parsePptx(builder.parts).slides[0]!.shapes.find(each => each.id === id)!.textLines! as Line[];
  const write = (id: number, lines: readonly SlideTextLine[]) =>
    runBatch(builder, [{ type: 'shape.textLines', slideIndex: 0, shapeId: String(id), lines }]);
  const slide = () => getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;

  // Read once, before any write. Later edits still take the original equation from `line`, even
  // when shape 2 holds something else by then.
  const [line] = linesOf(2);
  const [into] = linesOf(3);
  // Shape 3 has no stored piece for this equation, so it's built from the markup that the run
  // carries.
  write(3, [{ ...into!, text: 'so 1/42', runs: [...into!.runs, line!.runs[1]!] }]);
  assert.deepEqual(linesOf(3)[0]!.runs[1], line!.runs[1]);
  // Programs that don't know `a14` get the fallback, in which the fraction is spelled as plain
  // letters.
  assert.match(slide(), /<mc:Choice [^>]*Requires="a14"><p:sp>.*<mc:Fallback><p:sp>.*<a:t>1\/42<\/a:t>/);

  // Letters of the same text are another thing than the equation.
  write(2, [{ ...line!, text: '1/42', runs: [line!.runs[1]!] }]);
  // The run in front also begins with "1/42". Matching by text alone could pick those letters, so
  // `#originOf` also demands an equation piece with the same markup.
  assert.equal(linesOf(2)[0]!.runs[0]!.equation, line!.runs[1]!.equation);
  write(2, [{ ...line!, text: '1/42', runs: [{ ...line!.runs[1]!, fontSize: 30 }] }]);
  // Splitting yields one part more than there are matches, so 4 means three places with the new
  // size. The letters of numerator and denominator are two of them.
  assert.equal(slide().split('sz="3000"').length, 4);
  write(2, [{ ...line!, text: '1/42', runs: [{ ...line!.runs[0]!, text: '1/42' }] }]);
  // A run without `equation` is ordinary text, even where its letters equal those of the equation
  // it replaces.
  assert.equal(linesOf(2)[0]!.runs[0]!.equation, undefined);
});

test('text behind an equation looks as the end of its paragraph says', () => {
  const math = (size: number) =>
    `<a14:m><m:oMath><m:r><a:rPr sz="${size}"/><m:t>x</m:t></m:r></m:oMath></a14:m>`;
  // One equation is smaller than the paragraph's end and one is as large. With 1800 the typed text
  // would come out at 18 points if it took its look from the equation; it has to be 36 both times.
  for (const equation of [1800, 3600].map(math)) {
    const [mark, look] = ['<a:endParaRPr lang="en-US" sz="3600"/>', ' sz="3600"'];
    // The typed " is" has no stored text beside it. `#templateFor` passes over equations, and
    // `#templateAtChange` finds no run either, so the end mark serves as the template.
    const after = edited(`<a:p>${equation}${mark}</a:p>`, ([line]) => [
      { ...line!, text: 'x is', runs: [...line!.runs, { text: ' is' }] },
    ]);
    assert.equal(after, `<a:p>${equation}${run(' is', look)}${mark}</a:p>`);
  }
});

test('an enlarged equation enlarges the end of its paragraph, and with it what is typed next', () => {
  const math = (size: number) =>
    `<a14:m><m:oMath><m:r><a:rPr sz="${size}"/><m:t>x</m:t></m:r></m:oMath></a14:m>`;
  // When a line consists of equations alone, `#mark` patches the paragraph's end with the look of
  // the line. That is why 32 points turn up as 3200 in both places, though just the equation was
  // selected.
  const after = edited(
    `<a:p>${math(1800)}<a:endParaRPr lang="en-US"/></a:p>`,
    ([line]) => formatCharacters([line!], wholeLine(line!), () => ({ fontSize: 32 })) as Line[],
  );
  assert.equal(after, `<a:p>${math(3200)}<a:endParaRPr lang="en-US" sz="3200"/></a:p>`);
});

test('an equation is as bold as the text that it is formatted with', () => {
  const math = '<a14:m><m:oMath><m:r><a:rPr sz="1800" i="1"/><m:t>𝑥</m:t></m:r></m:oMath></a14:m>';
  const before = `<a:p>${run('so ')}${math}</a:p>`;
  // Takes any paragraph markup, so the result of one formatting can be the input of the next.
  const format = (paragraph: string, bold: boolean) =>
    edited(paragraph, ([line]) => formatCharacters([line!], wholeLine(line!), () => ({ bold })) as Line[]);
  const bold = format(before, true);
  // Bold shows twice in an equation: in the style value and in the letter, which becomes another
  // Unicode character.
  assert.match(bold, /<m:sty m:val="bi"\/>.*<m:t>𝒙</u);
  // Starts from the bold result instead of the first markup, so the way back is covered too.
  assert.match(format(bold, false), /<m:sty m:val="i"\/>.*<m:t>𝑥</u);
});

test('a new field is one in the file, and a date follows the language of its text', () => {
  const [line] = [`<a:p>${run('Page ')}</a:p>`];
  // Has no id, as a field fresh from an editor wouldn't; the writer has to supply one.
  const number = { text: '4', fieldType: 'slidenum', lang: 'en-US' };
  const added = edited(line, ([old]) => [{ ...old!, text: 'Page 4', runs: [...old!.runs, number] }]);
  // The id differs from run to run, so a pattern checks its form: 36 uppercase hexadecimal digits
  // and hyphens in braces.
  assert.match(
    added,
    /<a:fld id="\{[\dA-F-]{36}\}" type="slidenum"><a:rPr lang="en-US"\/><a:t>4<\/a:t><\/a:fld>/,
  );
  const date = '<a:fld id="{2}" type="datetime6"><a:rPr lang="en-US"/><a:t>May 26</a:t></a:fld>';
  // The text stays "May 26" and just the language changes. The field is thus kept whole, and the
  // changed language makes `dateInItsLanguage` write its text again.
  const german = edited(`<a:p>${date}</a:p>`, ([old]) => [typed(old!, 0, 'May 26', { lang: 'fr-FR' })]);
  // The rewritten field shows the current date, not the stored one, so the expected month is
  // calculated when the test runs.
  const month = new Intl.DateTimeFormat('fr-FR', { year: '2-digit', month: 'long' }).format(new Date());
  assert.ok(german.includes(`<a:rPr lang="fr-FR"/><a:t>${month}</a:t></a:fld>`), german);
});

test('the picture of an equation for older programs goes when the equation changes, and all of its wrapper with the last one', () => {
  const math = (letter: string) =>
    `<a14:m><m:oMath xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"><m:r><m:t>${letter}</m:t></m:r></m:oMath></a14:m>`;
  const box = (look: string, text: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${look}</p:spPr><p:txBody><a:bodyPr/><a:p>${text}</a:p></p:txBody></p:sp>`;
  // The same shape twice under one id: the choice holds the live equation, the fallback a picture
  // of it.
  const both = `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006" xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main"><mc:Choice Requires="a14">${box('', math('x'))}</mc:Choice><mc:Fallback>${box('<a:blipFill><a:blip r:embed="rId9"/></a:blipFill>', '')}</mc:Fallback></mc:AlternateContent>`;
  const builder = PptxBuilder.fromBuffer(slideFile([both]));
  const write = (change: (line: SlideTextLine) => EditedLine) => {
    // Reads the line again for each call, so the second change builds on the result of the first.
    const [line] = parsePptx(builder.parts).slides[0]!.shapes[0]!.textLines!;
    runBatch(builder, [{ type: 'shape.textLines', slideIndex: 0, shapeId: '2', lines: [change(line!)] }]);
    return getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  };
  const longer = write(line => ({ ...line, text: 'x = 1', runs: [...line.runs, { text: ' = 1' }] }));
  const copy = longer.slice(longer.indexOf('<mc:Fallback>'));
  assert.match(copy, /<a:t>x<\/a:t><\/a:r><a:r>.*?<a:t> = 1<\/a:t>/);
  // The picture showed "x" alone and would be out of date beside "x = 1", so letters have to take
  // its place.
  assert.doesNotMatch(copy, /blip|oMath/);
  const plain = write(() => ({ text: 'none' }));
  // With the last equation gone nothing needs a choice any more, so the wrapper and the `a14`
  // namespace have to go as well.
  assert.doesNotMatch(plain, /AlternateContent|a14/);
});

test('letters filled with a drawing (SVG) show it, and the pixels that come with it go to others', () => {
  const builder = PptxBuilder.fromBuffer(
    slideFile([
      '<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>x</a:t></a:r></a:p></p:txBody></p:sp>',
    ]),
  );
  // Read before any fill is set; both writes below start from these plain runs.
  const [line] = parsePptx(builder.parts).slides[0]!.shapes[0]!.textLines!;
  const write = (imageFallbackData?: string) => {
    const imageData = btoa('<svg xmlns="http://www.w3.org/2000/svg"><circle r="9"/></svg>');
    const fill = { imageData, imageContentType: 'image/svg+xml', imageFallbackData };
    const runs = line!.runs.map(run => ({ ...run, textPictureFill: fill }));
    const lines = [{ ...line!, runs } as EditedLine];
    runBatch(builder, [{ type: 'shape.textLines', slideIndex: 0, shapeId: '2', lines }]);
    // Reads the deck back, so the result is the image type that the stored fill leads a reader to,
    // not the one handed in.
    const read = parsePptx(builder.parts).slides[0]!.shapes[0]!.textLines![0]!.runs[0]!;
    return read.textPictureFill?.imageContentType;
  };
  // Without fallback pixels the drawing is the only image there is, and it's what a reader gets.
  assert.equal(write(), 'image/svg+xml');
  const dot =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==';
  // With pixels given, the plain fill refers to them, and the read type changes to PNG although
  // `imageContentType` still says SVG.
  assert.equal(write(dot), 'image/png');
});
