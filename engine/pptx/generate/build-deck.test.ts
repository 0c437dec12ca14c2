/*
 * Builds decks with scripts, as a caller of `buildDeck` would, and judges them by the file that
 * comes out. Most tests go through `built`, which runs the script on a small template and parses
 * the resulting bytes again, so that an expectation covers writing as well as building. Some
 * expectations sit inside the script itself, where a failure reaches the test as a rejection of
 * `built`. The tests of layout roles and content areas call their functions directly, with plain
 * shapes and numbers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { layoutPaths } from '#test-support/layout-paths.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';
import { type BuildSlides, buildDeck } from './build-deck.ts';
import { detectContentAreaFromShapes } from './layout-fit/content-area.ts';
import { calculateLayoutContentFit } from './layout-fit/content-fit.ts';
import { layoutRole, parsePlaceholders } from './layouts/analyze-layouts.ts';

// Set once for the whole module and ahead of the tests, because several of them build charts.
setChartWorkbooks(embeddedWorkbooks);

const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAYAAAD0In+KAAAAEUlEQVR4nGNkYGD4z8DAwAAAAw0BAUm0c7kAAAAASUVORK5CYII=',
  'base64',
);
/**
 * Whatever path a script names, it gets this one picture, so “a.png” and “logo.png” need no files.
 */
const options = { by: 'Test', readFile: () => pixel };
/**
 * The default template has two empty slides. Unless `keepsSlides` is set they don't reach the
 * result, and slide 1 is then the first one that the script adds.
 */
const built = async (build: BuildSlides, keepsSlides = false, file = slideFile(['', ''])) => {
  const { bytes, notes } = await buildDeck(file, build, { ...options, keepsSlides });
  return { notes, slides: parsePptx(bytes).slides, builder: PptxBuilder.fromBuffer(bytes) };
};

test('a layout is known by its name, its type and its placeholders, in this order', () => {
  const slots = (...types: string[]) =>
    parsePlaceholders(
      `<p:sldLayout><p:cSld><p:spTree>${types.map(type => `<p:sp><p:nvSpPr><p:cNvPr id="2" name="${type}"/><p:cNvSpPr/><p:nvPr><p:ph type="${type}" idx="1"/></p:nvPr></p:nvSpPr></p:sp>`).join('')}</p:spTree></p:cSld></p:sldLayout>`,
    );
  // In each row stand type, name, placeholders and the expected role. “Thank you” wins over
  // `twoObj`, and so does a subtitle. A footer doesn't count as content, so `title, obj, ftr` has
  // one content slot, while two `obj` make `twoContent` even under the type `obj`. Without a
  // title, a lone `obj` gives `other`. “Trends” contains “end” and still isn't taken for a closing
  // slide.
  const cases = [
    ['twoObj', 'Thank you', ['title', 'body', 'body'], 'closing'],
    ['obj', 'Section divider', ['title'], 'section'],
    ['twoObj', 'x', ['subTitle', 'obj', 'obj'], 'cover'],
    ['obj', 'x', ['title', 'obj', 'ftr'], 'titleContent'],
    ['obj', 'x', ['title', 'obj', 'obj'], 'twoContent'],
    ['obj', 'x', ['obj'], 'other'],
    [undefined, 'x', ['title', 'pic'], 'titleOnly'],
    [undefined, 'Trends', ['pic'], 'blank'],
  ] as const;
  for (const [type, name, placeholders, role] of cases)
    assert.equal(layoutRole(type, name, slots(...placeholders)), role, `${type} ${name}`);
});

test('a script builds slides in the design of a template, and hears what found no place', async () => {
  // The casts to `object` let values through that the types don't allow but scripts may pass:
  // sizes with a unit, and null for an option, which has to count as not given.
  const { notes, slides, builder } = await built(deck => {
    const [layout] = deck.layouts;
    deck
      .addLayoutSlide(layout!, { placeholders: { nonsense: 'lost' }, notes: 'Say hello' })
      .addText(['One', { text: 'Two', level: 1, hyperlink: 'https://a.com' }], {
        ...{ x: 1, y: 1, w: '50%', h: 1 },
        ...({ fontSize: '20pt', spaceBefore: '6pt', lineSpacing: '120%', fill: null } as object),
      })
      .addImage({ path: 'a.png', x: 0, y: 0, w: 1, h: 1 })
      .addTable(
        [
          ['a', { text: 'b', colspan: 2 }],
          ['c', null],
        ],
        { x: 1, firstRow: true, ...({ y: null, border: null } as object) },
      )
      .addShape('ellipse', { x: 1, y: 1, w: 1, h: 1, text: 'Round', fontSize: 30 })
      .setBackground({ color: 'accent1' });
  });
  assert.equal(slides.length, 1);
  // Without the shapes that have a `sourceLayer`, the four added ones remain in the order of the
  // calls.
  const [text, image, table, round] = slides[0]!.shapes.filter(shape => !shape.sourceLayer);
  assert.equal(text?.textContent, 'One\nTwo');
  assert.equal(text.textLines?.[0]?.runs?.[0]?.fontSize, 20);
  // Two pixels beside each other fill a square when a quarter is cut from both sides.
  assert.deepEqual([image?.imageCrop?.left, image?.imageCrop?.right], [0.25, 0.25]);
  // The cell with `colspan: 2` takes up two columns, so a row written with two entries has three
  // cells.
  assert.equal(table?.tableData?.rowData[0]?.cells.length, 3);
  assert.equal(round?.textContent, 'Round');
  assert.equal(round.textLines?.[0]?.runs?.[0]?.fontSize, 30);
  // A text for an unknown placeholder doesn't stop the build. The slide is made without it, and
  // the note names the slide, the layout and the placeholder.
  assert.match(notes.join(), /Slide 1: layout “.*” has no place for “nonsense”/);
  assert.match(builder.getPartXml('/ppt/notesSlides/notesSlide1.xml') ?? '', /Say hello/);
});

test('further slides go behind those that are there, and link to them', async () => {
  const { slides } = await built(deck => {
    // Scripts count slides from 1 and the parsed deck from 0, so `slide: 1` comes back as
    // `slideIndex: 0`. The new slide is the third, behind the two of the template.
    deck.addSlide().addText('Back', { x: 1, y: 1, w: 1, h: 1, hyperlink: { slide: 1 } });
  }, true);
  assert.equal(slides.length, 3);
  const [link] = slides[2]!.shapes[0]!.textLines![0]!.runs!;
  assert.deepEqual(link?.hyperlink, { kind: 'slide', slideIndex: 0 });
});

test('what can’t be meant is refused before a file is written', async () => {
  // The casts get misspelled or misplaced options past the type checker, as an untyped script
  // would. Messages have to name the culprit: of the values 1, '2' and 'x' only “x” is refused,
  // because a number written as text is accepted. The empty script fails although the template has
  // slides, since those don't count as added.
  const cases: readonly (readonly [BuildSlides, RegExp])[] = [
    [() => {}, /Add at least one slide/],
    [deck => deck.addLayoutSlide('nonsense'), /No layout matching "nonsense"\. Available: /],
    [deck => deck.addLayoutSlide({ index: 9 }), /No layout at index 9/],
    [deck => deck.addLayoutSlide({ index: 0 }, { content: 'x' } as object), /has no option “content”/],
    [deck => deck.addSlide().addText('x', { size: 12 } as object), /addText has no option “size”/],
    [
      deck => deck.addSlide().addShape('rect', { fill: { colour: 'red' } } as object),
      /fill has no option “colour”/,
    ],
    [
      deck => deck.addSlide().addShape('rect', { line: { width: 2 } } as object),
      /line has no option “width”/,
    ],
    [deck => deck.addSlide().addText([{ text: 'x', boldd: true }] as never), /no option “boldd”/],
    [deck => deck.addSlide().addText([['x']] as never), /not of lists/],
    [
      deck => deck.addSlide().addTable([[{ text: 'x', colour: 'red' }]] as never),
      /A cell has no option “colour”/,
    ],
    [deck => deck.addSlide().addImage({}), /addImage needs one of/],
    [deck => deck.addSlide().addText('x', { fontSize: 'large' } as object), /“large” is no size in points/],
    [deck => deck.addSlide().addText('x', { x: Number.NaN }), /Invalid coordinate: NaN/],
    [deck => deck.addSlide().addChart('bar', { a: [1] } as never), /takes a list of series/],
    [deck => deck.addSlide().addChart('bar', [{ values: [1, '2', 'x'] }] as never), /“x” is no number/],
    [deck => deck.addSlide().addImage({ data: 'data:image/png,x' }), /Invalid image data URI/],
    [deck => deck.addSlide().addText('x', { hyperlink: 'javascript:x' }), /can't be linked/],
    [deck => deck.addSlide().addText('x', { hyperlink: { slide: 7 } }), /Hyperlink target slide 7 not found/],
  ];
  // Each script gets a build of its own, because the first error ends the build.
  for (const [build, message] of cases) await assert.rejects(built(build), message);
});

test('sizes, angles and shares may have their units', async () => {
  // Each value has a unit where a plain number would do. Lengths come out in points and shares as
  // fractions, so an opacity of 30% is read back as 0.3.
  const said = {
    ...{ x: 1, y: 1, w: 2, h: 1, rotate: '45deg', softEdge: '5pt' },
    fill: { color: 'accent1', transparency: '50%' },
    line: { color: 'tx1', widthPt: '3pt' },
    shadow: { blur: '4pt', offset: '1mm', angle: '90deg', opacity: '30%' },
  };
  const { slides } = await built(deck => {
    deck
      .addSlide()
      .addShape('rect', said as object)
      .addTable([
        [
          { text: 'a', margin: '2mm' },
          { text: 'b', options: { margin: '1cm' } },
        ],
      ] as never)
      .addText([{ text: 'First line', bold: true }, { text: 'Second line' }], { x: 1, y: 3, w: 4, h: 1 })
      .addText([{ text: 'Up ', bold: true }, { text: '12 %' }, { text: '.' }], { x: 1, y: 4, w: 4, h: 1 });
  });
  const [shape, table, lines, runs] = slides[0]!.shapes;
  assert.deepEqual(
    [
      shape!.rotation,
      shape!.softEdgeRadiusPt,
      shape!.outline?.widthPt,
      shape!.shadow?.blurPt,
      shape!.shadow?.opacity,
    ],
    [45, 5, 3, 4, 0.3],
  );
  // The file counts opacity in thousandths of a percent: 50% transparency leaves 50% opacity,
  // which is 50000.
  assert.match(JSON.stringify(shape!.fill), /alpha=50000/);
  // Margins in points: 2 mm are 2 / 25.4 × 72 ≈ 5.67, and 1 cm is about 28.35. One cell has its
  // margin directly and the other under `options`, and both have to work.
  assert.match(JSON.stringify(table!.tableData), /5\.66.*28\.34/);
  // Neither list asks for line breaks. The two whole phrases become lines of their own, while “Up
  // ”, “12 %” and “.” are joined into one line.
  assert.deepEqual([lines!.textContent, runs!.textContent], ['First line\nSecond line', 'Up 12 %.']);
});

test('free content keeps to the area that a layout has for it', async () => {
  const wide = { x: 0, y: 0, w: '100%', h: '100%' } as const;
  // At 12700 units to the point, this slot starts 100 points from the left and the top and is 500
  // points wide and 300 high.
  const slot =
    '<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr/><p:nvPr><p:ph type="body" idx="1"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="1270000" y="1270000"/><a:ext cx="6350000" cy="3810000"/></a:xfrm></p:spPr></p:sp>';
  const file = withPart(slideFile(['']), 'ppt/slideLayouts/slideLayout1.xml', text =>
    text.replace('</p:spTree>', `${slot}</p:spTree>`),
  );
  const build: BuildSlides = deck => {
    deck.addSlide().addShape('rect', wide);
    // `changeLayout` counts slides from 1 but layouts from 0. The content area is in inches, so
    // the 500 points of the slot are 500 / 72.
    assert.equal(deck.changeLayout(1, { index: 0 }).contentArea.w, 500 / 72);
    deck.addHtmlSlide(
      '<!DOCTYPE html><div class="slide-container" style="width:1280px;height:720px"><p style="width:1280px;height:720px">Text</p></div>',
      { layout: { index: 0 } },
    );
  };
  for (const { shapes } of (await built(build, false, file)).slides) {
    const [shape] = shapes.filter(each => !each.sourceLayer && !each.isPlaceholder);
    // Both the shape and the HTML paragraph ask for the whole slide, yet have to end up in the
    // slot that starts at 100 and is 500 wide. The bounds leave a little room for rounding and for
    // insets.
    assert.ok(shape!.width < 525 && shape!.left > 97, `${shape!.left} ${shape!.width}`);
  }
});

test('layouts want content below their title, within their margins and above their footers', () => {
  // The last shape covers the whole slide and has no placeholder type. It must not count as an
  // obstacle, or no area would be left.
  const area = detectContentAreaFromShapes(
    [
      { phType: 'title', left: 40, top: 30, width: 900, height: 50 },
      { phType: 'ftr', left: 300, top: 500, width: 300, height: 30 },
      { left: 0, top: 0, width: 960, height: 540 },
    ],
    960,
    540,
  );
  // The left edge is that of the title, and the bottom is the top of the footer at 500. The title
  // ends at 30 + 50 = 80, and the area starts a small gap below that.
  assert.deepEqual([area.left, area.top + area.height], [40, 500]);
  assert.ok(area.top > 80 && area.top < 100, String(area.top));
  const narrow = detectContentAreaFromShapes(
    [{ phType: 'title', left: 66, top: 30, width: 828, height: 50 }],
    960,
    540,
    [{ left: 66, top: 144, width: 828, height: 343 }],
  );
  assert.deepEqual([narrow.left, narrow.width], [66, 828], 'as the text of the master');
  // A title at the bottom leaves the space above it: from 0 down to 400, with 36 points free on
  // both sides, hence 960 − 72 = 888. A title along the left side leaves the space from its right
  // edge at 300 to 960 − 36 = 924, which is 624 wide, and 540 − 36 = 504 high.
  const besides = [
    [{ left: 40, top: 400, width: 880, height: 80 }, [36, 0, 888, 400]],
    [{ left: 0, top: 0, width: 300, height: 540 }, [300, 0, 624, 504]],
  ] as const;
  for (const [title, expected] of besides) {
    const { left, top, width, height } = detectContentAreaFromShapes(
      [{ phType: 'title', ...title }],
      960,
      540,
    );
    assert.deepEqual([left, top, width, height], expected, 'beside a title at the bottom, or at the side');
  }
  const frames = [{ left: 0, top: 0, width: 400, height: 100 }];
  const fit = calculateLayoutContentFit(frames, { left: 100, top: 100, width: 200, height: 200 });
  // The tighter direction sets the scale: 200 / 400 = 0.5 against 200 / 100 = 2. The content is
  // then 200 × 50, fills the width from 100 on, and is centered in the height: 100 + (200 − 50) /
  // 2 = 175.
  assert.deepEqual([fit.scale, fit.offsetLeft, fit.offsetTop], [0.5, 100, 175]);
  // Content that is only half a point off stays where it is.
  assert.equal(
    calculateLayoutContentFit(frames, { left: 0.5, top: 0, width: 400, height: 100 }).fitted,
    false,
  );
});

test('a template without a layout for a role gets one in the look of its master', async () => {
  const { notes, slides, builder } = await built(deck => {
    deck.addLayoutSlide('cover', { title: 'Report', subtitle: 'For the board' });
    deck.addLayoutSlide('section', { title: 'One', body: 'Sales' });
    deck.addLayoutSlide('twoContent', { title: 'Two', bodies: ['Left', 'Right'] });
    deck.addLayoutSlide('twoContent', { title: 'Three', bodies: ['Left', 'Right'] });
  });
  assert.deepEqual(notes, []);
  const texts = slides.map(({ shapes }) =>
    shapes.filter(each => !each.sourceLayer).map(each => each.textContent),
  );
  assert.deepEqual(texts[0], ['Report', 'For the board']);
  assert.deepEqual(texts[3], ['Three', 'Left', 'Right']);
  const made = layoutPaths(builder).length - layoutPaths(PptxBuilder.fromBuffer(slideFile(['']))).length;
  // Four slides need only three new layouts, because the second `twoContent` slide uses the one
  // made for the first.
  assert.equal(made, 3);
  // Other programs look for a slot by the very type that the layout gives it.
  const slot = (part: string, text: string) =>
    builder.getPartXml(part)!.match(/<p:ph[^>]*idx="2"[^>]*>/)?.[0] ?? text;
  // The layout made last is the one for `twoContent`, and the fourth slide uses it.
  const [layout, slide] = [layoutPaths(builder).at(-1)!, builder.getSlidePartPaths()[3]!];
  // The two fallback texts differ on purpose: if the slot were absent from both parts, equal
  // fallbacks would let the test pass.
  assert.equal(slot(slide, 'none on the slide'), slot(layout, 'none on the layout'));
});

test('a script hears of pictures that its template shows from elsewhere', async () => {
  const address = 'https://example.com/logo.png';
  // Only the relationship is added, without a picture in the master that uses it; the external
  // target alone has to lead to a note.
  const template = withPart(slideFile(['']), 'ppt/slideMasters/_rels/slideMaster1.xml.rels', text =>
    text.replace(
      '</Relationships>',
      `<Relationship Id="rId77" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/image" Target="${address}" TargetMode="External"/></Relationships>`,
    ),
  );
  const { notes } = await built(deck => deck.addLayoutSlide('blank', {}), false, template);
  assert.match(notes.join(), /https:\/\/example\.com\/logo\.png/);
});

test('content lies below the title, also where the master has no place for it', async () => {
  await built(deck => {
    const { contentArea } = deck.addLayoutSlide('titleOnly', { title: 'Sales' });
    // This runs inside the script, so `built` has to be awaited for a failure to reach the test.
    // The area is in inches.
    assert.ok(contentArea.y > 0.5 && contentArea.w > 5, JSON.stringify(contentArea));
  });
});

test('text gets a color in which it reads on what lies behind it, and the script hears of it', async () => {
  const box = { x: 1, y: 1, w: 3, h: 1 };
  // The panel starts at the same corner as the text box and is larger, so the text lies wholly on
  // it. Moved to `x: 6`, it no longer touches the box, which ends at 4.
  const panel = (color: string) => ({ ...box, w: 4, h: 2, fill: color });
  const { notes, slides } = await built(deck => {
    const slide = () => deck.addSlide();
    slide()
      .addShape('rect', panel('#102040'))
      .addText('Dark on dark', { ...box, color: '#222222' });
    slide()
      .addShape('rect', panel('#F0F0F0'))
      .addText('Light on light', { ...box, color: '#EEEEEE' });
    slide()
      .addShape('rect', panel('#102040'))
      .addText('Gray on dark', { ...box, color: '#AAAAAA' });
    slide()
      .addImage({ path: 'a.png', ...box })
      .addText('On a photo', { ...box, color: '#FFFFFF' });
    slide()
      .addShape('rect', { ...panel('#102040'), x: 6 })
      .addText('Beside it', { ...box, color: '#222222' });
    // The background is set after the text, so the color can't be settled when the text is added,
    // only once the slide is complete.
    slide().addText('By the design', box).setBackground({ color: '1F4E79' });
    slide().addShape('rect', { ...panel('1F4E79'), text: 'By the design', textOptions: {} });
  });
  // In each script the text is added last, so the last shape has the color in question.
  const colors = slides.map(({ shapes }) => shapes.at(-1)!.textLines![0]!.runs[0]!.color);
  assert.deepEqual(colors, [
    ...['#ffffff', '#000000', '#aaaaaa', '#ffffff', '#222222'],
    '#ffffff',
    '#ffffff',
  ]);
  // Only slides whose text got another color are reported. Gray on dark reads well enough, the
  // text on the photo keeps its white, and the text beside the panel keeps its dark gray.
  assert.deepEqual(
    notes.map(note => note.slice(0, 7)),
    ['Slide 1', 'Slide 2', 'Slide 6', 'Slide 7'],
  );
});

test('slides written as HTML have the project’s pictures, and charts with an apostrophe', async () => {
  const html = (inner: string) =>
    `<!DOCTYPE html><div class="slide-container" style="width:1280px;height:720px">${inner}</div>`;
  // The attribute stands in single quotes and the JSON goes in unescaped, so a straight apostrophe
  // in the title would end the attribute early for an ordinary HTML parser. The chart has to come
  // through all the same.
  const chart = (data: object) =>
    `<div style="height:300px" data-pptx-chart='${JSON.stringify({ type: 'column', ...data })}'></div>`;
  const { slides } = await built(deck => {
    deck.addHtmlSlide(
      html(`<img src="logo.png">${chart({ title: "Bob’s and Eve's", series: [{ values: [1, 2] }] })}`),
    );
  });
  const [picture, drawn, ...more] = slides[0]!.shapes.filter(shape => !shape.sourceLayer);
  assert.ok(picture?.imageData);
  assert.ok(drawn?.chartData);
  // Nothing else may be on the slide, such as a rest of the attribute that was taken for text.
  assert.deepEqual(more, []);
  const refused: readonly (readonly [string, RegExp])[] = [
    [chart({ series: [{ values: [1, 'many'] }] }), /“many” is no number/],
    ['<div data-pptx-chart="{x}"></div>', /JSON can’t be read/],
  ];
  for (const [inner, reason] of refused)
    await assert.rejects(
      built(deck => deck.addHtmlSlide(html(inner))),
      reason,
    );
});

test('charts are written in the color of the master’s text', async () => {
  const styles =
    '<p:txStyles><p:bodyStyle><a:lvl1pPr><a:defRPr><a:solidFill><a:srgbClr val="102030"/></a:solidFill></a:defRPr></a:lvl1pPr></p:bodyStyle></p:txStyles>';
  // Where the master has no text styles, the lookahead matches the empty place before its closing
  // tag, so the new ones are put in there.
  const file = withPart(slideFile(['']), 'ppt/slideMasters/slideMaster1.xml', text =>
    text.replace(/<p:txStyles.*?(?:<\/p:txStyles>|\/>)|(?=<\/p:sldMaster>)/s, styles),
  );
  const { builder } = await built(deck => deck.addSlide().addChart('column', [{ values: [1] }]), false, file);
  const chart = [...builder.parts.keys()].find(name => /charts\/chart\d*\.xml$/.test(name))!;
  const text = new TextDecoder().decode(builder.parts.get(chart));
  // The chart has the master's color itself with a change of brightness, not a reference to the
  // theme's text color.
  assert.match(text, /<a:srgbClr val="102030"><a:lumMod/);
  assert.doesNotMatch(text, /val="tx1"/);
});

test('each series of a chart has its own places, sizes and color', async () => {
  const { slides } = await built(deck => {
    const box = { x: 1, y: 1, w: 3, h: 3 };
    const one = { name: 'A', xValues: [1, 2], values: [5, 6], sizes: [1, 2] };
    // The second series has fewer points than the first and places of its own, so values borrowed
    // from the first would show.
    const other = { name: 'B', xValues: [7], values: [3], sizes: [9], color: 'FF0000' };
    deck
      .addSlide()
      .addChart('bubble', [one, other], box)
      .addChart('scatter', [one, other], box)
      .addChart('column', [{ values: [1] }, { values: [2], color: 'FF0000' }], {
        ...box,
        colors: ['00FF00'],
      });
  });
  const drawn = slides[0]!.shapes.flatMap(({ chartData }) =>
    (chartData?.chart?.groups ?? []).map(({ series }) =>
      series.map(({ xValues, values, sizes, look, marker }) => [
        ...[xValues, values, sizes].map(numbers => numbers?.join()),
        (look.fill ?? marker?.look.fill)?.color,
      ]),
    ),
  );
  assert.deepEqual(drawn, [
    [
      ['1,2', '5,6', '1,2', 'theme:accent1'],
      ['7', '3', '9', '#ff0000'],
    ],
    [
      ['1,2', '5,6', undefined, 'theme:accent1'],
      ['7', '3', undefined, '#ff0000'],
    ],
    [
      [undefined, '1', undefined, '#00ff00'],
      [undefined, '2', undefined, '#ff0000'],
    ],
  ]);
});
