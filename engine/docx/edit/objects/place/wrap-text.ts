// How text and a drawing share the page: in the line, side by side, or one over the other.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, tagPrefix } from '#core/lossless/node.ts';
import type { NodePosition, WordPosition } from '#docx/edit/document/positions.ts';
import { letLinesGrow } from '#docx/edit/format/tall-lines.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  isFloating,
} from '#docx/edit/objects/find-drawing.ts';
import { emu } from '#docx/edit/objects/namespaces.ts';
import { wrapOlder } from '#docx/edit/objects/older/older-layout.ts';
import { settleTurnReserve, turnReserve } from '#docx/edit/objects/room/turn-reserve.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import { putVmlInLine, setVmlStyle } from '#docx/edit/objects/vml-style.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { zIndexOf } from '#docx/read/drawings/vml/placement.ts';
import type { TextWrap } from './frame-changes.ts';
import { drawingOffsets } from './relocate-drawing.ts';
import { highestLayer } from './stack.ts';
import { wrapOutline } from './wrap-outline.ts';

/**
 * `behind` and `front` share one element; only `behindDoc` and the sign of the VML depth tell them
 * apart.
 */
const wrapNames: Readonly<Record<Exclude<TextWrap, 'inline'>, string>> = {
  square: 'wrapSquare',
  tight: 'wrapTight',
  through: 'wrapThrough',
  topAndBottom: 'wrapTopAndBottom',
  behind: 'wrapNone',
  front: 'wrapNone',
};

/** A drawing that leaves the line stays near it: `x` and `y` count from the text column and the paragraph's top. */
export const wrapText =
  (
    place: DrawingPlace,
    wrap: TextWrap,
    at: { readonly x: number; readonly y: number } = { x: 0, y: 0 },
  ): WordCommand =>
  edit => {
    const { document, selection } = edit;
    const node = document.paragraph(place.paragraph)?.node;
    // Measured before the write, because a drawing that enters or leaves the line changes how many
    // characters the paragraph has. Without a drawing at that place this is undefined, and no
    // selection is answered.
    const before = node && drawingOffsets(node, place);
    writeWrap(place, wrap, at)(edit);
    if (wrap === 'inline') letLinesGrow(edit, place.paragraph, edit.paragraph(place.paragraph));
    const after = before && drawingOffsets(edit.current(node), place);
    if (!after) return undefined;
    // Only in the line is it a character: the selection would go on with the next one.
    const by = after.end - after.start - (before.end - before.start);
    const moved = ({ paragraph, offset }: WordPosition): NodePosition => ({
      paragraph: edit.current(document.paragraph(paragraph)!.node),
      offset: paragraph === place.paragraph && offset > before.start ? offset + by : offset,
    });
    return by === 0 ? undefined : { anchor: moved(selection.anchor), focus: moved(selection.focus) };
  };

const writeWrap = (
  place: DrawingPlace,
  wrap: TextWrap,
  at: { readonly x: number; readonly y: number },
): WordCommand =>
  drawingCommand(
    place,
    (drawing, edit) => {
      // Needed before anything is rewritten, since the room for a turn depends on whether the
      // drawing floats. One of 200 by 100 points, turned by 90 degrees, needs 50 above and below
      // in the line, but none where a floating frame counts as swapped.
      const before = turnReserve(drawing);
      if (wrap === 'inline') {
        if (isFloating(drawing)) putInLine(drawing);
        settleTurnReserve(drawing, before);
        return;
      }
      const position = isFloating(drawing) ? drawing.position : float(drawing, edit, at);
      const prefix = tagPrefix(position);
      // The capital after `wrap` is that of the element names, so whichever kind of wrap was there
      // is found, `wrapNone` too.
      const old = elements(position).find(each => /^wrap[A-Z]/.test(localName(each)));
      const hasSides = wrap !== 'topAndBottom' && wrapNames[wrap] !== 'wrapNone';
      const sides: Record<string, string> = hasSides ? { wrapText: 'bothSides' } : {};
      const outlines = wrap === 'tight' || wrap === 'through' ? [wrapOutline(drawing, prefix)] : [];
      const made = create(`${prefix}${wrapNames[wrap]}`, sides, outlines);
      // The wrap element has to follow `effectExtent`, or `extent` where there is none; the order
      // of these children is fixed by the format.
      const after = ['effectExtent', 'extent'].map(name => first(position, name)).find(each => each)!;
      if (old) position.children.splice(position.children.indexOf(old), 1, made);
      else position.children.splice(position.children.indexOf(after) + 1, 0, made);
      setAttribute(position, 'behindDoc', wrap === 'behind' ? '1' : '0');
      // The number in the stack stays as it is; only the side of the text changes, and the VML
      // copy has to agree.
      const depth = numberOf(position, 'relativeHeight');
      setVmlStyle(drawing.vml, { 'z-index': String(zIndexOf(depth, wrap === 'behind')) });
      // Comes last, as it measures the drawing anew in its final form and swaps the old share of
      // the room for the new one.
      settleTurnReserve(drawing, before);
    },
    ({ shape }) => wrapOlder(shape, wrap, at),
  );

/** Renames the element and keeps the namespaces that its tag declares. */
function renamed(node: LosslessNode, name: string): void {
  const to = tagPrefix(node) + name;
  // Cuts off the bracket and the old name: `<wp:inline distT="0">` goes on from the space. The
  // name itself may only change after this, because its old length is used here.
  node.open = `<${to}${node.open.slice(node.name.length + 1)}`;
  node.close = `</${to}>`;
  node.name = to;
}

/**
 * Changes the element in place, so `position` stays the same node for the caller.
 */
function float(
  { position }: Drawing,
  edit: WordEdit,
  at: { readonly x: number; readonly y: number },
): LosslessNode {
  renamed(position, 'anchor');
  const prefix = tagPrefix(position);
  // One more than the highest layer puts it in front of all others; the first one gets 251658240.
  // The 114300 EMU at the sides are 9 points.
  const says = {
    distT: 0,
    distB: 0,
    distL: 114300,
    distR: 114300,
    simplePos: 0,
    relativeHeight: highestLayer(edit.document.tree) + 1,
    behindDoc: 0,
    locked: 0,
    layoutInCell: 1,
    allowOverlap: 1,
  };
  for (const [name, value] of Object.entries(says)) setAttribute(position, name, String(value));
  const offset = (name: string, relativeFrom: string, points: number) =>
    create(`${prefix}${name}`, { relativeFrom }, [create(`${prefix}posOffset`, {}, [String(emu(points))])]);
  // These three must stand before `extent`, in this order.
  position.children.unshift(
    create(`${prefix}simplePos`, { x: 0, y: 0 }),
    offset('positionH', 'column', at.x),
    offset('positionV', 'paragraph', at.y),
  );
  return position;
}

/**
 * Children that only a floating drawing has, matched without their prefix. A direct
 * `AlternateContent` child goes as a whole.
 */
const LOOSE = /^(?:simplePos|positionH|positionV|wrap[A-Z]\w*|sizeRel[HV]|AlternateContent)$/;

function putInLine({ position, vml }: Drawing): void {
  renamed(position, 'inline');
  for (const name of ['simplePos', 'relativeHeight', 'behindDoc', 'locked', 'layoutInCell', 'allowOverlap'])
    removeAttribute(position, name);
  for (const name of ['distT', 'distB', 'distL', 'distR']) setAttribute(position, name, '0');
  position.children = position.children.filter(
    each => typeof each === 'string' || !LOOSE.test(localName(each)),
  );
  if (vml) putVmlInLine(vml);
}
