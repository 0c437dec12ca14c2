import assert from 'node:assert/strict';
import { test } from 'node:test';
import { packageOf, relationships, slideFile, slideNamespaces } from '#test-support/office-file.ts';
import { parsePptx, parsePptxProgressive } from './parse-pptx.ts';

const box = '<a:off x="952500" y="0"/><a:ext cx="1905000" cy="952500"/>';
const shape = (id: number, inside: string, place = `<p:spPr><a:xfrm>${box}</a:xfrm></p:spPr>`) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Shape ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr>${place}${inside}</p:sp>`;
const text = (paragraphs: string, body = '<a:bodyPr/>') =>
  `<p:txBody>${body}<a:lstStyle/>${paragraphs}</p:txBody>`;
const firstSlide = (shapes: string, extra = {}) => parsePptx(slideFile([shapes], extra)).slides[0]!;

test('runs take what they leave open from paragraph, shape and deck', () => {
  const { shapes } = firstSlide(
    shape(
      2,
      `<p:txBody><a:bodyPr lIns="0" anchor="ctr"><a:normAutofit fontScale="90000"/></a:bodyPr>
      <a:lstStyle><a:lvl2pPr marL="952500" algn="r"><a:buAutoNum type="arabicPeriod"/><a:defRPr sz="2400" b="1"/></a:lvl2pPr></a:lstStyle>
      <a:p><a:pPr lvl="1"/><a:r><a:rPr lang="en-US"/><a:t>big</a:t></a:r><a:br/><a:r><a:rPr sz="1000" b="0"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill></a:rPr><a:t> small</a:t></a:r></a:p>
      <a:p><a:pPr lvl="1"/><a:r><a:t>next</a:t></a:r></a:p></p:txBody>`,
    ),
  );
  const [line, next] = shapes[0]!.textLines!;
  assert.equal(line!.text, 'big\v small');
  assert.deepEqual([line!.align, line!.marginLeftPt, line!.bulletNumberText], ['right', 75, '1.']);
  assert.equal(next!.bulletNumberText, '2.');
  const [big, small] = line!.runs;
  assert.deepEqual([big!.fontSize, big!.bold, big!.own?.fontSize], [24, true, undefined]);
  assert.deepEqual(
    [small!.fontSize, small!.bold, small!.color, small!.own?.fontSize],
    [10, false, 'theme:dk1', true],
  );
  assert.deepEqual(
    [shapes[0]!.marginLeftPt, shapes[0]!.verticalAlign, shapes[0]!.autoFitFontScale],
    [0, 'middle', 0.9],
  );
});

test('an inherited Wingdings bullet needs room', () => {
  const bullet = '<a:buFont typeface="Wingdings"/><a:buChar char="§"/>';
  const bulletOf = (level: string, own = '') => {
    const list = `<p:txBody><a:bodyPr/><a:lstStyle><a:lvl1pPr ${level}>${bullet}</a:lvl1pPr></a:lstStyle><a:p><a:pPr>${own}</a:pPr><a:r><a:t>x</a:t></a:r></a:p></p:txBody>`;
    return firstSlide(shape(2, list)).shapes[0]!.textLines![0]!.bulletChar;
  };
  assert.equal(bulletOf('marL="0" indent="0"'), undefined);
  assert.notEqual(bulletOf('marL="342900" indent="-342900"'), undefined);
  assert.notEqual(bulletOf('marL="0" indent="0"', bullet), undefined);
});

test('a placeholder takes place, fill and text style from layout and master', () => {
  const placeholder = (type: string, properties: string, body: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="9" name="Body"/><p:cNvSpPr/><p:nvPr><p:ph type="${type}" idx="1"/></p:nvPr></p:nvSpPr>${properties}${body}</p:sp>`;
  const tree = (shapes: string) => `<p:cSld><p:spTree>${shapes}</p:spTree></p:cSld>`;
  const master = `<p:sldMaster ${slideNamespaces}>${tree(placeholder('body', `<p:spPr><a:xfrm>${box}</a:xfrm><a:solidFill><a:srgbClr val="00FF00"/></a:solidFill><a:ln w="25400"><a:noFill/></a:ln></p:spPr>`, text('<a:p/>', '<a:bodyPr anchor="b"/>')))}
    <p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1"/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="rId1"/></p:sldLayoutIdLst>
    <p:txStyles><p:bodyStyle><a:lvl1pPr><a:defRPr sz="2800"/></a:lvl1pPr></p:bodyStyle></p:txStyles></p:sldMaster>`;
  const layout = `<p:sldLayout ${slideNamespaces}>${tree(placeholder('body', '<p:spPr/>', '<p:txBody><a:bodyPr/><a:lstStyle><a:lvl1pPr><a:defRPr i="1"/></a:lvl1pPr></a:lstStyle><a:p/></p:txBody>'))}</p:sldLayout>`;
  const line = '<a:ln><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></a:ln>';
  const turned = `<p:spPr><a:xfrm rot="2700000"/>${line}</p:spPr>`;
  const [body] = firstSlide(placeholder('body', turned, text('<a:p><a:r><a:t>Hi</a:t></a:r></a:p>')), {
    'ppt/slideMasters/slideMaster1.xml': master,
    'ppt/slideLayouts/slideLayout1.xml': layout,
  }).shapes;
  assert.deepEqual([body!.left, body!.width, body!.positionInherited], [75, 150, true]);
  assert.equal(body!.rotation, 45);
  assert.deepEqual([body!.fill?.color, body!.verticalAlign], ['#00ff00', 'bottom']);
  // Its own color is seen, although the master draws no line.
  assert.deepEqual(body!.outline, { widthPt: 2, color: '#ff0000' });
  assert.deepEqual([body!.fontSizePt, body!.fontItalic], [28, true]);
  assert.equal(body!.placeholderLevelStyles?.length, 9);
});

test('members of a turned and stretched group stand where they are seen', () => {
  const group = (transform: string) =>
    `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="5" name="Group"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm ${transform}>
    <a:off x="0" y="0"/><a:ext cx="3810000" cy="1905000"/><a:chOff x="0" y="0"/><a:chExt cx="1905000" cy="1905000"/></a:xfrm></p:grpSpPr>${shape(6, '', '<p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="952500" cy="952500"/></a:xfrm></p:spPr>')}</p:grpSp>`;
  const placed = (transform: string) => {
    const { left, top, width, height, rotation, flipH, parentGroupId } = firstSlide(group(transform))
      .shapes[1]!;
    return [left, top, width, height, rotation, flipH, parentGroupId];
  };
  assert.deepEqual(placed(''), [0, 0, 150, 75, undefined, undefined, 5]);
  assert.deepEqual(placed('flipH="1"'), [150, 0, 150, 75, undefined, true, 5]);
  assert.deepEqual(placed('rot="10800000"'), [150, 75, 150, 75, 180, undefined, 5]);
});

test('foreign prefixes, slides with extensions and missing parts change nothing for the others', () => {
  const renamed = `<x:sld xmlns:x="http://schemas.openxmlformats.org/presentationml/2006/main" xmlns:d="http://schemas.openxmlformats.org/drawingml/2006/main"><x:cSld><x:spTree><x:sp><x:nvSpPr><x:cNvPr id="3" name="Renamed"/><x:cNvSpPr/><x:nvPr/></x:nvSpPr><x:spPr><d:solidFill><d:srgbClr val="123456"/></d:solidFill></x:spPr></x:sp></x:spTree></x:cSld></x:sld>`;
  const truncated = `<p:sld ${slideNamespaces}><p:cSld><p:spTree>${shape(7, text('<a:p><a:r><a:t>rest</a:t></a:r></a:p>'))}<p:sp><p:nvSp`;
  const presentation = `<p:presentation ${slideNamespaces}><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="rId1"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="rId10"><p:extLst/></p:sldId><p:sldId id="257" r:id="rId11"/><p:sldId r:id="rId99" id="258"/></p:sldIdLst></p:presentation>`;
  const deck = parsePptx(
    slideFile(['', ''], {
      'ppt/slides/slide1.xml': renamed,
      'ppt/slides/slide2.xml': truncated,
      'ppt/presentation.xml': presentation,
      'ppt/_rels/presentation.xml.rels': relationships({
        rId1: ['slideMaster', 'slideMasters/slideMaster1.xml'],
        rId10: ['slide', '/ppt/slides/slide1.xml'],
        rId11: ['slide', 'slides/slide2.xml'],
        rId99: ['slide', 'slides/gone.xml'],
      }),
    }),
  );
  assert.equal(deck.slides[0]!.shapes[0]!.fill?.color, '#123456');
  assert.equal(deck.slides[1]!.shapes[0]!.textContent, 'rest');
  assert.deepEqual(
    [deck.slides[2]!.unreadable, deck.slides[2]!.index, deck.slides[2]!.sldId],
    ['missing', 2, 258],
  );
  assert.deepEqual(
    deck.damagedParts?.map(part => part.path),
    ['/ppt/slides/slide2.xml'],
  );
});

test('an object in the older form shows the picture of its drawing, whether that has a name or not', () => {
  const frame = (id: string) =>
    `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name=""/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="9525" cy="9525"/></p:xfrm><a:graphic><a:graphicData uri=""><p:oleObj spid="${id}"/></a:graphicData></a:graphic></p:graphicFrame>`;
  const drawn = (look: string) => `<v:shape ${look}><v:imagedata o:relid="rId1"/></v:shape>`;
  const names = 'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"';
  const file = slideFile([frame('_x1') + frame('_x2') + frame('_x3')], {
    'ppt/slides/_rels/slide1.xml.rels': relationships({ rId1: ['vmlDrawing', '../drawings/a.vml'] }),
    'ppt/drawings/a.vml': `<xml ${names}>${drawn('id="_x1"')}${drawn('id="Chart" o:spid="_x2"')}</xml>`,
    'ppt/drawings/_rels/a.vml.rels': relationships({ rId1: ['image', '../media/a.png'] }),
    'ppt/media/a.png': new Uint8Array([1]),
  });
  const pictures = parsePptx(file).slides[0]!.shapes.map(({ imageData }) => imageData !== undefined);
  assert.deepEqual(pictures, [true, true, false]);
});

test('ink of older programs lies over the shapes; other older shapes are pictures of something else', () => {
  const stroke = (inside: string) =>
    `<v:shape style="left:72pt;top:36pt;width:10pt;height:20pt" coordsize="10,20" path="m,l10,20e" filled="f" strokecolor="#7030a0" strokeweight="2pt">${inside}</v:shape>`;
  const { ink, shapes } = firstSlide(shape(2, ''), {
    'ppt/slides/_rels/slide1.xml.rels': relationships({
      rId1: ['vmlDrawing', '../drawings/vmlDrawing1.vml'],
    }),
    'ppt/drawings/vmlDrawing1.vml': `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office">${stroke('<o:ink/>')}${stroke('')}</xml>`,
  });
  assert.deepEqual([shapes.length, ink?.length], [1, 1]);
  const { left, top, width, height, outline, sourceLayer } = ink![0]!;
  assert.deepEqual([left, top, width, height], [72, 36, 10, 20]);
  assert.deepEqual([outline?.color, sourceLayer], ['#7030a0', 'ink']);
});

test('an organization chart of an older program shows its boxes, with their texts', () => {
  const letters = new Uint8Array([0xf, 0, 0x22, 0x10, 10, 0, 0, 0, 0, 0, 0xa8, 0x0f, 2, 0, 0, 0, 72, 105]);
  const box = (more: string) =>
    `<v:rect style="left:100;top:50;width:200;height:100" ${more}><p:textdata id="rId1"/></v:rect>`;
  const line = '<v:shape style="left:300;top:50;width:100;height:100;rotation:270;flip:x"/>';
  const chart = `<v:group id="_s1" coordorigin="0,0" coordsize="1000,500">${box('')}${box('type="#_x0000_t75"')}${line}</v:group>`;
  const frame =
    '<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="D"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="95250"/><a:ext cx="9525000" cy="4762500"/></p:xfrm><a:graphic><a:graphicData uri=""><com:legacyDrawing xmlns:com="c" spid="_s1"/></a:graphicData></a:graphic></p:graphicFrame>';
  const { shapes } = firstSlide(frame, {
    'ppt/slides/_rels/slide1.xml.rels': relationships({ rId1: ['vmlDrawing', '../drawings/a.vml'] }),
    'ppt/drawings/a.vml': `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:p="p">${chart}</xml>`,
    'ppt/drawings/_rels/a.vml.rels': relationships({ rId1: ['legacyDiagramText', 'text.bin'] }),
    'ppt/drawings/text.bin': letters,
  });
  const drawn = shapes.map(({ left, top, width, height, textContent }) => [
    left,
    top,
    width,
    height,
    textContent,
  ]);
  assert.deepEqual(drawn, [
    [0, 7.5, 750, 375, ''],
    [75, 45, 150, 75, 'Hi'],
    [225, 45, 75, 75, ''],
  ]);
  // Mirrored after it was turned: turned the other way for those who mirror first.
  assert.deepEqual([shapes[2]!.rotation, shapes[2]!.flipH], [90, true]);
});

test('zooms, add-ins and what only another program knows show the pictures that are kept of them', () => {
  const named = (element: string, name: string) =>
    `<p:nv${element}Pr><p:cNvPr id="3" name="${name}"/><p:cNv${element}Pr/><p:nvPr/></p:nv${element}Pr>`;
  const frame = (name: string, content: string) =>
    `<p:graphicFrame>${named('GraphicFrame', name)}<p:xfrm>${box}</p:xfrm><a:graphic><a:graphicData uri="z"><z:${content} xmlns:z="z"/></a:graphicData></a:graphic></p:graphicFrame>`;
  const picture = `<p:pic>${named('Pic', 'Picture')}<p:blipFill/><p:spPr><a:xfrm>${box}</a:xfrm></p:spPr></p:pic>`;
  const both = (choice: string) =>
    `<mc:AlternateContent xmlns:mc="mc"><mc:Choice Requires="z">${choice}</mc:Choice><mc:Fallback>${picture}</mc:Fallback></mc:AlternateContent>`;
  const unheardOf = both(frame('Game', 'game')).replace('Requires', 'xmlns:z="urn:another-program" Requires');
  const { shapes } = firstSlide(
    both(frame('Zoom', 'sldZm')) + both(frame('Poll', 'webextensionref')) + unheardOf,
  );
  assert.deepEqual(
    shapes.map(({ name, shapeType }) => [name, shapeType]),
    [
      ['Zoom', 'PICTURE'],
      ['Poll', 'PICTURE'],
      ['Picture', 'PICTURE'],
    ],
  );
});

test('equations keep their markup, and diagrams show what was last drawn', () => {
  const equation = '<m:oMath><m:r><m:t>x+1</m:t></m:r></m:oMath>';
  const math =
    'xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main" xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  const mathShape = shape(4, text(`<a:p><a:r><a:t>so </a:t></a:r><a14:m ${math}>${equation}</a14:m></a:p>`));
  const frame = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="D"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="952500" y="0"/><a:ext cx="952500" cy="952500"/></p:xfrm><a:graphic><a:graphicData uri="diagram"><dgm:relIds xmlns:dgm="d" r:dm="rId2"/></a:graphicData></a:graphic></p:graphicFrame>`;
  const { shapes } = firstSlide(
    `<mc:AlternateContent xmlns:mc="mc"><mc:Choice Requires="a14">${mathShape}</mc:Choice><mc:Fallback/></mc:AlternateContent>${frame}`,
    {
      'ppt/slides/_rels/slide1.xml.rels': relationships({
        rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
        rId2: ['diagramData', '../diagrams/data1.xml'],
        rId3: ['diagramDrawing', '../diagrams/drawing1.xml'],
      }),
      'ppt/diagrams/data1.xml': '<dgm:dataModel xmlns:dgm="d"/>',
      'ppt/diagrams/drawing1.xml': `<dsp:drawing xmlns:dsp="s" xmlns:a="a"><dsp:spTree><dsp:sp modelId="{7}"><dsp:nvSpPr><dsp:cNvPr id="0" name=""/></dsp:nvSpPr><dsp:spPr><a:xfrm><a:off x="9525" y="0"/><a:ext cx="95250" cy="95250"/></a:xfrm></dsp:spPr></dsp:sp></dsp:spTree></dsp:drawing>`,
    },
  );
  assert.deepEqual(
    shapes[0]!.textLines![0]!.runs.map(run => [
      run.text,
      run.equation?.replaceAll(/ xmlns:\w+="[^"]+"/g, ''),
    ]),
    [
      ['so ', undefined],
      ['x+1', equation],
    ],
  );
  const drawn = shapes[2]!;
  assert.deepEqual(
    [drawn.left, drawn.width, drawn.parentGroupId, drawn.smartArtShapeModelId],
    [75.75, 7.5, 5, '{7}'],
  );
});

test('a diagram whose saved drawing is empty is laid out from its own parts', () => {
  const frame = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="D"/></p:nvGraphicFramePr><p:xfrm><a:off x="952500" y="0"/><a:ext cx="952500" cy="952500"/></p:xfrm><a:graphic><a:graphicData uri="diagram"><dgm:relIds xmlns:dgm="d" r:dm="rId2" r:lo="rId4"/></a:graphicData></a:graphic></p:graphicFrame>`;
  const { shapes } = firstSlide(frame, {
    'ppt/slides/_rels/slide1.xml.rels': relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['diagramData', '../diagrams/data1.xml'],
      rId3: ['diagramDrawing', '../diagrams/drawing1.xml'],
      rId4: ['diagramLayout', '../diagrams/layout1.xml'],
    }),
    'ppt/diagrams/data1.xml':
      '<dgm:dataModel xmlns:dgm="d"><dgm:pt modelId="0" type="doc"/><dgm:pt modelId="1"/><dgm:pt modelId="2"/><dgm:cxn srcId="0" destId="1"/><dgm:cxn srcId="0" destId="2" srcOrd="1"/></dgm:dataModel>',
    'ppt/diagrams/layout1.xml':
      '<dgm:layoutDef xmlns:dgm="d"><dgm:layoutNode name="all"><dgm:alg type="lin"/><dgm:forEach axis="ch" ptType="node"><dgm:layoutNode name="box"><dgm:alg type="tx"/><dgm:shape type="rect"/><dgm:presOf axis="self"/></dgm:layoutNode></dgm:forEach></dgm:layoutNode></dgm:layoutDef>',
    'ppt/diagrams/drawing1.xml': '<dsp:drawing xmlns:dsp="s"><dsp:spTree/></dsp:drawing>',
  });
  assert.deepEqual(
    shapes.slice(1).map(drawn => [drawn.left, drawn.width, drawn.parentGroupId]),
    [
      [75, 37.5, 5],
      [112.5, 37.5, 5],
    ],
  );
});

test('the first slides come early, and the rest completes to the same deck', () => {
  const file = slideFile(
    Array.from({ length: 6 }, (_, index) =>
      shape(index + 2, text(`<a:p><a:r><a:t>${index}</a:t></a:r></a:p>`)),
    ),
  );
  const progressive = parsePptxProgressive(file, { firstSlides: 2 });
  assert.deepEqual(
    progressive.data.slides.map(slide => slide.stub === true),
    [false, false, true, true, true, true],
  );
  const slides = progressive.data.slides.map((slide, index) =>
    slide.stub ? progressive.slideAt(index) : slide,
  );
  assert.deepEqual(progressive.complete(slides), parsePptx(file, { lazyLayouts: true }));
});

test('what is no presentation is refused in words', () => {
  assert.throws(() => parsePptx(packageOf({ 'a.txt': 'x' })), /missing \/_rels\/\.rels/);
  assert.throws(
    () => parsePptx(packageOf({ '_rels/.rels': relationships({ rId1: ['image', 'a.png'] }) })),
    /no officeDocument relationship/,
  );
});

test('a locked shape isn’t turned, and a gradient runs over all of a group that is turned', () => {
  const shape = (id: number, x: number, locks: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name=""/><p:cNvSpPr><a:spLocks ${locks}/></p:cNvSpPr><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="0"/><a:ext cx="200" cy="100"/></a:xfrm><a:grpFill/></p:spPr></p:sp>`;
  const stops =
    '<a:gs pos="0"><a:srgbClr val="000000"/></a:gs><a:gs pos="100000"><a:srgbClr val="FFFFFF"/></a:gs>';
  const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="2" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm rot="1800000"><a:off x="0" y="0"/><a:ext cx="600" cy="100"/><a:chOff x="0" y="0"/><a:chExt cx="600" cy="100"/></a:xfrm><a:gradFill><a:gsLst>${stops}</a:gsLst><a:lin ang="0"/></a:gradFill></p:grpSpPr>${shape(3, 0, 'noRot="1"')}${shape(4, 400, 'noMove="1"')}</p:grpSp>`;
  const { shapes } = firstSlide(group);
  const [first, second] = [3, 4].map(id => shapes.find(each => each.id === id)!);
  assert.deepEqual([first!.locks, second!.locks], [{ turn: true }, { move: true }]);
  const places = [first, second].map(each => each!.fill!.gradientCoordinateSpace!);
  assert.deepEqual(
    places.map(({ left, top, width }) => [left, top, width].map(value => Math.round(value * 100) / 100 + 0)),
    [
      [0, 0, 3],
      [-2, 0, 3],
    ],
  );
});
