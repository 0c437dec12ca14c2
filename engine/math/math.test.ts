import assert from 'node:assert/strict';
import { test } from 'node:test';
import { descendants } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { shownLetter } from './layout/characters.ts';
import { layoutMath } from './layout/layout-math.ts';
import { mathMeasure, mathPrimitives } from './layout/paint-math.ts';
import { splitMathBox } from './layout/split-lines.ts';
import { defaultFont } from './model/fonts.ts';
import { readMath } from './model/read-math.ts';

const zone = (content: string) => descendants(parseXmlText(`<a><oMath>${content}</oMath></a>`), 'oMath')[0]!;
const read = (content: string) => readMath(zone(content), defaultFont(20, 'Calibri'));
const run = (text: string) => `<r><t>${text}</t></r>`;
/** Every character is half as wide as it is high. */
const lay = (content: string, style: 'display' | 'text' = 'display') =>
  layoutMath(read(content), (text, { size }) => (Array.from(text).length * size) / 2, style);

test('places count characters and structures, and pass over what was deleted', () => {
  const fraction = `<f><num>${run('a')}</num><den/></f>`;
  const row = read(`${run('xy')}<del>${run('gone')}</del><ins>${fraction}</ins>${run('z')}`);
  assert.partialDeepStrictEqual(row, {
    kind: 'row',
    items: [
      { text: 'xy', stop: { argument: '', index: 0 } },
      {
        kind: 'fraction',
        stop: { argument: '', index: 2 },
        numerator: { text: 'a', stop: { argument: '2.0.0', index: 0 } },
        denominator: { kind: 'placeholder', stop: { argument: '2.0.1', index: 0 } },
      },
      { text: 'z', stop: { argument: '', index: 3 } },
    ],
  });
  assert.partialDeepStrictEqual(read(`<del>${run('gone')}</del>`), { kind: 'row', items: [], argument: '' });
});

test('fonts come from both kinds of run properties', () => {
  const fontOf = defaultFont(18, 'Calibri');
  const properties = (markup: string) => parseXmlText(`<a>${markup}</a>`).children[0]!;
  const cases: [string, boolean, object][] = [
    ['<rPr sz="2400" b="1"/>', true, { size: 24, family: 'Calibri', bold: true }],
    ['<rPr><sz val="22"/></rPr>', false, { size: 11, family: 'Cambria Math', bold: false }],
    ['<rPr sz="0"><latin typeface="Arial"/></rPr>', false, { size: 18, family: 'Cambria Math' }],
    ['<rPr><latin typeface="Cambria Math"/></rPr>', true, { family: 'Calibri' }],
  ];
  for (const [markup, normal, font] of cases) {
    assert.partialDeepStrictEqual(fontOf(properties(markup), normal), font, markup);
  }
});

test('signs between things are spaced and lines may end behind them', () => {
  const sum = lay(run('a+b=c'));
  const [plus, equals] = [(4 / 18) * 20, (5 / 18) * 20];
  assert.ok(Math.abs(sum.width - (50 + 2 * plus + 2 * equals)) < 1e-9);
  const pieces = splitMathBox(sum);
  assert.deepEqual(
    pieces.map(({ box }) => box.items.map(item => (item.kind === 'text' ? item.text : '')).join('')),
    ['a+', 'b=', 'c'],
  );
  assert.deepEqual(
    pieces.map(({ gap }) => gap.toFixed(3)),
    [plus.toFixed(3), equals.toFixed(3), '0.000'],
  );
  assert.equal(lay(run('−a')).width, 20);
});

test('lines may end behind every relation and arrow, and signs at which rows are aligned have room', () => {
  for (const sign of '⇏⋧⊀⟶⩽∤') assert.equal(splitMathBox(lay(run(`a${sign}b`))).length, 2, sign);
  const rows = (...texts: string[]) =>
    lay(`<eqArr>${texts.map(text => `<e>${run(text)}</e>`).join('')}</eqArr>`);
  const plain = rows('a=b');
  assert.ok(Math.abs(rows('a&amp;=b').width - plain.width) < 1e-9);
  const carets = rows('a&amp;=b&amp;c').carets.map(({ index }) => index);
  assert.deepEqual([...new Set(carets)], [0, 1, 2, 3, 4, 5, 6]);
});

test('a phantom takes only the room that it asks for, and an empty limit none', () => {
  const phantom = (...flags: string[]) => {
    const properties = flags.map(flag => `<${flag}/>`).join('');
    const box = lay(`<phant><phantPr>${properties}</phantPr><e>${run('ab')}</e></phant>`);
    return [box.width, box.ascent, box.descent].map(Boolean);
  };
  assert.deepEqual(phantom('zeroWid'), [false, true, true]);
  assert.deepEqual(phantom('zeroAsc', 'zeroDesc'), [true, false, false]);
  const sum = (limits: string) => lay(`<nary><naryPr/>${limits}<e>${run('x')}</e></nary>`);
  const [open, without] = [sum('<sub/><sup/>'), sum('')];
  assert.deepEqual([open.width, open.ascent], [without.width, without.ascent]);
  assert.equal(open.carets.filter(caret => caret.isQuiet).length, 2);
});

test('structures stand around the baseline with carets before and behind them', () => {
  const fraction = lay(`<f><num>${run('a')}</num><den>${run('bb')}</den></f>`);
  const [above, below] = fraction.items.filter(item => item.kind === 'text');
  assert.ok(above!.y < 0 && below!.y > 0 && above!.x > below!.x);
  const places = fraction.carets.map(({ argument, index }) => `${argument}:${index}`);
  assert.deepEqual(places, [':0', '0.0:0', '0.0:1', '0.1:0', '0.1:1', '0.1:2', ':1']);
  const scripts = lay(`<sSubSup><e>${run('x')}</e><sub>${run('i')}</sub><sup>${run('2')}</sup></sSubSup>`);
  const [, sup, sub] = scripts.items;
  assert.ok(sup!.x > sub!.x && sup!.y < 0 && sub!.y > 0);
  assert.deepEqual([lay('<m/>').width, lay('').width], [0, 0]);
});

test('fractions within others keep their size on lines of their own, unless the document has them smaller', () => {
  const within = `<f><num>${run('a')}</num><den><f><num>${run('b')}</num><den>${run('c')}</den></f></den></f>`;
  const sizes = (style: 'display' | 'text', smallFractions: boolean) => {
    const usual = { integrals: 'beside', sums: 'around', smallFractions } as const;
    const node = readMath(zone(within), defaultFont(20, 'Calibri'), undefined, usual);
    const { items } = layoutMath(node, () => 10, style);
    return items.flatMap(item => (item.kind === 'text' ? [item.font.size] : []));
  };
  assert.deepEqual(sizes('display', false), [20, 20, 20]);
  assert.deepEqual(sizes('display', true), [20, 14.6, 14.6]);
  assert.deepEqual(sizes('text', false), [14.6, 12, 12]);
});

test('a brace below points away from what it holds', () => {
  const { items } = lay(`<groupChr><e>${run('abc')}</e></groupChr>`);
  const brace = items.find(item => item.kind === 'path')!;
  const heights = brace.commands.map(command => command.at(-1) as number);
  assert.ok(heights[0]! > 0 && heights[0] === Math.min(...heights) && heights[0]! < Math.max(...heights));
});

test('accents stand clear of high letters', () => {
  const lowest = (letter: string) => {
    const { items } = lay(`<acc><accPr><chr val="\u20d7"/></accPr><e>${run(letter)}</e></acc>`);
    const points = items.flatMap(item => (item.kind === 'path' ? item.commands : []));
    return Math.max(...points.map(command => command.at(-1) as number)) / 20;
  };
  // Capitals are two thirds of an em high.
  assert.ok(lowest('F') < -0.75, `${lowest('F')}`);
  assert.ok(lowest('a') > lowest('F'));
});

test('letters of mathematical alphabets are shown by faces that every machine has', () => {
  const cases: [string, string, boolean, boolean][] = [
    ['𝑥', 'x', true, false],
    ['ℎ', 'h', true, false],
    ['𝐳', 'z', false, true],
    ['𝜋', 'π', true, false],
    ['𝟕', '7', false, true],
    ['𝔸', '𝔸', false, false],
    ['-', '−', false, false],
  ];
  for (const [character, text, italic, bold] of cases) {
    assert.deepEqual(shownLetter(character, 'plain'), { text, italic, bold }, character);
  }
  assert.equal(shownLetter('2', 'italic').italic, false);
});

test('letters take the alphabet that their run names, and the number of an equation stands behind it', () => {
  const shown = (markup: string) =>
    lay(markup)
      .items.map(item => (item.kind === 'text' ? item.text : ''))
      .join('');
  const inScript = (name: string, text: string) =>
    shown(`<r><rPr><scr val="${name}"/><sty val="p"/></rPr><t>${text}</t></r>`);
  assert.equal(inScript('double-struck', 'Rx1+'), 'ℝ𝕩𝟙+');
  assert.equal(inScript('fraktur', 'gC'), '𝔤ℭ');
  assert.equal(shown(`<eqArr><e>${run('a#(1)')}</e></eqArr>`), 'a(1)');
});

test('signs of formulas are larger than those of text, and their digits equally wide', () => {
  const markup = '<r><t>1+2</t></r>';
  const box = layoutMath(read(markup), mathMeasure(simpleMeasurer));
  const [one, plus, two] = mathPrimitives(box, 0, 0, '#000000').filter(item => item.kind === 'text');
  assert.equal(plus!.font.size, 28);
  assert.ok(plus!.y > one!.y);
  assert.deepEqual(
    [one, two].map(digit => [digit!.font.size, digit!.layoutWidth]),
    [
      [20, 10],
      [20, 10],
    ],
  );
  assert.ok(box.width > 10 + 14 + 10 + (8 / 18) * 20, 'digits have room on both sides');
});

test('a frame has the sides that are not hidden, and lines through what it holds', () => {
  const lines = (properties: string) =>
    lay(`<borderBox><borderBoxPr>${properties}</borderBoxPr><e>${run('x')}</e></borderBox>`)
      .items.filter(item => item.kind === 'path')
      .map(({ commands: [[, x, y], [, u, v]] }) => [Math.sign(u! - x!), Math.sign(v! - y!)].join());
  assert.deepEqual(lines(''), ['1,0', '1,0', '0,1', '0,1']);
  const hidden = '<hideTop val="1"/><hideBot val="1"/><hideLeft val="1"/><hideRight val="1"/>';
  assert.deepEqual(lines(`${hidden}<strikeBLTR val="1"/><strikeH val="1"/>`), ['1,0', '1,-1']);
});

test('a deleted part is crossed out by one line for each row of letters', () => {
  const deleted = `<del>${run('b+c')}<f><num>${run('d')}</num><den>${run('e')}</den></f></del>`;
  const crossed = readMath(zone(`${run('a')}${deleted}${run('f')}`), defaultFont(20, 'Calibri'), () => ({
    look: { color: 'red', line: 'through' },
  }));
  const box = layoutMath(crossed, mathMeasure(simpleMeasurer));
  const painted = mathPrimitives(box, 0, 0, 'black');
  const [bar, ...lines] = painted.filter(each => each.kind === 'path');
  assert.equal(bar!.stroke, 'red');
  const letters = painted.filter(each => each.kind === 'text');
  const spans = lines.map(({ commands }) => [commands[0]![1]!, commands[1]![1]!]);
  const crossedBy = spans.map(([from, to]) =>
    letters
      .filter(({ x, font }) => font.color === 'red' && x >= from! - 1 && x < to!)
      .map(({ text }) => text)
      .join(''),
  );
  assert.deepEqual(crossedBy, ['b+c', 'de', 'de']);
});
