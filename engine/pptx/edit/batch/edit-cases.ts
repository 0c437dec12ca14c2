// An edit of each kind on a small presentation, for the tests that run them all.
import type { DeckOperation } from './operation-kinds.ts';

/**
 * The union of the type names of all operations. Both the cases below and the tests take it from
 * DeckOperation, so a new kind there at once asks for a case here.
 */
export type Op = DeckOperation['type'];

/**
 * The tests set type and slideIndex 0 themselves, which is why edit leaves them out. They first
 * apply after alone and require that gives doesn't match yet, then apply after and the edit as one
 * batch and require that it does. A pattern must therefore show the change itself, not something
 * that the deck or the preparation already has. Where an edit removes something, the pattern has
 * the form ^((?!x).)*$ with the s flag, which matches only when x is nowhere in the whole text.
 */
export interface Case<Type extends Op> {
  /** Without it, the kind's own example is meant. */
  readonly edit?: Omit<Extract<DeckOperation, { type: Type }>, 'type' | 'slideIndex'>;
  /** Found in the parts of the saved file. */
  readonly gives: RegExp;
  /** What has to be done before it. */
  readonly after?: readonly DeckOperation[];
}

/**
 * Sizes are in EMU here, while the edits below count in points of 12700 EMU: 1905000 by 952500 is
 * 150 by 75 points. On the first slide Box 2 runs from 0 to 1905000 and Box 3 starts at 952500, so
 * they overlap by half a width, which gives the union in 'shape.merge' one connected outline. The
 * accent1 fill has to stay, since 'shape.clearFormatting' is proved by its absence between the two
 * names. The text goes in as it is and must already be paragraphs in XML.
 */
const box = (id: number, name: string, left: number, text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${left}" y="0"/><a:ext cx="1905000" cy="952500"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:schemeClr val="accent1"/></a:solidFill></p:spPr><p:txBody><a:bodyPr/>${text}</p:txBody></p:sp>`;
/**
 * One paragraph with a single run. The text isn't escaped, so it must not contain & or <. Some
 * patterns count on this exact run: 'text.format' expects lang="en-US" to stand before the new sz
 * and b, and 'deck.replaceText' expects the same language on the line break that it puts in.
 */
const p = (text: string) => `<a:p><a:r><a:rPr lang="en-US"/><a:t>${text}</a:t></a:r></a:p>`;

/** What stands on its two slides. */
export const slides = [
  box(2, 'Box 2', 0, p('One 2024') + p('two')) + box(3, 'Box 3', 952_500, p('three')),
  box(2, 'Other', 0, p('four')),
];

/** One white dot. */
const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mP8/x8AAwMCAO+ip1sAAAAASUVORK5CYII=';
/**
 * Two separate triangles in a 9 by 9 view: the first has its corners at (0,0), (4,0) and (4,4),
 * the second at (9,9), (5,9) and (5,5). 'picture.convertSvgToShape' looks for two custom
 * geometries, so the drawing needs both paths. btoa takes only characters up to U+00FF and throws
 * on others, which limits what may be written in the SVG.
 */
const drawing = btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path d="M0 0h4v4z"/><path d="M9 9h-4v-4z"/></svg>',
);

/**
 * The slide with Box 2 and Box 3, as slides are counted from 0. It is spread into each prepared
 * operation, because only the edit under test gets its slideIndex from the tests.
 */
const at = { slideIndex: 0 };
/**
 * In points, and several patterns follow from these numbers. The table below has two columns, so a
 * width of 600 in place of 300 makes each 300 points, the 3810000 EMU that 'shape.update' expects.
 * Its two rows share the height of 90, 45 points or 571500 EMU each, which 'table.cellText' still
 * expects after the frame has been made 200 high.
 */
const place = { left: 60, top: 60, width: 300, height: 90 };
/**
 * Later operations of the same batch reach the table as 'sales', so cases that prepare it must use
 * that name. Its size and letters matter to them: 'text.format' counts four runs of size 900, one
 * for each cell, and finds 'C' at row 1, column 0, as rows and columns count from 0.
 * 'table.structure' looks for three rows, one more than there are here.
 */
const table: DeckOperation = {
  type: 'table.insert',
  ...at,
  frameId: 'sales',
  table: {
    ...place,
    values: [
      ['A', 'B'],
      ['C', 'D'],
    ],
  },
};
/**
 * One series, Sales, with one category, Q1. 'animation.chart' first inserts this and then animates
 * the frame by the name 'growth', so the two must agree and keep that order. The patterns of the
 * cases that prepare it must not match a text that is already in it.
 */
const chart: DeckOperation = {
  type: 'chart.insert',
  ...at,
  frameId: 'growth',
  chart: {
    ...place,
    form: 'column',
    data: [
      ['', 'Sales'],
      ['Q1', 12],
    ],
  },
};
/**
 * The fraction is there to be seen: 'text.equationPictures' expects an m:f element from a/b.
 * 'text.updateEquation' replaces both letters by c and d, so that its pattern can't match the old
 * formula. The cases that change, remove or picture the equation find it by the id 'formula'.
 */
const equation: DeckOperation = {
  type: 'text.insertEquation',
  ...at,
  shapeId: 'formula',
  box: { left: 60, top: 200, width: 300, height: 50 },
  text: 'a/b',
};
/**
 * A function, since the workbook only arrives as an argument of editCases. The size decides two
 * patterns: 90 points give the 1143000 EMU that 'object.picture' looks for, and the height of 60
 * is 762000 EMU, so the 1524000 that 'worksheet.replace' expects for 120 can't be there before the
 * edit.
 */
const cellsOf = (workbook: string): DeckOperation => ({
  type: 'worksheet.insert',
  ...at,
  frameId: 'cells',
  worksheet: { workbook, preview: pixel, left: 9, top: 9, width: 90, height: 60 },
});
/**
 * Prepared for 'smartart.edit' and 'smartart.convert'; the latter names it by 'team'. The pattern
 * for the edit looks for Service, a text that the single item here doesn't have.
 */
const diagram: DeckOperation = {
  type: 'smartart.insert',
  ...at,
  frameId: 'team',
  box: place,
  layoutId: 'urn:kestro:diagrams:chart',
  items: [{ level: 0, text: 'Director' }],
};
/**
 * An entrance that starts on a click and lasts half a second. The shape is given by id, which may
 * also be a name asked for earlier in the batch, as with 'growth'. The preset number is what tells
 * two animations apart: 'animation.move' prepares 10 and then 1, moves place 1 to place 0, and
 * expects 1 to stand before 10.
 */
const appears = (shapeId: string, presetId: number): DeckOperation => ({
  type: 'animation.add',
  ...at,
  shapeId,
  presetClass: 'entr',
  presetId,
  presetSubtype: 0,
  start: 'onClick',
  durationMs: 500,
});
/**
 * The only animation in most of the cases that use it, so it has place 0 there. 'animation.path'
 * spreads it and changes only its class and preset, which keeps the shape, start and duration.
 */
const fades = appears('2', 10);
/**
 * Serves both as preparation and as the edit of 'media.insert'. There its type and slideIndex come
 * along with the rest, which does no harm because they equal what the tests set. The caption cases
 * find it by the id 'film'.
 */
const film: DeckOperation = {
  type: 'media.insert',
  ...at,
  shapeId: 'film',
  kind: 'video',
  // Whatever the bytes are: nobody decodes them here.
  clip: 'AAAAAAAAAAAAAAAAAAAAAA==',
  fileName: 'film.mp4',
  contentType: 'video/mp4',
};
/**
 * Takes the image as an argument, though both users pass the SVG drawing: one turns it into
 * shapes, the other replaces it by the dot and then expects no svgBlip within the picture. They
 * find it by the id 'picture'.
 */
const picture = (imageData: string): DeckOperation => ({
  type: 'shape.insert',
  ...at,
  shapeId: 'picture',
  shape: { ...place, shapeType: 'PICTURE', imageData, altText: 'A dot' },
});
const author = { name: 'Ann' };
/**
 * Two ids in braces that differ in the last digit, so that an answer can't be taken for the
 * comment that it belongs to. The cast is needed because map returns an array of unknown length.
 */
const [one, two] = [1, 2].map(digit => `{0A000000-0000-0000-0000-00000000000${digit}}`) as [string, string];
/**
 * The cases that answer, edit, resolve or move a comment name this one by its id. Its text matters
 * as well: 'comment.delete' is proved by Why? being gone, and 'comment.answer' expects the reply
 * to stand before it.
 */
const comment: DeckOperation = { type: 'comment.add', ...at, text: 'Why?', author, id: one };
/**
 * The first layout of the deck. The literal types from as const let it pass as a target, where
 * kind must be 'master' or 'layout'. 'master.reorderLayouts' puts the second layout before it.
 */
const layout = { kind: 'layout', partPath: '/ppt/slideLayouts/slideLayout1.xml' } as const;
const master = { kind: 'master', partPath: '/ppt/slideMasters/slideMaster1.xml' } as const;
/**
 * A name planned for a master, not necessarily the path that it gets in the file. Later operations
 * are led from it to the real part, but only within the same batch, so whoever uses it must have
 * the master made first.
 */
const copy = '/ppt/planned/Copy.xml';
/**
 * Gives the deck a second master for the cases that delete or reorder masters. Its name ends up on
 * the theme, so 'master.delete' can require that name="Copy" is nowhere in the saved file.
 */
const secondMaster: DeckOperation = {
  type: 'master.duplicate',
  ...at,
  target: master,
  name: 'Copy',
  copyPartPath: copy,
};
/**
 * Matches only inside Box 2: the lookahead stops at the first </p:sp>, so the same markup in Box 3
 * doesn't count. With '<a:srgbClr val="336699"', a recolouring that reached only Box 3 would fail.
 * The argument is the source of a regular expression, so its special signs need escaping. The s
 * flag lets the dot pass over line breaks.
 */
const ofShape2 = (inside: string) => new RegExp(`name="Box 2"((?!</p:sp>).)*${inside}`, 's');

/** A kind that isn't here doesn't compile. `deck` and `workbook` are whole files, in Base64. */
export const editCases = (
  deck: string,
  workbook: string,
): { readonly [Type in Op]: Case<Type> | readonly Case<Type>[] } => ({
  'deck.sections': { gives: /name="Start".*<p14:sldId id="256"\/>.*name="Rest"/s },
  'deck.customShows': { gives: /<p:custShow name="Short" id="0"><p:sldLst><p:sld [^>]*r:id="rId11"\/>/ },
  'tags.change': [
    {
      gives:
        /<p:custDataLst><p:tags [^>]*r:id="rId\d+"\/><\/p:custDataLst>.*name="SOURCE" val="Budget\.xlsx"/s,
    },
    {
      edit: { of: 'presentation', tags: { OWNER: 'R&D' } },
      gives: /<p:custDataLst>.*name="OWNER" val="R&amp;D"/s,
    },
  ],
  'deck.footers': {
    after: [
      {
        type: 'shape.insert',
        ...at,
        target: layout,
        shapeId: '90',
        shape: {
          shapeType: 'PLACEHOLDER',
          placeholder: { type: 'ftr', index: 11 },
          ...place,
          textContent: '-',
        },
      },
      {
        type: 'shape.insert',
        ...at,
        target: layout,
        shapeId: '91',
        shape: {
          shapeType: 'PLACEHOLDER',
          placeholder: { type: 'dt', index: 10 },
          ...place,
          textContent: '-',
        },
      },
      {
        type: 'shape.insert',
        slideIndex: 1,
        shape: { shapeType: 'TEXT_BOX', ...place, textContent: 'Hallo', lang: 'de-DE' },
      },
    ],
    edit: { text: 'Sales 2027', date: true },
    gives:
      /slide1\.xml\n.*type="datetime1"><a:rPr lang="(\w+-\w+)".*>Sales 2027<.*slide2\.xml\n.*lang="de-DE".*type="datetime1"><a:rPr lang="\1".*>Sales 2027</s,
  },
  'presentation.pageFooters': { gives: />Draft<.*>Sales</s },
  'presentation.viewState': { edit: { lastView: 'sldSorterView' }, gives: /lastView="sldSorterView"/ },
  'presentation.readOnlyRecommended': { edit: { enabled: true }, gives: /readOnlyRecommended/ },
  'presentation.notesSize': { edit: { cx: 7_000_000, cy: 9_000_000 }, gives: /<p:notesSz cx="7000000"/ },
  'deck.replaceFonts': {
    after: [{ type: 'text.format', ...at, shapeId: '2', family: 'Calibri' }],
    edit: { from: 'Calibri', to: 'Georgia' },
    gives: /typeface="Georgia"/,
  },
  'presentation.guides': {
    edit: { guides: [{ orientation: 'horizontal', position: 72 }] },
    gives: /<p15:guide [^>]*orient="horz"/,
  },
  'presentation.show': { gives: /<p:showPr [^>]*loop="1"[^>]*><p:kiosk\/>/ },
  'deck.ensureNotesMaster': { edit: {}, gives: /<p:notesMaster / },
  'presentation.ensureHandoutMaster': { edit: {}, gives: /<p:handoutMaster / },
  'presentation.slideSize': { gives: /<p:sldSz cx="9144000" cy="6858000"/ },
  'presentation.properties': { gives: />Plan<\/dc:title>/ },
  'deck.applyTheme': { gives: /<a:accent1><a:srgbClr val="1F4E79"\/>.*<a:latin typeface="Georgia"/s },
  'master.create': {
    edit: { target: { kind: 'master', partPath: copy }, name: 'Second' },
    gives: /<a:theme [^>]*name="Second"/,
  },
  'master.duplicate': { edit: { target: master, name: 'Copy' }, gives: /<a:theme [^>]*name="Copy"/ },
  'master.delete': {
    after: [secondMaster],
    edit: { target: { kind: 'master', partPath: copy } },
    gives: /^((?!name="Copy").)*$/s,
  },
  'master.rename': { edit: { target: layout, name: 'Plain' }, gives: /<p:cSld name="Plain">/ },
  'master.reorderLayouts': {
    edit: { orderedPartPaths: ['/ppt/slideLayouts/slideLayout2.xml', layout.partPath] },
    gives: /<p:sldLayoutIdLst><p:sldLayoutId id="\d+" r:id="(?!rId1")/,
  },
  'presentation.reorderMasters': {
    after: [secondMaster],
    edit: { orderedPartPaths: [copy, master.partPath] },
    gives: /<p:sldMasterIdLst><p:sldMasterId id="\d+" r:id="(?!rId1")/,
  },
  'master.insertLayout': { edit: { target: master, name: 'Mine' }, gives: /<p:cSld name="Mine">/ },
  'layout.insertPlaceholder': {
    edit: { target: layout, placeholder: 'picture', ...place },
    gives: /<p:ph type="pic"/,
  },
  'deck.insertSlide': { gives: />Findings<.*>First point<.*>Second point</s },
  'deck.duplicateSlide': { edit: {}, gives: /(>three<.*){2}/s },
  'deck.deleteSlides': { gives: /^((?!>four<).)*$/s },
  'deck.reorderSlides': { gives: /<p:sldIdLst><p:sldId id="257"/ },
  'deck.changeLayout': { gives: /slide1\.xml\.rels\n((?!\.rels\n).)*slideLayout2\.xml/s },
  'deck.reuseSlides': {
    edit: { sourcePackage: deck, slideIndexes: [0], keepSourceFormatting: false },
    gives: /(>three<.*){2}/s,
  },
  'deck.acceptRevisions': {
    edit: { sourcePackage: deck, revisions: [{ id: 'slide-:257' }] },
    gives: /^((?!>four<).)*$/s,
  },
  'slide.reset': {
    after: [
      { type: 'deck.changeLayout', ...at, layoutIndex: 1 },
      { type: 'shape.update', ...at, shapeId: '4', updates: { left: 5 } },
    ],
    edit: {},
    gives: /^((?!<a:off x="63500").)*$/s,
  },
  'slide.background': { gives: /<p:bgPr><a:solidFill><a:schemeClr val="accent1"\/>/ },
  'slide.backgroundStyle': { edit: { idx: 1002, color: 'bg2' }, gives: /<p:bgRef idx="1002"/ },
  'slide.recolor': { edit: { color: '#336699' }, gives: ofShape2('<a:srgbClr val="336699"') },
  'slide.fixColors': { gives: ofShape2('<a:srgbClr val="336699"') },
  'slide.hidden': { edit: { hidden: true }, gives: /<p:sld [^>]*show="0"/ },
  'slide.masterShapes': { edit: { hidden: true }, gives: /<p:sld [^>]*showMasterSp="0"/ },
  'slide.resetColorOverride': { edit: {}, gives: /^((?!overrideClrMapping).)*$/s },
  'slide.notes': { gives: /<p:notes .*>Thank the team\.</s },
  'slide.transition': { gives: /<p:transition [^>]*><p:fade\/>/ },
  'animation.add': [
    { gives: /presetID="10" presetClass="entr"/ },
    {
      edit: { shapeId: '2', presetClass: 'entr', presetId: 2, start: 'onClick', durationMs: 500 },
      gives: /presetSubtype="4".*1\+#ppt_h\/2/,
    },
  ],
  'animation.change': [
    { after: [fades], gives: /delay="300"/ },
    { after: [fades], edit: { places: [0], presetId: 22 }, gives: /presetID="22".*wipe\(/ },
  ],
  'animation.path': {
    after: [
      {
        ...(fades as Extract<DeckOperation, { type: 'animation.add' }>),
        presetClass: 'path',
        presetId: 42,
      },
    ],
    edit: {
      place: 0,
      path: 'M 0 0 L 0.5 0.5 E',
      pointTypes: 'AA',
      rotation: 0,
      rotationCenter: { x: 0, y: 0 },
    },
    gives: /path="M 0 0 L 0\.5 0\.5/,
  },
  'animation.text': { after: [fades], edit: { place: 0, by: 1 }, gives: /<p:bldP [^>]*build="p"/ },
  'animation.chart': {
    after: [chart, appears('growth', 10)],
    edit: { place: 0, by: 'category', withAxes: false },
    gives: /<a:bldChart bld="category"/,
  },
  'animation.remove': { after: [fades], gives: /^((?!presetID).)*$/s },
  'animation.move': {
    after: [fades, appears('3', 1)],
    edit: { from: 1, to: 0 },
    gives: /presetID="1" .*presetID="10" /s,
  },
  'animation.trigger': { after: [fades], gives: /nodeType="interactiveSeq"/ },
  'comment.add': { gives: /Is this still true\?/ },
  'comment.answer': {
    after: [comment],
    edit: { commentId: one, text: 'Because.', author, id: two },
    gives: /<p188:reply .*>Because\.<.*>Why\?</s,
  },
  'comment.edit': { after: [comment], edit: { commentId: one, text: 'How?' }, gives: /How\?/ },
  'comment.resolve': {
    after: [comment],
    edit: { commentId: one, resolved: true },
    gives: /status="resolved"/,
  },
  'comment.move': {
    after: [comment],
    edit: { commentId: one, place: { left: 10, top: 10 } },
    gives: /<p188:pos x="127000" y="127000"\/>/,
  },
  'comment.delete': { after: [comment], edit: {}, gives: /^((?!Why\?).)*$/s },
  'shape.insert': { gives: /txBox="1".*>Source: survey</s },
  'shape.update': [
    { gives: ofShape2('<a:srgbClr val="DDEBF7"') },
    // Columns and rows go with their table.
    {
      after: [table],
      edit: { shapeId: 'sales', updates: { width: 600 } },
      gives: /<a:gridCol w="3810000"/,
    },
    {
      edit: { shapeId: '2', updates: { geometryPaths: ['M0 0L1 0 1 1Z', 'M0 0H1V1Z'] } },
      gives:
        /(?:<a:path [^>]*><a:moveTo>(?:(?!a:path).)*<a:lnTo>(?:(?!a:path).)*<a:lnTo>(?:(?!a:path).)*<a:close\/><\/a:path>){2}/,
    },
  ],
  'shape.delete': { edit: { shapeId: '3' }, gives: /^((?!>three<).)*$/s },
  'shape.hyperlink': { gives: /name="Box 2"><a:hlinkClick .*Target="https:\/\/example\.com/s },
  'shape.setDefault': { edit: { shapeId: '2', kind: 'shape' }, gives: /<a:spDef>/ },
  'shape.bwMode': { edit: { shapeId: '2', mode: 'gray' }, gives: ofShape2('bwMode="gray"') },
  'shape.clearFormatting': { gives: /name="Box 2"((?!solidFill).)*name="Box 3"/s },
  'shape.arrange': { edit: { shapeId: '2', move: 'front' }, gives: /name="Box 3".*name="Box 2"/s },
  'slide.orderShapes': { gives: /name="Box 3".*name="Box 2"/s },
  'shape.group': { gives: /<p:grpSp>.*name="Box 2".*name="Box 3".*<\/p:grpSp>/s },
  'shape.ungroup': {
    after: [{ type: 'shape.group', ...at, shapeIds: ['2', '3'], groupId: 'both' }],
    edit: { shapeId: 'both' },
    gives: /^((?!<p:grpSp>).)*$/s,
  },
  'shape.transfer': {
    after: [{ type: 'shape.group', ...at, shapeIds: ['2', '3'], groupId: 'both' }],
    edit: {
      shapeId: '3',
      parentGroupId: null,
      geometry: { ...place, rotation: 0, flipH: false, flipV: false },
    },
    gives: /<\/p:grpSp>.*name="Box 3"/s,
  },
  'connector.type': {
    after: [
      {
        type: 'shape.insert',
        ...at,
        shapeId: 'line',
        shape: { ...place, shapeType: 'LINE', autoShapeType: 'straightConnector1' },
      },
    ],
    edit: { shapeId: 'line', connectorType: 'curved' },
    gives: /prst="curvedConnector3"/,
  },
  'shape.freeform': {
    edit: {
      action: 'insert',
      paths: [
        {
          start: { x: 0, y: 0 },
          closed: true,
          segments: [
            { kind: 'line', to: { x: 9000, y: 0 } },
            { kind: 'line', to: { x: 0, y: 9000 } },
          ],
        },
      ],
    },
    gives: /<a:custGeom>.*<a:close\/>/s,
  },
  'ink.insert': {
    edit: {
      strokes: [
        [
          { x: 0, y: 0 },
          { x: 36_000, y: 72_000 },
        ],
      ],
      pen: { color: '#C00000', widthPt: 2 },
    },
    gives: /<p:contentPart .*<mc:Fallback><p:sp>.*C00000/s,
  },
  'shape.sketch': { edit: { shapeId: '2', style: 'freehand' }, gives: ofShape2('lineSketch') },
  'shape.merge': {
    edit: { shapeIds: ['2', '3'], mode: 'union' },
    gives: /^((?!name="Box 3").)*<a:custGeom>((?!name="Box 3").)*$/s,
  },
  'shape.clone': { gives: /(>One 2024<.*){2}/s },
  'shape.promote': {
    after: [
      {
        type: 'shape.insert',
        ...at,
        target: layout,
        shapeId: 'logo',
        shape: { ...place, shapeType: 'TEXT_BOX', textContent: 'Logo' },
      },
    ],
    edit: { sourceShapeId: '2', layer: 'layout' },
    gives: /(>Logo<.*){2}/s,
  },
  'picture.convertSvgToShape': {
    after: [picture(drawing)],
    edit: { shapeId: 'picture' },
    gives: /^((?!<p:pic>).)*(<a:custGeom>((?!<p:pic>).)*){2}$/s,
  },
  'picture.insert': {
    edit: { left: 60, top: 40, width: 90, data: pixel, altText: 'A dot' },
    gives: /<p:cNvPr [^>]*descr="A dot".*<a:ext cx="1143000" cy="1143000"\/>/s,
  },
  'picture.replace': {
    after: [picture(drawing)],
    edit: { shapeId: 'picture', imageData: pixel },
    gives: /<p:pic>((?!svgBlip).)*<\/p:pic>/s,
  },
  'media.insert': {
    edit: film as Extract<DeckOperation, { type: 'media.insert' }>,
    gives: /<a:videoFile /,
  },
  'media.playback': { after: [film], gives: /<p:cMediaNode vol="50000"/ },
  'media.addCaptions': {
    after: [film],
    edit: { shapeId: 'film', vtt: 'WEBVTT', label: 'English', lang: 'en' },
    gives: /English/,
  },
  'media.removeCaptions': {
    after: [
      film,
      { type: 'media.addCaptions', ...at, shapeId: 'film', vtt: 'WEBVTT', label: 'English', lang: 'en' },
    ],
    edit: { shapeId: 'film' },
    gives: /^((?!trackLst).)*$/s,
  },
  'deck.replaceText': [
    { gives: />One 2025</ },
    {
      edit: { find: 'One ', replacement: 'One\v' },
      gives: />One<\/a:t><\/a:r><a:br><a:rPr lang="en-US"\/><\/a:br><a:r>.*?>2024</,
    },
  ],
  'shape.textLines': { edit: { shapeId: '2', lines: [{ text: 'new' }] }, gives: ofShape2('>new<') },
  'shape.translationOverflow': {
    edit: { shapeId: '2', counts: { originalCharCount: 4, translatedCharCount: 40 } },
    gives: ofShape2('"40"'),
  },
  'frame.texts': { after: [chart], gives: />Umsatz</ },
  'shape.text': [
    { gives: />Sales <.*<a:srgbClr val="C00000"\/>.*>rose</s },
    { edit: { shapeId: '2', runs: [{ text: 'Sales\vrose' }] }, gives: />Sales<\/a:t><\/a:r><a:br>.*>rose</ },
    {
      after: [
        { type: 'shape.text', ...at, shapeId: '2', runs: [{ text: 'red', font: { color: '#C00000' } }] },
      ],
      edit: { shapeId: '2', runs: [{ text: 'plain', font: { color: null } }] },
      gives: /^((?!C00000).)*$/s,
    },
  ],
  'text.field': { edit: { shapeId: '3', field: 'slidenum' }, gives: /<a:fld [^>]*type="slidenum"/ },
  'text.language': { gives: ofShape2('lang="en-GB"') },
  'text.misspelt': {
    edit: { texts: [{ shapeId: '2', paragraphs: [{ paragraph: 1, misspelt: [{ start: 0, end: 3 }] }] }] },
    gives: /err="1"/,
  },
  'text.insertEquation': {
    gives: /Requires="a14".*<m:oMathPara.*<m:rad>.*<mc:Fallback>.*√\(.*<\/mc:AlternateContent>/s,
  },
  'text.updateEquation': {
    after: [equation],
    edit: { shapeId: 'formula', text: '\\frac{c}{d}', syntax: 'latex' },
    gives: /<m:den>.*>𝑑<.*<mc:Fallback>.*>c\/d</s,
  },
  'text.removeEquation': {
    after: [equation],
    edit: { shapeId: 'formula' },
    gives: /^((?!oMath|AlternateContent).)*$/s,
  },
  'text.equationPictures': {
    after: [equation],
    edit: {
      pictures: [
        { shapeId: 'formula', picture: pixel, insets: { left: 0.1, top: 0, right: 0.1, bottom: 0 } },
      ],
    },
    gives:
      /<m:f>.*<mc:Fallback>.*noTextEdit="1".*<a:blipFill>.*<a:fillRect l="10000" r="10000"\/>.*<a:noFill\/>/s,
  },
  'text.list': {
    edit: { shapeId: '2', paragraphs: [0, 1], list: { kind: 'number', scheme: 'arabicPeriod' } },
    gives: /(<a:buAutoNum type="arabicPeriod"\/>.*){2}/s,
  },
  'text.direction': { gives: ofShape2('rtl="1"') },
  'text.format': [
    { after: [table], edit: { shapeId: 'sales', size: 9 }, gives: /(?:sz="900".*){4}/s },
    {
      edit: { shapeId: '2', within: 'two', bold: true, size: 30, color: '#C00000' },
      gives:
        />One 2024<.*<a:rPr lang="en-US" sz="3000" b="1"><a:solidFill><a:srgbClr val="C00000"\/>.*>two</s,
    },
    {
      after: [table],
      edit: { shapeId: 'sales', cell: { row: 1, column: 0 }, italic: true },
      gives: /<a:tbl>.*i="1".*>C</s,
    },
  ],
  'text.setParagraphs': {
    edit: { shapeId: '2', paragraphs: [1, 1], align: 'center', lines: 1.5, after: 6 },
    gives:
      />One 2024<.*<a:pPr algn="ctr"><a:lnSpc><a:spcPct val="150000"\/><\/a:lnSpc><a:spcAft><a:spcPts val="600"\/>/s,
  },
  'text.toggleList': [
    {
      edit: { shapeId: '2', list: 'bullet' },
      gives:
        /(<a:pPr marL="285750" indent="-285750"><a:buFont typeface="Arial"\/><a:buChar char="•"\/>.*){2}/s,
    },
    {
      after: [{ type: 'text.toggleList', ...at, shapeId: '2', list: 'number' }],
      edit: { shapeId: '2', list: 'number' },
      gives: /^((?!<a:buAutoNum).)*$/s,
    },
  ],
  'text.moveLevel': {
    after: [{ type: 'text.toggleList', ...at, shapeId: '2', list: 'bullet' }],
    edit: { shapeId: '2', paragraphs: [1, 1], to: 'in' },
    gives: /<a:pPr marL="742950" indent="-285750" lvl="1">/,
  },
  'table.insert': { gives: /<a:tbl>.*>Quarter<.*>12</s },
  'table.values': [
    { after: [table], gives: />Quarter<.*>15</s },
    { after: [table], edit: { frameId: 'sales', values: [['new', null]] }, gives: />new</ },
  ],
  'table.geometry': { after: [table], gives: /<a:tr h="508000">/ },
  'table.structure': { after: [table], gives: /(<a:tr .*){3}/s },
  'table.divideCell': { after: [table], gives: /gridSpan="2".*hMerge="1"/s },
  'table.properties': { after: [table], gives: /<a:tblPr [^>]*firstCol="1"/ },
  'table.cellText': [
    {
      after: [table],
      edit: { frameId: 'sales', cells: [{ row: 1, column: 1, lines: [{ text: 'new' }] }] },
      gives: />C<.*>new</s,
    },
    {
      after: [table],
      edit: { frameId: 'sales', cells: [], height: 200 },
      gives: /cy="2540000"(.*<a:tr h="571500">){2}/s,
    },
  ],
  'table.cellStyle': { after: [table], gives: /<a:tcPr [^>]*anchor="ctr".*<a:schemeClr val="accent2"\/>/s },
  'smartart.insert': { gives: /<dgm:relIds.*<a:t>Director</s },
  'smartart.edit': { gives: /<a:t>Service<\/a:t>/, after: [diagram] },
  'smartart.convert': {
    edit: { shapeId: 'team', to: 'shapes' },
    gives: /<p:grpSp>.*name="Diagram/s,
    after: [diagram],
  },
  'smartart.fromText': {
    gives: /<p:nvGraphicFramePr><p:cNvPr [^>]*name="Box 2"(?=.*<a:t>One 2024<)(?=.*<a:t>two<)/s,
  },
  'chart.insert': { gives: /<c:title>.*>Sales by quarter<.*<c:barDir val="col"\/>.*<c:v>15<\/c:v>/s },
  'chart.data': { after: [chart], gives: /<c:title>.*>Growth</s },
  'worksheet.insert': {
    edit: { worksheet: { workbook, preview: pixel, left: 9, top: 9, width: 90, height: 60 } },
    gives: /progId="Excel\.Sheet\.12"/,
  },
  'worksheet.replace': {
    after: [cellsOf(workbook)],
    edit: { frameId: 'cells', workbook, preview: pixel, width: 90, height: 120 },
    gives: /<a:ext cx="1143000" cy="1524000"\/>/,
  },
  'object.picture': {
    after: [cellsOf(workbook)],
    edit: { frameId: 'cells' },
    gives: /<a:picLocks noChangeAspect="1"\/>.*r:embed=.*cx="1143000"/s,
  },
});
