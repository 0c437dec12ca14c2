// New text boxes, which text flows around, and shapes, which lie on it.
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import { declared, emu, namespaces } from '#docx/edit/objects/namespaces.ts';
import { highestLayer } from '#docx/edit/objects/place/stack.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { languageBeside } from '#docx/edit/text/look-beside.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { tr } from '#types/tr.ts';
import { applyChosenLook, isLine, type NewShape, newLook } from './new-look.ts';

/** Puts it at the caret's paragraph. */
export const insertShape =
  ({
    preset,
    label = tr('Shape'),
    arrows,
    width,
    height,
    x = 0,
    y = 0,
    flipsH,
    flipsV,
    caption,
    wrap,
  }: NewShape): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const id = newDrawingId(edit);
    // The number counts the drawings already in the document and goes into the name alone: with
    // three `docPr` elements a new shape is called "Shape 4". After a deletion a number can come
    // up again, so nothing may look a drawing up by it; `id` is what tells drawings apart.
    const number = walk(document.tree, 'docPr').length + 1;
    const name = preset === undefined ? tr('Text Box {number}', { number }) : `${label} ${number}`;
    // Written into both the anchor's extent and the shape's own transform, which have to agree.
    const size = `cx="${emu(width)}" cy="${emu(height)}"`;
    const offset = (side: string, from: string, points: number) =>
      `<wp:${side} relativeFrom="${from}"><wp:posOffset>${emu(points)}</wp:posOffset></wp:${side}>`;
    const look = newLook(edit, { preset, arrows });
    const kind = isLine(preset)
      ? '<wps:cNvCnPr/>'
      : `<wps:cNvSpPr${preset === undefined ? ' txBox="1"' : ''}/>`;
    const flips = `${flipsH ? ' flipH="1"' : ''}${flipsV ? ' flipV="1"' : ''}`;
    // The empty paragraph takes over the language at the caret, so that what is typed into the box
    // is in the same one.
    const language = languageBeside(document, range.start);
    const empty = language ? `<w:p><w:pPr>${serialize(language)}</w:pPr></w:p>` : '<w:p/>';
    const inside = caption ? serialize(caption) : empty;
    const text = preset === undefined ? `<wps:txbx><w:txbxContent>${inside}</w:txbxContent></wps:txbx>` : '';
    // A box with a caption has no insets and grows with its text. Others keep a fixed size, with
    // insets of 7.2 points at the sides (91440 EMU) and 3.6 above and below; their text starts at
    // the top in text boxes and in the middle in shapes.
    const body = isLine(preset)
      ? '<wps:bodyPr/>'
      : caption
        ? '<wps:bodyPr rot="0" vert="horz" wrap="square" lIns="0" tIns="0" rIns="0" bIns="0" anchor="t"><a:spAutoFit/></wps:bodyPr>'
        : `<wps:bodyPr rot="0" vert="horz" wrap="square" lIns="91440" tIns="45720" rIns="91440" bIns="45720" anchor="${preset === undefined ? 't' : 'ctr'}"><a:noAutofit/></wps:bodyPr>`;
    const isBeside = preset === undefined && wrap === undefined;
    const wraps = isBeside
      ? '<wp:wrapSquare wrapText="bothSides"/>'
      : `<wp:wrap${wrap === 'topAndBottom' ? 'TopAndBottom' : 'None'}/>`;
    // The schema fixes the order here: kind, properties, style, text, body. A caption's box is
    // left without fill and line, whatever `newLook` gave.
    const shape = `<wps:wsp>${kind}<wps:spPr><a:xfrm${flips}><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm><a:prstGeom prst="${preset ?? 'rect'}"><a:avLst/></a:prstGeom>${caption ? '<a:noFill/><a:ln><a:noFill/></a:ln>' : look.paint}</wps:spPr>${look.style}${text}${body}</wps:wsp>`;
    // One layer above the highest so far, so the new object lies on top of the others.
    const anchor = `<wp:anchor${declared('wp')} distT="0" distB="0" distL="114300" distR="114300" simplePos="0" relativeHeight="${highestLayer(document.tree) + 1}" behindDoc="0" locked="0" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/>${offset('positionH', 'column', x)}${offset('positionV', 'paragraph', y)}<wp:extent ${size}/><wp:effectExtent l="0" t="0" r="0" b="0"/>${wraps}<wp:docPr id="${id}" name="${escapeXml(name)}"/><wp:cNvGraphicFramePr/><a:graphic${declared('a')}><a:graphicData uri="${namespaces.wps}">${shape}</a:graphicData></a:graphic></wp:anchor>`;
    const run = `<w:r><mc:AlternateContent${declared('mc', 'wps')}><mc:Choice Requires="wps"><w:drawing>${anchor}</w:drawing></mc:Choice></mc:AlternateContent></w:r>`;
    const node = parseElement(withPrefix(run, prefix));
    // Works on parsed nodes, hence after `parseElement` and before insertion. With a caption it is
    // skipped, as a chosen look could bring back a fill or line.
    if (!caption) applyChosenLook(edit, walk(node, 'wsp')[0]!);
    // An empty range at the start of the selection: selected text stays, and the shape goes in
    // before it.
    const at = { start: range.start, end: range.start };
    return { anchor: replaceWith(edit, at, [{ content: [node] }]).caret };
  };
