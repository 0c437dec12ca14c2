/*
 * Runs the formatting command on small Word documents and checks the result by reading the package
 * back, so writer and reader are tested against each other. Some drawings stand in the newer
 * markup, some in VML alone and some in both, since a change has to reach every stored version or
 * drop the one that can't show it. The helper that opens a body looks its drawings up afresh on
 * each call, because every step gives the session another document. Later tests cover turned
 * shapes, text boxes, hidden shapes and groups, down to the room kept around a drawing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type DrawingPlace, drawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { insertPicture } from '#docx/edit/objects/pictures/new-picture.ts';
import { hiddenDrawings } from '#docx/edit/objects/place/hide-drawing.ts';
import { moveDrawing } from '#docx/edit/objects/place/move-drawing.ts';
import { deleteDrawing } from '#docx/edit/objects/place/relocate-drawing.ts';
import { insertShape } from '#docx/edit/objects/shapes/new-shape.ts';
import { turnDrawing } from '#docx/edit/objects/size-and-turn.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { wordFile } from '#test-support/office-file.ts';
import { formatObjects } from './format-objects.ts';
import { objectFormat } from './object-format.ts';

/**
 * Kept as base64 text because a picture fill takes its image data in that form, while inserting a
 * picture takes the bytes.
 */
const pixel =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const bytes = Uint8Array.from(atob(pixel), each => each.charCodeAt(0));

/**
 * Applies to shapes and pictures alike. The width differs from both inserted sizes, and the angle
 * brackets in the alt text come back unchanged only if they are escaped in the XML and read back
 * again.
 */
const look: FormatChange = {
  name: 'Frame',
  altText: 'A <frame>',
  aspectRatioLocked: true,
  widthPt: 90,
  rotation: 30,
  autoShapeType: 'roundRect',
  shapeAdjustments: { adj: 30000 },
  fill: {
    type: 'gradient',
    gradientAngle: 45,
    gradientStops: [
      { position: 0, color: 'theme:accent1' },
      { position: 1, color: '#ffffff' },
    ],
  },
  outline: { color: 'theme:dk1', widthPt: 3, dashStyle: 'dash', tailEnd: { type: 'triangle' } },
  glow: { color: '#ff0000', radiusPt: 4, opacity: 0.5 },
  softEdgeRadiusPt: 2,
};
/**
 * Apart from the look because of the two inserted objects only the shape has text to set margins
 * for.
 */
const text: FormatChange = { marginLeftPt: 20, verticalAlign: 'bottom' };

/**
 * Serves drawings in the first paragraph only, as the places are asked for with paragraph 0.
 */
function opened(body: string) {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  // Images come before text boxes here, whatever their order in the text, and an index passed to
  // the format helper counts in that order. The set leaves one place for an object that is listed
  // more than once, such as a group with several members.
  const places = (): DrawingPlace[] => {
    const { images, textBoxes } = parseDocx(session.document.package.toBytesView());
    const ids = new Set([...images, ...textBoxes].map(({ source }) => source.objectId!));
    return [...ids].map(id => drawingPlace(session.document, 0, id)!);
  };
  const format = (at = 0) => objectFormat(session.document, places()[at]!);
  const xml = () => new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  return { session, places, format, xml };
}

test('shapes and pictures take all of a format at once, and one step takes it back', () => {
  const { session, places, format, xml } = opened('<w:p/>');
  session.run('Insert', insertShape({ width: 100, height: 50 }));
  session.run('Insert', insertPicture({ bytes, type: 'image/png', width: 40, height: 40 }));
  const before = session.document;
  // Both drawings are changed by one command, so that a single undo has to take back both.
  session.run('Format', formatObjects(places(), { ...look, ...text }));
  for (const at of [0, 1]) assert.partialDeepStrictEqual(format(at), look);
  // Which of the two is the shape depends on the reading order, so the one that reports a margin
  // is picked.
  assert.partialDeepStrictEqual(
    [format(0), format(1)].find(each => each?.marginLeftPt),
    text,
  );
  session.undo();
  // Strict equality compares the objects themselves: undo has to give back the very document from
  // before, not one with the same content.
  assert.equal(session.document, before);
  session.run('Describe', formatObjects(places().slice(0, 1), { decorative: true }));
  assert.equal(format()?.decorative, true);
  // The markup around a drawing doesn't know the prefix of what stands in it.
  assert.match(xml(), /<a:extLst xmlns:a=/);
  // The image data goes in as base64, but the format answers with a relationship id, which has to
  // be one that the document part really has.
  session.run('Fill', formatObjects(places(), { fill: { type: 'picture', imageData: pixel } }));
  const { fill } = format()!;
  const media = session.document.package.relationships('word/document.xml');
  assert(media.some(({ id }) => id === fill?.imageRelationshipId));
});

const vml = 'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"';
/**
 * The same size as the newer shape below: 1016000 by 508000 EMU, at 12700 to the point, is 80 by
 * 40 points. The gfxdata attribute is there to be dropped, since it holds a copy of the shape that
 * any change makes stale.
 */
const rect = `<v:rect style="width:80pt;height:40pt" fillcolor="#00ff00" o:gfxdata="UEsDBBQ"/>`;
const shape = `<wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="1016000" cy="508000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></wps:spPr><wps:bodyPr/></wps:wsp>`;
const inline = `<wp:inline xmlns:wp="wp"><wp:extent cx="1016000" cy="508000"/><wp:docPr id="7" name="S"/><a:graphic xmlns:a="a"><a:graphicData>${shape}</a:graphicData></a:graphic></wp:inline>`;
/**
 * One shape stored twice: programs that know wps read the choice, the others the VML in the
 * fallback.
 */
const twice = `<w:p ${vml}><w:r><mc:AlternateContent xmlns:mc="mc" xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><mc:Choice Requires="wps"><w:drawing>${inline}</w:drawing></mc:Choice><mc:Fallback><w:pict>${rect}</w:pict></mc:Fallback></mc:AlternateContent></w:r></w:p>`;
const older = `<w:p ${vml}><w:r><w:pict>${rect}</w:pict></w:r></w:p>`;

/**
 * Holds only what VML can say as well: two stops fit into fillcolor and color2, and the dash has a
 * VML counterpart in longdash.
 */
const painted: FormatChange = {
  fill: {
    type: 'gradient',
    gradientAngle: 90,
    gradientStops: [
      { position: 0, color: '#112233' },
      { position: 1, color: '#445566' },
    ],
  },
  outline: { color: '#778899', widthPt: 2, dashStyle: 'lgDash' },
};

test('the version for older programs shows the same, or goes where it can’t', () => {
  for (const body of [twice, older]) {
    const { session, places, format, xml } = opened(body);
    session.run('Format', formatObjects(places(), painted));
    // The format is read from the newer markup for the first body and from the VML for the second,
    // and has to be the same.
    assert.partialDeepStrictEqual(format(), painted);
    assert.match(xml(), /fillcolor="#112233".*<v:fill type="gradient" color2="#445566"/);
    assert.match(xml(), /strokecolor="#778899" strokeweight="2pt".*<v:stroke dashstyle="longdash"/);
    assert.doesNotMatch(xml(), /gfxdata/);
  }
  // A glow is only in the newer version, and makes the copy of it stale all the same.
  const glowing = opened(twice);
  glowing.session.run(
    'Effect',
    formatObjects(glowing.places(), { glow: { color: '#ff0000', radiusPt: 5, opacity: 1 } }),
  );
  assert.doesNotMatch(glowing.xml(), /gfxdata/);
  const { session, places, xml } = opened(twice);
  // The fallback is a v:rect, which can't become an ellipse by its attributes, so it has to go
  // rather than show another form than the newer version.
  session.run('Form', formatObjects(places(), { autoShapeType: 'ellipse' }));
  assert.doesNotMatch(xml(), /Fallback/);
});

test('an older shape that is turned and mirrored keeps its look while it is moved and mirrored back', () => {
  // Its turn comes before the mirror, and that of newer shapes behind it.
  const turned = rect.replace('height:40pt', 'height:40pt;position:absolute;rotation:30;flip:x');
  const { session, places, format, xml } = opened(older.replace(rect, turned));
  // The flip counts as false when the reader leaves it out, so the comparison doesn't depend on
  // how an unmirrored shape is reported.
  const drawn = () => {
    const { images } = parseDocx(session.document.package.toBytesView());
    const { x, rotation, flipH = false } = images[0]!;
    return [x, rotation, flipH];
  };
  // The stored 30 degrees are turned first and then mirrored, which looks like mirroring first and
  // turning by 360 - 30 = 330.
  assert.deepEqual(drawn(), [0, 330, true]);
  session.run('Move', moveDrawing(places()[0]!, { dx: 9, dy: 0, x: 0, y: 0 }));
  session.run('Turn', turnDrawing(places()[0]!, { rotation: 340 }));
  assert.deepEqual(drawn(), [9, 340, true]);
  assert.equal(format()?.rotation, 340);
  // The wanted 340 is stored as 360 - 340 = 20, because the shape is still mirrored.
  assert.match(xml(), /rotation:20;flip:x"/);
  session.run('Mirror', turnDrawing(places()[0]!, { flipH: false }));
  // Taking the mirror away must keep the turn that is seen at 340, though the stored number then
  // has to be another one.
  assert.deepEqual(drawn(), [9, 340, false]);

  const both = opened(twice);
  both.session.run('Turn', turnDrawing(both.places()[0]!, { rotation: 30, flipV: true }));
  // DrawingML counts in 60000ths of a degree, so 30 becomes 1800000, while the mirrored VML beside
  // it needs 360 - 30 = 330.
  assert.match(both.xml(), /<a:xfrm rot="1800000" flipV="1">.*rotation:330;flip:y"/);
});

test('what the older markup can’t say has the shape written anew, where it stood, with its text', () => {
  const style = 'position:absolute;margin-left:20pt;margin-top:9pt;width:80pt;height:40pt;rotation:30;flip:x';
  const words =
    '<w:bookmarkStart w:id="1" w:name="here"/><w:r><w:t>Words</w:t></w:r><w:bookmarkEnd w:id="1"/>';
  const box = `<v:textbox inset="1pt,2pt,3pt,4pt"><w:txbxContent><w:p>${words}</w:p></w:txbxContent></v:textbox>`;
  // Hides the namespace constant of the same name; here the prefix is declared on the w:pict
  // itself.
  const vml = (inside: string) =>
    `<w:p><w:r><w:pict xmlns:v="urn:schemas-microsoft-com:vml"><v:roundrect style="${style}" href="https://a.example" fillcolor="#00ff00">${inside}</v:roundrect></w:pict></w:r></w:p>`;
  // VML has no glow, so this change can't be written into the older shape and forces it into the
  // newer markup.
  const change = { glow: { color: '#ff0000', radiusPt: 4, opacity: 1 } } as const;
  const inner = '<w:r><w:pict><v:rect style="width:9pt;height:9pt"/></w:pict></w:r>';
  // Without text, with text, and with text that holds another drawing of its own.
  for (const inside of ['', box, box.replace(words, words + inner)]) {
    const session = new WordEditorSession(parseDocx(wordFile(vml(inside))));
    const drawn = () => {
      const { images, textBoxes } = parseDocx(session.document.package.toBytesView());
      // A shape with text is listed among the text boxes and one without among the images, so the
      // text box is asked for first.
      const { x, y, width, height, rotation, flipH, paint, shape } = (textBoxes[0] ?? images[0])!;
      const fill = paint?.fill?.type === 'solid' && paint.fill.color;
      const { margin, paragraphs = [] } = textBoxes[0] ?? {};
      const text = paragraphs.flatMap(({ runs }) => runs.map(run => run.text)).join('');
      return { x, y, width, height, rotation, flipH, fill, shape: shape?.geometry, margin, text };
    };
    const before = drawn();
    const { model } = session.document;
    const { source } = (model.textBoxes[0] ?? model.images[0])!;
    const place = drawingPlace(session.document, 0, source.objectId!)!;
    session.run('Glow', formatObjects([place], change));
    assert.deepEqual(drawn(), before);
    const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
    // The link of the old shape has to come along as a hlinkClick, and a VML version has to remain
    // as the fallback.
    assert.match(xml, /<a:hlinkClick .*<a:glow.*<mc:Fallback><w:pict/);
    // The text now stands in both versions, but a bookmark name may occur only once in a document,
    // so just one of them keeps it.
    assert.equal(xml.match(/w:name="here"/g)?.length ?? 0, inside ? 1 : 0);
  }
  // A picture in the older markup stays one.
  const { session, places } = opened(
    older.replace(rect, '<v:shape style="width:9pt;height:9pt"><v:imagedata/></v:shape>'),
  );
  // Asked only where the reader lists the picture; the glow then has to be refused with an error
  // meant for the user.
  if (places().length > 0)
    assert.throws(() => session.run('Glow', formatObjects(places(), change)), { name: 'UserFacingError' });
});

test('the text of an older box has margins and a direction, which change one by one', () => {
  const box = '<v:textbox inset="1pt,2pt,3pt,4pt"><w:txbxContent><w:p/></w:txbxContent></v:textbox>';
  // Opens the self-closing rectangle so that the text box can stand inside it.
  const { session, places, format } = opened(older.replace(rect, rect.replace('/>', `>${box}</v:rect>`)));
  session.run('Margin', formatObjects(places(), { marginLeftPt: 9, verticalAlign: 'middle' }));
  // The inset lists left, top, right and bottom. Only the left margin was set, so 1 becomes 9
  // while 2, 3 and 4 stay.
  const margins = { marginLeftPt: 9, marginTopPt: 2, marginRightPt: 3, marginBottomPt: 4 };
  assert.partialDeepStrictEqual(format(), { ...margins, verticalAlign: 'middle' });
  session.run('Direction', formatObjects(places(), { textDirection: 'vert270', wordWrap: false }));
  assert.partialDeepStrictEqual(format(), { ...margins, textDirection: 'vert270', wordWrap: false });
});

test('an older shape has a name, which can be changed, and is listed while it is hidden', () => {
  const { session, places } = opened(older);
  const [place] = places();
  // The markup gives this shape neither a name nor an id, and still it has to be called something
  // in a list.
  assert.ok(objectFormat(session.document, place!)?.name);
  session.run('Rename', formatObjects(places(), { name: 'Sign' }));
  assert.equal(objectFormat(session.document, place!)?.name, 'Sign');
  session.run('Hide', formatObjects(places(), { hidden: true }));
  assert.deepEqual(hiddenDrawings(session.document), [{ place, name: 'Sign' }]);
  // Uses the place found before the shape was hidden, which must go on finding it after the
  // renaming and the hiding.
  session.run('Show', formatObjects([place!], { hidden: false }));
  assert.deepEqual(hiddenDrawings(session.document), []);
});

test('the shapes of an older group are painted, each alone or all at once', () => {
  // Positions count in the group's units: with a coordsize of 1000 on 100 points, a width of 400
  // is 40 points.
  const member = (id: string, left: number) =>
    `<v:rect id="${id}" style="position:absolute;left:${left};top:0;width:400;height:1000" fillcolor="#0000ff"/>`;
  const style = 'position:absolute;width:100pt;height:50pt';
  const { session, places, xml } = opened(
    `<w:p><w:r><w:pict xmlns:v="urn:schemas-microsoft-com:vml"><v:group id="Both" style="${style}" coordsize="1000,1000">${member('Left', 0)}${member('Right', 600)}</v:group></w:pict></w:r></w:p>`,
  );
  const [group] = places();
  // A place without a member means the whole group; with one it means that shape, counted from 0.
  const right = { ...group!, member: 1 };
  assert.equal(objectFormat(session.document, group!)?.name, 'Both');
  assert.equal(objectFormat(session.document, right)?.name, 'Right');
  session.run('Fill', formatObjects([right], { fill: { type: 'solid', color: '#ff0000' } }));
  assert.deepEqual(xml().match(/fillcolor="[^"]*"/g), ['fillcolor="#0000ff"', 'fillcolor="#ff0000"']);
  // Painting the group paints its members, as the fill is stored on each of them.
  session.run('Fill', formatObjects([group!], { fill: { type: 'solid', color: '#00ff00' } }));
  assert.deepEqual(xml().match(/fillcolor="[^"]*"/g), ['fillcolor="#00ff00"', 'fillcolor="#00ff00"']);
  session.run('Delete', deleteDrawing(right));
  assert.match(xml(), /<v:group.*id="Left"/);
  assert.doesNotMatch(xml(), /id="Right"/);
  // With its last member gone the group goes too, instead of staying behind empty.
  session.run('Delete', deleteDrawing({ ...group!, member: 0 }));
  assert.doesNotMatch(xml(), /<v:group/);
});

test('an effect on one shape of an older group has the whole group written anew, where it stood', () => {
  const words =
    '<v:textbox><w:txbxContent><w:p><w:r><w:t>Words</w:t></w:r></w:p></w:txbxContent></v:textbox>';
  const at = (left: number) => `position:absolute;left:${left};top:200;width:400;height:800`;
  // A mirrored box with text, a turned oval and a line: each has something that could get lost
  // when the group is rewritten.
  const members = `<v:rect style="${at(0)};flip:x" fillcolor="#0000ff">${words}</v:rect><v:oval style="${at(600)};rotation:30"/><v:line from="0,0" to="1000,200"/>`;
  const { session, places } = opened(
    `<w:p><w:r><w:pict xmlns:v="urn:schemas-microsoft-com:vml"><v:group style="position:absolute;margin-left:20pt;width:100pt;height:50pt" coordsize="1000,1000">${members}</v:group></w:pict></w:r></w:p>`,
  );
  const drawn = () => {
    const { images, textBoxes } = parseDocx(session.document.package.toBytesView());
    // Taken apart so that missing flips compare equal to false ones and the text is asked only of
    // members that have paragraphs.
    return [...textBoxes, ...images].map(({ x, width, memberFrame: frame, shape, ...model }) => {
      const { rotation, flipH = false, flipV = false, ...box } = frame!;
      const text = 'paragraphs' in model ? model.paragraphs[0]?.runs[0]?.text : undefined;
      return { x, width, box, turn: [rotation, flipH, flipV], form: shape?.geometry, text };
    });
  };
  const before = drawn();
  // Makes sure that all three members were read, as the comparison below would also hold for a
  // shorter list.
  assert.equal(before.length, 3);
  session.run(
    'Glow',
    formatObjects([{ ...places()[0]!, member: 1 }], { glow: { color: '#ff0000', radiusPt: 4, opacity: 1 } }),
  );
  assert.deepEqual(drawn(), before);
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  // The glow was asked for on the oval alone, so rewriting the whole group must not spread it to
  // the others.
  assert.equal(xml.match(/<a:glow/g)?.length, 1);
  assert.match(xml, /prst="ellipse".*<a:glow.*<mc:Fallback><w:pict/);
});

test('the room around a drawing stays as its program left it until line or effects change', () => {
  // Four odd values that no calculation would give, so the room can only stay like this if it
  // isn't touched.
  const room = '<wp:effectExtent l="9" t="8" r="7" b="6"/>';
  const lined = inline
    .replace('<wp:docPr', `${room}<wp:docPr`)
    .replace('</wps:spPr>', '<a:ln w="190500"><a:solidFill/></a:ln></wps:spPr>');
  const { session, places, xml } = opened(twice.replace(inline, lined));
  session.run('Fill', formatObjects(places(), { fill: { type: 'picture', imageData: pixel } }));
  assert(xml().includes(room));
  session.run('Line', formatObjects(places(), { outline: { color: '#000000', widthPt: 30 } }));
  // Half of a line lies outside the frame: 30 points are 381000 EMU, and half of that is 190500.
  // The old line of 190500 would have given 95250.
  assert.match(xml(), /<wp:effectExtent l="190500"/);
});
