/*
 * Lays out small bodies of text with a made-up measurer, so that the expected positions can be
 * worked out by hand. Most tests build a body, lay it out in a box of 50 by 60 points and look at
 * the placed lines; others pass that layout on to painting, carets, clicks or selections. Fitting
 * is tested by the scale that it returns, before any layout is painted. The tests share one
 * context and one measurer, which keep no state between them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { scriptFace } from '#drawing/theme/script-faces.ts';
import type { SceneFont } from '#types/scene.ts';
import { fitText, layOutTextBody } from './body/lay-out-body.ts';
import type { TextBody } from './model/text-body.ts';
import { paintLayout } from './paint/paint-layout.ts';
import { equationCarets } from './places/equation-places.ts';
import { selectionOutlines } from './places/selections.ts';
import { caretAt, placeAt } from './places/text-places.ts';
import { contextOf, linesOf, paragraph } from './text-lines.cases.ts';

/** Every character is half as wide as it is high. */
const measure = {
  // Length counts UTF-16 units, so a Chinese character is as wide as a Latin letter here: 5 at a
  // size of 10. Letter spacing is added once for each unit, the last one included.
  measure: (text: string, { size, letterSpacing = 0 }: SceneFont) => text.length * (size / 2 + letterSpacing),
  fontMetrics: () => undefined,
};
const context = contextOf(measure);
/**
 * Insets are set to zero explicitly so that positions start at the edge of the box and the whole
 * width of 50 is there for letters.
 */
const noInsets = { marginLeftPt: 0, marginTopPt: 0, marginRightPt: 0, marginBottomPt: 0 };

/** Text of 10 points: ten characters on a line of 50, each line 12 high. */
const body = (texts: readonly string[], more: TextBody = {}, look = {}): TextBody => ({
  ...noInsets,
  textLines: texts.map(text => paragraph(text, { fontSize: 10, ...look })),
  ...more,
});
const lay = (textBody: TextBody, width = 50, height = 60) =>
  layOutTextBody(textBody, { x: 0, y: 0, width, height }, context);
const textsOf = (textBody: TextBody, width = 50) =>
  linesOf({ name: '', body: textBody, width }, context).map(line => line.text);

test('lines end where a person would end them', () => {
  // Ten characters fill a line. 'one two ' takes 40 and 'three' would end at 65, so it moves down.
  // An ideographic full stop may hang out as the eleventh character; where hanging is off, it
  // takes the character before it along, as it may not begin a line. An opening bracket may not
  // end one, so it moves down although it would fit. With tabs every 30, the second tab would
  // reach 60 and starts the next line instead. 'reach!' ends at 30, too close to the stop at 30.01
  // for its tab to use it.
  const cases: [string, readonly string[], object?][] = [
    ['one two three', ['one two ', 'three']],
    ['a longerthanaline b', ['a ', 'longerthan', 'aline b']],
    ['a longerthan b', ['a longerth', 'an b'], { latinLineBreak: true }],
    ['well-known fact', ['well-known ', 'fact']],
    ['one\vtwo\v', ['one\v', 'two\v', '']],
    ['四四四四四四四四四四。四', ['四四四四四四四四四四。', '四']],
    ['四四四四四四四四四四。四', ['四四四四四四四四四', '四。四'], { hangingPunctuation: false }],
    ['四四四四四四四四。「四四', ['四四四四四四四四。', '「四四']],
    ['a\tb\tc', ['a\tb', '\tc'], { defaultTabSizePt: 30 }],
    ['reach!\ta', ['reach!', '\ta'], { defaultTabSizePt: 30.01 }],
    ['', ['']],
  ];
  for (const [text, lines, look] of cases) assert.deepEqual(textsOf(body([text], {}, look)), lines, text);
  assert.deepEqual(textsOf(body(['one two three'], { wordWrap: false })), ['one two three']);
  // The text is 65 wide in a room of 50. It stays on one line only while the shape grows with its
  // text and wordWrap is left unset; an explicit true, or no automatic size, breaks it into two.
  const narrow = (more: TextBody) =>
    textsOf(
      body(['one two three'], { autoSize: 'SHAPE_TO_FIT_TEXT', ...more }, { fontName: 'Marsh Condensed' }),
    ).length;
  assert.deepEqual([narrow({}), narrow({ wordWrap: true }), narrow({ autoSize: 'NONE' })], [1, 2, 2]);
});

test('lines stand where alignment, anchor and direction put them', () => {
  const first = (textBody: TextBody) => {
    const { lines } = lay(textBody);
    // A line has an offset within its placed box, so the position in the body is the sum of both.
    return [lines[0]!.line.x + lines[0]!.x, lines[0]!.y];
  };
  // 'four' is 20 wide and 12 high in a box of 50 by 60. Centered it starts at (50 - 20) / 2 = 15,
  // at the right at 30, at the bottom at 60 - 12 = 48, and in the middle at 24.
  assert.deepEqual(first(body(['four'], {}, { align: 'center' })), [15, 0]);
  assert.deepEqual(first(body(['four'], { verticalAlign: 'bottom' }, { align: 'right' })), [30, 48]);
  assert.deepEqual(first(body(['four'], {}, { rtl: true })), [30, 0]);
  // In text that runs right to left, the left margin counts from the right edge, so a line aligned
  // left still starts at 0 and not at 6.
  assert.deepEqual(first(body(['four'], {}, { rtl: true, align: 'left', marginLeftPt: 6 })), [0, 0]);
  assert.deepEqual(first(body(['four'], { anchorCtr: true, verticalAlign: 'middle' })), [15, 24]);
});

test('the number of an equation stands at the end of its line, or behind it where the line is too short', () => {
  const equation = '<oMathPara><oMath><eqArr><e><r><t>a#(1)</t></r></e></eqArr></oMath></oMathPara>';
  const textLines = [paragraph([{ text: 'a#(1)', fontSize: 10, equation }])];
  const places = (width: number) =>
    paintLayout(lay({ ...noInsets, textLines }, width), measure).map(item =>
      item.kind === 'text' ? Math.round(item.x) : undefined,
    );
  // The sign '#' only separates the number and isn't painted, which leaves four items. In a width
  // of 100 the 'a' is centered at 47.5, rounded to 48, and the number ends at the right edge; in a
  // width of 20 it starts at 26, beyond the edge.
  assert.deepEqual(places(100), [48, 83, 89, 95]);
  assert.deepEqual(places(20), [1, 26, 32, 38]);
});

test('an equation that is wider than its line goes on behind an operator, and its carets with it', () => {
  const letters = (text: string) => Array.from(text, letter => `<r><t>${letter}</t></r>`).join('');
  const equation = `<oMath>${letters('a=b=c')}</oMath>`;
  const textLines = [paragraph([{ text: 'a=b=c', fontSize: 10, equation }])];
  const layoutOf = (width: number) => lay({ ...noInsets, textLines }, width);
  // Painting a copy of the layout that holds a single line tells how many letters stand on that
  // line.
  const linesAt = (width: number) =>
    layoutOf(width).lines.map(placed => paintLayout({ ...layoutOf(width), lines: [placed] }, measure).length);
  assert.deepEqual(linesAt(100), [5]);
  // The breaks come behind the operators: 'a=', 'b=' and 'c'.
  assert.deepEqual(linesAt(20), [2, 2, 1]);
  const carets = equationCarets(layoutOf(20), { paragraph: 0, offset: 0 });
  // The set drops an index that has more than one caret. It keeps the order in which they came, so
  // the comparison also proves that the carets run from the first place to the last; five letters
  // have six places.
  const places = new Set(carets.map(({ index }) => index));
  assert.deepEqual([...places], [0, 1, 2, 3, 4, 5]);
});

test('letters stand on whole points, and lines lie as close as they are high', () => {
  const layout = lay(body(['a', 'b', 'c'], {}, { fontSize: 10.3 }));
  const baselines = paintLayout(layout, measure).map(item => (item.kind === 'text' ? item.y : 0));
  assert.ok(baselines.every(Number.isInteger), baselines.join());
  const { height } = layout.lines[0]!.line;
  // Only the drawn baselines are rounded. Lines of 10.3 points keep their fractional height, so
  // the third baseline may be off by at most one point from twice that height, and rounding
  // doesn't add up from line to line.
  assert.ok(!Number.isInteger(height) && Math.abs(baselines[2]! - baselines[0]! - 2 * height) <= 1);
});

test('large bullets leave the lines of their text as high as they are', () => {
  // At 150 percent the bullet has 15 points, which as text would need a line of 18. The second
  // line still starts at 12.
  const { lines } = lay(body(['a', 'b'], {}, { bulletChar: '•', bulletSizePct: 150 }));
  assert.deepEqual(
    lines.map(({ y }) => y),
    [0, 12],
  );
});

test('a bullet is one sign, however often it is named', () => {
  const { lines } = lay(body(['a'], {}, { bulletChar: '••' }));
  const { marker } = lines[0]!.line;
  assert.ok(marker && !marker.waits && marker.shown.kind === 'text');
  assert.equal(marker.shown.text, '•');
});

test('numbers in a typeface of the theme are drawn in it', () => {
  const faces = { major: { latin: 'Georgia' }, minor: { latin: 'Verdana' } };
  // The names that begin with a plus sign refer to the Latin typefaces of the theme, major and
  // minor; another name is taken as it stands.
  for (const [bulletFont, family] of [
    ['+mj-lt', 'Georgia'],
    ['+mn-lt', 'Verdana'],
    ['Wingdings', 'Wingdings'],
  ]) {
    const numbered = body(['a'], {}, { bulletNumberText: '1.', bulletFont });
    const box = { x: 0, y: 0, width: 50, height: 60 };
    const { marker } = layOutTextBody(numbered, box, { ...context, faces }).lines[0]!.line;
    assert.ok(marker && !marker.waits && marker.shown.kind === 'text');
    assert.equal(marker.shown.font.family, family);
  }
});

test('a bullet that would hang out of the text stands at its edge, and the text keeps its distance', () => {
  const hanging = { bulletChar: '•', marginLeftPt: 3, indentPt: -18 };
  const { line } = lay(body(['a'], {}, hanging)).lines[0]!;
  // The bullet would start at 3 - 18 = -15 and is held at 0. The text then starts at 18 instead of
  // 3, which keeps the 18 points between them.
  assert.deepEqual([line.marker?.x, line.pieces[0]!.x], [0, 18]);
});

test('a filled line reaches both edges: by its blanks, or letter by letter', () => {
  const piecesOf = (align: string) =>
    lay(body(['a bb cccc'], {}, { align })).lines[0]!.line.pieces.map(({ text, x, width }) => [
      text,
      x,
      width,
    ]);
  // Nine characters take 45, and as the last line of its paragraph a justified line isn't
  // stretched. Distributed text is, even there, so it reaches 50.
  assert.deepEqual(piecesOf('justify'), [['a bb cccc', 0, 45]]);
  const [spread] = piecesOf('distribute');
  assert.deepEqual([spread![1], Math.round(spread![2] as number)], [0, 50]);
  // Eleven characters need 55, so 'dd' moves down and the first line is no longer the last: now
  // its blanks are widened up to the edge.
  const long = lay(body(['aa bb cc dd'], {}, { align: 'justify' })).lines[0]!.line;
  assert.equal(long.x + long.width, 50);
});

test('long text goes on in the next column, and columns grow until it fits', () => {
  const columns = (paragraphs: number) =>
    lay(
      body(
        Array.from({ length: paragraphs }, () => 'x'),
        { textColumnCount: 2, textColumnGapPt: 0 },
      ),
      50,
      36,
    ).lines.map(({ x, y }) => [x, Math.round(y)]);
  // Two columns of 25 without a gap, 36 high, hold three lines of 12 each. The fourth paragraph
  // opens the second column.
  assert.deepEqual(columns(4), [
    [0, 0],
    [0, 12],
    [0, 24],
    [25, 0],
  ]);
  // Eight lines exceed the six that there is room for, so both columns grow to four: the fourth
  // line stands at 36, below the box, and the fifth opens the second column.
  assert.deepEqual(columns(8).slice(3, 5), [
    [0, 36],
    [25, 0],
  ]);
});

test('text shrinks in the steps that files keep, and only as far as it must', () => {
  const shape = { autoSize: 'TEXT_TO_FIT_SHAPE' } as const;
  const fit = (lines: number, more = {}) =>
    fitText(
      body(
        Array.from({ length: lines }, () => 'x'),
        { ...shape, ...more },
      ),
      { x: 0, y: 0, width: 50, height: 60 },
      context,
    );
  // Five lines of 12 fill the 60 exactly, which still counts as fitting.
  assert.deepEqual(fit(5), { fontScale: 1, spacingReduction: 0 });
  // Six lines need 72. With both reductions they take 72 × 0.925 × 0.9 = 59.94, just below 60.
  assert.deepEqual(fit(6), { fontScale: 0.925, spacingReduction: 0.1 });
  // Even the smallest step leaves 40 lines at 480 × 0.25 × 0.8 = 96, so the result is a lower
  // limit and not a promise that the text fits. Titles stop at 0.9 and keep their spacing.
  assert.deepEqual(fit(40), { fontScale: 0.25, spacingReduction: 0.2 });
  assert.deepEqual(fit(40, { placeholderType: 'TITLE' }), { fontScale: 0.9, spacingReduction: 0 });
  const scaled = lay(body(['x'], { ...shape, autoFitFontScale: 0.5, autoFitLineSpacingReduction: 0.2 }));
  // A line of 12 becomes 12 × 0.5 × 0.8 = 4.8.
  assert.equal(scaled.textHeight.toFixed(3), '4.800');
  const two = body(['x', 'x'], { ...shape, autoFitFontScale: 0.5 });
  const gapped = { ...two, textLines: two.textLines!.map(line => ({ ...line, spaceBeforePt: 10 })) };
  // The space before the first paragraph doesn't count at the top of the body, so one space of 10
  // is left, and it is halved with the letters.
  assert.equal(lay(gapped).textHeight - lay(two).textHeight, 5);
});

test('margins that follow the size of the text shrink with it, and so leave it larger', () => {
  const scale = (more: TextBody) => {
    const margins = { marginTopPt: 12, marginBottomPt: 12, autoSize: 'TEXT_TO_FIT_SHAPE' as const };
    // Fixed margins leave 24 of the 48, room for two lines, while the text needs three. Margins
    // that shrink along give back room at each smaller scale, so a larger scale is enough.
    const box = { x: 0, y: 0, width: 50, height: 48 };
    return fitText(body(['one two three four five'], { ...margins, ...more }), box, context).fontScale;
  };
  assert(scale({ smartArtFontRelative: { top: true, bottom: true } }) > scale({}));
});

test('a word that is wider than its line shrinks in diagrams only', () => {
  const scale = (more: TextBody) =>
    fitText(
      body(['an extraordinary word'], { autoSize: 'TEXT_TO_FIT_SHAPE', ...more }),
      { x: 0, y: 0, width: 50, height: 100 },
      context,
    ).fontScale;
  assert.equal(scale({}), 1);
  // 'extraordinary' is 65 wide, so it fits a line of 50 at about 0.77. Without the diagram's id
  // the word is cut instead, and its three lines fit the height at full size.
  const shrunk = scale({ smartArtShapeModelId: 'a' });
  assert.ok(shrunk < 1 && shrunk > 0.5);
});

test('a click finds the character, and its caret stands there in every direction of text', () => {
  // These offsets all lie inside the first line and keep away from its end, where the place behind
  // one line is also the place before the next.
  const places = [0, 1, 4, 7];
  const shapes: [string, TextBody][] = [
    ['plain', body(['one two three', 'x'])],
    ['right to left', body(['אחת שתיים שלוש', 'x'], {}, { rtl: true })],
    ['down the page', body(['one two three', 'x'], { textDirection: 'vert' })],
    ['up the page', body(['one two three', 'x'], { textDirection: 'vert270' })],
    ['upright in a turned shape', body(['one two three', 'x'], { textUpright: true, rotation: 30 })],
  ];
  for (const [name, shape] of shapes) {
    // The box is square, so text that is turned by a quarter gets lines of the same length and
    // breaks at the same places.
    const layout = lay(shape, 50, 50);
    for (const offset of places) {
      const { top, foot } = caretAt(layout, { paragraph: 0, offset }, measure)!;
      // The click goes to the middle of the caret, between its top and its foot, which holds for a
      // slanted or lying caret too.
      const middle = [(top[0] + foot[0]) / 2, (top[1] + foot[1]) / 2] as const;
      const hit = placeAt(layout, middle, measure)!;
      assert.deepEqual([hit.paragraph, hit.offset, hit.run], [0, offset, 0], `${name} at ${offset}`);
    }
  }
});

test('a selection covers its characters and the ends of paragraphs that it goes beyond', () => {
  const layout = lay(body(['one two three', 'four']));
  // The later end is given first, so the order of the two ends must not matter.
  const outlines = selectionOutlines(
    layout,
    { paragraph: 1, offset: 2 },
    { paragraph: 0, offset: 4 },
    measure,
  );
  const boxes = outlines.map(([from, to]) => [from![0], to![0], Math.round(from![1])]);
  // The selection covers 'two ' from 20 to 40, all of 'three' to 25, then a strip of 3 for the end
  // of the paragraph, and 'fo' to 10 in the last line.
  assert.deepEqual(boxes, [
    [20, 40, 0],
    [0, 25, 12],
    [25, 28, 12],
    [0, 10, 24],
  ]);
});

test('text that has no room is cut only where the file asks for it', () => {
  const texts = (overflow: 'clip' | 'ellipsis' | 'overflow') =>
    paintLayout(lay(body(['a', 'b', 'c', 'd'], { textVerticalOverflow: overflow }), 50, 24), measure).flatMap(
      each => (each.kind === 'text' ? each.text : []),
    );
  // A height of 24 has room for two lines. The ellipsis joins the last line that fits; plain
  // overflow paints all four.
  assert.deepEqual(texts('overflow'), ['a', 'b', 'c', 'd']);
  assert.deepEqual(texts('ellipsis'), ['a', 'b…']);
  const wide = { textVerticalOverflow: 'clip', wordWrap: false } as const;
  const clips = (more: TextBody) =>
    paintLayout(lay(body(['wider than its room'], { ...wide, ...more })), measure).map(({ clip }) => clip);
  const [open] = clips({});
  // Cutting from top to bottom only still needs a box, so its sides lie far outside and just its
  // height is that of the shape.
  assert.ok(open && open.x < -1000 && open.x + open.width > 1000 && open.height === 60);
  assert.deepEqual(clips({ textHorizontalOverflow: 'clip' }), [{ x: 0, y: 0, width: 50, height: 60 }]);
});

test('a blank that is larger than the letters beside it makes the line higher', () => {
  const textLines = [
    paragraph([
      { text: 'a', fontSize: 10 },
      { text: ' ', fontSize: 20 },
    ]),
  ];
  assert.equal(lay({ ...noInsets, textLines }).lines[0]?.line.height, 24);
});

test('signs of a symbol font are seen among letters of another', () => {
  const textLines = [paragraph([{ text: 'm \uf064)', fontSize: 10, symbolFont: 'Symbol' }])];
  const shown = paintLayout(lay({ ...noInsets, textLines }), measure).map(each =>
    each.kind === 'text' ? each.text : '',
  );
  // The character from the private range is shown as its Greek letter, while the letter, the blank
  // and the bracket around it stay as they are.
  assert.equal(shown.join(''), 'm δ)');
});

test('a very long word, and one of very many parts, is cut line by line in no time', () => {
  const parts = Array.from({ length: 20_000 }, () => ({ text: 'abcdefg' }));
  // The same 140,000 letters come once as 20,000 runs and once as a single run. Lines of ten go
  // across the ends of the runs, as the first two show.
  for (const runs of [parts, [{ text: 'abcdefg'.repeat(20_000) }]]) {
    const begun = process.cpuUsage();
    const lines = textsOf({ ...noInsets, textLines: [paragraph(runs, { fontSize: 10 })] });
    // The time is that of the processor in microseconds, so the limit is five seconds and waiting
    // for other programs doesn't count.
    assert.ok(process.cpuUsage(begun).user < 5_000_000, 'Each line costs as much as the whole text');
    assert.deepEqual(lines.slice(0, 2), ['abcdefgabc', 'defgabcdef']);
    assert.equal(lines.length, 14_000);
  }
});

test('letters that the Latin typeface lacks have that of their language, unless the theme names one for all', () => {
  const scripts = { Jpan: 'Yu Gothic', Hans: 'DengXian', Arab: 'Arial' };
  const cases = [
    [{ scripts }, 'eastAsian', ['en-US', 'ja-JP'], 'Yu Gothic'],
    [{ scripts }, 'eastAsian', ['zh-CN'], 'DengXian'],
    [{ scripts }, 'complex', ['ja-JP', 'ar-SA'], 'Arial'],
    [{ scripts }, 'complex', ['th-TH'], undefined],
    [{ scripts, ea: 'Meiryo' }, 'eastAsian', ['zh-CN'], 'Meiryo'],
  ] as const;
  // Languages without a matching script are passed over: 'en-US' gives way to 'ja-JP', and for
  // complex letters 'ja-JP' gives way to 'ar-SA'. Thai has no entry and gets no face, and a face
  // in ea wins over the list of scripts.
  for (const [faces, letters, languages, face] of cases)
    assert.equal(scriptFace(faces, letters, languages), face, languages.join());
  // Numbers go by the language that they were typed in.
  const look = { complexScriptFontName: 'Tahoma', fontName: 'Calibri' };
  const textLines = [
    paragraph([
      { text: '2018', lang: 'ar-DZ', ...look },
      { text: '2018', ...look },
    ]),
  ];
  // A width of 500 keeps both runs on one line, so its pieces show the typeface of each. The
  // digits are the same; only the language differs.
  const families = lay({ ...noInsets, textLines }, 500).lines[0]?.line.pieces.map(
    ({ span }) => span.font.family,
  );
  assert.deepEqual(families, ['Tahoma', 'Calibri']);
});
