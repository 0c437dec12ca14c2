/*
 * Checks that typed formulas become the expected equations and that equations can be written as
 * text without loss. `build` turns a line into the XML nodes that `linearText` and `latexText`
 * take, and the tables of typed lines compare their output as plain strings. For equations given
 * as markup, `meaning` reduces both trees to strings, so that differences in runs and letter looks
 * don't count. The last two tests share the list `structures`: one sends it through the form for
 * drawings and back, the other through exact one-line text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { create } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import { attrIfAny, child, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { adoptedMath, carriedMath } from '#math/edit/carried-math.ts';
import { drawingLetters, wordLetters } from '#math/model/letters.ts';
import { latexText } from './latex-text.ts';
import { linearText } from './linear-text.ts';
import { type MathSyntax, readFormula } from './new-equation.ts';

const writing = { letters: wordLetters() };
/**
 * Serialized and parsed again, because `readFormula` gives lossless nodes while the writers walk
 * an `XmlNode`. Without a syntax, the default of `readFormula` applies, which is `linear`.
 */
const build = (text: string, syntax?: MathSyntax) =>
  parseXmlText(serialize(create('m:oMath', {}, readFormula(text, writing, syntax))));

/** What an equation says, without the looks of its letters. */
function meaning(node: XmlNode): string {
  // A run counts only by its text, so `ab` and `sin` in two neighboring runs equal one run
  // `absin`. Its `rPr` is never looked at.
  if (node.name === 'r')
    return (
      child(node, 't')
        ?.children.map(each => each.text)
        .join('') ?? ''
    );
  // Properties come out bare and sorted, so their order doesn't matter, and an empty properties
  // element equals one that is absent. A flag without a value still counts, as `degHide=`.
  if (node.name.endsWith('Pr')) {
    // `linearText` leaves out these three even when exact, so a text built up again can't be
    // expected to have them.
    const properties = childElements(node).filter(({ name }) => !['ctrlPr', 'mcs', 'grow'].includes(name));
    return properties
      .map(each => `${each.name}=${attrIfAny(each, 'val') ?? ''}`)
      .sort()
      .join();
  }
  // The element's name stays around its content, so moving something from a base to a script
  // shows: `power` gives `<sSup <e x><sup −1>>`.
  return `<${node.name} ${childElements(node).map(meaning).join('')}>`;
}

test('what is typed on one line builds up as people expect', () => {
  // The second text is what people read, not always what was typed. Brackets go where one word
  // remains, as `(2c)` becomes `2c`, and an empty side gets them, as `a/` becomes `a/()`. Behind
  // function names the expected texts hold the invisible sign U+2061, which has to be kept when a
  // line is edited.
  for (const [typed, written] of [
    ['a/b+c', 'a/b+c'],
    ['(a+b)/(c d)=2', '(a+b)/(c d)=2'],
    ['x^2+y_1^23', 'x^2+y_1^23'],
    ['2x^-1 y', '2x^-1 y'],
    ['√(x+1)−√x', '√(x+1)−√x'],
    ['\\sqrt(n&x+\\alpha )', '√(n&x+α)'],
    ['∑_(i=0)^n i^2', '∑_(i=0)^n▒i^2'],
    ['\\int_0^1 x/2', '∫_0^1▒〖x/2〗'],
    ['sin x+cos(2x)', 'sin⁡x+cos⁡(2x)'],
    ['lim┬(n→∞) a_n', 'lim┬(n→∞)⁡a_n'],
    ['■(1&0@0&1)', '■(1&0@0&1)'],
    ['{█(1, x>0@0, x≤0)┤', '{█(1, x>0@0, x≤0)'],
    ['|x|/(y│z)', '|x|/((y│z))'],
    ['(n¦k)', '(n¦k)'],
    ['x\\hat +(ab)\\bar ', 'x\u0302+(ab)\u0305'],
    ['E=mc^2#(1)', 'E=mc^2#(1)'],
    ['a/', 'a/()'],
    ['y=f(x)/g(x)', 'y=(f(x))/(g(x))'],
    ['n(n+1)/2 k+P(A∩B)/P(B)', '(n(n+1))/2 k+(P(A∩B))/(P(B))'],
    ['∂^2 f/∂x^2', '(∂^2 f)/(∂x^2)'],
    ['1/2 x/3', '1/2 x/3'],
    ['sin(x)/x', '(sin⁡(x))/x'],
    ['∫_0^1 f(x)/g(x) dx', '∫_0^1▒〖(f(x))/(g(x))〗 dx'],
    ['1/\\alpha +2', '1/α+2'],
    ['0,5/2', '0,5/2'],
    ['\\lceil x/\\sqrt 2\\rceil ', '⌈x/(√2)⌉'],
    ['∫_0^2π sin x dx', '∫_0^2▒π sin⁡x dx'],
    ['lim_(x→0) sin x', 'lim┬(x→0)⁡〖sin⁡x〗'],
    ['lim_(x→0)(sin x)/x', 'lim┬(x→0)⁡〖(sin⁡x)/x〗'],
    ['sin^2x/2', '(sin^2⁡x)/2'],
    ['x = (a + b) / (2c) "m / s"', 'x = (a + b)/2c m / s'],
    // Whatever can't be built stays text.
    ['(a]b^', '(a]b^()'],
    ['f(x', 'f(x'],
    ['\\unknown /2', '\\unknown /2'],
  ])
    assert.equal(linearText(build(typed!)).replaceAll('\u2061', '⁡'), written, typed);
});

test('no text builds more structures within each other than documents bear', () => {
  // `ReadPieces` stops taking in a base or factor that is already `deepest` structures deep. Only
  // the absence of an error is checked here, also from the parser that `build` runs on the result.
  for (const part of ['1/', 'x^', '(', '√', 'sin ', 'a\\hat ', '∑_i '])
    assert.doesNotThrow(() => build(part.repeat(2000)), part);
});

test('upright letters and places of limits are the same on one line', () => {
  for (const latex of [
    '\\mathrm{d}x',
    '\\mathrm{tr}A_{\\mathrm{in}}',
    '\\int\\limits_{a}^{b}{x}',
    '\\sum\\nolimits_{i}{x}',
    '\\frac{\\mathrm{d}y}{\\mathrm{d}x}',
  ]) {
    const equation = build(latex, 'latex');
    assert.equal(latexText(equation), latex);
    // Has to be the exact text: otherwise upright letters lose their `\mathrm(…)` and properties
    // in `⟦…⟧` are dropped. The line itself is the message on failure.
    assert.equal(latexText(build(linearText(equation, true))), latex, linearText(equation, true));
  }
});

test('LaTeX is read and written', () => {
  // The third text is needed only where LaTeX comes back in another form, as `x_1^{n+1}y` returns
  // as `x_{1}^{n+1}y`.
  for (const [latex, line, again = latex] of [
    ['\\frac{a+b}{2}', '(a+b)/2'],
    ['x_1^{n+1}y', 'x_1^(n+1) y', 'x_{1}^{n+1}y'],
    ['\\sqrt[3]{x}+\\sqrt{\\alpha b}', '√(3&x)+√αb'],
    ['\\sum_{i=1}^{n}{i^{2}}+1', '∑_(i=1)^n▒i^2+1'],
    ['\\int_0^1 f(x)\\,dx = 1', '∫_0^1▒〖f(x)\u2009dx〗=1', '\\int_{0}^{1}{f(x)\u2009dx}=1'],
    ['\\left\\{\\frac{a}{b}\\right.', '{a/b'],
    ['\\begin{pmatrix}1 & 0 \\\\ 0 & 1\\end{pmatrix}', '(■(1&0@0&1))'],
    ['\\begin{cases}1 & x \\\\ 0 & y\\end{cases}', '{█(1&x@0&y)', '\\begin{cases}1&x \\\\ 0&y\\end{cases}'],
    ['\\lim_{x\\to 0}\\sin x', 'lim┬(x→0)⁡〖sin⁡x〗', '\\lim_{x\\to0}{\\sin{x}}'],
    ['\\mathbb{R}\\text{ if }\\vec{v}', 'ℝ if v\u20d7', 'ℝ\\text{ if }\\vec{v}'],
    ['$$a}b{$$', 'a}b', 'a\\}b'],
    ['\\underbrace{a+b}_{n}', '⏟(a+b)┬n'],
    ['{n \\choose k}+{a \\over 2}', '(n¦k)+a/2', '({n \\atop k})+\\frac{a}{2}'],
    ['\\begin{equation}x\\not=\\boldsymbol{\\beta}\\tag{2}\\end{equation}', 'x≠𝜷#(2)', 'x\\neq𝜷\\tag{2}'],
    ['a\\xrightarrow{k}\\cancel{b}', 'a→┴k▭(b)', 'a\\overset{k}{\\to}\\cancel{b}'],
    ['\\nothing(a]', '\\nothing(a]', '\\backslash nothing(a]'],
  ]) {
    const equation = build(latex!, 'latex');
    assert.equal(linearText(equation).replaceAll('\u2061', '⁡'), line, latex);
    assert.equal(latexText(equation), again, latex);
  }
});

/**
 * Text goes into the markup unescaped, so an ampersand has to be passed as `&amp;`. Without a
 * look, there is no `rPr` at all.
 */
const run = (text: string, look = '') => `<m:r>${look && `<m:rPr>${look}</m:rPr>`}<m:t>${text}</m:t></m:r>`;
const [a, b, c] = ['ab', 'sin', '2x'].map(text => run(text));
/**
 * Without a type, `fPr` is empty, which `linearText` writes like a bar, with `/`.
 */
const frac = (type = '') => `<m:f><m:fPr>${type}</m:fPr><m:num>${a}${b}</m:num><m:den>${c}</m:den></m:f>`;
const power = `<m:sSup><m:e>${run('x')}</m:e><m:sup>${run('−1')}</m:sup></m:sSup>`;

/**
 * Each entry is the content of one `oMath`. What matters is mostly what stands side by side: a
 * fraction right behind another needs its numerator in `〖…〗`, and letters behind `x^−1` need a
 * blank. Empty arguments are there on purpose.
 */
const structures = [
  run('sinα+xln2'),
  `${b}<m:d><m:dPr><m:begChr m:val="|"/><m:endChr m:val="|"/></m:dPr><m:e>${a}</m:e></m:d>`,
  run('a (b)^2/|c|_\\"√x" ∑ x\u0302 &amp; 1'),
  `${a}${frac()}${b}${frac('<m:type m:val="noBar"/>')}${frac('<m:type m:val="skw"/>')}${frac('<m:type m:val="lin"/>')}`,
  ...['x', '2+', '(', 'x)', 'sin', '3 ', '"if', ''].map(
    text => `${run(text)}${frac()}${run(text)}${power}${frac()}${frac()}`,
  ),
  `<m:d><m:e>${a}</m:e></m:d>${frac()}<m:d><m:e>${a}</m:e></m:d><m:f><m:num><m:d><m:e>${a}</m:e></m:d></m:num><m:den/></m:f>${power}`,
  `${run('if', '<m:nor/>')}${frac()}${run('or', '<m:nor/>')}`,
  `${a}${power}${c}<m:sSub><m:e>${frac()}</m:e><m:sub/></m:sSub><m:sSubSup><m:e>${a}</m:e><m:sub>${power}</m:sub><m:sup>${c}</m:sup></m:sSubSup>`,
  `<m:sPre><m:sub>${a}</m:sub><m:sup>${power}</m:sup><m:e>${run('X')}</m:e></m:sPre>${a}`,
  `${a}<m:rad><m:radPr><m:degHide m:val="1"/></m:radPr><m:deg/><m:e>${power}</m:e></m:rad>${c}<m:rad><m:deg>${run('3')}</m:deg><m:e>${a}</m:e></m:rad><m:rad><m:deg/><m:e/></m:rad>`,
  `<m:d><m:e>${a}</m:e><m:e>${frac()}</m:e></m:d>${a}<m:d><m:dPr><m:begChr m:val="{"/><m:endChr m:val=""/></m:dPr><m:e>${a}</m:e></m:d>${run('(')}<m:d><m:dPr><m:begChr m:val="]"/><m:sepChr m:val=";"/><m:endChr m:val="["/></m:dPr><m:e>${a}</m:e><m:e>${c}</m:e></m:d>`,
  `${a}<m:nary><m:naryPr><m:chr m:val="∑"/><m:limLoc m:val="undOvr"/></m:naryPr><m:sub>${a}</m:sub><m:sup/><m:e>${frac()}</m:e></m:nary>${a}<m:nary><m:naryPr><m:chr m:val="∮"/><m:subHide m:val="1"/><m:supHide m:val="1"/></m:naryPr><m:sub/><m:sup/><m:e/></m:nary>${c}`,
  `${a}<m:func><m:fName>${b}</m:fName><m:e>${a}${c}</m:e></m:func><m:func><m:fName><m:limLow><m:e>${run('lim')}</m:e><m:lim>${a}</m:lim></m:limLow></m:fName><m:e>${power}</m:e></m:func>`,
  `<m:acc><m:accPr><m:chr m:val="\u0303"/></m:accPr><m:e>${a}</m:e></m:acc><m:bar><m:barPr><m:pos m:val="top"/></m:barPr><m:e>${a}</m:e></m:bar><m:groupChr><m:groupChrPr><m:chr m:val="→"/><m:pos m:val="top"/></m:groupChrPr><m:e>${a}</m:e></m:groupChr>`,
  `<m:limUpp><m:e>${a}</m:e><m:lim>${c}</m:lim></m:limUpp><m:borderBox><m:borderBoxPr><m:hideTop m:val="1"/><m:strikeH m:val="1"/></m:borderBoxPr><m:e>${a}</m:e></m:borderBox><m:box><m:boxPr/><m:e>${a}</m:e></m:box><m:phant><m:phantPr><m:zeroWid m:val="1"/></m:phantPr><m:e/></m:phant>`,
  `<m:m><m:mr><m:e>${a}</m:e><m:e>${frac()}</m:e></m:mr><m:mr><m:e/><m:e>${run('&amp;@')}</m:e></m:mr></m:m><m:eqArr><m:e>${run('a&amp;=b')}</m:e><m:e>${run('c&amp;=d')}</m:e></m:eqArr>`,
];

const zoneOf = (markup: string) =>
  descendants(parseXmlText(`<a><m:oMath>${markup}</m:oMath></a>`), 'oMath')[0]!;

test('formulas are the same after a way through another kind of document', () => {
  const look = '<w:rPr><w:sz w:val="20"/></w:rPr>';
  // Inserted content has to arrive and deleted content has to vanish, so only the `x` is left.
  const changed = `<w:ins w:id="1"><m:r>${look}<m:t>x</m:t></m:r></w:ins><w:del w:id="2">${run('y')}</w:del>`;
  for (const markup of structures) {
    const zone = zoneOf(markup);
    const onSlide = serialize(adoptedMath(carriedMath(zone), { letters: drawingLetters() })!);
    const back = adoptedMath(carriedMath(parseXmlText(onSlide)), writing)!;
    assert.equal(meaning(parseXmlText(serialize(back))), meaning(zone));
  }
  const arrived = serialize(adoptedMath(carriedMath(zoneOf(changed)), { letters: drawingLetters() })!);
  assert.match(arrived, /^<m:oMath [^>]*><m:r><a:rPr [^>]*>.*?<\/a:rPr><m:t>𝑥<\/m:t><\/m:r><\/m:oMath>$/);
  assert.equal(adoptedMath('<p>x</p>', writing), undefined);
  // Markup that breaks off within 400 open elements gives `undefined` too, not an error.
  assert.equal(adoptedMath(`<m:oMath>${'<m:e>'.repeat(400)}`, writing), undefined);
});

test('every structure is the same when its text is built up again', () => {
  for (const markup of structures) {
    const zone = zoneOf(markup);
    // Exact, so that rare properties survive: the sum in `structures` begins
    // `∑⟦limLoc=undOvr⟧_(ab)^()▒`.
    const text = linearText(zone, true);
    const again = build(text);
    // Normalized, so that a letter with a separate accent equals the same letter as one composed
    // character.
    const plain = (node: XmlNode) =>
      meaning(node)
        .replaceAll(/\w+Pr\b/g, '')
        .normalize();
    assert.equal(plain(again), plain(zone), text);
  }
});
