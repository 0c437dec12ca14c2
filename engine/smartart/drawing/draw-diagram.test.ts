/*
 * Draws small diagrams from data and layouts written as XML strings, and checks the place, size,
 * text or look of the shapes that come out. The helpers build both inputs: a list of texts becomes
 * a data part, and an algorithm with constraints becomes a layout that repeats its content for
 * each item. Results are turned into short strings in millimeters, so that an expectation reads
 * like a list of boxes. Simple arrangements share one table, while cases that need their own data
 * or look at fonts, lines or margins stand alone below it.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { attr, child, children, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { diagramLayouts } from '#smartart/gallery/layouts.ts';
import { withBackground } from './background.ts';
import { drawDiagram } from './draw-diagram.ts';

/**
 * At 36,000 EMU to the millimeter the frame is 100 mm wide and high, so expected numbers also read
 * as percentages of it.
 */
const frame = { width: 3_600_000, height: 3_600_000 };

/** A data part with items below the document, each with its own settings of a shape. */
function dataOf(items: readonly string[], shapes = ''): XmlNode {
  // A plain text serves as its own id, which lets `byHand` name item "a"; two equal texts in one
  // list would therefore clash. Markup gets an id from its position, such as "i0".
  const ids = items.map((item, at) => (item.startsWith('<') ? `i${at}` : item));
  const points = items.map((item, at) => {
    const [id, text] = [ids[at], item.startsWith('<') ? item : `<r><t>${item}</t></r>`];
    return `<pt modelId="${id}"><t><p>${text}</p></t></pt><pt modelId="s${id}" type="sibTrans"/>`;
  });
  // `srcOrd` keeps the order of the list, and `sibTransId` ties each item to the transition that
  // `gap` looks for.
  const links = ids.map((id, at) => `<cxn srcId="doc" destId="${id}" srcOrd="${at}" sibTransId="s${id}"/>`);
  return parseXmlText(
    `<dataModel><ptLst><pt modelId="doc" type="doc"/>${points.join('')}${shapes}</ptLst><cxnLst>${links.join('')}</cxnLst></dataModel>`,
  );
}

/**
 * The rule lets text shrink down to 5 points, which is the lower bound that the test of shrinking
 * text relies on.
 */
const box =
  '<layoutNode name="box"><alg type="tx"/><shape type="rect"/><presOf axis="self"/><ruleLst><rule type="primFontSz" val="5"/></ruleLst></layoutNode>';
/**
 * Takes the transition right after an item. The one after the last item is hidden by default, so
 * two items have one gap and not two.
 */
const gap =
  '<forEach axis="followSib" ptType="sibTrans" cnt="1"><layoutNode name="gap"><alg type="sp"/></layoutNode></forEach>';

function layoutOf(algorithm: string, constraints: string, content = `${box}${gap}`): XmlNode {
  return parseXmlText(
    `<layoutDef><layoutNode name="root">${algorithm}<constrLst>${constraints}</constrLst><forEach axis="ch" ptType="node">${content}</forEach></layoutNode></layoutDef>`,
  );
}

/** Text, place and size of each shape, in millimeters. */
function shapesOf(tree: XmlNode | undefined): string[] {
  // Only direct children count. A shape without text gives a string that begins with a space, as
  // the band in the last test does.
  return children(tree, 'sp').map(shape => {
    const [place, size] = [descendants(shape, 'off')[0], descendants(shape, 'ext')[0]];
    const numbers = [attr(place, 'x'), attr(place, 'y'), attr(size, 'cx'), attr(size, 'cy')];
    return [
      textContent(child(shape, 'txBody')),
      ...numbers.map(each => Math.round(Number(each) / 36_000)),
    ].join(' ');
  });
}

const line = (direction: string) => `<alg type="lin"><param type="linDir" val="${direction}"/></alg>`;
/**
 * Asks for the whole frame for every box, so two or more in a line have to be scaled down to fit.
 */
const fill =
  '<constr type="w" for="ch" forName="box" refType="w"/><constr type="h" for="ch" forName="box" refType="h"/>';
const gaps = '<constr type="h" for="ch" forName="gap" refType="h" fact="0.5"/>';
/** What somebody set of the shape of item a. */
const byHand = (set: string) =>
  `<pt modelId="p" type="pres"><prSet presAssocID="a" presName="box" ${set}/></pt>`;
/**
 * Here the height may grow without limit instead of the font getting smaller. Tests put other
 * rules or a starting height into this string by replacing parts of it.
 */
const grows =
  '<layoutNode name="box"><alg type="tx"/><shape type="rect"/><presOf axis="self"/><ruleLst><rule type="h" val="INF"/></ruleLst></layoutNode>';

// Rows hold a name, a layout, the data and the expected shapes. With gaps, two boxes of 100 and a
// gap of 50 make 250, so all shrink by 0.4 to 40, 20 and 40, and b starts at 60. The move by hand
// is half of that gap of 20, hence 10. In the last row the square is limited to 25 and centered at
// 37.5, which rounds to 38.
for (const [name, layout, data, expected] of [
  [
    'an equation is text on one line',
    layoutOf(line('fromT'), fill),
    dataOf(['<m><oMath><f><num><r><t>1</t></r></num><den><r><t>2</t></r></den></f></oMath></m>']),
    ['1/2 0 0 100 100'],
  ],
  [
    'a line shrinks to its room, gaps too',
    layoutOf(line('fromT'), fill + gaps),
    dataOf(['a', 'b']),
    ['a 0 0 100 40', 'b 0 60 100 40'],
  ],
  [
    'a line may run backward',
    layoutOf(line('fromR'), fill),
    dataOf(['a', 'b']),
    ['a 50 0 50 100', 'b 0 0 50 100'],
  ],
  [
    'a shape that was moved by a share of the gap beside it leaves the others where they are',
    layoutOf(line('fromT'), fill + gaps),
    dataOf(['a', 'b'], byHand('custLinFactNeighborY="50000"')),
    ['a 0 10 100 40', 'b 0 60 100 40'],
  ],
  [
    'a shape that was made lower doesn’t take the others along',
    layoutOf(line('fromL'), fill),
    dataOf(['a', 'b'], byHand('custScaleY="50000"')),
    ['a 0 25 50 50', 'b 50 0 50 100'],
  ],
  [
    'rows make shapes as large as they can be',
    layoutOf('<alg type="snake"/>', `${fill}<constr type="sp" val="0"/>`, box),
    dataOf(['a', 'b', 'c']),
    ['a 0 0 50 50', 'b 50 0 50 50', 'c 25 50 50 50'],
  ],
  [
    'a shape begins at an edge of another that only follows from its place and size',
    layoutOf(
      '<alg type="composite"/>',
      '<constr type="w" for="ch" forName="one" refType="w" fact="0.4"/><constr type="ctrX" for="ch" forName="one" refType="w" fact="0.2"/><constr type="l" for="ch" forName="two" refType="r" refFor="ch" refForName="one"/><constr type="r" for="ch" forName="two" refType="w"/>',
      box.replace('"box"', '"one"') + box.replace('"box"', '"two"'),
    ),
    dataOf(['a']),
    ['a 0 0 40 100', 'a 40 0 60 100'],
  ],
  [
    'a picture that is as wide as high stays so when its height is limited',
    layoutOf(
      '<alg type="composite"/>',
      '<constr type="w" for="ch" forName="box" refType="w"/><constr type="h" for="ch" forName="box" refType="w" refFor="ch" refForName="box" op="equ"/><constr type="h" for="ch" forName="box" refType="h" fact="0.25" op="lte"/>',
      box,
    ),
    dataOf(['a']),
    ['a 38 38 25 25'],
  ],
] as const) {
  test(name, () => {
    assert.deepEqual(shapesOf(drawDiagram({ data, layout }, frame)), expected);
  });
}

test('the picture of an item fills its shape, or the place that the layout has for pictures', () => {
  const data = parseXmlText(
    '<dataModel><ptLst><pt modelId="doc" type="doc"/><pt modelId="a"><spPr><blipFill><blip embed="rId1"/></blipFill></spPr></pt></ptLst><cxnLst><cxn srcId="doc" destId="a"/></cxnLst></dataModel>',
  );
  const { definition } = diagramLayouts.find(({ id }) => id.endsWith(':portraits'))!;
  // The first layout has no place for pictures, so the item's own rectangle takes the fill; the
  // gallery's layout has one with round corners. Comparing whole lists also makes sure that the
  // picture appears just once.
  for (const [layout, forms] of [
    [layoutOf(line('fromL'), fill), ['rect']],
    [parseXmlText(definition), ['roundRect']],
  ] as const) {
    const shapes = descendants(drawDiagram({ data, layout }, frame), 'sp');
    const filled = shapes.filter(shape => descendants(shape, 'blip').length > 0);
    assert.deepEqual(
      filled.map(shape => attr(descendants(shape, 'prstGeom')[0], 'prst')),
      forms,
    );
  }
});

test('the fill of a whole diagram lies behind its shapes, a picture only where its name holds', () => {
  const tree = parseXmlText('<spTree><sp/></spTree>');
  const behind = (bg: string, isOfData: boolean) => {
    const data = parseXmlText(`<dataModel><bg>${bg}</bg><whole/></dataModel>`);
    // The tree starts with one shape, so what is left after subtracting it is 1 with a background
    // and 0 without. The empty `whole` has no outline that could add one by itself.
    return withBackground(tree, data, { width: 10, height: 20 }, isOfData).children.length - 1;
  };
  assert.deepEqual(
    [
      behind('<solidFill/>', false),
      behind('<noFill/>', true),
      behind('<blipFill/>', false),
      behind('<blipFill/>', true),
    ],
    [1, 0, 0, 1],
  );
});

test('choices, loops and positions decide which shapes there are', () => {
  // `revPos` counts from the end: of three items c is at 3 - 3 + 1 = 1 and a at 3. The empty
  // `else` leaves a and b without a shape, so c has the whole line.
  const content = `<choose><if axis="self" ptType="node" func="revPos" op="equ" val="1">${box}</if><else/></choose>`;
  const tree = drawDiagram(
    { data: dataOf(['a', 'b', 'c']), layout: layoutOf(line('fromL'), fill, content) },
    frame,
  );
  assert.deepEqual(shapesOf(tree), ['c 0 0 100 100']);
});

test('shapes that grow with their text are all as high as the highest', () => {
  // `op="equ"` without a value ties the heights to each other but doesn't say how high they are;
  // that comes from the text.
  const equal =
    '<constr type="w" for="ch" forName="box" refType="w"/><constr type="h" for="ch" forName="box" op="equ"/><constr type="primFontSz" for="ch" forName="box" val="12"/>';
  const layout = layoutOf(
    line('fromL'),
    equal,
    grows.replace('<presOf', '<constrLst><constr type="h"/></constrLst><presOf'),
  );
  const tree = drawDiagram({ data: dataOf(['a', 'many words that need some lines']), layout }, frame);
  // The height is the last number, so it is found even when the text itself has spaces.
  const [one, other] = shapesOf(tree).map(each => each.split(' ').at(-1));
  assert.equal(one, other);
  // Equal heights alone would also pass if no shape had grown at all.
  assert(Number(one) > 10, one);
});

test('a shape nobody has written into yet is as high as those whose text made them grow', () => {
  // The font may first shrink to 18 points, and only then may the height grow.
  const growsLate = grows.replace(
    '<rule type="h" val="INF"/>',
    '<rule type="primFontSz" val="18"/><rule type="h" val="INF"/>',
  );
  const layout = layoutOf(
    line('fromL'),
    '<constr type="h" for="ch" forName="box" op="equ"/>',
    growsLate.replace('<presOf', '<constrLst><constr type="h" val="10"/></constrLst><presOf'),
  );
  // A placeholder whose paragraph has no run, so it has nothing that could make it grow by itself.
  const empty = '<pt modelId="new"><prSet phldr="1"/><t><p><endParaRPr/></p></t></pt>';
  const data = parseXmlText(
    `<dataModel><ptLst><pt modelId="doc" type="doc"/>${empty}<pt modelId="a"><t><p><r><t>many words that need some lines</t></r></p></t></pt></ptLst><cxnLst><cxn srcId="doc" destId="new"/><cxn srcId="doc" destId="a" srcOrd="1"/></cxnLst></dataModel>`,
  );
  const [one, other] = shapesOf(drawDiagram({ data, layout }, frame)).map(each => each.split(' ').at(-1));
  assert.equal(one, other);
  assert(Number(one) > 10, one);
});

test('shapes whose text has a size of its own grow no higher than the diagram, and stay as wide', () => {
  const growsLast = grows.replace(
    '<rule type="h" val="INF"/>',
    '<rule type="primFontSz" val="5"/><rule type="h" val="INF"/>',
  );
  const constraints =
    '<constr type="w" for="ch" forName="box" refType="w"/><constr type="h" for="ch" forName="box" op="equ"/>';
  // The starting height is 0.6 of the width, at most 60 in this frame. A result of 100 thus shows
  // both that the shapes grew and that they stopped at the edge of the frame.
  const layout = layoutOf(
    line('fromL'),
    constraints,
    growsLast.replace('<presOf', '<constrLst><constr type="h" refType="w" fact="0.6"/></constrLst><presOf'),
  );
  // 60 points, set on the run itself, since `sz` counts hundredths of a point.
  const large = '<r><rPr sz="6000"/><t>many large words in it</t></r>';
  const shapes = shapesOf(drawDiagram({ data: dataOf([large, 'b']), layout }, frame));
  assert.deepEqual(shapes, ['many large words in it 0 0 50 100', 'b 50 0 50 100']);
});

test('text shrinks until it fits, all shapes of a kind alike', () => {
  const long = 'many words that need some room '.repeat(20);
  const tree = drawDiagram({ data: dataOf(['a', long]), layout: layoutOf(line('fromL'), fill) }, frame);
  const [one, other] = descendants(tree, 'rPr').map(run => Number(attr(run, 'sz')));
  assert.equal(one, other);
  // Between the 5 points that the rule allows and 20, so the long text did shrink and took the
  // short one with it.
  assert(one! >= 500 && one! < 2000);
});

test('sizes that are tied for all items are the same in shapes of several kinds', () => {
  const small = box.replace('"box"', '"small"');
  // The second kind is only 20 wide, and the constraint on the font names no shape, so it has to
  // reach both kinds. The word would have room for larger letters in the wide box.
  const constraints = `${fill}<constr type="w" for="ch" forName="small" val="20"/><constr type="primFontSz" for="des" ptType="node" op="equ"/>`;
  const tree = drawDiagram(
    { data: dataOf(['Accountants']), layout: layoutOf(line('fromL'), constraints, box + small) },
    frame,
  );
  const [one, other] = descendants(tree, 'rPr').map(run => Number(attr(run, 'sz')));
  assert.equal(one, other);
  assert(one! < 1000, `${one}`);
});

test('the bullets below the text of a shape stand at its margin', () => {
  const data = parseXmlText(
    '<dataModel><ptLst><pt modelId="doc" type="doc"/><pt modelId="a"><t><p><r><t>a</t></r></p></t></pt><pt modelId="b"><t><p><r><t>b</t></r></p></t></pt></ptLst><cxnLst><cxn srcId="doc" destId="a"/><cxn srcId="a" destId="b"/></cxnLst></dataModel>',
  );
  // Shows the item together with the items below it in one shape, so b becomes a second paragraph
  // under a.
  const withItems = box.replace('axis="self"', 'axis="desOrSelf" ptType="node"');
  const tree = drawDiagram({ data, layout: layoutOf(line('fromL'), fill, withItems) }, frame);
  const [own, below] = descendants(tree, 'pPr').map(each => [
    Number(attr(each, 'marL')),
    Number(attr(each, 'indent')),
  ]);
  assert.deepEqual(own, [0, 0]);
  // A negative indent as large as the margin brings the bullet back to 0, where the text of a
  // begins, while the text after it stays indented.
  assert(below![0]! > 0 && below![0] === -below![1]!, `${below}`);
});

test('a definition that leads back to itself, or items in a ring, give no endless drawing', () => {
  // The loop refers to itself inside the place that it makes, so each round adds a place within
  // the last. The walk gives up with an error, and the drawing has to come out as `undefined`
  // instead of passing that on.
  const endless = `<forEach name="again" axis="self"><layoutNode name="x"><forEach ref="again"/></layoutNode></forEach>`;
  assert.equal(
    drawDiagram({ data: dataOf(['a']), layout: layoutOf(line('fromL'), '', endless) }, frame),
    undefined,
  );
  // Item a is linked below itself and the document below a. Following these links without a check
  // would never end; one shape is expected.
  const ring = parseXmlText(
    '<dataModel><pt modelId="doc" type="doc"/><pt modelId="a"/><cxn srcId="doc" destId="a"/><cxn srcId="a" destId="a"/><cxn srcId="a" destId="doc"/></dataModel>',
  );
  assert.equal(shapesOf(drawDiagram({ data: ring, layout: layoutOf(line('fromL'), fill) }, frame)).length, 1);
});

test('managers stand above the middle of their reports, with lines that run around the corner', () => {
  const item = (id: string) =>
    `<pt modelId="${id}"><t><p><r><t>${id}</t></r></p></t></pt><pt modelId="t${id}" type="parTrans"/>`;
  const link = (from: string, to: string, at: number) =>
    `<cxn srcId="${from}" destId="${to}" srcOrd="${at}" parTransId="t${to}"/>`;
  const data = parseXmlText(
    `<dataModel><ptLst><pt modelId="doc" type="doc"/>${['a', 'b', 'c', 'd'].map(item).join('')}</ptLst><cxnLst>${link('doc', 'a', 0)}${['b', 'c', 'd'].map((id, at) => link('a', id, at)).join('')}</cxnLst></dataModel>`,
  );
  const chart = (hang: string, align = '') => {
    // `hang` sets how reports are lined up. For a report, `st="-1"` on the preceding siblings
    // picks the nearest transition before it, which is the one its line belongs to. The reference
    // to "branch" then repeats the whole arrangement a level deeper, until an item has no reports.
    const inner = `<layoutNode name="reports"><alg type="hierChild">${hang}</alg><forEach axis="ch"><forEach axis="precedSib" ptType="parTrans" st="-1" cnt="1"><layoutNode name="line"><alg type="conn"><param type="dim" val="1D"/><param type="connRout" val="bend"/><param type="endSty" val="arr"/></alg><shape type="conn"/></layoutNode></forEach><forEach ref="branch"/></forEach></layoutNode>`;
    return parseXmlText(
      `<layoutDef><layoutNode name="root"><alg type="hierChild"/><constrLst><constr type="w" for="des" forName="box" refType="w"/><constr type="h" for="des" forName="box" refType="w" fact="0.5"/><constr type="sp" for="des" forName="hierRoot1" refType="w" fact="0.5"/><constr type="sibSp" for="des" forName="reports" refType="w" fact="0.5"/></constrLst><forEach axis="ch"><forEach name="branch" axis="self" ptType="node"><layoutNode name="hierRoot1"><alg type="hierRoot">${align}</alg>${box}${inner}</layoutNode></forEach></forEach></layoutNode></layoutDef>`,
    );
  };
  // Lines are shapes too but have no text, so the pattern leaves them out.
  const texts = (layout: XmlNode) =>
    shapesOf(drawDiagram({ data, layout }, frame)).filter(each => /^[a-d] /.test(each));
  // Three boxes and two gaps of half a box make 4 box widths, hence 25 for each box. Box, space
  // and box are 12.5 high each, 37.5 together, and centered they start at 31.25. Manager a shares
  // its x of 38 with c, the middle report.
  assert.deepEqual(texts(chart('')), ['a 38 31 25 13', 'b 0 56 25 13', 'c 38 56 25 13', 'd 75 56 25 13']);
  const lines = descendants(drawDiagram({ data, layout: chart('') }, frame), 'custGeom');
  // Both ends and two corners, also for the line to c, which is straight below.
  assert.deepEqual(
    lines.map(each => descendants(each, 'pt').length),
    [4, 4, 4],
  );
  const looks = descendants(drawDiagram({ data, layout: chart('') }, frame), 'spPr');
  const bent = looks.filter(each => descendants(each, 'custGeom').length > 0);
  // `every` would pass for an empty list, but the check before has already found three lines.
  assert(bent.every(each => descendants(each, 'tailEnd').length === 1));
  assert.deepEqual(texts(chart('<param type="secLinDir" val="fromT"/>')).length, 4);
  const lying = texts(chart('', '<param type="hierAlign" val="lCtrCh"/>'));
  const [manager, ...reports] = lying.map(each => each.split(' ').slice(1).map(Number));
  assert(reports.every(([x]) => x! > manager![0]!));
  // With this alignment the manager stands left of all reports and level with the second of three.
  assert.equal(manager![1], reports[1]![1]);
});

test('bands behind a chart follow the boxes that were made to fit, and lie behind all of it', () => {
  const ofBox = 'refType="w" refFor="des" refForName="box"';
  const chart = `<layoutNode name="chart"><alg type="hierChild"/><forEach axis="ch" ptType="node"><layoutNode name="manager"><alg type="hierRoot"/>${box}<layoutNode name="reports"><alg type="hierChild"/></layoutNode></layoutNode></forEach></layoutNode>`;
  // The band is twice `userA`, which the layout below sets to the width of a box. Its `zOrderOff`
  // is what moves it behind the chart, although it comes later in the layout.
  const band = `<layoutNode name="band"><alg type="composite"/><constrLst><constr type="userA"/><constr type="w" for="ch" forName="back" refType="userA" fact="2"/></constrLst><layoutNode name="back"><alg type="sp"/><shape type="rect" zOrderOff="-99"/></layoutNode></layoutNode>`;
  const layout = parseXmlText(
    `<layoutDef><layoutNode name="root"><alg type="composite"/><constrLst><constr type="w" for="des" forName="box" refType="w"/><constr type="h" for="des" forName="box" ${ofBox} fact="0.5"/><constr type="sibSp" for="des" forName="chart" ${ofBox} fact="0.5"/><constr type="userA" for="des" ${ofBox}/></constrLst>${chart}<layoutNode name="bands">${line('fromL')}<forEach axis="ch" ptType="node" cnt="1">${band}</forEach></layoutNode></layoutNode></layoutDef>`,
  );
  // Two boxes of 100 and a space of 50 are fitted by 0.4, so a box ends up 40 wide. The band is 80
  // and not 200, which shows that it uses the width after fitting, and it comes first since it
  // lies at the back.
  assert.deepEqual(shapesOf(drawDiagram({ data: dataOf(['a', 'b']), layout }, frame)), [
    ' 10 0 80 100',
    'a 0 40 40 20',
    'b 60 40 40 20',
  ]);
});
