/*
 * Types keys into small equations and checks what the editor builds of them, through the
 * equation's text on one line, its XML elements or its carets. The zone is one tree that
 * applyMathEdit changes in place, while the selection comes back as a new value, so each test
 * hands the latest selection to its next edit. Places are read from the tree as it stands, which
 * is why MathPlaces is made anew after edits. The last test replaces chosen keys by pseudorandom
 * ones and checks rules that must hold for whatever comes out.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { linearText } from '#math/input/linear-text.ts';
import { layoutMath } from '#math/layout/layout-math.ts';
import { bareLetter } from '#math/model/alphabets.ts';
import { defaultFont } from '#math/model/fonts.ts';
import { drawingLetters, wordLetters } from '#math/model/letters.ts';
import { readMath } from '#math/model/read-math.ts';
import { applyMathEdit, type MathInput } from './apply-edit.ts';
import type { MathTrack } from './change-items.ts';
import { areWords, isRun, lettersOf, setLetters, styleOf } from './items.ts';
import { nextArgument, wordAt } from './moves.ts';
import { MathPlaces, type MathSelection } from './places.ts';

/**
 * The content goes in as XML, so signs such as & must be escaped already. Without content the
 * equation is empty.
 */
const zoneOf = (content = ''): LosslessNode => parseElement(`<m:oMath>${content}</m:oMath>`);
/**
 * Writes the tree out and reads it with the other parser, so a comparison also fails when the
 * edited tree can't be written as XML that reads back.
 */
const said = (zone: LosslessNode) => linearText(parseXmlText(serialize(zone)));
/**
 * The empty argument is the equation itself; places deeper down have paths with dots. Index 0
 * stands before the first item, so this place also exists in an empty equation.
 */
const start: MathSelection = { focus: { argument: '', index: 0 } };

/** Types a text; ⌫ and ⌦ delete, → leads on. */
function press(zone: LosslessNode, keys: string, from = start, letters = wordLetters()): MathSelection {
  let selection = from;
  for (const key of keys) {
    if (key === '→') {
      const next = new MathPlaces(zone).beside(selection.focus, 1)!;
      selection = { focus: { argument: next.argument, index: next.index } };
      continue;
    }
    // Everything but the two signs for deleting is typed as it is, also the blank, which makes
    // waiting input build up.
    const input: MathInput =
      key === '⌫' ? { delete: 'back' } : key === '⌦' ? { delete: 'forward' } : { type: key };
    // An edit without a result leaves the selection where it was. The whole selection is carried
    // on, not just its focus: after one ⌫ behind a fraction the next ⌫ needs the anchor to delete
    // what is selected.
    selection = applyMathEdit(zone, selection, input, { letters })?.selection ?? selection;
  }
  return selection;
}

test('what is typed before or behind an equation with a number leaves that at the edge', () => {
  const zone = zoneOf();
  press(zone, 'E=mc^2#(1) ');
  // Starts from index 0 again, in front of the structure that by now holds the equation and its
  // number.
  press(zone, 'Q+');
  // The last place of all is behind that structure, yet +c has to land before #(1).
  press(zone, '+c', { focus: new MathPlaces(zone).all.at(-1)! });
  assert.equal(said(zone), 'Q+E=mc^2+c#(1)');
  // A single element at the top shows that the new letters went into the numbered structure and
  // don't stand beside it.
  assert.equal(elements(zone).length, 1);
});

test('a number typed at the end of a denominator belongs to the whole equation', () => {
  const zone = zoneOf();
  press(zone, 'ln(p/q )=x');
  // A function rather than a value, because each edit may change the tree and with it the last
  // place in the denominator.
  const below = () => ({
    focus: new MathPlaces(zone).all.findLast(({ container }) => container.name === 'm:den')!,
  });
  // Behind a backslash, # is an ordinary sign and stays in the denominator instead of starting a
  // number.
  press(zone, '\\#', below());
  assert.equal(said(zone), 'ln\u2061(p/(q\\#))=x');
  // The two deletions take # and the backslash, so that q alone is left before a real number is
  // typed.
  press(zone, '⌫⌫', below());
  const selection = press(zone, '#(5)', below());
  // No blank follows #(5), so finishing has to build it, with the caret still deep in the
  // denominator.
  applyMathEdit(zone, selection, { finish: true }, { letters: wordLetters() });
  assert.equal(said(zone), 'ln\u2061(p/q)=x#(5)');
  assert.equal(elements(zone).length, 1);
});

test('typed formulas build up at blanks and operators', () => {
  // Each row has the keys and the text expected afterwards. A blank at the end of the keys builds
  // up what still waits, and is used up by that: a/b with a blank and +c reads a/b+c.
  for (const [keys, text] of [
    ['a/b +c', 'a/b+c'],
    ['x^2+y_1=z', 'x^2+y_1=z'],
    ['√(x+1) −√x ', '√(x+1)−√x'],
    ['\\alpha +1', 'α+1'],
    ['(x^2+1)/2 ', '(x^2+1)/2'],
    ['a^-1 b', 'a^-1 b'],
    ['∑_(i=0)^n i', '∑_(i=0)^n▒i'],
    ['sin x +1', 'sin⁡x+1'],
    ['a/ b c', 'a/b c'],
    ['a b', 'a b'],
    ['(x', '(x'],
    ['a<=b->c+-d', 'a≤b→c±d'],
    ['n\\choose k ', '(n¦k)'],
    ['a+\\vec b ', 'a+b\u20d7'],
    ['\\pmatrix(a&b) ', '(■(a&b))'],
    // A blank or sign behind a name ends the name alone.
    ['\\partial f/\\partial x ', '∂f/∂x'],
    ['\\alpha\\beta /2 ', 'αβ/2'],
    ['(n\\atop k)a^k ', '(n¦k)a^k'],
    ['a/b\\cdot\\vec(c)=0', 'a/b⋅c\u20d7=0'],
    ['x\\in \\doubleR ', 'x∈ℝ'],
    ['E=mc^2#(1) ', 'E=mc^2#(1)'],
    ["f''=g'^2 +1", 'f^(′′)=g^(′2)+1'],
    ['\\underbrace(a+b)_n ', '⏟(a+b)┬n'],
    ['y=f(x)/g(x) +n(n+1)/2 ', 'y=(f(x))/(g(x))+(n(n+1))/2'],
    ['∂^2 f/∂x^2 +0,5/2 ', '(∂^2 f)/(∂x^2)+0,5/2'],
    ['T_max +y_ij=e^-ix ', 'T_(max)+y_(ij)=e^(-ix)'],
    // A bracket closes where it was opened, and a matrix goes on there.
    ['b=\\sqrt(\\sum_(i=1)^n x_i ) +1', 'b=√(∑_(i=1)^n▒x_i)+1'],
    ['\\matrix(\\sin x&\\sum_i a_i @0&1) ', '■(sin\u2061x&∑_i▒a_i@0&1)'],
    ['(\\sum_(i=1)^n x_i)/2 ', '(∑_(i=1)^n▒x_i)/2'],
    ['∫_0^1 (x+1)dx', '∫_0^1▒〖(x+1)dx〗'],
    // Below a slash, what an accent stands on may have a power; a sum takes in the whole fraction.
    ['a/T\\bar ^2 ', 'a/T\u0305^2'],
    ['a/\\langle x\\rangle ^2 ', 'a/⟨x⟩^2'],
    ['\\sum_(n=1)^\\infty 1/n^2=x', '∑_(n=1)^∞▒〖1/n^2〗=x'],
    ['∫_0^1f(x)/g(x) ', '∫_0^1▒〖(f(x))/(g(x))〗'],
    // Bars close around all that stands between them, and functions take what stands right behind them.
    ['|x/2+1|+||a|-|b||<=|sin x|+c', '|x/2+1|+||a|-|b||≤|sin\u2061x|+c'],
    ['ln|x|+sin\\alpha cos\\beta /ln2 ', 'ln\u2061|x|+(sin\u2061α cos\u2061β)/(ln\u20612)'],
    ['f|_0^1+g|_0^1+1', 'f|_0^1+g|_0^1+1'],
    // What a function or sum applies to ends with a sign that can't belong to it.
    ['sin e^-x+ln x=\\int_0^1 x+1=2', 'sin\u2061e^-x+ln\u2061x=∫_0^1▒〖x+1〗=2'],
    // A fraction ends with the function or sum below its slash.
    ['\\sin α /\\sin β =n_2/n_1 ', '(sin\u2061α)/(sin\u2061β)=n_2/n_1'],
    ['1/sin x +2=y', '1/(sin\u2061x)+2=y'],
    ['a/sin^2 x b', 'a/(sin^2\u2061x) b'],
    ['1/\\sum_i x_i =R', '1/(∑_i▒x_i)=R'],
    // Binomials have brackets of their own.
    ['(n\\choose k)+1/(n\\choose k) ', '(n¦k)+1/((n¦k))'],
    ['(_92^238)U ', '(_92^238)U'],
    // Words end with their quotes.
    ['a="if" x^2 +1', 'a=ifx^2+1'],
    ['"for all x=1 "y/2 ', 'for all x=1 y/2'],
    ['"distance"/"time" =v', 'distance/time=v'],
    // A structure is selected first, then it goes.
    ['1+a/b ⌫', '1+a/b'],
    ['1+a/b ⌫⌫', '1+'],
    ['1+a/b ⌫x', '1+x'],
  ]) {
    // Both ways of storing letters have to give the same text for the same keys.
    for (const letters of [wordLetters(), drawingLetters({ size: 20 })]) {
      const zone = zoneOf();
      press(zone, keys!, start, letters);
      assert.equal(said(zone).replaceAll('\u2061', '⁡'), text, keys);
    }
  }
});

test('a comma stands before decimals only where people write them so', () => {
  for (const [keys, withPoint, withComma] of [
    ['[0,1/2] ', '[0,〖1〗/2]', '[(0,1)/2]'],
    ['v=s/2,5+x_1,2+1', 'v=s/2 ,5+x_1 ,2+1', 'v=s/(2,5)+x_(1,2)+1'],
    ['f(x_1,x_2)+1', 'f(x_1 ,x_2)+1', 'f(x_1 ,x_2)+1'],
    ['P=(1/2,a/4)+1', 'P=(1/2 ,a/4)+1', 'P=(1/2 ,a/4)+1'],
    ['x=0,5/2+1', 'x=(0,5)/2+1', 'x=(0,5)/2+1'],
  ] as const) {
    // The rows give the text for a decimal point first, then that for a comma. In [0,1/2] the
    // comma makes 0,1 the numerator, while otherwise only 1 stands above 2. The last row reads the
    // same both ways.
    for (const decimalComma of [true, false]) {
      const zone = zoneOf();
      const options = { letters: wordLetters(), decimalComma };
      let selection = start;
      for (const type of keys) selection = applyMathEdit(zone, selection, { type }, options)!.selection;
      assert.equal(linearText(parseXmlText(serialize(zone)), true), decimalComma ? withComma : withPoint);
      // Going to one line and back must not read the commas in another way than typing did.
      for (const form of ['linear', 'professional'] as const) applyMathEdit(zone, start, { form }, options);
      assert.equal(
        linearText(parseXmlText(serialize(zone)), true),
        decimalComma ? withComma : withPoint,
        `${keys} on one line and back`,
      );
    }
  }
});

test('what still waits for a blank builds up when the equation is finished', () => {
  for (const [keys, text] of [
    ['1+a/b', '1+a/b'],
    ['E=mc^2#(1)', 'E=mc^2#(1)'],
    ['V=\\int_0^T Q#(2)', 'V=∫_0^T▒Q#(2)'],
    ['1/sin x', '1/(sin\u2061x)'],
    ['ab', 'ab'],
  ] as const) {
    const zone = zoneOf();
    const selection = press(zone, keys);
    // Has to be written out before finishing, as the edit changes this same tree.
    const before = serialize(zone);
    const result = applyMathEdit(zone, selection, { finish: true }, { letters: wordLetters() });
    assert.equal(said(zone), text);
    // The rows are chosen so that each builds exactly one fraction or one numbered array, except
    // ab, where there is nothing to build.
    assert.equal(walk(zone, 'f').length + walk(zone, 'eqArr').length, text === 'ab' ? 0 : 1);
    // A number stands at the end of the whole equation.
    if (text.includes('#')) assert.equal(elements(zone).length, 1);
    // A result comes back exactly when the XML has changed, so finishing ab gives undefined.
    assert.equal(result !== undefined, serialize(zone) !== before);
  }
});

test('matrices and tall brackets are typed as in LaTeX, and go to one line and back', () => {
  for (const [keys, text] of [
    ['a\\cdot\\begin{pmatrix} a & b \\\\ c & d \\end{pmatrix} ', 'a⋅(■(a&b@c&d))'],
    ['\\left( \\frac{a}{b} \\right)^2 +\\alpha \\mathbf{F} ', '(a/b)^2+α𝐅'],
  ] as const) {
    const zone = zoneOf();
    const options = { letters: wordLetters(), syntax: 'latex' } as const;
    let selection = start;
    for (const type of keys) selection = applyMathEdit(zone, selection, { type }, options)!.selection;
    assert.equal(said(zone), text);
    // The second pass has only the line left by the first to build from, so matrix cells, tall
    // brackets and the bold letter must all be readable there.
    for (const form of ['linear', 'professional'] as const) applyMathEdit(zone, start, { form }, options);
    assert.equal(said(zone), text);
  }
});

test('an equation goes to one line and back, and letters become words', () => {
  for (const syntax of ['linear', 'latex'] as const) {
    const zone = zoneOf();
    const options = { letters: wordLetters(), syntax };
    // The same formula in both notations. The root at the end has nothing below it and must
    // survive the way to one line and back.
    const keys = syntax === 'latex' ? '\\frac{a}{b+\\alpha} +√' : 'a/(b+\\alpha ) +√';
    let selection = start;
    for (const type of keys) selection = applyMathEdit(zone, selection, { type }, options)!.selection;
    assert.equal(said(zone), 'a/(b+α)+√');
    applyMathEdit(zone, start, { form: 'linear' }, options);
    assert.equal(walk(zone, 'f').length, 0);
    applyMathEdit(zone, start, { form: 'professional' }, options);
    assert.equal(said(zone), 'a/(b+α)+√');
    // The fraction is item 0, + is item 1 and the root item 2, so from 1 to 2 just the + is
    // selected.
    const two = { anchor: { argument: '', index: 1 }, focus: { argument: '', index: 2 } };
    applyMathEdit(zone, two, { words: true }, options);
    // The mark for words has to stand in the formula's own properties, ahead of the text
    // properties of the same run.
    assert.match(serialize(zone), /<m:rPr><m:nor\/><\/m:rPr><w:rPr>.*?<m:t>\+</);
    // Here nothing is selected and the caret is at the start, yet the mark on the + has to go too.
    applyMathEdit(zone, start, { words: false }, options);
    assert.equal(walk(zone, 'nor').length, 0);
  }
});

test('letters keep their size whatever becomes of them', () => {
  const letters = wordLetters();
  const zone = zoneOf();
  const selection = press(zone, 'x/2 ');
  const sized = (run: LosslessNode) => {
    for (const look of elements(run, 'rPr')) look.children.push(create('w:sz', { 'w:val': 72 }));
  };
  // With no anchor the look reaches the letters of the whole equation. The selection from before
  // stays usable, since sizes add or remove no items.
  applyMathEdit(zone, start, { look: part => walk(part, 'r').forEach(sized) }, { letters });
  press(zone, '+x^2/2 +(a+b)/c ', selection);
  const isLarge = () => {
    // The run is the message, so a failure shows which letters lost their size. A run without any
    // size fails as well.
    for (const run of walk(zone, 'r'))
      assert.equal(attribute(walk(run, 'sz')[0], 'val'), '72', serialize(run));
  };
  isLarge();
  const [line, built] = ['linear', 'professional'] as const;
  const written = said(zone);
  // The second time everything is on one line already, and that must change nothing.
  for (const form of [line, line]) applyMathEdit(zone, start, { form }, { letters });
  assert.equal(said(zone), written);
  isLarge();
  applyMathEdit(zone, start, { form: built }, { letters });
  assert.equal(said(zone), written);
  // The fractions are x/2, x^2/2 and (a+b)/c.
  assert.equal(walk(zone, 'f').length, 3);
  isLarge();
});

test('letters stay bold or upright, each by itself, whatever is built of them', () => {
  // Lists the runs in document order as style and text. Letters are brought back to their plain
  // form first, since a bold one may be stored as another character. Words get a name of their
  // own, as styleOf calls them upright like p.
  const looks = (zone: LosslessNode) =>
    walk(zone, 'r').map(run => {
      const text = Array.from(lettersOf(run), bareLetter).join('');
      return `${areWords(run) ? 'nor' : styleOf(run)}:${text}`;
    });
  for (const letters of [wordLetters(), drawingLetters({ size: 20 })]) {
    const restyled = (style: string) => (part: LosslessNode) => {
      // The part may be a single run or something that holds runs, and both have to be restyled.
      for (const run of isRun(part) ? [part] : walk(part, 'r')) {
        setLetters(run, letters.stored(Array.from(lettersOf(run), bareLetter).join(''), style));
        // Goes in front, so formulaLook, which takes the first fitting properties, finds this
        // style before an older one.
        run.children.unshift(create('m:rPr', {}, [create('m:sty', { 'm:val': style })]));
      }
    };
    // A row has the keys, the range to restyle, the style, further keys and the expected runs. In
    // a=mF the range from 2 to 3 is m alone; then /r^2 puts mF above the line, where m stays bold
    // and F slanted, and r follows F.
    for (const [keys, [from, to], style, more, wanted] of [
      ['a=F', [2, 3], 'bi', '/m ', 'i:a= bi:F bi:m'],
      ['a=mF', [2, 3], 'bi', '/r^2 ', 'i:a= bi:m i:F i:r i:2'],
      ['y=dx', [2, 3], 'p', '/2 ', 'i:y= p:d i:x i:2'],
      ['a=F', [0, 3], 'bi', '+\\sqrt(x) +sin x ', 'bi:a=F+ bi:x bi:+ b:sin bi:x'],
      ['x^2 ', [0, 1], 'bi', '+k+"if" +r', 'bi:x bi:2 bi:+k+ nor:if bi:+r'],
    ] as const) {
      const zone = zoneOf();
      const end = press(zone, keys, start, letters);
      const stop = (index: number) => ({ argument: '', index });
      const part = { anchor: stop(from), focus: stop(to) };
      applyMathEdit(zone, part, { look: restyled(style) }, { letters });
      // The caret from before the restyling still fits, because the number of letters is the same.
      press(zone, more, end, letters);
      assert.equal(looks(zone).join(' '), wanted, keys + more);
      for (const form of ['linear', 'professional'] as const)
        applyMathEdit(zone, start, { form }, { letters });
      assert.equal(looks(zone).join(' '), wanted, `${keys}${more} on one line and back`);
    }
  }
});

test('a structure takes in what was selected, and the caret goes into its next empty box', () => {
  const zone = zoneOf();
  const { focus } = press(zone, 'a+b');
  // From index 2 to the caret at 3 only b is selected. It fills the first box of the fraction, so
  // c goes into the denominator.
  const over = { anchor: { argument: '', index: 2 }, focus };
  const { selection } = applyMathEdit(zone, over, { insert: '()/()' }, { letters: wordLetters() })!;
  press(zone, 'c', selection);
  assert.equal(said(zone), 'a+b/c');
});

test('Tab leads from one box to the next, whatever was built in them', () => {
  const zone = zoneOf();
  let { selection } = applyMathEdit(zone, start, { insert: '■(&@&)' }, { letters: wordLetters() })!;
  for (const keys of ['cos φ', 'a/b ', '√2', 'd', '+1']) {
    const { focus } = press(zone, keys, selection);
    // The caret may be deep in what was just built, such as the argument of cos, and still has to
    // reach the next cell. Behind the fourth cell it comes out of the matrix, where +1 is typed;
    // after that nothing follows and the focus stays.
    selection = { focus: nextArgument(new MathPlaces(zone), focus, 1) ?? focus };
  }
  assert.equal(said(zone), '■(cos\u2061φ&a/b@√2&d)+1');
});

test('two clicks take the letters that stand together, else the sign or structure there', () => {
  const zone = zoneOf();
  press(zone, 'xyz+2ab=1/x ');
  const places = new MathPlaces(zone);
  // The items are xyz at 0 to 2, + at 3, 2ab at 4 to 6, = at 7 and the fraction at 8. Index 7
  // touches b on its left and so takes 2ab; index 8 has no letter on either side and takes the
  // fraction behind it.
  const cases = [
    ['', 5, [4, 7]],
    ['', 7, [4, 7]],
    ['', 0, [0, 3]],
    ['', 8, [8, 9]],
  ] as const;
  for (const [argument, index, [from, to]] of cases)
    assert.deepEqual(wordAt(places, { argument, index }), {
      anchor: { argument, index: from },
      focus: { argument, index: to },
    });
});

const run = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;
/**
 * Brings together the awkward cases: an empty denominator and matrix cell, a sum whose upper limit
 * is hidden, an insertion recorded for another author, and & signs in plain letters.
 */
const content = `${run('xyz')}<m:f><m:fPr/><m:num>${run('ab')}</m:num><m:den/></m:f><m:nary><m:naryPr><m:supHide/></m:naryPr><m:sub/><m:sup/><m:e>${run('q')}</m:e></m:nary><m:m><m:mr><m:e>${run('1')}</m:e><m:e/></m:mr></m:m><w:ins w:id="1" w:author="B">${run('new')}</w:ins>${run('&amp;=&amp;')}`;

/** The same keys in each run. */
function numbers(seed: number): (below: number) => number {
  let state = seed;
  return below => {
    // The modulus is a prime, so a seed from 1 to 60 never leads to 0, where the sequence would
    // stick. The product stays below 2^53 and is therefore exact.
    state = (state * 48271) % 0x7fffffff;
    return state % below;
  };
}

function trackOf(author: string): MathTrack {
  // Insertions and deletions share this counter, and it starts above the id that the content
  // already uses, so no two new records get the same one.
  let id = 100;
  const record = (name: string) => () => create(`w:${name}`, { 'w:id': id++, 'w:author': author });
  return {
    insertion: record('ins'),
    deletion: record('del'),
    // The insertion by B in the content is not A's own, so it must be kept apart from what A
    // types.
    isOwn: node => attribute(node, 'author') === author,
  };
}

test('whatever is typed, every place has a caret, and records of changes stay apart', () => {
  const keys = 'ab12+=/^_( )√\\|&⌫⌫⌦⌦⌫';
  const inserted = ['()/()', '√(&)', '■(&@&)', '∑_()^()▒〖〗', '({x│y})'];
  for (let seed = 1; seed <= 60; seed++) {
    const next = numbers(seed);
    const zone = zoneOf(content);
    // Odd seeds record their changes, even ones edit directly.
    const track = seed % 2 ? trackOf('A') : undefined;
    for (let count = 0; count < 40; count++) {
      const { all } = new MathPlaces(zone);
      const focus = all[next(all.length)]!;
      // About one time in four a selection is made, whose anchor may lie behind the focus or in a
      // different argument. Otherwise both ends are the same place.
      const anchor = next(4) === 0 ? all[next(all.length)]! : focus;
      const key = keys[next(keys.length)]!;
      const input: MathInput =
        next(8) === 0
          ? { insert: inserted[next(inserted.length)]! }
          : key === '⌫'
            ? { delete: 'back' }
            : key === '⌦'
              ? { delete: 'forward' }
              : { type: key };
      const result = applyMathEdit(zone, { anchor, focus }, input, {
        letters: wordLetters(),
        ...(track && { track }),
      });
      const places = new MathPlaces(zone);
      // The selection that comes back must exist in the tree as it is after the edit, not as it
      // was before.
      assert.ok(!result || places.has(result.selection.focus));
    }
    const places = new MathPlaces(zone).all.map(({ argument, index }) => `${argument}:${index}`);
    const read = readMath(parseXmlText(serialize(zone)), defaultFont(10, 'Calibri'));
    // The length of a text serves as its width, as only the places of the carets matter here, not
    // where they are drawn.
    const carets = layoutMath(read, text => text.length).carets.map(
      ({ argument, index }) => `${argument}:${index}`,
    );
    // Sets, because one place may be drawn with several carets, and sorted, because the order
    // doesn't matter. The seed in the message lets a failure be repeated.
    assert.deepEqual([...new Set(carets)].sort(), [...new Set(places)].sort(), `${seed}: ${serialize(zone)}`);
    const ids = ['ins', 'del'].flatMap(name => walk(zone, name)).map(each => attribute(each, 'id'));
    // Typing in the middle of a record can split it, and its two halves must not keep the same id.
    assert.equal(new Set(ids).size, ids.length);
    assert.ok(!walk(zone, 'ins').some(each => first(each, 'ins')));
  }
});
