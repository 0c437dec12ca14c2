// Objects of a worksheet as a small Word document, which documents paste like any other.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { keepsProportions } from '#shapes/format/object-parts.ts';
import { WordLists } from '#shapes/hosts/word-lists.ts';
import { type WordObject, wordContents, wordMarkup } from '#shapes/hosts/word-markup.ts';
import { boundsOf, unionOf } from '#shapes/place/frames.ts';
import { orientationOf } from '#shapes/place/group-transform.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import { emuPerPoint } from '#types/units.ts';
import { isQuarterTurn } from '#xlsx/edit/objects/anchors/place-anchor.ts';
import { relink, unpackObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { anchorsOf, contentOf } from '#xlsx/edit/objects/drawing-edit.ts';
import { onItsSide } from '#xlsx/edit/objects/object-commands.ts';
import { equationsForWord } from './carried-equations.ts';
import { renumbered } from './renumbered.ts';

/**
 * The names are used as prefixes in the markup below. Those from `wordContents` serve twice more,
 * as the address of the graphic's contents and as what a choice requires, so their keys and
 * addresses must stay in step.
 */
const namespaces = {
  w: 'http://schemas.openxmlformats.org/wordprocessingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
  wp: 'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing',
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  mc: 'http://schemas.openxmlformats.org/markup-compatibility/2006',
  w14: 'http://schemas.microsoft.com/office/word/2010/wordml',
  ...wordContents,
};
/**
 * Without a leading slash, as parts are named here; the content types add the slash themselves.
 */
const main = 'word/document.xml';
const numbering = 'word/numbering.xml';
const wordType = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
const utf8 = (text: string) => new TextEncoder().encode(text);

/** `packed` is what `packObjects` gave; nothing where a document can't hold all of them. */
export function objectsInDocument(packed: Uint8Array): Uint8Array | undefined {
  const { source, drawing, boxes, controls = [], frames = [] } = unpackObjects(packed);
  // Controls and frames have no form here, and leaving them out silently would lose objects, so
  // their presence ends the attempt.
  if (!drawing || controls.length + frames.length > 0) return undefined;
  const from = new StagedParts(source);
  const root = first(from.read(drawing))!;
  // Linked parts and the new text are staged in `parts` over this package, and both are merged at
  // the end.
  const target = emptyDocument();
  const parts = new StagedParts(target);
  const corner = unionOf([...boxes.values()]);
  // One collection serves all the objects, since their paragraphs refer to a single numbering
  // part.
  const lists = new WordLists();
  const runs: string[] = [];
  // The next unused id, shared by shapes and their frames. A group with one member takes 1 and 2,
  // its frame 3, and the next object begins at 4.
  let free = 1;
  for (const [id, box] of boxes) {
    const stored = anchorsOf(root, new Set([id])).map(contentOf)[0];
    // The changes below are made to a copy, so the drawing that was unpacked stays as it was.
    const object = stored && cloneTree(stored);
    if (!object) return undefined;
    const orientation = orientationOf(transformOf(object));
    // For an object turned on its side, the box is what it covers, such as 20 by 100, while Word
    // wants the upright frame of 100 by 20 and the turn separately.
    const own = isQuarterTurn(orientation.rotation) ? onItsSide(box) : box;
    const size = { cx: own.width * emuPerPoint, cy: own.height * emuPerPoint };
    // The object itself starts at zero because its frame in the document says where it stands. The
    // turn was read beforehand and is written back here.
    writeBox(object, { x: 0, y: 0, ...size, ...orientation });
    renumbered([object], free);
    free += walk(object, 'cNvPr').length;
    // Links and equations have to be settled on the tree first, since the next step turns it into
    // the markup that is kept.
    relink(object, from, drawing, parts, main);
    equationsForWord(object);
    const made = wordMarkup(object, lists);
    if (!made) return undefined;
    // Measured from the upper left corner of all boxes together, so objects at x = 40 and x = 100
    // come to stand at 0 and 60.
    const place = { ...own, x: own.x - corner.x, y: own.y - corner.y };
    const description = attribute(walk(object, 'cNvPr')[0], 'descr');
    const keeps = keepsProportions(object);
    runs.push(runOf({ ...made, description, keeps }, { ...place, ...orientation }, free++, boxes.size === 1));
  }
  // The bindings of the drawing come first, so that the fixed ones win where a prefix is in both.
  // An empty prefix gives a plain `xmlns`.
  const spaces = Object.entries({ ...bindingsAt(root), ...namespaces }).map(
    ([prefix, address]) => ` xmlns${prefix && `:${prefix}`}="${escapeXml(address)}"`,
  );
  // All runs share one paragraph, from which the floating objects measure their heights. Programs
  // that don't know `w14` may skip its markup because it is named as ignorable.
  const xml = `<w:document${spaces.join('')} mc:Ignorable="w14"><w:body><w:p>${runs.join('')}</w:p></w:body></w:document>`;
  parts.take(main, parseLossless(xml));
  // Asked for after the loop, since the lists are gathered while the objects are written.
  const definitions = lists.definitions(crypto.randomUUID());
  parts.take(numbering, parseLossless(`<w:numbering xmlns:w="${namespaces.w}">${definitions}</w:numbering>`));
  return changedPackage(target, parts).toBytesView();
}

interface PlacedObject extends WordObject {
  readonly description: string | undefined;
  /** Its proportions, whoever changes its size. */
  readonly keeps: boolean;
}

/** A picture or diagram alone stands in the text; all else floats over it, as the objects stood to each other. */
function runOf(
  { needs, markup, description, keeps }: PlacedObject,
  box: ObjectFrame,
  id: number,
  isAlone: boolean,
): string {
  // Word takes whole EMU here, while points may have fractions.
  const emu = (points: number) => Math.round(points * emuPerPoint);
  // All programs know them.
  const isUsual = needs === 'pic' || needs === 'dgm';
  const isInLine = isUsual && isAlone;
  const described = description ? ` descr="${escapeXml(description)}"` : '';
  // The line keeps room for the upright frame, and beside it for what a turn makes wider or higher.
  const bounds = isInLine ? boundsOf(box) : box;
  // Where the turn makes the object narrower, the difference is negative and counts as 0. Floating
  // objects are measured against their own frame, so they get 0 on both axes.
  const [across, down] = [box.x - bounds.x, box.y - bounds.y].map(beyond => emu(Math.max(0, beyond)));
  const size = `<wp:extent cx="${emu(box.width)}" cy="${emu(box.height)}"/><wp:effectExtent l="${across}" t="${down}" r="${across}" b="${down}"/>`;
  // The lock is repeated on the frame, which is where the way back from a document looks for it.
  const locks = keeps ? '<a:graphicFrameLocks noChangeAspect="1"/>' : '';
  const content = `<wp:docPr id="${id}" name="Object ${id}"${described}/><wp:cNvGraphicFramePr>${locks}</wp:cNvGraphicFramePr><a:graphic><a:graphicData uri="${wordContents[needs]}">${markup}</a:graphicData></a:graphic>`;
  const offset = (side: string, of: string, points: number) =>
    `<wp:${side} relativeFrom="${of}"><wp:posOffset>${emu(points)}</wp:posOffset></wp:${side}>`;
  // The id also serves as the stacking height. It grows from object to object, so later ones lie
  // over earlier ones.
  const drawing = isInLine
    ? `<w:drawing><wp:inline distT="0" distB="0" distL="0" distR="0">${size}${content}</wp:inline></w:drawing>`
    : `<w:drawing><wp:anchor distT="0" distB="0" distL="114300" distR="114300" simplePos="0" relativeHeight="${id}" behindDoc="0" locked="0" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/>${offset('positionH', 'column', box.x)}${offset('positionV', 'paragraph', box.y)}${size}<wp:wrapNone/>${content}</wp:anchor></w:drawing>`;
  // There is no fallback, so a program that doesn't know the required namespace shows nothing in
  // this place.
  const shown = isUsual
    ? drawing
    : `<mc:AlternateContent><mc:Choice Requires="${needs}">${drawing}</mc:Choice></mc:AlternateContent>`;
  return `<w:r>${shown}</w:r>`;
}

/**
 * The smallest package that holds together: both parts are declared, linked and present as stubs,
 * which the finished text and lists then replace.
 */
function emptyDocument(): OfficePackage {
  const types = 'http://schemas.openxmlformats.org/package/2006/content-types';
  const links = 'http://schemas.openxmlformats.org/package/2006/relationships';
  return OfficePackage.fromParts({
    '[Content_Types].xml': utf8(
      `<Types xmlns="${types}"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/${main}" ContentType="${wordType}.document.main+xml"/><Override PartName="/${numbering}" ContentType="${wordType}.numbering+xml"/></Types>`,
    ),
    '_rels/.rels': utf8(
      `<Relationships xmlns="${links}"><Relationship Id="rId1" Type="${namespaces.r}/officeDocument" Target="${main}"/></Relationships>`,
    ),
    'word/_rels/document.xml.rels': utf8(
      `<Relationships xmlns="${links}"><Relationship Id="rIdLists" Type="${namespaces.r}/numbering" Target="numbering.xml"/></Relationships>`,
    ),
    [main]: utf8(`<w:document xmlns:w="${namespaces.w}"><w:body><w:p/></w:body></w:document>`),
    [numbering]: utf8(`<w:numbering xmlns:w="${namespaces.w}"/>`),
  });
}
